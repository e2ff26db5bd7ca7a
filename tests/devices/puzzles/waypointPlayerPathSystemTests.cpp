#include "devices/puzzles/waypointPlayerPathSystem.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "world/map/screenObjectivesSystem.h"

/// Three rings in a row, each 10 m from the next.
class courses : public playerScene {
protected:
    ref<waypointPlayerPathSystem> course;
    ref<screenObjectivesSystem> marks;

    void make(const std::string& kind) {
        const auto ring = [](const std::string& name, int place) {
            return "{ \"name\": \"" + name + "\", \"localPosition\": [" + toText(place)
                    + R"(, 0, 10], "mapObjectInformation": { "typeName": "Path Element", "activateAtStart": false, "removeComponentWhenObjectiveReached": false, "useCustomValues": true, "objectiveIconName": "Path Element", "triggerRadius": 2, "callEventWhenPointReached": true, "pointReachedEvent": [ { "on": "..", "call": "pointReached", "with": "." } ] } })";
        };
        makePlayer("character",
                R"({ "name": "course", "witness": {}, "waypointPlayerPathSystem": { )" + kind
                        + R"(, "useTimer": true, "timerSpeed": 1, "secondsToComplete": 20, "extraTimePerPoint": 5,
            "wayPoints": [ { "point": "a" }, { "point": "b" }, { "point": "c" } ], "eventOnPathComplete": [ { "call": "hear", "with": "complete" } ], "eventOnPathIncomplete": [ { "call": "hear", "with": "failed" } ] },
            "children": [ )"
                        + ring("a", -10) + ", " + ring("b", 0) + ", " + ring("c", 10) + " ] }");
        course = world().find("course")->get<waypointPlayerPathSystem>();
        frames(3);
        marks = world().first<screenObjectivesSystem>();
        course->setCurrentUser(body);
    }

    void goTo(const std::string& ring) {
        body->transform.setPosition(world().find("course/" + ring)->transform.position());
        frames(5);
    }

    std::string heard() { return course->object().get<witness>()->take(); }
};

TEST_F(courses, areRunByGoingThere) {
    const struct {
        const char* kind;
        std::size_t marked;
        std::vector<std::string> way;
        const char* outcome;
    } cases[] = {{R"("showOneByOne": true)", 1, {"a", "b", "c"}, "complete"},
            {R"("inOrder": true, "useLineRenderer": true)", 3, {"a", "b", "c"}, "complete"},
            {R"("inOrder": true)", 3, {"a", "c"}, "failed"}, {R"("inOrder": false)", 3, {"c", "a", "b"}, "complete"},
            {R"("showOneByOne": true)", 1, {"b", "c"}, ""}};  // what isn't marked isn't reached

    for (const auto& [kind, marked, way, outcome] : cases) {
        SCOPED_TRACE(std::string(kind) + outcome);
        make(kind);
        for (int round = 0; round < 2; ++round) {  // there is a second time
            body->transform.setPosition({});
            course->resetPath();
            frames(2);
            EXPECT_EQ(marks->objectiveList.size(), marked);
            for (const auto& ring : way) goTo(ring);
            EXPECT_EQ(heard(), outcome);
            EXPECT_EQ(course->pathActive, !*outcome);
            if (*outcome) EXPECT_TRUE(marks->objectiveList.empty());
        }
        world().clear(true);
    }
}

TEST_F(courses, endWithTheirTime) {
    make(R"("showOneByOne": true)");
    course->resetPath();
    seconds(1);
    goTo("a");
    EXPECT_NEAR(course->totalSecondsTimer, 24, 0.3f);
    seconds(23);
    EXPECT_EQ(heard(), "");
    seconds(1.5f);
    EXPECT_EQ(heard(), "failed");
    EXPECT_TRUE(marks->objectiveList.empty());
}

TEST_F(courses, areRunByWhoeverStartsThem) {
    make(R"("inOrder": false)");
    const ref<sceneObject> second =
            &build(R"({ "name": "second", "template": "character", "localPosition": [5, 0, 0] })")->transform.find("body")->object();
    frames(3);
    course->resetPath();
    course->setCurrentUser(second);
    EXPECT_EQ(course->currentUser, body) << "he still runs";
    course->resetPath();
    EXPECT_EQ(course->currentUser, second);
    EXPECT_TRUE(course->pathActive);
}

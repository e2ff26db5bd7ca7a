#include "abilities/powers/otherPowers.h"
#include "abilities/stats/drainStatSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "tests/support/playerScene.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class drains : public testScene {
protected:
    drainStatSystem* its = nullptr;
    ref<sceneObject> drainer;

    void make(const std::string& more = "") {
        const auto one = [](const char* name, const char* place) {
            return std::string(R"({ "name": ")") + name + R"(", "localPosition": )" + place
                    + R"(, "sphereCollider": {}, "playerComponentsManager": { "mainPlayerStatsSystem": "." }, "playerStatsSystem": { "statInfoList": [ { "Name": "life", "currentValue": 12 } ] } })";
        };
        drainer = build(
                R"([ { "name": "drainer", "witness": {}, "playerStatsSystem": { "statInfoList": [ { "Name": "life" } ] }, "drainStatSystem": { "drainEnabled": true, "layerToCheck": "all", "activateDrainRoutineDirectly": true,
            "mainCameraTransform": ".", "playerTransform": ".", "mainPlayerStatsSystem": ".", "envetOnEndDrain": [ { "call": "hear", "with": "over" } ],
            "statsInfoList": [ { "statToIncrease": "life", "increaseStatAmount": 3, "drainStatAmount": -5, "statToDrainList": ["life"] } ])"
                + more + " } }, " + one("near", "[0, 0, 6]") + ", " + one("far", "[0, 0, 9]") + " ]");
        its = drainer->get<drainStatSystem>().get();
        frames(2);
        its->checkTargetToDrain();
    }

    static float life(const char* who) { return world().find(who)->get<playerStatsSystem>()->getStatValue("life"); }

    std::string heard() const { return drainer->get<witness>()->take(); }
};

TEST_F(drains, takeBitByBitUntilNothingIsLeft) {
    make();
    seconds(0.5f);
    EXPECT_EQ(life("near"), 7);
    seconds(1);
    EXPECT_TRUE(life("near") == 0 && life("far") == 12 && life("drainer") == 9 && !its->drainActive && heard() == "over");
}

TEST_F(drains, takeFromAllInTheWay) {
    make(R"(, "useSphereCastAll": true, "sphereCastAllRadius": 1)");
    seconds(2);
    EXPECT_TRUE(life("near") == 0 && life("far") == 0 && !its->drainActive);
}

TEST_F(drains, endWithWhoeverWasDrained) {
    for (const bool comesBack : {false, true}) {
        make();
        const auto near = world().find("near");
        comesBack ? near->setActive(false) : world().destroy(near);
        seconds(0.5f);
        EXPECT_TRUE(!its->drainActive && heard() == "over" && (!near || life("near") == 12)) << comesBack;
        world().clear(true);
    }
}

TEST_F(drains, endOnceHoweverTheyAreCutOff) {
    make();
    its->letGo();
    its->letGo();
    drainer->setActive(false);
    drainer->setActive(true);
    seconds(1);
    EXPECT_TRUE(heard() == "over" && life("near") == 12);
}

/// However high their owner stands.
TEST_F(drains, leaveWhomTheyPullUpright) {
    make(R"(, "moveObjectCloserToPlayer": true)");
    drainer->transform.move({0, 5, 0});
    its->setMoveObjectActiveState(true);
    seconds(0.5f);
    const transform& near = world().find("near")->transform;
    EXPECT_LT(near.position().z, 5);
    EXPECT_LT(angleBetween(near.up(), vector3::up), 1);
}

using drainingInPlay = playerScene;

TEST_F(drainingInPlay, takesFromWhoStandsInFrontNotBehindOnesBack) {
    makePlayer("character",
            R"({ "name": "behind", "template": "npc/withFists", "localPosition": [0, 0, -1.6] }, { "name": "front", "template": "npc/withFists", "localPosition": [0, 0, 5] })");
    seconds(0.5f);
    part<drainStatSystem>()->checkTargetToDrain();
    EXPECT_TRUE(part<drainStatSystem>()->currentObjectDetected == world().find("front/body"));
}

/// The camera looks past his shoulder.
TEST_F(drainingInPlay, takesFromWhoStandsStraightAhead) {
    makePlayer("arena/player", R"({ "name": "front", "template": "npc/withFists", "localPosition": [0, 0, 4] })");
    seconds(0.5f);
    part<drainStatSystem>()->checkTargetToDrain();
    EXPECT_TRUE(part<drainStatSystem>()->currentObjectDetected == world().find("front/body"));
}

/// One that he stands at, and one beside his view.
TEST_F(drainingInPlay, takesFromNobodyBehindAWall) {
    for (const char* wall : {R"("localPosition": [0.8, 4, 0.22], "localRotation": [0, -15, 0], "boxCollider": { "size": [1, 8, 40] })",
                 R"("localPosition": [0.9, 4, 7], "boxCollider": { "size": [0.2, 8, 12] })"}) {
        world().clear(true);
        makePlayer("character",
                std::string("{ ") + wall + R"( }, { "name": "foe", "template": "npc/withFists", "localPosition": [1.4, 0, 7] })");
        seconds(0.3f);
        part<drainStatSystem>()->checkTargetToDrain();
        EXPECT_FALSE(part<drainStatSystem>()->drainActive) << wall;
    }
}

TEST_F(drainingInPlay, takesFromAllAheadAlsoWithoutAWallBehindThem) {
    makePlayer("character",
            R"({ "name": "one", "template": "npc/withFists", "localPosition": [0, 0, 5] }, { "name": "other", "template": "npc/withFists", "localPosition": [1.5, 0, 6] })",
            R"("children": [ { "name": "body", "drainStatSystem": { "useSphereCastAll": true, "sphereCastAllRadius": 3 } } ])");
    seconds(0.5f);
    part<drainStatSystem>()->checkTargetToDrain();
    EXPECT_EQ(part<drainStatSystem>()->detectedSceneObjectList.size(), 2u);
}

TEST_F(drainingInPlay, saysWhenThereIsNobody) {
    makePlayer("character");
    const auto ear = world().create("ear")->add<witness>();
    part<otherPowers>()->eventOnNothingDone.bind(ear, "hear");
    part<drainStatSystem>()->checkTargetToDrain();
    EXPECT_EQ(ear->take(), "Nothing there");
}

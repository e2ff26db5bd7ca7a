#include "ai/graph/Ai.h"
#include "ai/graph/agent/AiAgentGenericContext.h"
#include "ai/graph/agent/NavAgentMovement.h"
#include "ai/graph/agent/scanners.h"
#include "ai/graph/scorers/agentScorers.h"
#include "ai/graph/scorers/positionScorers.h"
#include "ai/graph/tasks/agentTasks.h"
#include "ai/support/tasks/TaskHandler.h"
#include "platform/navigation/navigationAgent.h"
#include "tests/support/allocations.h"
#include "tests/support/deeds.h"
#include "tests/support/testScene.h"

using namespace PlixModules::PlixCognet;
using namespace PlixModules::PlixCognet::Content;

/// Somebody on a floor of 40 m, with one utility; its tasks, scorers and variables are written here.
class agents : public testScene {
protected:
    ref<sceneObject> who;
    ref<Ai> mind;

    void live(const std::string& tasks, const std::string& variables = "{}", const std::string& his = "", const std::string& others = "") {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } },
            { "name": "first", "localPosition": [3, 0, 0] }, { "name": "second", "localPosition": [0, 0, 4] }, { "name": "third", "localPosition": [-3, 0, 0] }, )"
                + others + R"(
            { "name": "mind", "AiGraph": {}, "AiVariables": )"
                + variables + R"(, "children": [ { "name": "what now", "StageNode": {}, "FirstUtilityWinsStage": {},
                "children": [ { "name": "it", "SumAiUtility": {}, "children": [ )"
                + tasks + (tasks.empty() ? "" : ", ") + R"({ "name": "last", "FixedAiScorer": { "score": 0 } } ] } ] } ] },
            { "name": "who", "localPosition": [1, 0, 1], "capsuleCollider": { "radius": 0.3, "height": 1.8, "center": [0, 0.9, 0] }, "rigidBody": { "isKinematic": true },
                "layer": "Ignore Raycast",
              "NavAgentMovement": {}, "PhysicsMovementScanner": { "groundLayerMask": ["Default"], "obstaclesLayerMask": ["Obstacle"], "scannerResolution": 1 },
              "PhysicsEnvironmentScanner": { "scannerLayerMask": ["Default"] }, "AiAgent": {},
              "AiAgentGenericContext": { "waypoints": ["scene:first", "scene:second", "scene:third"] }, "Ai": { "aiGraph": "scene:mind", "contextProvider": "." )"
                + his + " } } ]");
        who = world().find("who");
        mind = who->get<Ai>();
        frames(1);
    }

    template <class T>
    T& part() const {
        return *mind->MainAiGraph()->object().getBelow<T>();
    }

    float score(AiScorer& s) const { return s.Score(-1); }

    NavAgentMovement& movement() const { return *who->get<NavAgentMovement>(); }

    void decide() const {
        for (const auto& t : mind->MainAiGraph()->object().allBelow<AiTask>()) t->Exec(-1);
    }
};

TEST_F(agents, walkFromPlaceToPlace) {
    atAllRates([&] {
        live(R"({ "name": "there", "AtDestinationScorer": {} }, { "name": "on", "GoToNextWaypoint": { "loop": { "DefaultBoolProvider": { "value": true } } } })");
        std::string seen;
        for (int i = 0; i < 40; ++i) {
            seconds(0.5f);
            const vector3 at = who->transform.position();
            for (const char* const place : {"first", "second", "third"})
                if (distance(at, world().find(place)->transform.position()) < 0.4f && !seen.ends_with(place)) seen += place;
        }
        EXPECT_TRUE(seen.starts_with("firstsecondthirdfirst")) << seen;
    });
}

TEST_F(agents, goThroughTheirWaypointsInOrder) {
    const struct {
        const char* loop;
        const char* order;
    } cases[] = {{"true", "012012"}, {"false", "012101"}};

    for (const auto& c : cases) {
        live(R"({ "name": "on", "GoToNextWaypoint": { "loop": { "DefaultBoolProvider": { "value": )" + std::string(c.loop) + " } } } }");
        mind->setEnabled(false);
        std::string order;
        for (int i = 0; i < 6; ++i) {
            decide();
            for (int w = 0; w < 3; ++w)
                if (movement().Destination() == who->get<AiAgentGenericContext>()->GetWaypointPosition(w)) order += toText(w);
        }
        EXPECT_EQ(order, c.order);
        world().clear(true);
    }
}

TEST_F(agents, chooseTheBestPlaceAtOnceOrBitByBit) {
    for (const bool bitByBit : {false, true}) {
        live(R"({ "name": "search", "ScanAndMoveToBestPosition": { "scanDistance": 4, "loadBalancedTask": )"
                        + std::string(bitByBit ? "true" : "false") + R"(,
            "positionScansPerTick": 30, "parametersPerTick": 30 },
            "children": [ { "name": "far from home", "ProximityToPosition": { "distance": { "DefaultFloatProvider": { "value": 60 } },
                "positionToMeasure": { "VariableVector3Provider": { "variableName": "home" } } } } ] })",
                R"({ "vectors3": [ { "name": "home", "value": [-20, 0, 0.5] } ] })");
        auto& search = part<AiTask>();
        mind->setEnabled(false);
        if (!bitByBit) decide();
        else {
            ASSERT_TRUE(search.StartExecutingInternal());
            int turns = 0;
            while (search.IsExecuting() && turns < 20) frames(1), ++turns;
            EXPECT_EQ(turns, 6) << "81 places in three turns, and in three more they are rated";
        }
        EXPECT_EQ(movement().Destination(), (vector3{5, 0, 5})) << "the first corner of those that are farthest";
        world().clear(true);
    }
}

TEST_F(agents, keepTheirDestinationFree) {
    live(R"({ "name": "stay", "MoveToBestPosNearMe": { "distToTarget": 1 }, "children": [ { "name": "near", "SimpleProximityToMeAiScorerParams": { "scorerType": "Subtract" } } ] })",
            "{}", "", R"({ "name": "rock", "localPosition": [2.6, 0, 1], "layer": "Obstacle", "sphereCollider": { "isTrigger": true } },
            { "name": "crate", "localPosition": [-0.8, 0.5, -0.8], "boxCollider": { "size": [2.4, 1, 2.4] } }, )");
    mind->setEnabled(false);
    for (int i = 0; i < 3; ++i) {
        decide();
        frames(2);
        EXPECT_EQ(movement().Destination(), (vector3{1, 0, 1})) << "his own mark does not drive him away";
    }
    const auto& around = *who->get<Scanners::PhysicsMovementScanner>()->FindWalkablePositions({1, 0, 1}, 1);
    EXPECT_EQ(around.size(), 7u) << "one of the nine lies at the rock, and one on the crate";
    EXPECT_EQ(movement().DestinationBlocker()->name, "who destination blocker");
    movement().ReserveDestinationPosition(false);
    EXPECT_FALSE(movement().DestinationBlocker());
    movement().Destination({8, 1, 1});
    EXPECT_FALSE(movement().AtDestination());
    movement().Destination({1.1f, 1, 1});
    EXPECT_TRUE(movement().AtDestination()) << "height does not count";
    movement().MovementSpeed(0);
    movement().Destination({8, 1, 1});
    seconds(1);
    EXPECT_FALSE(movement().AtDestination());
    seconds(1.5f);
    EXPECT_TRUE(movement().AtDestination()) << "in a crowd nobody waits for ever";
}

TEST_F(agents, hearWhatComesAndGoes) {
    live(R"({ "name": "look", "AiScanSurrounding": { "scanRange": { "DefaultFloatProvider": { "value": 5 } } } })", "{}", "",
            R"({ "name": "tree", "localPosition": [3, 0, 1],
        "sphereCollider": {}, "Obstacle": {} }, )");
    mind->setEnabled(false);
    const auto note = who->add<sightNote>();
    who->get<AiAgent>()->OnNewObjectDetected().add({note.get(), &sightNote::came});
    who->get<AiAgent>()->OnObjectNotDetectedAnymore().add({note.get(), &sightNote::left});
    const auto tree = world().find("tree");
    for (const float x : {3.f, 2.f, 12.f, 13.f, 3.f}) tree->transform.setPosition({x, 0, 1}), decide();
    EXPECT_EQ(note->heard, "+tree -tree +tree ");
    EXPECT_EQ(who->get<AiAgentGenericContext>()->NearbyObjects().size(), 1u);
}

TEST_F(agents, rateHowThingsStand) {
    using namespace AI::Scorers;
    live(R"({ "name": "a", "AtDestinationScorer": { "not": true } }, { "name": "b", "IsCloserOrFurtherThan": { "distance": 4, "closerThan": false, "furtherThan": true,
        "firstPosition": { "MyPositionProvider": {} }, "secondPosition": { "DestinationProvider": {} } } },
        { "name": "c", "ProximityToDestinationScorer": { "distance": 8, "score": 2 } }, { "name": "d", "MoveTargetIsNullScorer": {} },
            { "name": "e", "VariableBool": { "variableName": "ready", "expectedBoolValue": true } },
        { "name": "f", "IsAiJobRunning": { "jobName": "TestAiJob" } }, { "name": "g", "RandomChanceForScore": { "chancePerSecond": { "DefaultFloatProvider": { "value": 100 } } } },
        { "name": "h", "CompareNumber": { "property": "WaypointsCount", "valueComparison": "Higher", "value": 2 } },
            { "name": "i", "DistanceBetweenTwoPositions": { "maxDistance": { "DefaultFloatProvider": { "value": 8 } },
          "firstPosition": { "DefaultVector3Provider": { "value": [0, 9, 0] } }, "secondPosition": { "DefaultVector3Provider": { "value": [1, 0, -1] } },
              "curve": { "DefaultCurveProvider": {} } } },
        { "name": "job", "TestAiJob": {} }, { "name": "follow", "CallMethod": { "methodName": "GetContext" } })",
            R"({ "bools": [ { "name": "ready", "value": true } ] })");
    mind->setEnabled(false);
    const auto scores = [&] {
        std::string all;
        for (const auto& s : part<AiUtility>().scorers) all += toText(s->Score(-1)) + " ";
        return all;
    };
    seconds(1);
    EXPECT_EQ(scores(), "0 0 0 1 1 0 1 1 0.25 0 ");
    movement().Destination({1, 0, 7});
    who->get<AiAgentGenericContext>()->FollowTarget(&world().find("first")->transform);
    decide();
    EXPECT_EQ(scores(), "1 1 1.5 0 1 1 0 1 0.25 0 ");
    seconds(1);
    EXPECT_FALSE(who->get<AiAgentGenericContext>()->AiJobHandler()->IsBusy()) << "the job has ended itself";
}

TEST_F(agents, decideWithoutTakingMemory) {
    live(R"({ "name": "there", "AtDestinationScorer": {} }, { "name": "looks", "AiScanSurrounding": { "scanRange": { "DefaultFloatProvider": { "value": 5 } } } },
        { "name": "wanders", "AIWander": {} },
        { "name": "waits", "Block": { "waitTime": { "DefaultFloatProvider": { "value": 0.01 } } } }, { "name": "job", "waitingJob": {} })");
    const auto graph = mind->MainAiGraph();
    const auto config = std::make_shared<AiGraphConfig>();
    config->useCustomLoadBalancerConfig = true;
    graph->RegisterToLoadBalancingSystem(config);
    who->get<navigationAgent>()->setEnabled(false);  // ways are the platform's affair, and so is who touches his mark
    movement().ReserveDestinationPosition(false);
    seconds(2);
    const long before = allocations();
    frames(200);
    EXPECT_EQ(allocations() - before, 0);
}

TEST_F(agents, passOverAWaypointThatIsGone) {
    expectLog("an empty reference to a transform");
    for (const char* const loop : {"true", "false"}) {
        live(R"({ "name": "always", "FixedAiScorer": {} }, { "name": "on", "GoToNextWaypoint": { "loop": { "DefaultBoolProvider": { "value": )"
                + std::string(loop) + " } } } }");
        world().destroyNow(world().find("second"));
        bool reachesThird = false;
        for (int i = 0; i < 40; ++i) {
            seconds(0.1f);
            reachesThird = reachesThird || movement().Destination() == vector3{-3, 0, 0};
        }
        EXPECT_TRUE(reachesThird);
        world().clear(true);
    }
}

TEST_F(agents, leaveNoMarkWhileTheySleep) {
    live("");
    const auto mark = movement().DestinationBlocker();
    who->setActive(false);
    EXPECT_FALSE(mark->isActive());
    who->setActive(true);
    EXPECT_TRUE(mark->isActive());
}

TEST_F(agents, thinkForSomebodyElseWhenTheFirstIsGone) {
    live(R"({ "name": "always", "FixedAiScorer": {} }, { "name": "wait", "Block": { "waitTime": { "DefaultFloatProvider": { "value": 0.5 } } } }, { "name": "then", "deed": {} })");
    const auto other = build(R"({ "name": "other", "AiAgentGenericContext": {} })")->get<AiAgentGenericContext>();
    seconds(0.6f);
    deed::done.clear();
    const auto graph = mind->MainAiGraph();
    for (int i = 0; i < 50 && !graph->BlockingTask(); ++i) frames(1);
    world().destroyNow(who->get<AiAgentGenericContext>());
    seconds(2);
    deed::done.clear();
    mind->UpdateGraphsContext(other);
    seconds(3);
    EXPECT_NE(deed::done, "");
}

TEST_F(agents, goToTheMiddleOfTheWorld) {
    live(R"({ "name": "home", "MoveToPosition": { "position": { "VariableTransformPositionProvider": { "transformName": "home" } } } }, { "name": "always", "FixedAiScorer": {} })",
            "{}", R"(, "references": [ { "name": "home", "value": "scene:home" } ])", R"({ "name": "home" }, )");
    seconds(3);
    EXPECT_LT(length(who->transform.position()), 0.3f);
}

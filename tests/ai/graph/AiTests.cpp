#include "ai/graph/Ai.h"
#include "ai/graph/scorers/agentScorers.h"
#include "damage/health.h"
#include "tests/support/deeds.h"
#include "tests/support/mindScene.h"

using namespace PlixModules::PlixCognet;

/// Characters whose graph is written here, as a writer of scenes would.
class writtenMinds : public mindScene {
protected:
    ref<sceneObject> who;

    void SetUp() override { deed::done.clear(); }

    static std::string graph(const std::string& nodes, const char* name = "thoughts", const std::string& variables = "{}") {
        return ", { \"name\": \"" + std::string(name) + "\", \"AiGraph\": {}, \"AiVariables\": " + variables + ", \"children\": [ " + nodes
                + " ] }";
    }

    /// One utility that always wins.
    static std::string always(const std::string& things) {
        return R"({ "name": "what now", "StageNode": {}, "FirstUtilityWinsStage": {}, "children": [ { "name": "it", "FixedScoreAiUtility": {}, "children": [ )"
                + things + " ] } ] }";
    }

    void live(const std::string& scene) {
        floor(scene);
        who = &someone("who", {1, 0, 1},
                R"(, "CharacterAi": { "useFieldOfView": false }, "children": [ { "name": "mind", "Ai": { "aiGraph": "scene:thoughts" } } ])")
                       .object();
        frames(2);
    }

    PlixVorhalAI::CharacterAi& brain() const { return *who->get<PlixVorhalAI::CharacterAi>(); }

    float score(const char* named) const {
        for (const auto& s : brain().Ai()->MainAiGraph()->object().allBelow<AiScorer>())
            if (s->object().name == named) return s->Score(-1);
        ADD_FAILURE() << "no scorer is called " << named;
        return 0;
    }
};

TEST_F(writtenMinds, keepTheirEyesOnTheTargetWhileOneOfTwoStillAims) {
    live(R"(, { "name": "foe", "localPosition": [1, 0, 9], "layer": "Ignore Raycast", "sphereCollider": { "center": [0, 1, 0] }, "TargetTest": {} })"
            + graph(R"({ "name": "what now", "StageNode": {}, "FirstUtilityWinsStage": {}, "children": [ { "name": "it", "SumAiUtility": {}, "children": [
        { "name": "sees one", "HasTarget": {} },
        { "name": "short", "AimTowardTarget": { "timeInRightAngleToFinishAiming": 0.5 } }, { "name": "long", "AimTowardTarget": { "name": "stare", "timeInRightAngleToFinishAiming": 9 } },
        { "name": "stares", "IsAiJobRunning": { "jobName": "stare" } },
        { "name": "aside", "MoveToPosition": { "position": { "DefaultVector3Provider": { "value": [-20, 0, 1] } } } }, { "name": "once", "Block": { "waitTime": { "DefaultFloatProvider": { "value": 99 } } } } ] } ] })"));
    const auto foe = world().find("foe");
    seconds(4);
    const vector3 way = foe->transform.position() - who->transform.position();
    EXPECT_LT(angleBetween(who->transform.forward(), way), 20) << "he walks sideways";
    EXPECT_EQ(score("stares"), 1) << "that one has a name of its own";
}

TEST_F(writtenMinds, goOnFollowingWhenTheyAreStruck) {
    live(R"(, { "name": "leader", "localPosition": [9, 0, 9] }, { "name": "foe", "localPosition": [-12, 0, -12], "Obstacle": {} }, { "name": "another", "localPosition": [-12, 0, 12], "Obstacle": {} })"
            + graph(always(R"({ "name": "follow", "MoveToMoveTarget": {} })")));
    const auto leader = world().find("leader");
    brain().FollowTarget(&leader->transform);
    const auto strike = [&](const char* by) {
        who->get<PlixVorhalAI::Character>()->ReceiveDamage(5, world().find(by)->get<component>());
        seconds(1);
        return brain().FollowTarget()->object().name;
    };
    EXPECT_EQ(strike("foe"), "leader");
    brain().FollowTarget({});
    EXPECT_EQ(strike("foe"), "foe");
    EXPECT_EQ(strike("another"), "another") << "he leads nobody who only looked for him";
    who->get<health>()->takeConstantDamage(5);
    EXPECT_EQ(brain().FollowTarget()->object().name, "another") << "who burns does not look for himself";
}

TEST_F(writtenMinds, rememberPlacesWhileTheyLookElsewhere) {
    live(graph(always(R"({ "name": "here", "ScanWalkablePositions": { "variablePositions": "here" } },
        { "name": "there", "ScanWalkablePositions": { "variablePositions": "there", "position": { "DefaultVector3Provider": { "value": [20, 0, 20] } } } })")));
    seconds(2);
    const auto& here = *brain().Ai()->MainGraphAiVariables()->GetVector3List("here");
    ASSERT_FALSE(here.empty());
    EXPECT_LT(distance(here.front(), who->transform.position()), 6);
}

TEST_F(writtenMinds, areNearNobodyWhereNobodyIs) {
    live(graph(always(
            R"({ "name": "near", "IsCloserOrFurtherThan": { "distance": 5, "firstPosition": { "MyPositionProvider": {} }, "secondPosition": { "TargetPositionProvider": {} } } },
        { "name": "there", "ScanAndMoveToBestPosition": { "position": { "TargetPositionProvider": {} } }, "children": [ { "name": "any", "RandomScoreVector3": {} } ] })")));
    EXPECT_EQ(score("near"), 0) << "the middle of the world is no enemy";
    who->transform.setPosition({14, 0, 14});
    seconds(2);
    const vector3 goal = brain().Movement()->Destination();
    EXPECT_TRUE(goal == vector3::zero || distance(goal, {14, 0, 14}) < 8) << goal.x << " " << goal.z;
}

TEST_F(writtenMinds, knowWhatANestedGraphBringsAlong) {
    live(graph(R"({ "name": "deep", "GraphNode": { "graphReference": "scene:greeting" } })")
            + graph(R"({ "name": "what now", "StageNode": {}, "FirstUtilityWinsStage": {}, "children": [
        { "name": "it", "SumAiUtility": {}, "children": [ { "name": "polite", "VariableBool": { "variableName": "polite", "expectedBoolValue": true } }, { "name": "hello", "deed": {} } ] } ] })",
                    "greeting", R"({ "bools": [ { "name": "polite", "value": true } ] })"));
    seconds(2);
    EXPECT_NE(deed::done, "");
}

TEST_F(writtenMinds, compareNamesOfStates) {
    live(graph(always(R"({ "name": "calm", "CompareString": { "property": "CharacterState", "value": "Normal" } })")));
    EXPECT_EQ(score("calm"), 1);
}

TEST_F(writtenMinds, tellTwoJobsOfAKindApart) {
    live(graph(always(
            R"({ "name": "kicks", "IsAiJobRunning": { "jobName": "kick" } }, { "name": "punches", "IsAiJobRunning": { "jobName": "punch" } },
        { "name": "kick", "waitingJob": { "name": "kick", "turns": 999 } }, { "name": "punch", "waitingJob": { "name": "punch", "enabled": false } })")));
    seconds(2);
    EXPECT_EQ(score("kicks"), 1);
    EXPECT_EQ(score("punches"), 0);
}

TEST_F(writtenMinds, areNotToldThatWhatIsRefusedCanBeThere) {
    expectAnyLog();
    live(graph(
            R"({ "name": "check", "ConditionNode": {}, "children": [ { "name": "one", "FixedAiScorer": {} }, { "name": "two", "FixedAiScorer": {} },
        { "name": "both", "SumAiUtility": {}, "children": [ { "name": "x", "deed": {} } ] } ] })"));
    for (const auto& l : logged())
        EXPECT_FALSE(l.text.find("'two'") != l.text.npos && l.text.find("there can be AiScorer") != l.text.npos) << l.text;
    for (const auto& l : logged()) EXPECT_FALSE(l.text.find("'both'") != l.text.npos && l.text.find("AiUtility") != l.text.npos) << l.text;
}

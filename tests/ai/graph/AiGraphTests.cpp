#include "ai/graph/Ai.h"
#include "ai/graph/agent/AiAgentGenericContext.h"
#include "tests/support/deeds.h"
#include "tests/support/testScene.h"

using namespace PlixModules::PlixCognet;

/// Somebody who thinks by a graph that is written here. His turns are given by hand.
class thinkers : public testScene {
protected:
    ref<AiGraph> graph;
    ref<Ai> mind;

    void SetUp() override { deed::done.clear(); }

    /// The nodes of a graph called "g"; other graphs may stand before it.
    ref<AiGraph> think(const std::string& nodes, const std::string& settings = "", const std::string& others = "") {
        build("[ " + others + "{ \"name\": \"g\", \"AiGraph\": {}, \"children\": [ " + nodes + " ] }, "
            "{ \"name\": \"who\", \"AiAgentGenericContext\": {}, \"Ai\": { \"aiGraph\": \"scene:g\", \"contextProvider\": \".\"" + settings + " } } ]");
        mind = world().find("who")->get<Ai>();
        frames(1);
        return graph = mind->MainAiGraph();
    }

    std::string turn(int count = 1) {
        for (deed::done.clear(); count--;) {
            graph->UnregisterFromLoadBalancingSystem();
            const auto config = std::make_shared<AiGraphConfig>();
            config->useCustomLoadBalancerConfig = true;  // a turn in each frame
            graph->RegisterToLoadBalancingSystem(config);
            frames(1);
            if (graph) graph->UnregisterFromLoadBalancingSystem();
        }
        return deed::done;
    }

    static std::string stage(const std::string& name, const std::string& utilities, const char* kind = "FirstUtilityWinsStage") {
        return "{ \"name\": \"" + name + "\", \"StageNode\": {}, \"" + kind + "\": {}, \"children\": [ " + utilities + " ] }";
    }

    static std::string utility(const std::string& name, const std::string& score, const std::string& next = "",
            const std::string& more = "") {
        return "{ \"name\": \"" + name + "\", \"FixedScoreAiUtility\": { \"score\": " + score
                + (next.empty() ? "" : ", \"next\": \"../../" + next + "\"") + " }, \"children\": [ { \"name\": \"" + name
                + "!\", \"deed\": {} }" + more + " ] }, ";
    }
};

TEST_F(thinkers, chooseByTheirStage) {
    const struct {
        const char* kind;
        std::vector<const char*> scores;
        const char* wins;
    } cases[] = {{"HighestUtilityWinsStage", {"0.5", "0.5", "0.2"}, "0! "}, {"HighestUtilityWinsStage", {"-1", "-3"}, ""},
            {"HighestUtilityWinsStage", {"-0.5"}, "0! "}, {"FirstUtilityWinsStage", {"0", "0.1", "5"}, "1! "},
            {"FirstUtilityWinsStage", {"0", "-1"}, ""}};

    for (const auto& c : cases) {
        std::string utilities;
        for (std::size_t i = 0; i < c.scores.size(); ++i) utilities += utility(std::to_string(i), c.scores[i]);
        think(stage("only", utilities, c.kind));
        EXPECT_EQ(turn(), c.wins) << c.kind << " " << c.scores[0];
        world().clear(true);
    }
}

TEST_F(thinkers, addUpWhatTheirScorersSay) {
    expectLog("'s' has only 0 to multiply or divide");
    const auto opinions = [](std::initializer_list<std::pair<const char*, float>> list) {
        std::string all;
        for (const auto& [how, score] : list)
            all += "{ \"name\": \"s\", \"opinion\": { \"scorerType\": \"" + std::string(how) + "\", \"score\": " + std::to_string(score)
                    + " } }, ";
        return all;
    };

    const struct {
        const char* kind;
        std::string scorers;
        float total;
        int lastAsked;
    } cases[] = {{"SumAiUtility", opinions({{"Add", 2}, {"Multiply", 3}, {"Subtract", 1}}), 5, 1},
            {"SumAiUtility", opinions({{"Multiply", 3}}), 0, 1},
            {"AllOrNothingAiUtility", opinions({{"Add", 2}, {"Add", 0}, {"Add", 3}}), 0, 0},
            {"AllOrNothingAiUtility", opinions({{"Add", 2}, {"Add", 3}}), 5, 1}};

    for (const auto& c : cases) {
        think(stage("only", "{ \"name\": \"u\", \"" + std::string(c.kind) + "\": {}, \"children\": [ " + c.scorers + " ] }"));
        turn();
        const auto u = graph->object().getBelow<AiUtility>();
        EXPECT_EQ(u->lastScore, c.total);
        EXPECT_EQ(dynamic_cast<opinion&>(*u->scorers.back()).asked, c.lastAsked);
        world().clear(true);
    }
}

TEST_F(thinkers, walkFromNodeToNode) {
    think(stage("first", utility("no", "0") + utility("yes", "1", "check")) + R"(,
        { "name": "check", "ConditionNode": { "falseTasks": ["b"], "whenTrue": "../last", "whenFalse": "../other" }, "children": [ { "name": "is", "opinion": {} },
            { "name": "a", "deed": {} }, { "name": "b", "deed": {} } ] }, )"
            + stage("last", utility("end", "1")) + ", " + stage("other", utility("else", "1")));
    EXPECT_EQ(turn(), "yes! a end! ");
    auto& is = *graph->object().getBelow<opinion>();
    is.score = 0;
    EXPECT_EQ(turn(), "yes! b else! ");
    is.score = -1;
    EXPECT_EQ(turn(), "yes! a end! ") << "anything but 0 is true";
    graph->GraphStepsPerUpdate(1);
    EXPECT_EQ(turn(), "yes! ");
    EXPECT_EQ(turn(), "a ");
    EXPECT_EQ(turn(2), "end! yes! ");
    graph->GraphStepsPerUpdate(0);
    EXPECT_EQ(turn(), "");
}

TEST_F(thinkers, waitForARunningTask) {
    think(stage("first", utility("go", "1", "last", R"(, { "name": "slow", "deed": { "takesTime": true } },
        { "name": "then", "deed": {} })"))
            + ", " + stage("last", utility("end", "1")));
    EXPECT_EQ(turn(), "go! slow… ");
    EXPECT_EQ(turn(3), "") << "it waits";
    auto& slow = dynamic_cast<deed&>(*graph->LastTask());
    deed::done.clear();
    slow.StopExecuting();
    EXPECT_EQ(deed::done, "then end! ") << "within the call that ended it";
    EXPECT_EQ(turn(), "go! slow… ");
    deed::done.clear();
    world().destroyNow(&slow.object());
    EXPECT_EQ(deed::done, "then end! ") << "a task that is gone holds up nobody";
}

TEST_F(thinkers, mayComeBackToTheTaskThatTheyWaitedFor) {
    think(R"({ "name": "round", "ConditionNode": { "whenTrue": "." }, "children": [ { "name": "slow", "deed": { "takesTime": true } } ] })");
    turn();
    for (int i = 0; i < 3; ++i) {
        deed::done.clear();
        ASSERT_TRUE(graph->LastTask()->IsExecuting());
        graph->LastTask()->StopExecuting();
        EXPECT_EQ(deed::done, "slow… ");
    }
}

TEST_F(thinkers, stopAltogether) {
    const std::string slow = R"(, { "name": "slow", "deed": { "takesTime": true } }, { "name": "then", "deed": {} })";
    think(stage("first", utility("go", "1", "", slow)));
    turn();
    const auto task = graph->LastTask();
    deed::done.clear();
    mind->setEnabled(false);
    EXPECT_FALSE(task->IsExecuting() || graph->BlockingTask());
    EXPECT_EQ(deed::done, "") << "nothing resumes by itself";
    seconds(2);
    EXPECT_EQ(deed::done, "");
    mind->setEnabled(true);
    EXPECT_EQ(turn(), "go! slow… ") << "he thinks anew";
    world().destroyNow(world().find("who"));
    deed::done.clear();
    frames(2);
    EXPECT_FALSE(task || graph);
    EXPECT_EQ(deed::done, "");
}

TEST_F(thinkers, mayBeSwitchedOffByTheirOwnTask) {
    think(stage("first",
            utility("go", "1", "", R"(, { "name": "off", "deed": { "switchesOff": "scene:who" } }, { "name": "then", "deed": {} })")));
    EXPECT_EQ(turn(), "go! off ");
    frames(60);
    EXPECT_EQ(deed::done, "go! off ");
}

TEST_F(thinkers, nestGraphs) {
    const std::string inner =
            R"({ "name": "inner", "AiGraph": {}, "AiVariables": { "bools": [ { "name": "own", "value": true } ] }, "children": [ )"
            + stage("deep", utility("in", "1", "", R"(, { "name": "slow", "deed": { "takesTime": true } })")) + " ] }, ";
    const std::string middle =
            R"({ "name": "middle", "AiGraph": {}, "children": [ { "name": "down", "GraphNode": { "graphReference": "scene:inner" } } ] }, )";
    think(stage("first", utility("out", "1", "down")) + R"(, { "name": "down", "GraphNode": { "graphReference": "scene:middle" } })", "",
            inner + middle);
    ASSERT_EQ(graph->SubGraphs().size(), 2u);
    EXPECT_EQ(graph->SubGraphs()[1]->object().name, "inner");
    EXPECT_EQ(graph->SubGraphs()[1]->GraphAiVariables(), graph->GraphAiVariables());
    graph->GraphAiVariables()->SetInt("shared", 3);
    EXPECT_EQ(graph->SubGraphs()[1]->GraphAiVariables()->GetInt("shared"), 3);
    EXPECT_EQ(graph->SubGraphs()[1]->Context(), graph->Context());
    EXPECT_EQ(turn(), "out! in! slow… ");
    EXPECT_EQ(turn(), "") << "the innermost holds up all";
    const auto innermost = graph->SubGraphs()[1];
    innermost->LastTask()->StopExecuting();
    EXPECT_EQ(turn(), "out! in! slow… ") << "from its root";
    world().destroyNow(&innermost->object());  // in mid-task
    EXPECT_FALSE(graph->SubGraphBlockingTask());
    EXPECT_EQ(turn(), "out! ");
    const auto all = graph->SubGraphs();
    world().destroyNow(mind);
    frames(2);
    EXPECT_FALSE(graph || all[0]);
}

TEST_F(thinkers, goOnWhenSomethingFails) {
    expectLog("this deed fails");
    expectLog("no opinion");
    expectLog("this job fails");
    think(stage("first",
            "{ \"name\": \"lost\", \"SumAiUtility\": {}, \"children\": [ { \"name\": \"wrong\", \"opinion\": { \"fails\": true } } ] }, "
                    + utility("go", "1", "",
                            R"(, { "name": "broken", "deed": { "fails": true } }, { "name": "job", "waitingJob": { "fails": true } }, { "name": "then", "deed": {} })")));
    EXPECT_EQ(turn(3), "go! broken then go! broken then go! broken then ");
    EXPECT_EQ(std::count_if(logged().begin(), logged().end(), [](const logLine& l) { return l.level == severity::error; }), 3)
            << "each is told once";
}

TEST_F(thinkers, haveTheirTurnsTwiceASecond) {
    think(stage("first", utility("go", "1")));
    seconds(1);
    deed::done.clear();
    seconds(5);
    EXPECT_EQ(deed::done.size() / 4, 10u) << deed::done;
    EXPECT_EQ(dynamic_cast<deed&>(*graph->LastTask()).lastTime, -1);
}

TEST_F(thinkers, areToldEachSlip) {
    for (const char* const told : {"'lamp' is no node", "'early' (opinion) has no place here; there can be AiUtility",
                 "no place here; there can be AiScorer, AiTask", "No node leads to 'alone'", "needs a stage that chooses",
                 "with no IAiGraphElement", "Its tasks are never done", "Only the first part here counts"})
        expectLog(told);
    build(R"({ "name": "slips", "AiGraph": {}, "children": [
        { "name": "first", "StageNode": {}, "FirstUtilityWinsStage": {}, "children": [ { "name": "early", "opinion": {} },
            { "name": "u", "SumAiUtility": {}, "children": [ { "name": "v", "SumAiUtility": {} }, { "name": "nothing" } ] },
            { "name": "w", "SumAiUtility": {}, "children": [ { "name": "both", "deed": {}, "opinion": {} } ] } ] },
        { "name": "lamp" }, { "name": "alone", "StageNode": {} } ] })");
    expectLog("contains itself");
    build(R"([ { "name": "ring", "AiGraph": {}, "children": [ { "name": "again", "GraphNode": { "graphReference": "scene:ring" } } ] },
        { "name": "dizzy", "AiAgentGenericContext": {}, "Ai": { "aiGraph": "scene:ring", "contextProvider": "." } } ])");
    expectLog("goes round in circles");
    think(R"({ "name": "round", "ConditionNode": { "whenTrue": "../and" } }, { "name": "and", "ConditionNode": { "whenTrue": "../round" } })");
    turn(2);
}

TEST_F(thinkers, keepTheirWaysWhenAnotherUtilityGoes) {
    think(stage("first", utility("a", "0", "x") + utility("b", "1", "y") + utility("c", "1")) + ", " + stage("x", utility("X", "1")) + ", "
            + stage("y", utility("Y", "1")));
    EXPECT_EQ(turn(), "b! Y! ");
    world().destroyNow(graph->object().getBelow<AiUtility>());
    graph->UpdateContext(graph->Context());
    EXPECT_EQ(turn(), "b! Y! ");
}

#include "ai/graph/AiVariables.h"
#include "ai/graph/reflected/propertyScorers.h"
#include "tests/support/deeds.h"
#include "tests/support/testScene.h"
#include <thread>

using namespace PlixModules::PlixCognet;

class variables : public testScene {};

TEST_F(variables, areKnownByKindAndName) {
    const auto store = build(
            R"({ "name": "store", "AiVariables": { "bools": [ { "name": "a", "value": true } ], "floats": [ { "name": "x", "value": 2.5 } ],
        "vectors3Lists": [ { "name": "p", "value": [ [1, 2, 3], [4, 5, 6] ] } ], "engineObjects": [ { "name": "me", "value": "." } ] } })")
                               ->get<AiVariables>();
    EXPECT_EQ(store->GetAllVariablesAsStrings(),
            (std::vector<std::string>{"a: True", "x: 2.5", "p:", "(1, 2, 3)", "(4, 5, 6)", "me: store"}));
    store->SetInt("x", 3);
    EXPECT_TRUE(store->GetInt("x") == 3 && store->GetFloat("x") == 2.5f);
    EXPECT_TRUE(!store->AssureBoolExist("new") && store->AssureBoolExist("new") && !store->GetBool("new"));
    EXPECT_TRUE(!store->AssureVector3ListExist("none") && !store->GetVector3List("none"));
    EXPECT_THROW(store->GetVector3("x"), std::out_of_range);
    EXPECT_EQ(store->GetEngineObjectAs<AiVariables>("me"), store);
    EXPECT_EQ(store->GetEngineObjectAs<transform>("me"), &store->object().transform);
    expectLog("There is already EngineObject variable named me");
    store->AddEngineObjectVariable("me", nullptr);
    EXPECT_TRUE(store->GetEngineObject("me"));
    expectLog("the variable 'twice' stands twice");
    build(R"({ "name": "wrong", "AiVariables": { "ints": [ { "name": "twice" }, { "name": "twice" } ] } })");
}

TEST_F(variables, orAnyMemberCanBeReadByName) {
    using namespace Content::AI::ReflectionBased::Scorers;
    const auto job = world().create("worker")->add<waitingJob>();
    job->turns = 9;
    const auto of = [&](const char* name) { return Helpers::BuildPropertyGetter(job, name)(job); };
    EXPECT_TRUE(of("turns").asInt == 9 && of("IsExecuting").kind == anyValue::boolean && of("jobLayer").asText.empty());
    const FastProperty layer(job, "jobLayer"), on(job, "Enabled");
    layer.Set(job, "hands");
    on.Set(job, false);
    EXPECT_TRUE(job->jobLayer == "hands" && !job->enabled && !on.Get(job).asBool);
    for (const char* const told : {"Couldn't get property 'nothing' on object 'waitingJob'", "Couldn't get method 'nothing'",
                 "Make sure property FinishJob has public setter"})
        expectLog(told);
    EXPECT_FALSE(Helpers::BuildPropertyGetter(job, "nothing"));
    EXPECT_FALSE(Helpers::BuildCallMethodAction(job, "nothing"));
    EXPECT_FALSE(Helpers::BuildPropertySetter(job, "FinishJob"));

    const auto rates = world().create("rates")->add<Params::CompareNumberParams>();
    rates->property = "turns";
    rates->valueComparison = ValueComparison::Higher;
    rates->value = 8;
    EXPECT_EQ(rates->Score(ref<objectBase>(job)), 0) << "how to read it is still being worked out";
    for (int i = 0; i < 30'000 && !rates->Score(ref<objectBase>(job)); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_EQ(rates->Score(ref<objectBase>(job)), 1);
    rates->immediatePropertyGetterCreation = true;
    rates->ForceUpdate();
    EXPECT_EQ(rates->Score(ref<objectBase>(job)), 1);
}

TEST_F(variables, areReadRightOfThingsOfSeveralClasses) {
    using namespace Content::AI::ReflectionBased::Scorers;
    const auto job = world().create("worker")->add<waitingJob>();
    const auto said = world().create("judge")->add<opinion>();
    job->lastScore = 3, said->lastScore = 5;
    const auto rates = world().create("rates")->add<Params::ScoreByNumberParams>();
    rates->property = "lastScore";
    rates->immediatePropertyGetterCreation = true;
    EXPECT_EQ(rates->Score(ref<objectBase>(job)), 3);
    EXPECT_EQ(rates->Score(ref<objectBase>(said)), 5);
    EXPECT_EQ(rates->Score(ref<objectBase>(&job->object())), 0) << "it has no such thing";
}

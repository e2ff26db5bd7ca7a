#include "tests/support/testScene.h"
#include "tests/support/things.h"

using messages = testScene;

TEST_F(messages, reachTheOverloadThatTakesTheArgument) {
    auto o = world().create("a");
    auto t = o->add<thing>();
    const std::pair<anyValue, const char*> cases[] = {
            {{}, "drop"}, {true, "drop all"}, {o, "drop a"}, {ref<sceneObject>(), "drop nothing"}, {"x", "drop named x"}};
    for (auto& [a, expected] : cases) {
        o->send("drop", a);
        EXPECT_EQ(t->last, expected);
    }
    o->send("act");
    EXPECT_EQ(t->last, "derived");
    o->send("nobody has this");
}

TEST_F(messages, findNamesThatAreKeywordsOrInherited) {
    const classInfo& c = classOf<thing>();
    EXPECT_TRUE(c.findField("not") && c.findField("frames") && !c.findField("slot_"));
    EXPECT_EQ(findClass("thing::relation")->table.enumerators[0].name, "friend");
    EXPECT_EQ(c.findField("radius")->type->kind, reflection::valueType::real);
    EXPECT_FALSE(c.overridesCallback(callbackKind::step));
    EXPECT_EQ(similarName("movmentTpye", {"movementType", "movement"}), "movementType");
    EXPECT_EQ(similarName("travel/ring", {"travel/wing", "yard/travel/ring"}), "yard/travel/ring");  // its folder was forgotten
    EXPECT_EQ(similarName("zebra", {"movementType"}), "");
}

TEST_F(messages, keptCallsAreEqualForTheSameObjectAndOperation) {
    auto t = world().create("a")->add<thing>();
    const delegate<> a(t.get(), &thing::act), b(t.get(), &thingBase::act), c(t.get(), &thing::act);
    std::vector<delegate<>> list{a, b};
    std::erase(list, c);
    ASSERT_EQ(list.size(), 1u);
    world().destroyNow(t);
    list[0]();  // harmless
}

TEST_F(messages, listenersMayChangeTheListAndDestroyTheSender) {
    auto o = world().create("a");
    auto t = o->add<thing>(), second = world().create("b")->add<thing>();
    t->onAct.bindWithArgument(t, "drop", "first");
    t->onAct.bindWithArgument(o, "setActive", false);
    t->onAct.bindWithArgument(second, "drop", true);
    EXPECT_FALSE(t->onAct.bindWithArgument(second, "dropp", true));
    t->act();
    EXPECT_EQ(t->last, "drop named first");
    EXPECT_FALSE(o->isActive());
    EXPECT_EQ(second->last, "drop all");
}

TEST_F(messages, oneThatFailsKeepsNobodyElseFromHearing) {
    auto o = world().create("a");
    auto t = o->add<thing>(), neighbour = o->add<thing>();
    t->onAct.bindWithArgument(t, "fail", {});
    t->onAct.bindWithArgument(neighbour, "drop", true);
    expectLog("failed");
    t->act();
    EXPECT_EQ(neighbour->last, "drop all");
    expectLog("failed");
    expectLog("failed");
    o->send("fail");
}

TEST_F(messages, anEventThatCallsItselfEndsWithAWordAboutIt) {
    const auto t = build(R"({ "name": "echo", "thing": { "onAct": [ { "call": "thing.act" }, { "call": "act" } ] } })")->get<thing>();
    const auto heard = world().create("other")->add<thing>();
    for (int listener = 0; listener < 2; ++listener) expectLog("act calls itself without end: let its event call another's");
    t->act();
    EXPECT_EQ(logged().size(), 2u);
    heard->onAct.bindWithArgument(heard, "drop", true), heard->act();
    EXPECT_EQ(heard->last, "drop all");
}

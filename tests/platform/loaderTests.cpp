#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using loader = testScene;

TEST_F(loader, fillsObjectsComponentsReferencesAndEvents) {
    EXPECT_EQ(buildFromText(R"({ "objects": [
        { "name": "hall", "tag": "Door", "localPosition": [1, 2, 3], "children": [ { "name": "lamp", "active": false, "thing": { "enabled": false } } ],
          "thing": { "frames": 3, "not": "friend", "other": "lamp", "hands": [ { "weight": 2 } ], "bits": [true, false],   // a comment
                     "onText": [ { "call": "drop" } ], "onAct": [ { "on": "lamp", "call": "setActive", "with": true }, { "on": "lamp", "call": "drop", "with": "x" } ] } } ] })"), 0);
    const auto hall = world().findByTag("Door");
    const auto lamp = world().find("hall/lamp")->get<thing>();
    const auto t = hall->get<thing>();
    EXPECT_EQ(hall->transform.position(), (vector3{1, 2, 3}));
    EXPECT_TRUE(t->frames == 3 && t->not_ == thing::relation::friend_ && t->other == lamp && t->hands.at(0)->weight == 2 && t->bits[0]);
    EXPECT_TRUE(!lamp->isEnabled() && !lamp->object().isActive());
    t->onText("hello");
    EXPECT_EQ(t->last, "drop named hello");
    t->onAct();
    EXPECT_TRUE(lamp->object().isActive());
    EXPECT_EQ(lamp->last, "drop named x");
}
TEST_F(loader, namesEveryFaultAndLoadsTheRest) {
    expectLog("text: a: thing.framse: no such field, did you mean frames?");
    expectLog("text: a: thing.other: no scannable at 'b'");
    EXPECT_EQ(buildFromText(R"({ "objects": [ { "name": "a", "thing": { "framse": 1, "other": "b", "busy": true } } ] })"), 2);
    EXPECT_TRUE(world().find("a")->get<thing>()->busy);
}

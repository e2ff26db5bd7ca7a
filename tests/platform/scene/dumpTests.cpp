#include "platform/scene/dump.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/puppet.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

class dumps : public testScene {
public:
    dumps() { setDataFolder("tests/data"); }
};

TEST_F(dumps, listOnlyWhatDiffersFromTheDefaults) {
    const auto o = build(R"({ "name": "a", "children": [ { "name": "b", "thing": {}, "thing#2": {} } ],
                              "thing": { "hands": [ {}, { "weight": 2 } ], "other": "b:thing#2", "onAct": [ { "on": "b", "call": "drop", "with": true } ] } })");
    EXPECT_EQ(dump(o), R"({
  "name": "a",
  "thing": {
    "other": "b:thing#2",
    "onAct": [{ "on": "b", "call": "thing.drop", "with": true }],
    "hands": [{}, {
      "weight": 2
    }]
  },
  "children": [
    {
      "name": "b",
      "thing": {},
      "thing#2": {}
    }
  ]
})");
}

TEST_F(dumps, canBeReadAgainAndGiveTheSame) {
    build(R"([ { "template": "redBox", "localRotation": [10, 20, 30], "localPosition": [0.1, -2, 1e-7] }, { "name": "b", "layer": 5, "active": false, "children": [ { "name": "c" } ],
        "thing": { "enabled": false, "colors": [ "#102030" ], "bits": [true], "last": "\"x\"\n", "other": "scene:redBox", "not": "friend",
                   "onText": [ { "on": "c", "call": "setActive", "with": true } ] } } ])");
    const std::string scene = dumpScene(), everything = dumpScene(dumpScope::everything);
    for (const std::string& text : {scene, everything}) {
        world().clear();
        EXPECT_EQ(buildFromText(text), 0);
        EXPECT_EQ(dumpScene(), scene);
        EXPECT_EQ(dumpScene(dumpScope::everything), everything);
    }
    const auto box = world().find("redBox"), copy = world().copy(box);
    copy->name = box->name;
    EXPECT_EQ(dump(copy, dumpScope::everything), dump(box, dumpScope::everything));
}

TEST_F(dumps, tellTwinsApart) {
    build(R"([ { "name": "crate" }, { "name": "top", "children": [ { "name": "crate", "thing": {} }, { "name": "crate", "thing": {} }, { "name": "o", "puppet": {}, "thing": {} } ] },
               { "name": "crate" } ])");
    const auto top = world().find("top");
    const auto o = top->getBelow<puppet>();
    o->model = &top->transform.child(1)->object();
    o->object().get<thing>()->other = o->model->get<thing>();
    const auto again = build(dump(top));
    EXPECT_EQ(again->getBelow<puppet>()->model, &again->transform.child(1)->object());
    EXPECT_EQ(again->transform.child(2)->object().get<thing>()->other, again->transform.child(1)->object().get<thing>());

    world().destroyNow(again);
    o->model = &world().roots()[2]->object();
    const std::string scene = dumpScene();
    world().clear();
    EXPECT_EQ(buildFromText(scene), 0);
    EXPECT_EQ(world().first<puppet>()->model, &world().roots()[2]->object());
    EXPECT_EQ(dumpScene(), scene);
}

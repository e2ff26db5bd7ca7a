#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/parts.h"
#include "tests/support/puppet.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"
#include <filesystem>

class loader : public testScene {
public:
    loader() { setDataFolder("tests/data"); }
};

TEST_F(loader, fillsObjectsComponentsReferencesAndEvents) {
    const auto hall =
            build(R"({ "name": "hall", "tag": "Door", "layer": "Ignore Raycast", "localPosition": [1, 2, 3], "localRotation": [0, 90, 0],
        "children": [ { "name": "lamp", "id": "light", "active": false, "rotation": [0, 0, 0], "thing": { "enabled": false, "onObject": [ { "on": "..", "call": "drop" } ] } } ],
        "thing": { "frames": 3, "not": "friend", "other": "#light", "hands": [ { "weight": 2 }, null ], "bits": [true, false],   // a comment
                   "colors": [ "#ff0000", [0, 0.5, 2], "#00000080" ], "radius": 4, "onText": [ { "call": "drop" } ],
                   "onAct": [ { "on": "lamp", "call": "setActive", "with": true }, { "on": "lamp", "call": "drop", "with": "x" },
                              { "on": "lamp", "call": "setEnabled", "with": true }, { "call": "thing#2.drop", "with": { "object": "lamp" } } ] },
        "thing#2": { "frames": 7 } })");
    const auto lamp = world().find("hall/lamp")->get<thing>();
    const auto t = hall->get<thing>(), second = hall->all<thing>().at(1);
    EXPECT_EQ(hall->transform.position(), (vector3{1, 2, 3}));
    EXPECT_EQ(lamp->object().transform.rotation(), rotation::identity);
    EXPECT_TRUE(hall->hasTag("Door") && hall->layer() == 2 && t->frames == 3 && second->frames == 7 && t->radius == 4);
    EXPECT_TRUE(t->not_ == thing::relation::friend_ && t->other == lamp && t->hands.size() == 1 && t->hands[0]->weight == 2 && t->bits[0]);
    EXPECT_EQ(t->colors, (std::vector<color>{color::red, {0, 0.5f, 2}, {0, 0, 0, 128 / 255.f}}));
    EXPECT_TRUE(!lamp->isEnabled() && !lamp->object().isActive());
    t->onText("hello");
    EXPECT_EQ(t->last, "drop named hello");
    lamp->onObject(hall);
    EXPECT_EQ(t->last, "drop hall");  // the overload that takes an object
    t->onAct();
    EXPECT_TRUE(lamp->object().isActive() && lamp->isEnabled());
    EXPECT_EQ(lamp->last, "drop named x");
    EXPECT_EQ(second->last, "drop lamp");
}

TEST_F(loader, laysWhatStandsBesideATemplateOverIt) {
    const auto a = build(R"([ { "template": "redBox" }, { "name": "b", "template": "box", "thing": null } ])");
    const auto t = a->get<thing>();
    EXPECT_EQ(a->name, "redBox");
    EXPECT_TRUE(a->hasTag("Red") && a->layer() == 8 && t->frames == 3 && t->bits.empty());
    EXPECT_EQ(a->transform.childCount(), 3);  // the lid was changed, the handle came
    const auto lid = a->transform.find("lid");
    EXPECT_EQ(lid->localPosition().y, 2);
    EXPECT_EQ(t->other, lid->object().get<thing>());  // into this copy
    ASSERT_EQ(t->hands.size(), 3u);
    EXPECT_TRUE(t->hands[0]->weight == 2 && t->hands[1]->weight == 4 && t->hands[2]->weight == 5);
    t->onAct();
    EXPECT_EQ(lid->object().get<thing>()->last, "drop named opened");
    EXPECT_FALSE(lid->find("hinge")->object().isActive());
    EXPECT_TRUE(a->transform.find("lock")->object().isActive());
    EXPECT_FALSE(world().find("b")->get<thing>());
    EXPECT_TRUE(templateNamed("box")->isTemplate());
    EXPECT_EQ(world().all<thing>().size(), 3u);  // templates are found by no search
}

TEST_F(loader, tellsASlipInTheNameOfAChildFromANewOne) {
    const std::pair<const char*, const char*> cases[] = {
            // written over a box with a lid, a hinge on it and a lock
            {R"({ "name": "lokc", "thing": {} })", "a: there is no child \"lokc\", did you mean lock? A new one says \"new\": true"},
            {R"({ "name": "lid", "children": [ { "name": "hing", "children": [ { "name": "pin" } ] } ] })",
                    "a/lid: there is no child \"hing\", did you mean hinge?"},
            {R"({ "name": "window", "active": false })", "there is no child \"window\" that could be changed"},
            {R"({ "name": "window", "thing": null })", "there is no child \"window\" that could be changed"},
            {R"({ "name": "lokc", "new": true })", nullptr},
            {R"({ "name": "window" })", nullptr},
            {R"({ "name": "lock2", "localPosition": [1, 0, 0] })", nullptr},
    };
    for (auto& [child, message] : cases) {
        if (message) expectLog(message);
        const std::size_t before = logged().size();
        const auto o = build(std::string(R"({ "name": "a", "template": "box", "children": [ )") + child + " ] }");
        EXPECT_EQ(logged().size() - before, message ? 1u : 0u) << child;
        EXPECT_EQ(o->transform.childCount(), message ? 2 : 3) << child;
        world().destroyNow(o);
    }
}

TEST_F(loader, laysTheLayersOfAThingOverEachOther) {
    const auto a = build(
            R"({ "name": "robot", "layers": ["robot/body", "robot/tools"], "thing": { "frames": 3, "hands": { "left": { "weight": 2 } } } })");
    const auto t = a->get<thing>();
    EXPECT_TRUE(a->name == "robot" && a->hasTag("Robot") && t->frames == 3);  // what stands beside the list comes last
    ASSERT_EQ(t->hands.size(), 3u);
    EXPECT_TRUE(t->hands[0]->weight == 2 && t->hands[1]->weight == 4 && t->hands[2]->name == "third");
    ASSERT_TRUE(t->other);
    EXPECT_EQ(dynamic_cast<thing&>(*t->other).last, "held");
    EXPECT_EQ(a->transform.find("arm")->childCount(), 1);  // the hand was changed where it is
    t->onAct();
    EXPECT_EQ(t->last, "drop named first");

    expectLog("layers: there is no layer \"robot/tool\", did you mean robot/tools?");
    build(R"({ "layers": ["robot/tool"] })");
    expectLog("there is nothing at \"arm/hnad\" that could be changed");
    build(R"({ "layers": ["robot/body"], "children": [ { "name": "arm/hnad" } ] })");
}

TEST_F(loader, takesTheFirstOfTwoComponentsFromATemplate) {
    const auto o = build(R"({ "name": "o", "template": "twoThings", "thing": null })");
    ASSERT_EQ(o->all<thing>().size(), 1u);
    EXPECT_EQ(o->get<thing>()->frames, 2);
}

/// A gun that drops as a pickup, which shows the gun; whichever is asked for first.
TEST_F(loader, templatesMayNameEachOther) {
    const std::string folder = persistentFolder() + "/templatesTest";
    setDataFolder(folder);
    ASSERT_TRUE(writeFileSafely(folder + "/game.json", "{}"));
    for (const std::string n : {"1", "2"}) {
        ASSERT_TRUE(writeFileSafely(folder + "/templates/gun" + n + ".json",
                R"({ "tag": "Gun", "puppet": { "model": "template:pickup)" + n + "\" } }"));
        ASSERT_TRUE(writeFileSafely(folder + "/templates/pickup" + n + ".json",
                R"({ "puppet": { "model": "template:gun)" + n + R"(" }, "children": [ { "name": "shown", "template": "gun)" + n
                        + "\" } ] }"));
        if (n == "2") templateNamed("pickup2");
        const auto gun = templateNamed("gun" + n), pickup = templateNamed("pickup" + n);
        ASSERT_TRUE(gun && pickup);
        EXPECT_TRUE(gun->get<puppet>()->model == pickup && pickup->get<puppet>()->model == gun);
        const auto copy = world().copy(pickup);
        const auto shown = copy->transform.find("shown");
        ASSERT_TRUE(shown);
        EXPECT_TRUE(shown->object().hasTag("Gun") && shown->object().get<puppet>()->model == copy);
    }
    std::filesystem::remove_all(folder);
}

TEST_F(loader, addsToListsAndEvents) {
    setDataFolder("tests/data");
    const auto t = build(
            R"({ "template": "redBox", "thing": { "hands": { "0": { "weight": 7 }, "+": [ { "weight": 8 }, { "weight": 9 } ] }, "bits": { "+": [true, true], "0": false },
        "onAct": { "+": [ { "call": "drop", "with": "added" } ] } } })")
                           ->get<thing>();
    ASSERT_EQ(t->hands.size(), 5u);
    EXPECT_EQ(t->bits, (std::vector{false, true}));
    EXPECT_TRUE(t->hands[0]->weight == 7 && t->hands[1]->weight == 4 && t->hands[3]->weight == 8 && t->hands[4]->weight == 9);
    const auto lid = t->object().transform.find("lid")->object().get<thing>();
    t->onAct();
    EXPECT_EQ(t->last, "drop named added");
    EXPECT_EQ(lid->last, "drop named opened");  // the template's listeners stay
    const auto fresh = build(R"({ "thing": { "onAct": { "0": { "call": "drop", "with": "first" } } } })")->get<thing>();
    fresh->onAct();
    EXPECT_EQ(fresh->last, "drop named first");
}

/// As `null` takes a component away; nobody expects an entry that is none.
TEST_F(loader, takesEntriesOutOfATemplatesList) {
    setDataFolder("tests/data");
    const auto t = build(R"({ "template": "redBox", "thing": { "hands": { "1": null } } })")->get<thing>();
    ASSERT_EQ(t->hands.size(), 2u);
    EXPECT_TRUE(t->hands[0] && t->hands[0]->weight == 2 && t->hands[1] && t->hands[1]->weight == 5);
}

TEST_F(loader, preparesWhatFollowsFromTheDataBeforeAnybodyIsCreated) {
    const auto c = build(
            R"({ "name": "rack", "collector": {}, "children": [ { "name": "a", "active": false, "thing": {} }, { "name": "b", "thing": {} } ] })")
                           ->get<collector>();
    EXPECT_EQ(c->whenCreated, 2);
    setDataFolder("tests/data");
    const auto made = templateNamed("rack");
    EXPECT_EQ(made->get<collector>()->found.size(), 1u);  // templates too
    const auto copy = world().copy(made)->get<collector>();
    ASSERT_EQ(copy->found.size(), 1u);
    EXPECT_EQ(copy->found[0]->object().parent(), &copy->object());  // into the copy
    const auto more = build(R"({ "template": "rack", "children": [ { "name": "new", "thing": {} } ] })")->get<collector>();
    EXPECT_EQ(more->whenCreated, 2);
}

TEST_F(loader, aComponentMayStandWhereItIsReferredTo) {
    const auto o = build(
            R"({ "name": "o", "asker": { "from": { "flagValue": { "title": "inner", "value": true, "next": { "lengthValue": { "value": 2, "enabled": false } } } },
        "others": [ { "flagValue": {} }, "below" ] }, "children": [ { "name": "below", "lengthValue": { "scale": 3 } } ] })");
    const auto a = o->get<asker>();
    const auto flags = o->all<flagValue>();
    const auto length = o->get<lengthValue>();
    ASSERT_TRUE(flags.size() == 2 && length && a->others.size() == 2);
    EXPECT_TRUE(a->from == flags[0] && flags[0]->title == "inner" && flags[0]->value && flags[0]->next == length && length->value == 2
            && !length->isEnabled());
    EXPECT_TRUE(a->others[0] == flags[1] && a->others[1] == o->transform.find("below")->object().get<lengthValue>());

    const auto changed = build(
            R"({ "template": "asker", "asker": { "from": { "flagValue": { "title": "second" } }, "others": { "0": { "lengthValue": { "scale": 3 } } } } })");
    ASSERT_EQ(changed->components().size(), 3u);  // the template's own were changed
    const auto flag = changed->get<flagValue>();
    EXPECT_TRUE(flag->title == "second" && flag->value && changed->get<asker>()->from == flag);
    EXPECT_TRUE(changed->get<lengthValue>()->value == 2 && changed->get<lengthValue>()->scale == 3);
    EXPECT_EQ(templateNamed("asker")->get<flagValue>()->title, "first");
}

TEST_F(loader, whatIsFoundInPreparingIsToldWithItsFile) {
    expectLog("nobody to ask");
    const auto top = build(R"({ "name": "top", "children": [ { "name": "lonely", "asker": { "needsOne": true } } ] })");
    ASSERT_EQ(logged().size(), 1u);
    EXPECT_EQ(logged()[0].source, "text: asker on top/lonely");
    expectLog("later");
    logWarning("later", top->getBelow<asker>().get());
    EXPECT_EQ(logged()[1].source, "asker on top/lonely");
}

TEST_F(loader, aShortNameMeansWhatCanBeMade) {
    const auto r = build(R"({ "relation": { "is": "friend" }, "thing": { "not": "friend" } })")->get<kin::relation>();
    ASSERT_TRUE(r);
    EXPECT_EQ(r->is, thing::relation::friend_);
}

TEST_F(loader, findsReferencesFromWhereverTheyStart) {
    build(R"([ { "name": "a", "children": [ { "name": "b", "children": [ { "name": "c", "thing": {} } ] } ] }, { "name": "d", "thing": {}, "thing#2": {} },
               { "name": "seeker", "thing": {} } ])");
    const std::pair<const char*, ref<component>> cases[] = {{"../a/b/c", world().find("a/b/c")->get<thing>()},
            {"scene:a/b/c", world().find("a/b/c")->get<thing>()}, {"scene:d", world().find("d")->get<thing>()},
            {"scene:d:thing#2", world().find("d")->all<thing>()[1]}, {"template:box", templateNamed("box")->get<thing>()}};
    for (auto& [path, expected] : cases)
        EXPECT_TRUE(expected
                && build(std::string(R"({ "name": "x", "thing": { "other": ")") + path + "\" } }")->get<thing>()->other == expected)
                << path;
}

TEST_F(loader, namesEveryFaultWithTheRightNameAndLoadsTheRest) {
    const std::pair<const char*, const char*> cases[] = {
            {R"("thing": { "framse": 1 })", "thing.framse: no such field, did you mean frames?"},
            {R"("thing": { "frames": "many" })", "thing.frames: expected a whole number, found \"many\""},
            {R"("thing": { "frames": 3000000000 })", "thing.frames: expected a whole number"},
            {R"("thing": { "radius": 1e300 })", "thing.radius: expected a number"},
            {R"("thing": { "not": "freind" })", "thing.not: no thing::relation is called \"freind\", did you mean friend?"},
            {R"("thing": { "hands": [ {}, { "wieght": 1 } ] })", "thing.hands[1].wieght: no such field, did you mean weight?"},
            {R"("thing": { "hands": { "4": {} } })", "thing.hands.4: the list has 0 entries"},
            {R"("thing": { "colors": [ "#12345" ] })", "thing.colors[0]: expected a colour"},
            {R"("thing": { "other": "lipd" })", "thing.other: there is no 'lipd', did you mean 'lid'?"},
            {R"("thing": { "other": "lipd/hinge" })", "thing.other: there is no 'lipd/hinge', did you mean 'lid/hinge'?"},
            {R"("thing": { "other": "lid" })", "thing.other: 'lid' has no scannable"},
            {R"("thing": { "other": "template:bxo" })", "there is no 'template:bxo', did you mean 'template:box'?"},
            {R"("thing": { "onAct": [ { "on": "lid", "call": "setActiv", "with": true } ] })",
                    "thing.onAct[0]: nothing there can setActiv, did you mean setActive?"},
            {R"("thing": { "onAct": [ { "on": "lid", "call": "setActive", "with": "yes" } ] })",
                    "thing.onAct[0]: setActive does not take \"yes\", but true or false"},
            {R"("thing": { "onAct": [ { "on": "lid", "call": "setActive" } ] })",
                    "the event passes nothing, and setActive takes true or false: say which with \"with\""},
            {R"("thing": { "onText": [ { "on": "lid", "call": "setActive" } ] })",
                    "setActive does not take a text, which the event passes"},
            {R"("thing": { "onObject": [ { "on": "lid", "call": "isSameOrBelow" } ] })",
                    "isSameOrBelow does not take sceneObject, which the event passes"},
            {R"("thing": {}, "diary": {}, "thing#2": { "onAct": [ { "call": "setEnabled", "with": true } ] })",
                    "which component shall setEnabled? Name it: \"thing.setEnabled\""},
            {R"("thing": { "onAct": [ { "call": "drop" } ] }, "collector": {})",
                    "thing.onAct[0]: which component shall drop? Name it: \"collector.drop\""},
            {R"("template": "redBox", "thing": { "onAct": { "+": [ { "call": "drop", "with": "x" }, { "call": "dorp" } ] } })",
                    "thing.onAct.+[1]: nothing there can dorp"},  // counted as it is written
            {R"("thing": { "frames": 1, "frames": 2 })", "thing.frames: stands twice"},
            {R"("tag": "a", "tag": "b")", "tag: stands twice"},
            {R"("thnig": {})", "thnig: no such component or setting, did you mean thing?"},
            {R"("transform": { "position": [1, 2, 3] })", "transform: its place stands beside its name"},
            {R"("localPositon": [0, 0, 0])", "did you mean localPosition?"},
            {R"("localPosition": [0, 0, -1e38])", "localPosition: nothing can be as far away as [0, 0, -1e+38]"},
            {R"("thing#3": {})", "thing#3: the one before it is missing"},
            {R"("layer": "Scaner")", "layer: no layer \"Scaner\", did you mean Scanner?"},
            {R"("template": "readBox")", "template: there is no template \"readBox\", did you mean redBox?"},
            {R"("template": "endless")", "templates/endless.json: endless/more: template: a template cannot contain itself"},
            {R"("joinObjectsPower": { "joinObjects": true })",
                    "joinObjectsPower.joinObjects: expected nothing, since the game alone switches it, found true"},
            {R"("thing": 5)", "thing: expected { settings }, found 5"},
            {R"("asker": { "from": { "flagVaule": {} } })",
                    "asker.from: expected a valuePart, found { \"flagVaule\": {  } }, did you mean flagValue?"},
            {R"("asker": { "from": { "thing": {} } })", "asker.from: expected a valuePart"},
            {R"("asker": { "others": [ { "flagValue": { "vlaue": true } } ] })",
                    "asker.others[0].flagValue.vlaue: no such field, did you mean value?"},
    };
    for (auto& [data, message] : cases) {
        expectLog(message);
        const std::size_t before = logged().size();
        const auto o = build(std::string(R"({ "name": "a", "children": [ { "name": "lid", "children": [ { "name": "hinge" } ] } ], )")
                + data + R"(, "localScale": [2, 2, 2] })");
        EXPECT_EQ(logged().size() - before, 1u) << data;
        EXPECT_EQ(o->transform.localScale().x, 2) << data;
        world().destroyNow(o);
    }
}

TEST_F(loader, forgivesACommaBehindTheLastEntry) {
    EXPECT_EQ(build("[ { \"name\": \"a,]\\\",\", /* ,] */ \"localScale\": [1, 2, 3,], // ,}\n }, ]")->transform.localScale().z, 3);
    expectLog("text: at line 2, column 8: syntax error while parsing");
    EXPECT_TRUE(build("[ { \"name\": \"whole\" },\n { \"a\" 5 } ]"));  // what stands before it is kept
}

TEST_F(loader, survivesWhateverAFileHolds) {
    expectAnyLog();
    const std::string whole = *readFile("tests/data/nonsense.json");
    for (std::size_t cut = 0; cut < whole.size(); cut += 7) {
        buildFromText(std::string_view(whole).substr(0, cut));
        world().clear();
    }
    std::vector<std::string> words;  // what can stand in another's place and still be read
    for (std::size_t i = 0, end; i < whole.size(); i = end) {
        end = std::min(whole.find_first_of(" ,:[]{}\n", i + 1), whole.size());
        words.push_back(whole.substr(i, end - i));
    }
    for (int round = 0; round < 3000; ++round) {
        std::vector<std::string> changed = words;
        for (int i = randomIntBelow(1, 6); i--;) {
            std::string& word = changed[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(words.size())))];
            if (randomIntBelow(0, 4)) word = words[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(words.size())))];
            else if (!word.empty())
                word[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(word.size())))] =
                        static_cast<char>(randomIntBelow(0, 256));
        }
        std::string text;
        for (auto& w : changed) text += w;
        buildFromText(text);
        if (round % 50 == 0) frames(1);
        world().clear();
    }
    buildFromText(std::string(100000, '['));
    buildFromText("{ \"a\": " + std::string(100000, '{'));
}

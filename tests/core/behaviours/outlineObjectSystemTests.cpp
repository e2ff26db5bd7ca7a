#include "character/locomotion/playerController.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/support/testScene.h"

/// A crate with a lid and words on it, at which two people look.
class outlines : public testScene {
protected:
    void SetUp() override {
        crate = build(
                R"([ { "name": "crate", "meshRenderer": { "mesh": "box 1 1 1", "materials": ["metal", "plain"] }, "outlineObjectSystem": {},
            "children": [ { "name": "lid", "meshRenderer": { "mesh": "box 1 0.1 1", "materials": ["glass"] } }, { "name": "words", "worldText": { "text": "Up" } } ] },
            { "name": "one", "active": false, "playerController": {} }, { "name": "other", "active": false, "playerController": {} } ])");
        outline = crate->get<outlineObjectSystem>();
        one = world().find("one")->get<playerController>();
        other = world().find("other")->get<playerController>();
        plain = worn();
    }

    std::string worn() const {
        std::string all;
        for (const auto& r : crate->allBelow<renderer>())
            for (const auto& m : r->useOwnMaterials()) all += m->shader()->file() + " ";
        return all;
    }

    void look(const ref<playerController>& who, bool state, color c = color::white) {
        outline->setOutlineState(state, state ? shaderNamed("outline") : nullptr, 0.02f, c, who);
    }

    ref<material> lid() const { return world().find("crate/lid")->get<renderer>()->useOwnMaterial(); }

    ref<sceneObject> crate;
    ref<outlineObjectSystem> outline;
    ref<playerController> one, other;
    std::string plain;
};

TEST_F(outlines, lastUntilTheLastOneLooksAway) {
    look(one, true);
    look(other, true, color::red);
    const std::string lined = worn();
    EXPECT_EQ(lid()->shader(), shaderNamed("outline"));
    EXPECT_NE(world().find("crate/words")->get<renderer>()->useOwnMaterial()->shader(), shaderNamed("outline"))
            << "one could not read them";
    EXPECT_TRUE(lid()->color("_OutlineColor") == color::red);
    look(one, false);
    look(one, false);
    EXPECT_TRUE(worn() == lined && outline->isOutlineActive());
    look(other, false);
    EXPECT_TRUE(worn() == plain && !outline->isOutlineActive());

    outline->useOutlineEnabled = false;
    look(one, true);
    EXPECT_TRUE(worn() == plain && outline->isOutlineActive()) << "asked for, but not drawn";
    outline->useOutlineEnabled = true;
    look(one, true);
    outline->useOutlineEnabled = false;
    look(one, false);
    EXPECT_EQ(worn(), plain);
}

TEST_F(outlines, giveWayToWhoSeesThrough) {
    const float alpha = lid()->mainColor().a;
    look(one, true, color::red);
    const std::string lined = worn();
    outline->setTransparencyState(true, shaderNamed("seeThrough"), 0.25f);
    EXPECT_EQ(lid()->mainColor().a, 0.25f);
    look(other, true, color::green);
    look(one, false);
    EXPECT_EQ(lid()->shader(), shaderNamed("seeThrough"));
    outline->setTransparencyState(false, nullptr, 0);
    EXPECT_TRUE(worn() == lined && lid()->mainColor().a == alpha && lid()->color("_OutlineColor") == color::green);

    outline->setTransparencyState(true, shaderNamed("seeThrough"), 0.25f);
    outline->disableOutlineAndRemoveUsers();
    look(one, true);
    outline->setTransparencyState(true, shaderNamed("seeThrough"), 0.25f);
    EXPECT_TRUE(worn() == plain && lid()->mainColor().a == alpha) << "for good";
}

TEST_F(outlines, ofTwoPlacesOfOneThingEndEachByItself) {
    const auto place = world().create("place", crate);
    const auto second = place->add<outlineObjectSystem>();
    second->meshParent = crate;
    const auto fromThere = [&](bool state) {
        second->setOutlineState(state, state ? shaderNamed("outline") : nullptr, 0.02f, color::green, other);
    };
    look(one, true);
    const std::string lined = worn();
    fromThere(true);
    look(one, false);
    EXPECT_TRUE(worn() == lined && lid()->color("_OutlineColor") == color::green);
    look(one, true);
    fromThere(false);
    EXPECT_EQ(worn(), lined);
    look(one, false);
    EXPECT_EQ(worn(), plain);
    fromThere(true);
    world().destroyNow(place);
    EXPECT_EQ(worn(), plain) << "the place is gone, the thing is not";
}

TEST_F(outlines, leaveOutWhatIsIgnored) {
    outline->useMeshesToIgnore = true;
    outline->meshesToIgnore = {&world().find("crate/lid")->transform};
    look(one, true);
    EXPECT_TRUE(lid()->shader() != shaderNamed("outline") && crate->get<renderer>()->useOwnMaterial(1)->shader() == shaderNamed("outline"));
    world().destroyNow(world().find("crate/words"));
    look(one, false);
    EXPECT_NE(crate->get<renderer>()->useOwnMaterial()->shader(), shaderNamed("outline"));
}

#include "platform/graphics/camera.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiText.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "ui/hud/infoPanelOnScreenSystem.h"
#include "ui/hud/playerInfoPanelOnScreenSystem.h"

class infoPanelTests : public testScene {
protected:
    /// A player who comes from far away, and two places with a hint that overlap at zero.
    void begin(const std::string& settings = "") {
        build(R"([ { "name": "actions", "inputManager": { "multiAxesList": [ { "axesName": "Movement", "axes": [ { "Name": "Jump", "keyButton": "Space", "key": "Space", "joystickButton": "None" } ] } ] } },
          { "name": "eye", "position": [0, 0, -10], "camera": {} },
          { "name": "player", "tag": "Player", "position": [50, 0, 0], "boxCollider": {}, "rigidBody": { "isKinematic": true }, "playerInputManager": {},
            "playerComponentsManager": { "mainPlayerInfoPanelOnScreenSystem": "." },
            "playerInfoPanelOnScreenSystem": { )"
                + settings + R"( "mainCamera": "../eye", "playerInput": ".", "panelSceneObjectList": [
              { "Name": "Default", "panelSceneObject": "../hud/panel", "fixedPanelPosition": "../hud/place" } ] } },
          { "name": "hud", "canvas": { "kind": "camera", "drawnBy": "../eye" }, "children": [ { "name": "place", "uiRect": { "place": "top" } }, { "name": "panel", "active": false, "uiRect": {}, "uiText": {}, "uiGroup": {} } ] },
          { "name": "a", "position": [-1, 0, 0], "boxCollider": { "isTrigger": true, "size": [6, 4, 4] },
            "infoPanelOnScreenSystem": { "tagsToCheck": ["Player"], "layermaskToCheck": "all", "panelOnScreenText": "-ACTION NAME- and -ACTION NAME-", "includedActionNameOnText": "Jump" } },
          { "name": "b", "position": [1, 0, 0], "boxCollider": { "isTrigger": true, "size": [6, 4, 4] },
            "infoPanelOnScreenSystem": { "tagsToCheck": ["Player"], "layermaskToCheck": "all", "panelOnScreenText": "B", "panelOffset": [0, 1, 0] } } ])");
        player = world().find("player");
        panel = world().find("hud/panel");
        frames(2);
    }

    void go(float x) { player->transform.setPosition({x, 0, 0}), seconds(0.1f); }

    std::string shown() const { return panel->isActiveInScene() ? panel->get<uiText>()->text() : "-"; }

    ref<sceneObject> player, panel;
};

TEST_F(infoPanelTests, theNewestHintShowsAndTheOldestThatIsLeft) {
    atAllRates([&] {
        begin();
        EXPECT_EQ(shown(), "-");
        go(-3);
        EXPECT_EQ(shown(), "Space and Space");
        go(0);
        EXPECT_EQ(shown(), "B");
        go(-3);
        EXPECT_EQ(shown(), "Space and Space");
        go(50);
        EXPECT_EQ(shown(), "-");

        go(0);
        player->setActive(false);  // whoever is gone reads nothing
        frames(2);
        EXPECT_EQ(shown(), "-");
        player->setActive(true);
        seconds(0.1f);
        EXPECT_NE(shown(), "-");
        world().destroyNow(world().find("a"));
        world().find("b")->get<infoPanelOnScreenSystem>()->disablePanelText();
        seconds(0.1f);
        EXPECT_EQ(shown(), "-");
    });
}

TEST_F(infoPanelTests, ofTwoHintsAboutOneThingEachEndsByItself) {
    begin();
    for (const char* name : {"a", "b"})
        world().find(name)->get<infoPanelOnScreenSystem>()->objectToFollow = &world().find("hud/place")->transform;
    world().find("a")->get<infoPanelOnScreenSystem>()->useFixedPanelPosition =
            world().find("b")->get<infoPanelOnScreenSystem>()->useFixedPanelPosition = true;
    go(0);
    for (const auto& [x, text] : {std::pair(3.f, "B"), {0.f, "Space and Space"}, {3.f, "B"}, {50.f, "-"}}) {
        go(x);
        EXPECT_EQ(shown(), text) << x;
    }
}

TEST_F(infoPanelTests, aPanelStaysOnItsThingWhileThatIsInView) {
    begin();
    go(3);
    const transform& eye = world().find("eye")->transform;
    const auto rect = panel->get<uiRect>();
    EXPECT_GT(rect->anchoredPosition().x, 10);
    EXPECT_GT(rect->anchoredPosition().y, 10);
    long taken = 1;
    for (int i = 0; i < 5 && taken > 0; ++i) {  // some list of the whole game may grow once meanwhile
        taken = -allocations();
        frames(20);
        taken += allocations();
    }
    EXPECT_EQ(taken, 0);  // nothing changes, nothing is done
    eye.object().transform.setRotation(rotation::fromEuler(0, 180, 0));
    frames(1);
    EXPECT_EQ(shown(), "-");
    eye.object().transform.setRotation({});
    frames(1);
    EXPECT_EQ(shown(), "B");

    world().find("b")->get<infoPanelOnScreenSystem>()->useFixedPanelPosition = true;
    go(50);
    go(3);
    EXPECT_NEAR(distance(panel->transform.position(), world().find("hud/place")->transform.position()), 0, 0.01f);
}

TEST_F(infoPanelTests, itFadesAtItsSpeed) {
    atAllRates([&] {
        begin(R"("useFadePanel": true, "fadeOffPanelSpeed": 2, "fadeOnPanelSpeed": 1,)");
        const auto group = panel->get<uiGroup>();
        go(3);
        seconds(0.15f);
        EXPECT_NEAR(group->alpha, 0.5f, 0.15f);
        seconds(0.5f);
        EXPECT_FLOAT_EQ(group->alpha, 1);
        go(50);
        seconds(0.4f);
        EXPECT_NEAR(group->alpha, 0.5f, 0.1f);
        seconds(0.6f);
        EXPECT_FALSE(panel->isActive());
    });
}

TEST_F(infoPanelTests, aHintForAPanelThatNobodyHasShowsNothing) {
    begin();
    world().find("b")->get<infoPanelOnScreenSystem>()->panelName = "Huge";
    expectLog("No panel with the name Huge has been found");
    go(3);
    EXPECT_EQ(shown(), "-");
    go(50);
    EXPECT_EQ(shown(), "-");
}

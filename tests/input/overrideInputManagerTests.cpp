#include "character/locomotion/playerController.h"
#include "input/overrideInputManager.h"
#include "input/playerInputManager.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"

/// A thing with two keys of its own, and the player who steers it.
class overrideInput : public viewTest {
protected:
    void makeThing() {
        makePlayer(R"({ "name": "drone", "witness": {}, "overrideInputManager": {
            "startOverrideFunction": [ { "call": "hear", "with": "on" } ], "stopOverrideFunction": [ { "call": "hear", "with": "off" } ],
            "multiAxesList": [ { "axesName": "Movement", "axes": [
                { "Name": "Jump", "buttonPressType": "getKeyDown", "buttonEvent": [ { "call": "hear", "with": "up" } ] },
                { "Name": "Jump", "buttonPressType": "getKeyDown", "buttonEvent": [ { "call": "hear", "with": "again" } ] },
                { "Name": "Jump", "buttonPressType": "getKeyUp", "canBeUsedOnPausedGame": true, "buttonEvent": [ { "call": "hear", "with": "released" } ] } ] } ] } }, )");
        const auto drone = world().find("drone");
        keys = drone->get<overrideInputManager>();
        heard = drone->get<witness>();
        player = &body().object();
    }

    std::string pressed() {
        hands.tap(keyCode::Space);
        play(0.1f);
        return heard->take();
    }

    ref<overrideInputManager> keys;
    ref<witness> heard;
    ref<sceneObject> player;
};

TEST_F(overrideInput, theKeysAreItsOwnWhileItIsSteered) {
    makeThing();
    hands.press(keyCode::W);
    EXPECT_EQ(pressed(), "");
    EXPECT_EQ(keys->getCustomMovementAxis(), vector2());
    play(1);
    keys->overrideControlState(true, player);
    EXPECT_EQ(heard->take(), "on");
    EXPECT_EQ(pressed(), "up again released");
    EXPECT_EQ(keys->getCustomRawMovementAxis(), (vector2{0, 1}));
    EXPECT_TRUE(rig->playerControllerManager->playerOnGround);  // he has not jumped

    keys->setPlayerInputActionState(false, "Movement", "Jump");
    EXPECT_EQ(pressed(), "");
    keys->setAllActionsEnabledState(0, true);
    keys->disablePlayerInputMultiAxes("Movement");
    EXPECT_EQ(pressed(), "");
    keys->enablePlayerInputMultiAxes("Movement");
    rig->playerControllerManager->setPlayerMenuActiveState(true);
    EXPECT_EQ(pressed(), "released");
    EXPECT_EQ(keys->getCustomMovementAxis(), vector2());
    rig->playerControllerManager->setPlayerMenuActiveState(false);

    keys->overrideControlState(false, nullptr);
    EXPECT_EQ(heard->take(), "off");
    EXPECT_EQ(pressed(), "");
    EXPECT_FALSE(rig->playerControllerManager->playerOnGround);
}

TEST_F(overrideInput, nobodyStaysWithoutHands) {
    makeThing();
    keys->overrideControlState(true, player);
    EXPECT_FALSE(rig->playerInput->inputCurrentlyActive);
    world().destroyNow(&keys->object());
    EXPECT_TRUE(rig->playerInput->inputCurrentlyActive);
}

TEST_F(overrideInput, aCharacterIsSteeredThroughItsOwnHands) {
    makeThing();
    const auto own = keys->object().add<playerInputManager>();
    own->setPlayerInputEnabledState(false);
    keys->isPlayerController = true;
    keys->playerInput = own;
    rig->playerInput->input->playerInputManagerList = {rig->playerInput, own};
    rig->playerInput->useOnlyKeyboard = true;  // the gamepad is his partner's
    keys->overrideControlState(true, player);
    EXPECT_TRUE(own->inputEnabled && own->getPlayerID() == rig->playerInput->getPlayerID());
    hands.press(keyCode::D);
    play(0.1f);
    EXPECT_EQ(keys->getCustomRawMovementAxis(), (vector2{1, 0}));
    keys->overrideControlState(false, nullptr);
    EXPECT_TRUE(!own->inputEnabled && rig->playerInput->inputCurrentlyActive);
}

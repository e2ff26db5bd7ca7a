#include "input/playerInputManager.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/panelForTests.h"
#include "ui/menuPause.h"

/// A panel that a player uses on the left half of the screen.
class interactiveDeviceTest : public viewTest {
protected:
    panelForTests& begin() {
        makePlayer(
                R"({ "name": "panel", "tag": "device", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [4, 4, 4] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true, "stopUsingDeviceWhenUnlock": true, "functionToUseDevice": [ { "call": "panelForTests.activateDevice" } ] }, "moveCameraToDevice": { "cameraPosition": "." }, "panelForTests": {} }, )");
        rig->mainCamera->viewport = {0, 0, 0.5f, 1};
        user = part<usingDevicesSystem>();
        return *world().first<panelForTests>();
    }

    void press(vector2 place) {
        hands.placeMouse(place);
        play(0.1f);
        hands.press(keyCode::Mouse0);
        play(0.1f);
    }

    ref<usingDevicesSystem> user;
};

TEST_F(interactiveDeviceTest, onlyItsUsersHandsCountAndInHisOwnView) {
    panelForTests& panel = begin();
    hands.tap(keyCode::K);
    press({300, 300});
    EXPECT_TRUE(panel.downs == 0 && panel.keys == 0);
    hands.release(keyCode::Mouse0);
    play(0.1f);

    user->useDevice();
    play(0.2f);
    EXPECT_EQ(panel.held, 0);  // it only hovers
    hands.tap(keyCode::K);
    press({900, 300});  // the other one's half
    EXPECT_TRUE(panel.downs == 0 && panel.keys == 1);
    hands.placeMouse({300, 300});
    play(0.1f);
    hands.release(keyCode::Mouse0);
    play(0.1f);
    EXPECT_TRUE(panel.held == 0 && panel.ups == 0);
    press({300, 300});
    hands.placeMouse({900, 300});  // out of it the finger still counts
    play(0.1f);
    EXPECT_TRUE(panel.downs == 1 && panel.held > 2);
    hands.release(keyCode::Mouse0);
    play(0.1f);
    EXPECT_TRUE(panel.ups == 1 && panel.lost == 0);
}

TEST_F(interactiveDeviceTest, aPauseAndTheEndOfTheUseTakeAFingerAway) {
    for (const bool pauses : {true, false}) {
        panelForTests& panel = begin();
        user->useDevice();
        play(0.2f);
        press({300, 300});
        pauses ? world().first<menuPause>()->pauseGame() : user->useDevice();
        play(0.1f);
        hands.tap(keyCode::K);
        play(0.1f);
        EXPECT_TRUE(panel.lost == 1 && panel.keys == 0 && panel.overs == (pauses ? 0 : 1));
        hands.release(keyCode::Mouse0);
        play(0.1f);
        EXPECT_EQ(panel.ups, 0);
        world().clear(true);
    }
}

TEST_F(interactiveDeviceTest, whatIsSolvedIsLeftLaterButOnlyInTheSameUse) {
    panelForTests& panel = begin();
    user->useDevice();
    play(0.2f);
    panel.solve(0.5f);
    play(0.4f);
    EXPECT_TRUE(panel.isOn);
    play(0.2f);
    EXPECT_FALSE(panel.isOn || user->isUsing(&panel.object()));

    user->useDevice();
    play(0.2f);
    panel.solve(0.5f);
    user->useDevice();
    play(0.1f);
    user->useDevice();
    play(0.7f);
    EXPECT_TRUE(panel.isOn);
}

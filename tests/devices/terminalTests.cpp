#include "tests/camera/viewTest.h"
#include "character/ik/headTrack.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/brain/friendListManager.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/scene.h"
#include "ui/menuPause.h"

/// A terminal before a player, in a room. Its viewpoint stands outside of it.
class terminalTest : public viewTest {
protected:
    void makeTerminal(const std::string& settings = "", const std::string& more = "") {
        makePlayer(R"({ "name": "room", "children": [ { "name": "viewpoint", "localPosition": [0, 1.5, 3], "localRotation": [0, 30, 0] },
          { "name": "terminal", "tag": "device", "localPosition": [0, 1, 4], "boxCollider": { "isTrigger": true, "size": [8, 2, 12] },
            "deviceStringAction": { "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true },
            "moveCameraToDevice": { )" + settings + R"("cameraPosition": "../viewpoint" } } ] }, )" + more);
        terminal = world().find("room/terminal")->get<moveCameraToDevice>();
        viewpoint = world().find("room/viewpoint");
        devices = body().object().get<usingDevicesSystem>();
        home = eye().parent();
    }
    bool isAtTerminal() const { return distance(eye().position(), viewpoint->transform.position()) < 0.02f && angleBetween(eye().rotation(), viewpoint->transform.rotation()) < 0.5f; }
    bool isCameraHome() const { return eye().parent() == home && length(eye().localPosition()) < 0.1f && angleBetween(eye().localRotation(), {}) < 3; }
    /// All that the terminal takes from its player.
    std::string missing() const {
        const playerController& c = *rig->playerControllerManager;
        std::string all;
        const auto check = [&](bool isThere, const char* what) { if (!isThere) all += what; };
        check(c.canPlayerMove(), "legs ");
        check(!c.isUsingDevice(), "freedom ");
        check(rig->cameraCanBeUsedActive(), "view ");
        check(!c.isHeld(playerController::held::headBob), "steps ");
        check(c.getGravityCenter()->object().isActiveInScene(), "body ");
        check(currentCursorMode() == cursorMode::locked, "captured cursor ");
        check(world().find("player/hud/info/bars")->isActiveInScene(), "bars ");
        return all;
    }
    ref<moveCameraToDevice> terminal;
    ref<sceneObject> viewpoint;
    ref<usingDevicesSystem> devices;
    ref<transform> home;
};

TEST_F(terminalTest, takesThePlayerOutOfPlayAndReturnsAll) {
    atAllRates([&] {
        makeTerminal();
        EXPECT_EQ(missing(), "");
        devices->useDevice();
        play(0.4f);
        EXPECT_TRUE(terminal->isCameraMoving() && !isAtTerminal());
        play(0.2f);
        EXPECT_TRUE(!terminal->isCameraMoving() && isAtTerminal());
        EXPECT_EQ(missing(), "legs freedom view steps body captured cursor bars ");
        const vector3 stood = body().position();
        hands.press(keyCode::W);
        hands.moveMouse({200, 0});
        play(0.5f);
        EXPECT_LT(distance(body().position(), stood), 0.01f);
        EXPECT_TRUE(isAtTerminal());
        hands.release(keyCode::W);
        devices->useDevice();
        play(0.6f);
        EXPECT_TRUE(isCameraHome());
        EXPECT_EQ(missing(), "");
    });
}

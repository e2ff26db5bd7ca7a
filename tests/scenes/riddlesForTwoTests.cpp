#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/puzzles/padlockSystem.h"
#include "devices/world/doorSystem.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"

/// Two players in the row of riddles, the first by keys and mouse, the second by gamepad.
class riddlesForTwo : public testScene {
protected:
    void SetUp() override {
        hands.connectGamepad();
        loadScene(findOrListScene("playgroundForTwo"));
        seconds(0.5f);
        first = world().find("players/Player 1/body"), second = world().find("players/Player 2/body");
        rooms = world().find("yard/riddles");
    }

    ref<sceneObject> find(const std::string& path) const {
        const auto found = rooms->transform.find(path);
        EXPECT_TRUE(found) << path;
        return found ? ref<sceneObject>(&found->object()) : nullptr;
    }

    void stand(const ref<sceneObject>& who, const ref<sceneObject>& before, float aside = 0) {
        const vector3 place = before->transform.pointToWorld({aside, 0, -0.8f});
        who->transform.setPose({place.x, 0.05f, place.z}, before->transform.rotation());
        seconds(0.4f);
    }

    void press(keyCode key, float after = 1) { hands.press(key), frames(3), hands.release(key), seconds(after); }

    void useFirst() { press(keyCode::E); }

    void useSecond() { press(gamepadButton(1, 2)); }

    static bool uses(const ref<sceneObject>& who, const ref<sceneObject>& thing) { return who->get<usingDevicesSystem>()->isUsing(thing); }

    ref<camera> eyeOf(const ref<sceneObject>& who) const { return who->get<playerController>()->playerCameraManager->mainCamera; }

    void click(const ref<sceneObject>& who, const ref<sceneObject>& thing) {
        const vector3 goal = eyeOf(who)->worldToScreen(thing->transform.position());
        for (int i = 0; who == second && i < 300 && distance(mousePosition(), {goal.x, goal.y}) > 8; ++i) {
            const vector2 way = vector2{goal.x, goal.y} - mousePosition();
            const auto push = [](float w) { return std::fabs(w) < 4 ? 0 : clamp(w / 40, -1, 1); };
            hands.setAxis("Mouse X1", push(way.x)), hands.setAxis("Mouse Y1", push(way.y)), frames(1);
        }
        hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0);
        if (who == first) hands.placeMouse({goal.x, goal.y});
        frames(2);
        press(who == first ? keyCode::Mouse0 : gamepadButton(1, 0), 0.3f);
    }

    scriptedInput hands;
    ref<sceneObject> first, second, rooms;
};

TEST_F(riddlesForTwo, oneBoardHasOneUser) {
    const auto panel = find("keypad/panel");
    stand(first, panel, -0.4f), stand(second, panel, 0.4f);
    useFirst();
    EXPECT_TRUE(uses(first, panel));
    useSecond();
    EXPECT_TRUE(uses(first, panel) && !uses(second, panel));
    const vector3 before = second->transform.position();
    hands.setAxis("Vertical Y1", -1), seconds(0.4f), hands.setAxis("Vertical Y1", 0);
    EXPECT_GT(distance(before, second->transform.position()), 0.3f) << "he walks on";
    stand(second, panel, 0.4f);
    press(keyCode::Alpha3, 0.1f);
    useFirst();
    EXPECT_FALSE(uses(first, panel));
    useSecond();
    EXPECT_TRUE(uses(second, panel) && !uses(first, panel));
    press(keyCode::Alpha6, 0.1f);
    for (const char* digit : {"3", "6", "5"}) click(second, find("keypad/panel/plate/screen/terminal/keys/" + std::string(digit)));
    seconds(2.5f);
    EXPECT_TRUE(find("keypad/door")->get<doorSystem>()->isDoorOpened()) << "neither what the other has typed nor his keys count";
    EXPECT_FALSE(uses(second, panel));
}

TEST_F(riddlesForTwo, eachSolvesHisOwnAtTheSameTime) {
    const auto panel = find("keypad/panel"), lock = find("padlock/lock");
    stand(first, panel), stand(second, lock);
    useFirst(), useSecond();
    EXPECT_TRUE(uses(first, panel) && uses(second, lock));
    const auto wheels = lock->get<padlockSystem>();
    press(keyCode::Alpha3, 0.1f), press(keyCode::Alpha6, 0.1f);
    EXPECT_EQ(wheels->getCurrentCodeOnWheels(), "000");
    for (const int wheel : {0, 1, 2})
        for (int i = 0; i < wheels->correctCode[wheel] - '0'; ++i) click(second, &wheels->wheels[wheel]->wheelTransform->object());
    EXPECT_TRUE(wheels->unlocked) << wheels->getCurrentCodeOnWheels();
    EXPECT_TRUE(uses(first, panel));
    click(first, find("keypad/panel/plate/screen/terminal/keys/5"));
    seconds(2.5f);
    EXPECT_TRUE(find("keypad/door")->get<doorSystem>()->isDoorOpened());
    EXPECT_FALSE(uses(first, panel) || uses(second, lock));
}

/// The first one goes on fighting meanwhile.
TEST_F(riddlesForTwo, aGamepadsPointerIsNotTheOtherOnesMouse) {
    const auto panel = find("keypad/panel");
    const auto typed = [&] { return find("keypad/panel/plate/screen/terminal/code")->get<uiText>()->text(); };
    stand(second, panel);
    first->transform.setPosition({30, 0.05f, -12}), seconds(0.5f);
    useSecond();
    EXPECT_TRUE(uses(second, panel));
    const auto fight = [&] {
        const auto rig = world().find("players/Player 1/rig");
        const rotation view = rig->transform.rotation();
        const vector2 pointer = mousePosition();
        for (int i = 0; i < 10; ++i) hands.moveMouse({30, 0}), frames(1);
        EXPECT_GT(angleBetween(rig->transform.rotation(), view), 5);
        EXPECT_EQ(mousePosition(), pointer);
        press(keyCode::Mouse0, 0.1f);
    };
    fight();
    click(second, find("keypad/panel/plate/screen/terminal/keys/3"));
    fight();
    EXPECT_EQ(typed(), "3");
    click(second, find("keypad/panel/plate/screen/terminal/keys/6"));
    fight();
    EXPECT_EQ(typed(), "36");
    hands.press(gamepadButton(1, 0)), frames(3);
    EXPECT_FALSE(keyIsDown(keyCode::Mouse0)) << "he strikes for nobody";
    hands.release(gamepadButton(1, 0)), frames(3);
    click(second, find("keypad/panel/plate/screen/terminal/keys/leave"));
    EXPECT_FALSE(uses(second, panel) || uiIgnoresMouse());
    useSecond(), hands.press(gamepadButton(1, 0)), frames(3);
    second->get<usingDevicesSystem>()->letGo(), seconds(0.5f);
    hands.release(gamepadButton(1, 0)), frames(3);
    useSecond(), click(second, find("keypad/panel/plate/screen/terminal/keys/9"));
    EXPECT_EQ(typed(), "9") << "a button held while the use ended is up again";
    EXPECT_TRUE(uiIgnoresMouse());
    for (const keyCode menu : {keyCode::I, keyCode::Escape}) {
        press(menu, 0.5f);
        EXPECT_FALSE(uiIgnoresMouse()) << "now the first one needs his mouse";
        hands.placeMouse({200, 600}), press(menu, 1.5f);
        EXPECT_TRUE(uiIgnoresMouse());
        EXPECT_EQ(selectedOrPointedElement(1), find("keypad/panel/plate/screen/terminal/keys/9")) << "where he was before";
    }
    click(second, find("keypad/panel/plate/screen/terminal/keys/6"));
    EXPECT_EQ(typed(), "96");
    world().clear(true);
    EXPECT_FALSE(uiIgnoresMouse()) << "the next scene begins anew";
}

TEST_F(riddlesForTwo, eachThingIsUsedAndLeftByTheSecondOne) {
    for (const char* path : {"computer/desk", "piano/instrument", "signs/board", "table/pieces", "../machines/cameras/desk"}) {
        SCOPED_TRACE(path);
        const auto thing = world().find(path[0] == '.' ? "yard/" + std::string(path + 3) : "yard/riddles/" + std::string(path));
        stand(second, thing);
        useSecond();
        EXPECT_TRUE(uses(second, thing));
        second->get<usingDevicesSystem>()->letGo(), seconds(0.8f);
        const vector3 before = second->transform.position();
        hands.setAxis("Vertical Y1", -1), seconds(0.4f), hands.setAxis("Vertical Y1", 0);
        EXPECT_GT(distance(before, second->transform.position()), 0.15f);
    }
}

TEST_F(riddlesForTwo, aNoticeStaysWithWhoReadsIt) {
    const auto notice = world().find("yard/lenses/notice");
    stand(first, notice, -0.3f), stand(second, notice, 0.3f);
    useFirst();
    EXPECT_TRUE(uses(first, notice));
    useSecond();
    EXPECT_TRUE(uses(first, notice) && first->get<usingDevicesSystem>()->interactionMessageSceneObject->isActiveInScene());
    useFirst();
    useSecond();
    EXPECT_TRUE(!uses(first, notice) && uses(second, notice)) << "then it is the other's turn";
}

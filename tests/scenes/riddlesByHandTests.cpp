#include "devices/cameras/securityCamera.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/puzzles/padlockSystem.h"
#include "devices/world/doorSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/screen.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"
#include "tests/camera/viewTest.h"

/// What keeps its player in the playground's riddles and machines, entered, worked and left by mouse, by gamepad and by finger.
class riddlesByHand : public viewTest, public testing::WithParamInterface<const char*> {
protected:
    const bool byMouse = std::string("mouse") == GetParam(), byGamepad = std::string("gamepad") == GetParam(),
               byFinger = std::string("finger") == GetParam();

    void SetUp() override {
        setScreenSize(1280, 720);
        hands.setTouchPlatform(byFinger);
        if (byGamepad) hands.connectGamepad();
        makePlayer(
                R"({ "name": "camera that rests", "camera": { "enabled": false } }, { "name": "riddles", "template": "playground/riddles" }, { "name": "machines", "template": "playground/machines", "localPosition": [10, 0, 0] },
            { "template": "playground/screen" }, { "template": "managers/game" })");
    }

    static ref<sceneObject> find(const std::string& path) {
        const auto found = world().find(path);
        EXPECT_TRUE(found) << path;
        return found;
    }

    static bool isUsed(const ref<sceneObject>& thing) { return thing->get<electronicDevice>()->usingDevice; }

    static bool isOpen(const std::string& room) { return find(room + "/door")->get<doorSystem>()->isDoorOpened(); }

    // The player's hands

    void press(vector2 goal) {
        aim(goal);
        byMouse ? hands.press(keyCode::Mouse0) : byGamepad ? hands.press(gamepadButton(1, 0)) : hands.placeFinger(goal);
        frames(3);
    }

    void aim(vector2 goal) {
        if (byMouse) hands.placeMouse(goal);
        for (int i = 0; byGamepad && i < 300 && distance(mousePosition(), goal) > 8; ++i) {
            const vector2 way = goal - mousePosition();
            const auto push = [](float w) { return std::fabs(w) < 4 ? 0 : clamp(w / 40, -1, 1); };
            hands.setAxis("Mouse X1", push(way.x)), hands.setAxis("Mouse Y1", push(way.y));
            frames(1);
        }
        if (byGamepad) hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0);
        frames(2);
    }

    void draw(vector2 goal) {
        aim(goal);
        if (byFinger) hands.placeFinger(goal), frames(2);
    }

    void letGo() {
        byMouse ? hands.release(keyCode::Mouse0) : byGamepad ? hands.release(gamepadButton(1, 0)) : hands.liftFinger();
        frames(4);
    }

    void click(vector3 point) { press(onScreen(point)), letGo(); }

    void click(const ref<sceneObject>& thing) {
        const auto rect = thing->get<uiRect>();  // it may hang by an edge
        click(rect ? thing->transform.pointToWorld({rect->width() * (0.5f - rect->pivot().x), rect->height() * (0.5f - rect->pivot().y), 0})
                   : thing->transform.position());
    }

    void clickAll(const std::string& on, std::initializer_list<const char*> parts) {
        for (const char* part : parts) click(find(on + part));
    }

    vector2 onScreen(vector3 point) const {
        // it alone shows what is before the eyes
        const auto examining = body().object().get<usingDevicesSystem>()->getExaminateDevicesCamera();
        const vector3 place = (examining && examining->isEnabled() ? examining : rig->mainCamera)->worldToScreen(point);
        return {place.x, place.y};
    }

    void use() {
        if (byFinger) {
            const vector3 place = find("player/controls/panel/actions/Use")->transform.position();
            hands.placeFinger({place.x, place.y}), frames(3), hands.liftFinger();
        } else {
            const keyCode key = byMouse ? keyCode::E : gamepadButton(1, 2);
            hands.press(key), frames(3), hands.release(key);
        }
        play(1.2f);
    }

    void standBefore(const ref<sceneObject>& thing, float away) {
        const vector3 place = thing->transform.pointToWorld({0, 0, -away});
        body().setPose({place.x, 0.05f, place.z}, {});
        play(0.4f);
    }

    ref<sceneObject> sitAt(const std::string& path, float away = 0.8f) {
        const auto thing = find(path);
        standBefore(thing, away), use();
        EXPECT_TRUE(isUsed(thing)) << path;
        return thing;
    }

    void leaveBy(const ref<sceneObject>& thing, const std::string& button) {
        if (byFinger) hitsWithinAFingertip(&thing->transform.find(button)->object());
        click(&thing->transform.find(button)->object()), play(1);
        EXPECT_FALSE(isUsed(thing)) << thing->name;
    }

    void hitsWithinAFingertip(const ref<sceneObject>& button) {
        const auto rect = button->get<uiRect>();
        const vector2 middle = onScreen(button->transform.pointToWorld({rect->width() * (0.5f - rect->pivot().x),
                rect->height() * (0.5f - rect->pivot().y), 0}));
        const float reach = minTouchSize() * 0.49f;
        for (const vector2 aside : {vector2{reach, 0}, {-reach, 0}, {0, reach}, {0, -reach}}) {
            const auto there = elementsAt(snapTouchToControl(middle + aside));
            EXPECT_TRUE(!there.empty() && there.front()->transform.isSameOrBelow(&button->transform))
                    << button->path() << " beside its middle by " << aside.x << " " << aside.y
                    << (there.empty() ? "" : there.front()->path());
        }
    }

    void hack(const std::string& path) {
        const auto game = find(path)->get<hackTerminal>();
        EXPECT_TRUE(game->usingPanel);
        for (int step = 0; step < 4 && game->usingPanel; ++step) {
            const auto asked = game->hackHud->allBelow<uiRawImage>().at(step)->texture();
            const auto direction = std::find(game->icons.begin(), game->icons.end(), asked) - game->icons.begin();
            click(find(path + "/content/hud/sheet/" + std::array{"left", "right", "up", "down"}.at(direction)));
        }
        EXPECT_TRUE(game->hacked);
    }

    float walked() {
        const vector3 before = body().position();
        if (byMouse) hands.press(keyCode::S), play(0.4f), hands.release(keyCode::S);
        if (byGamepad) hands.setAxis("Vertical Y1", -1), play(0.4f), hands.setAxis("Vertical Y1", 0);
        if (byFinger) hands.placeFinger({200, 200}), frames(1), hands.placeFinger({200, 100}), play(0.4f), hands.liftFinger();
        frames(5);
        return distance(before, body().position());
    }
};

TEST_P(riddlesByHand, leaveTheirPlayerWhereHeStood) {
    const struct {
        const char* path;
        const char* leave;
        float away;
    } seats[] = {{"riddles/keypad/panel", "plate/screen/terminal/keys/leave", 0.4f}, {"riddles/padlock/lock", "leave", 0.4f},
            {"riddles/computer/desk", "top/screen/wall/locked/keys/last/leave", 0.75f}, {"riddles/piano/instrument", "sheet/leave", 0.75f},
            {"riddles/signs/board", "leave", 0.4f}, {"riddles/table/pieces", "leave", 0.75f},
            {"machines/cameras/desk", "way/leave", 0.75f}};

    for (const auto& [path, leave, away] : seats) {
        SCOPED_TRACE(path);
        const auto thing = sitAt(path, away);
        const vector3 place = body().position();
        EXPECT_LT(walked(), 0.1f);
        leaveBy(thing, leave);
        play(0.5f);
        EXPECT_LT(distance(body().position(), place), 0.1f);
        EXPECT_GT(walked(), 0.3f);
    }
}

TEST_P(riddlesByHand, areSolved) {
    const auto keypad = sitAt("riddles/keypad/panel");
    clickAll("riddles/keypad/panel/plate/screen/terminal/keys/", {"3", "6", "5"});
    play(2.5f);
    EXPECT_TRUE(isOpen("riddles/keypad") && !isUsed(keypad));

    const auto lock = sitAt("riddles/padlock/lock")->get<padlockSystem>();
    click(lock->wheels[0]->wheelTransform->position()), play(0.3f);
    click(lock->resetButton->transform.pointToWorld({0, 0.025f, 0})), play(0.3f);
    EXPECT_EQ(lock->wheels[0]->currentNumber, 0) << "a thumb lands beside the plate";
    for (const int wheel : {0, 1, 2})
        for (int i = 0; i < lock->correctCode[wheel] - '0'; ++i) click(lock->wheels[wheel]->wheelTransform->position()), play(0.3f);
    play(2.5f);
    EXPECT_TRUE(isOpen("riddles/padlock") && !isUsed(&lock->object()));

    const auto computer = sitAt("riddles/computer/desk");
    clickAll("riddles/computer/desk/top/screen/wall/locked/keys/",
            {"lower/b", "upper/o", "upper/t", "upper/t", "middle/l", "upper/e", "lower/return"});
    play(1.5f);
    EXPECT_TRUE(isOpen("riddles/computer"));
    leaveBy(computer, "top/screen/wall/content/leave");

    const auto piano = sitAt("riddles/piano/instrument");
    for (const char key : std::string("ECDCDEEE"
                                      "EDCDEEE"))
        if (key) click(find(std::string("riddles/piano/instrument/keys/") + key)->transform.pointToWorld({0, 0.015f, -0.2f}));
    play(2);
    EXPECT_TRUE(isOpen("riddles/piano") && !isUsed(piano)) << "a slip at first, then the whole tune";

    const auto signs = sitAt("riddles/signs/board");
    clickAll("riddles/signs/board/", {"frost", "flame", "storm", "heart"});
    play(2);
    EXPECT_TRUE(isOpen("riddles/signs") && !isUsed(signs));

    const auto table = sitAt("riddles/table/pieces");
    for (const std::string piece : {"cube", "bar", "disc"}) {
        const vector2 from = onScreen(table->transform.find(piece)->position()),
                      to = onScreen(table->transform.find(piece + "Slot")->position());
        press(from);
        for (int i = 1; i <= 10; ++i) draw(lerp(from, to, static_cast<float>(i) / 10)), frames(4);
        letGo(), play(1);
    }
    play(1.5f);
    EXPECT_TRUE(isOpen("riddles/table") && !isUsed(table));

    standBefore(find("riddles/core/core"), 0.6f), use();
    EXPECT_TRUE(body().object().get<grabObjects>()->isGrabbedObject());
    standBefore(find("riddles/core/bowl"), 0.8f), play(1.5f);
    EXPECT_TRUE(isOpen("riddles/core"));
    EXPECT_FALSE(body().object().get<grabObjects>()->isGrabbedObject());

    standBefore(find("riddles/turret/gun"), 1.2f), use();
    play(0.7f);
    hack("riddles/turret/gun/panel/terminal");
    play(2.5f);
    EXPECT_TRUE(isOpen("riddles/turret") && !isUsed(find("riddles/turret/gun/panel")));
    EXPECT_GT(walked(), 0.3f);
}

TEST_P(riddlesByHand, aKeypadIsHackedByWhoDoesNotKnowItsCode) {
    const auto keypad = sitAt("riddles/keypad/panel");
    const auto game = find("riddles/keypad/panel/hack")->get<hackTerminal>();
    const auto begin = [&] { click(find("riddles/keypad/panel/plate/screen/terminal/keys/hack")), play(1); };
    begin();
    for (float waited = 0; game->usingPanel; waited += 0.1f) {
        play(0.1f);
        if (waited > 30) {
            ADD_FAILURE();
            break;
        }
    }
    EXPECT_FALSE(game->hacked) << "too slow";
    begin();
    hack("riddles/keypad/panel/hack");
    play(3);
    EXPECT_TRUE(isOpen("riddles/keypad") && !isUsed(keypad));
    EXPECT_GT(walked(), 0.3f);
}

TEST_P(riddlesByHand, aCameraShowsWhichKnobOpensTheLastDoor) {
    const auto desk = sitAt("machines/cameras/desk", 0.7f);
    const auto eye = find("machines/cameras/locker/camera")->get<securityCamera>();
    const auto lens = eye->object().getBelow<camera>(true);
    const auto sees = [&] {
        const vector3 ball = lens->worldToViewport(find("machines/cameras/locker/ball")->transform.position());
        return ball.z > 0 && ball.x > 0.1f && ball.x < 0.9f && ball.y > 0.1f && ball.y < 0.9f;
    };
    EXPECT_FALSE(sees());
    const vector2 stick = onScreen(desk->transform.find("top/stick/side/forth/knob")->position());
    press(stick), draw(stick + vector2{-60, -60});
    for (int i = 0; i < 150 && !sees(); ++i) frames(1);
    letGo();
    EXPECT_TRUE(sees());
    press(onScreen(desk->transform.find("top/nearer")->position())), play(0.5f), letGo();
    EXPECT_LT(lens->fieldOfView, 52);
    leaveBy(desk, "way/leave");
    for (const char* knob : {"red", "blue", "green"}) {
        play(1);
        EXPECT_FALSE(isOpen("machines/cameras")) << knob;
        standBefore(find(std::string("machines/cameras/") + knob), -0.7f), use();
    }
    play(1);
    EXPECT_TRUE(isOpen("machines/cameras"));
}

INSTANTIATE_TEST_SUITE_P(by, riddlesByHand, testing::Values("mouse", "gamepad", "finger"));

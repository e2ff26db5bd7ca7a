#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/puzzles/computerDevice.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/puzzles/padlockSystem.h"
#include "devices/puzzles/pianoSystem.h"
#include "devices/puzzles/pressObjectsInOrderSystem.h"
#include "devices/puzzles/puzzleSystem.h"
#include "devices/world/doorSystem.h"
#include "melee/grab/grabObjects.h"
#include "npc/turrets/AITurret.h"
#include "platform/ui/uiRawImage.h"
#include "tests/devices/puzzles/riddleTest.h"

/// The playground's row of rooms, by keys and mouse. Each riddle opens the door of its room.
class playgroundRiddles : public riddleTest {
protected:
    void enter(const std::string& room, vector3 at = {1.5f, 0.05f, 2.5f}) {
        thing = world().find("riddles/" + room);
        body().setPose(thing->transform.position() + at, {});
        play(0.5f);
    }

    bool isDoorOpen() const {
        const auto door = part("door")->get<doorSystem>();
        return door->enter || door->isDoorOpened();
    }

    void type(const std::string& text) {
        for (const char c : text) hands.tap(c == '\n' ? keyCode::Return : keyNamed(std::string(1, c))), play(0.08f);
    }
};

TEST_F(playgroundRiddles, openOneAfterTheOther) {
    makePlayer(
            R"({ "name": "riddles", "template": "playground/riddles" }, { "template": "playground/screen" }, { "template": "managers/game" }, )");

    const struct {
        const char* room;
        std::function<void()> solve;
    } rooms[] = {
            {"keypad", [&] { use(), type("365"); }},
            {"padlock", [&] { use(), type("346"); }},
            {"computer", [&] { use(), type("bottle\n"), use(); }},
            {"piano",
                    [&] {
                        use();
                        for (const char* key : {"E", "D", "C", "D", "E", "E", "E"})
                            click(part(std::string("instrument/keys/") + key)->transform.pointToWorld({0, 0.015f, -0.2f}));
                        use();
                    }},
            {"signs",
                    [&] {
                        use();
                        for (const char* sign : {"frost", "flame", "storm", "heart"}) click(std::string("board/") + sign);
                        use();
                    }},
            {"table",
                    [&] {
                        use();
                        for (const char* piece : {"cube", "bar", "disc"})
                            drag(part(std::string("pieces/") + piece)->transform.position(),
                                    part(std::string("pieces/") + piece + "Slot")->transform.position(), 1),
                                    play(0.5f);
                    }},
            {"core",
                    [&] {
                        body().setPose(part("core")->transform.position() + vector3{0, 0, -0.6f}, {});
                        play(0.3f);
                        hands.tap(keyCode::E), play(0.8f);
                        EXPECT_TRUE(body().object().get<grabObjects>()->isGrabbedObject());
                        body().setPose(part("bowl")->transform.position() + vector3{0, 0.05f, -0.8f}, {});
                        play(1.5f);
                    }},
            {"turret",
                    [&] {
                        body().setPose(part("gun")->transform.position() + vector3{0, -0.45f, -1.2f}, {});
                        play(0.5f);
                        use();
                        const auto hack = part("gun/panel/terminal")->get<hackTerminal>();
                        ASSERT_TRUE(hack->usingPanel);
                        play(0.5f);
                        for (int step = 0; step < 4; ++step) {
                            const auto asked = hack->hackHud->allBelow<uiRawImage>().at(step)->texture();
                            const auto direction = std::find(hack->icons.begin(), hack->icons.end(), asked) - hack->icons.begin();
                            click(std::string("gun/panel/terminal/content/hud/sheet/")
                                    + std::array{"left", "right", "up", "down"}.at(direction));
                        }
                        EXPECT_TRUE(hack->hacked);
                    }},
    };

    for (const auto& [room, solve] : rooms) {
        SCOPED_TRACE(room);
        enter(room);
        EXPECT_FALSE(isDoorOpen());
        solve();
        play(0.5f);
        EXPECT_TRUE(isDoorOpen());
        play(1.5f);
    }
    EXPECT_EQ(part("gun")->tag(), "friend");
    use();
    EXPECT_FALSE(rig->playerControllerManager->isUsingDevice());
}

TEST_F(playgroundRiddles, whoShootsTheTurretToPiecesIsNotLockedIn) {
    makePlayer(R"({ "name": "riddles", "template": "playground/riddles" }, { "template": "managers/game" }, )");
    enter("turret", {1.5f, 0.05f, 1.5f});
    EXPECT_FALSE(isDoorOpen());
    part("gun")->get<health>()->killCharacter();
    play(0.5f);
    EXPECT_TRUE(isDoorOpen());
}

/// All that keeps its player in the row, each with its own word for that.
class playgroundRiddlesAnyHow : public riddleTest {
protected:
    struct device {
        const char* file;
        vector3 place;
        std::function<bool()> isOn;
    };

    template <class T>
    bool is(bool T::*flag) const {
        return (*thing->get<T>()).*flag;
    }

    const std::vector<device> devices{{"devices/keypad", {0, 1.4f, 1.2f}, [this] { return is(&accessTerminal::usingDevice); }},
            {"devices/padlock", {0, 1.4f, 1.2f}, [this] { return is(&padlockSystem::usingDevice); }},
            {"devices/loosePadlock", {0, 1.4f, 1.2f}, [this] { return is(&padlockSystem::usingDevice); }},
            {"devices/computer", {0, 0, 1.2f}, [this] { return is(&computerDevice::usingDevice); }},
            {"playground/riddles/piano", {0, 0, 1.2f},
                    [this] { return is(&pianoSystem::usingPiano) && is(&pressObjectsInOrderSystem::usingPressedObjectSystem); }},
            {"playground/riddles/symbols", {0, 1.4f, 1.2f}, [this] { return is(&pressObjectsInOrderSystem::usingPressedObjectSystem); }},
            {"playground/riddles/table", {0, 0, 1.2f}, [this] { return is(&puzzleSystem::usingPuzzle); }}};

    void sitBefore(const device& d) {
        const std::string file = d.file, silent = R"(": { "activateActionScreen": false })";
        sitAt(file,
                file.ends_with("table")                  ? "\"puzzleSystem" + silent
                        : file.ends_with("loosePadlock") ? "\"examineObjectSystem" + silent
                                                         : "",
                d.place);
    }
};

TEST_F(playgroundRiddlesAnyHow, areLeftAndTriedAgain) {
    const struct {
        const char* what;
        std::function<void()> ends;
    } cases[] = {
            {"he dies",
                    [&] {
                        const auto life = body().object().get<health>();
                        life->killCharacter();
                        play(1);
                        EXPECT_FALSE(isUsed());
                        life->resurrect();
                        play(4);
                    }},
            {"another character takes his place", [&] { player->setActive(false), player->setActive(true); }},
            {"its room sleeps", [&] { thing->setActive(false), play(0.2f), thing->setActive(true); }},
            {"he presses Escape", [&] { hands.tap(keyCode::Escape); }},
            {"he presses B",
                    [&] { hands.connectGamepad(), play(0.5f), hands.tap(gamepadButton(1, 1)), play(0.3f), hands.disconnectGamepad(); }},
            {"he presses the key", [&] { world().first<usingDevicesSystem>()->useDevice(); }},
    };

    for (const auto& d : devices)
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(d.file) + ", " + c.what);
            sitBefore(d);
            EXPECT_TRUE(isUsed() && d.isOn());
            c.ends();
            play(0.8f);
            EXPECT_FALSE(isUsed() || d.isOn());
            EXPECT_TRUE(eye().isSameOrBelow(&rig->object().transform));
            body().setPose({0, 0.05f, 0}, {});
            play(0.5f);
            world().first<usingDevicesSystem>()->useDevice();
            play(0.8f);
            EXPECT_TRUE(isUsed() && d.isOn());
            world().clear(true);
        }
}

TEST_F(playgroundRiddlesAnyHow, areWorkedByFingersAndGamepads) {
    hands.setTouchPlatform(true);
    const auto touch = [&](const std::string& path) {
        hands.placeFinger(onScreen(part(path)->transform.position())), play(0.06f);
        hands.liftFinger(), play(0.06f);
    };
    sitAt("devices/keypad", std::string(R"("accessTerminal": { "code": "57", "eventOnDeviceUnlocked": )") + opens + " }");
    if (!isUsed()) world().first<usingDevicesSystem>()->useDevice(), play(0.8f);
    touch("plate/screen/terminal/keys/leave"), play(0.5f);
    EXPECT_FALSE(isUsed());
    world().first<usingDevicesSystem>()->useDevice(), play(0.8f);
    touch("plate/screen/terminal/keys/5"), touch("plate/screen/terminal/keys/7");
    EXPECT_TRUE(isOpen());
    world().clear(true);
    hands.setTouchPlatform(false);

    hands.connectGamepad();
    sitAt("playground/riddles/symbols", std::string(R"("pressObjectsInOrderSystem": { "allPositionsPressedEvent": )") + opens + " }");
    if (!isUsed()) world().first<usingDevicesSystem>()->useDevice(), play(0.8f);
    play(1.2f);  // the mouse rests
    for (const char* sign : {"frost", "flame", "storm", "heart"}) {
        const vector2 goal = onScreen(part(sign)->transform.position());
        for (int i = 0; i < 300 && distance(mousePosition(), goal) > 30; ++i) {
            const vector2 way = goal - mousePosition();
            hands.setAxis("Mouse X1", std::fabs(way.x) > 15 ? signOf(way.x) : 0),
                    hands.setAxis("Mouse Y1", std::fabs(way.y) > 15 ? signOf(way.y) : 0);
            frames(1);
        }
        hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0), play(0.3f);
        hands.press(keyCode::Joystick1Button0), play(0.1f);
        hands.release(keyCode::Joystick1Button0), play(0.1f);
    }
    EXPECT_TRUE(isOpen());
}

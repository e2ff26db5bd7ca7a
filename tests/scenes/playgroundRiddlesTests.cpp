#include "devices/puzzles/hackTerminal.h"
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
    void type(const std::string& text) { for (const char c : text) hands.tap(c == '\n' ? keyCode::Return : keyNamed(std::string(1, c))), play(0.08f); }
};

TEST_F(playgroundRiddles, openOneAfterTheOther) {
    makePlayer(R"({ "name": "riddles", "template": "playground/riddles" }, { "template": "playground/screen" }, { "template": "managers/game" }, )");
    const struct { const char* room; std::function<void()> solve; } rooms[] = {
        {"keypad", [&] { use(), type("365"); }},
        {"padlock", [&] { use(), type("346"); }},
        {"computer", [&] { use(), type("bottle\n"), use(); }},
        {"piano", [&] {
            use();
            for (const char* key : {"E", "D", "C", "D", "E", "E", "E"}) click(part(std::string("instrument/keys/") + key)->transform.pointToWorld({0, 0.015f, -0.2f}));
            use();
        }},
        {"signs", [&] {
            use();
            for (const char* sign : {"frost", "flame", "storm", "heart"}) click(std::string("board/") + sign);
            use();
        }},
        {"table", [&] {
            use();
            for (const char* piece : {"cube", "bar", "disc"})
                drag(part(std::string("pieces/") + piece)->transform.position(), part(std::string("pieces/") + piece + "Slot")->transform.position(), 1), play(0.5f);
        }},
        {"core", [&] {
            body().setPose(part("core")->transform.position() + vector3{0, 0, -0.6f}, {});
            play(0.3f);
            hands.tap(keyCode::E), play(0.8f);
            EXPECT_TRUE(body().object().get<grabObjects>()->isGrabbedObject());
            body().setPose(part("bowl")->transform.position() + vector3{0, 0.05f, -0.8f}, {});
            play(1.5f);
        }},
        {"turret", [&] {
            body().setPose(part("gun")->transform.position() + vector3{0, -0.45f, -1.2f}, {});
            play(0.5f);
            use();
            const auto hack = part("gun/panel/terminal")->get<hackTerminal>();
            ASSERT_TRUE(hack->usingPanel);
            play(0.5f);
            for (int step = 0; step < 4; ++step) {
                const auto asked = hack->hackHud->allBelow<uiRawImage>().at(step)->texture();
                const auto direction = std::find(hack->icons.begin(), hack->icons.end(), asked) - hack->icons.begin();
                click(std::string("gun/panel/terminal/content/hud/sheet/") + std::array{"left", "right", "up", "down"}.at(direction));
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

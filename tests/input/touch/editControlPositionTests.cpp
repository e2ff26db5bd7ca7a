#include "input/inputManager.h"
#include "input/touch/editControlPosition.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/support/killedGame.h"
#include "tests/support/testScene.h"

/// The playground on a phone, whose player moves the controls about.
class touchPositions : public testScene {
protected:
    scriptedInput hands;
    ref<editControlPosition> editor;

    touchPositions() {
        setScreenSize(1280, 720);
        hands.setTouchPlatform(true);
        deleteFile(path());
        start();
    }

    static std::string path() { return persistentFolder() + "/Touch Buttons Position/Touch Positions 3-01.txt"; }

    /// As if the game had been started again.
    void start() {
        loadScene(findOrListScene("playground"));
        frames(3);
        editor = world().first<editControlPosition>();
    }

    static ref<sceneObject> part(const std::string& name) { return world().find("players/Player 1/controls/panel/" + name); }

    static vector2 at(const std::string& name) { return {part(name)->transform.position().x, part(name)->transform.position().y}; }

    void touch(vector2 place, int finger = 0) {
        hands.placeFinger(place, finger);
        frames(1);
    }

    void lift(int finger = 0) {
        hands.liftFinger(finger);
        frames(2);
    }

    void press(const ref<sceneObject>& button) {
        const vector3 place = button->getBelow<uiText>()->object().transform.position();
        touch({place.x, place.y});
        lift();
    }

    /// In the pause menu.
    void edit() {
        press(part("menus/Pause"));
        press(menu("menu/entries/moveControls"));
    }

    void end(const std::string& how) { press(menu("editor/" + how)); }

    void resume() { press(menu("menu/entries/resume")); }

    static ref<sceneObject> menu(const std::string& name) { return world().find("players/Player 1/menus/pause/" + name); }

    void drag(const std::string& what, vector2 to) {
        touch(at(what));
        touch(to);
        lift();
    }
};

TEST_F(touchPositions, stayWhereTheyWerePut) {
    const vector2 jump = at("actions/Jump"), stick = at("movement/stick");
    edit();
    drag("actions/Jump", {900, 300});
    drag("movement/stick", {300, 260});
    end("done");
    EXPECT_TRUE(at("actions/Jump") == vector2(900, 300) && at("movement/stick") == vector2(300, 260) && !menu("editor")->isActive());
    resume();
    start();
    EXPECT_TRUE(at("actions/Jump") == vector2(900, 300) && at("movement/stick") == vector2(300, 260));

    edit();
    drag("actions/Jump", {700, 500});
    end("cancel");
    EXPECT_EQ(at("actions/Jump"), vector2(900, 300));
    press(menu("menu/entries/moveControls"));  // back in the menu
    end("reset");
    end("done");
    start();
    EXPECT_TRUE(at("actions/Jump") == jump && at("movement/stick") == stick);
}

TEST_F(touchPositions, fitALargerScreen) {
    const vector2 run = at("actions/Run");
    edit();
    drag("actions/Jump", {900, 300});
    end("done");
    resume();
    setScreenSize(2560, 1440);
    start();
    EXPECT_EQ(at("actions/Run"), run * 2);
    EXPECT_EQ(at("actions/Jump"), vector2(1800, 600));
}

TEST_F(touchPositions, areMovedByTheFingerThatTookThem) {
    const auto body = world().find("players/Player 1/body");
    const vector3 before = body->transform.position();
    const vector2 run = at("actions/Run");
    edit();
    touch(at("movement/stick"), 1);
    touch({640, 300}, 2);  // a finger on the free part
    touch({400, 400}, 1);
    touch({650, 300}, 2);
    touch(at("actions/Jump"), 3);
    lift(1);
    touch({800, 200}, 3);
    seconds(1);
    EXPECT_TRUE(at("movement/stick") == vector2(400, 400) && at("actions/Jump") == vector2(800, 200) && at("actions/Run") == run);
    EXPECT_LT(distance(body->transform.position(), before), 0.01f) << "nobody walks or jumps meanwhile";
    hands.liftFinger(3);
    end("done");
    resume();
    seconds(1);
    touch(at("actions/Jump"));
    frames(10);
    EXPECT_GT(body->transform.position().y, before.y + 0.2f) << "they work again";
}

TEST_F(touchPositions, areTheScenesWhenTheFileIsNoGood) {
    const vector2 jump = at("actions/Jump");
    const auto count = editor->buttons.size();
    const auto file = [](std::vector<float> x, std::vector<float> y) { return toNrbf(x) + toNrbf(y); };
    const std::vector<float> good(count, 300), tooFew(count - 1, 300);
    auto lost = good, outside = good;
    lost[1] = std::nanf("");
    outside[2] = 5000;
    const std::string whole = file(good, good);
    const std::tuple<const char*, std::string, bool> cases[] = {// the last: it is damaged
            {"empty", "", true}, {"one list", toNrbf(good), true}, {"cut", whole.substr(0, whole.size() - 1), true},
            {"other content", "x" + whole, true}, {"of another layout", file(tooFew, tooFew), false},
            {"lists that differ", file(good, tooFew), false}, {"no number", file(lost, good), false},
            {"of a larger screen", file(good, outside), false}};
    for (const auto& [what, content, damaged] : cases) {
        ASSERT_TRUE(writeFileSafely(path(), content));
        if (damaged) expectLog("the positions of the touch controls are damaged");
        start();
        EXPECT_EQ(at("actions/Jump"), jump) << what;
        EXPECT_EQ(fileExists(path()), !damaged) << what;
    }
    ASSERT_TRUE(writeFileSafely(path(), whole));
    start();
    EXPECT_EQ(at("actions/Jump"), vector2(300, 300));
}

/// The game is killed while it writes, again and again: either the old places are there or the new ones, each time all of them.
TEST_F(touchPositions, surviveAKilledWrite) {
    for (int round = 0; round < 5; ++round) {
        killWhileItGoesOn(round + 1, [&, place = 200.f]() mutable {
            place = 300 - place;
            for (const auto& button : editor->buttons) button->setPosition({place, place, 0});
            editor->Save();
        });
        start();
        const vector2 jump = at("actions/Jump");
        EXPECT_TRUE(jump == vector2(100, 100) || jump == vector2(200, 200)) << jump.x;
        EXPECT_TRUE(at("movement/stick") == jump && at("actions/Run") == jump);
    }
}

TEST_F(touchPositions, areBackInPlaceThoughTheScreenChangedMeanwhile) {
    editor->activateEdit();
    setScreenSize(2560, 1440);
    frames(2);
    const vector2 there = at("actions/Jump");
    editor->disableEdit();
    frames(2);
    EXPECT_LT(length(at("actions/Jump") - there), 1);
}

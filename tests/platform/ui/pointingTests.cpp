/*
 * Plays mouse, fingers, keys and gamepad through scripted input and checks what reaches the
 * elements and things under them. The touched components write what they hear into one shared
 * touched::story, and next() runs frames and takes that text out, so a check sees just what
 * happened since the last one. Input takes effect in the frames that follow, so the tests run some
 * between a press and its release. Later tests clear the world and build their own cameras,
 * colliders and canvases to check what a point finds and in what order.
 */
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/scenePointer.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiGroup.h"
#include "tests/support/testScene.h"
#include "tests/support/touched.h"

/// A draggable list that fills the screen, two buttons of 100 × 100 on it, their middles at x = 200 and 400.
class pointers : public testScene {
protected:
    pointers() {
        setScreenSize(1280, 720);
        EXPECT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
            {"name": "list", "uiImage": {}, "uiRect": {"place": "whole", "size": [0, 0]}, "draggedAround": {}, "children": [
                {"name": "a", "uiImage": {}, "uiRect": {"place": "bottomLeft", "pivot": [0, 0], "anchoredPosition": [150, 50]}, "touched": {},
                 "children": [{"name": "label", "uiImage": {}, "uiRect": {"size": [10, 10]}}]},
                {"name": "b", "uiImage": {}, "uiRect": {"place": "bottomLeft", "anchoredPosition": [350, 50]}, "touched": {}}]}]}]})"),
                0);
        // The mouse rests on the bare list, and the story of its arrival is dropped. So the mouse
        // has already entered the list when a test begins, while a finger enters it anew.
        hands.placeMouse({1000, 600});
        frames(1);
        story();
    }

    // Empties the shared text as it hands it over; without that, events would turn up again in
    // later checks, even in other tests, as the text is static.
    std::string story() { return std::exchange(touched::story, ""); }

    // The frames take no time, so what a test expects here cannot depend on how long something is
    // held.
    std::string next(int count = 1) {
        frames(count, 0);
        return story();
    }

    // Built before the constructor's body runs, which already places the mouse with it.
    scriptedInput hands;
};

TEST_F(pointers, theMouseEntersPressesAndClicks) {
    hands.placeMouse({200, 100});
    EXPECT_EQ(next(), "enter:a");  // the label on it changes nothing
    hands.press(keyCode::Mouse0);
    EXPECT_EQ(next(), "down:a");
    // A button that is merely held is not reported again.
    EXPECT_EQ(next(3), "");
    hands.release(keyCode::Mouse0);
    EXPECT_EQ(next(), "up:a click:a");
    hands.press(keyCode::Mouse0);
    next();
    // About 22 pixels from where it was pressed, which does not yet count as dragging.
    hands.placeMouse({220, 110});  // a hand still moves as it presses
    hands.release(keyCode::Mouse0);
    EXPECT_EQ(next(), "up:a click:a");
    hands.placeMouse({400, 100});
    EXPECT_EQ(next(), "exit:a enter:b");
}

TEST_F(pointers, whoeverDragsDoesNotClick) {
    hands.placeMouse({200, 100});
    hands.press(keyCode::Mouse0);
    EXPECT_EQ(next(), "enter:a down:a");
    hands.placeMouse({200, 140});
    // After 40 pixels the press passes from the button to the list above it that can be dragged:
    // the button hears that it is let go, but no click follows.
    EXPECT_EQ(next(), "up:a begin:list drag:list");  // the list is moved by its buttons
    EXPECT_EQ(next(), "");
    hands.placeMouse({400, 100});
    // Enter and exit still follow the mouse while it drags; the list is not entered again, as it
    // contains both buttons.
    EXPECT_EQ(next(), "exit:a enter:b drag:list");
    hands.release(keyCode::Mouse0);
    // The button was let go when the drag began, so the release merely ends the drag.
    EXPECT_EQ(next(), "end:list");
}

TEST_F(pointers, fingersAndMouseWorkAtOnce) {
    hands.placeMouse({400, 100});
    hands.press(keyCode::Mouse0);
    EXPECT_EQ(next(), "enter:b down:b");
    hands.placeFinger({200, 100}, 3);
    hands.placeFinger({1000, 500}, 7);
    // Each finger has its own set of entered elements, so the list is entered twice, and once more
    // than the mouse has done already.
    EXPECT_EQ(next(), "enter:a enter:list down:a enter:list down:list");
    hands.liftFinger(3);
    // A lifted finger points at nothing, so it also leaves what it had entered; the mouse stays
    // where it is after a click.
    EXPECT_EQ(next(), "up:a click:a exit:a exit:list");
    hands.placeFinger({1100, 500}, 7);
    EXPECT_EQ(next(), "begin:list drag:list");
    // The mouse has held its button all along; what the fingers pressed and dragged meanwhile must
    // not cost it the click.
    hands.release(keyCode::Mouse0);
    EXPECT_EQ(next(), "up:b click:b");
}

TEST_F(pointers, hiddenAndDisabledElementsHearNothing) {
    const auto a = world().find("hud/list/a"), b = world().find("hud/list/b");
    hands.placeFinger({200, 100});
    EXPECT_EQ(next(), "enter:a enter:list down:a");
    // Hidden while it is held, the button hears neither the release nor a click, and the list
    // around it is left as usual.
    a->setActive(false);
    hands.liftFinger();
    EXPECT_EQ(next(), "exit:list");
    b->get<touched>()->setEnabled(false);
    hands.placeFinger({400, 100});
    EXPECT_EQ(next(), "enter:list down:list");  // its list takes over
}

TEST_F(pointers, whatIsHeldWhenItIsLockedOrHiddenIsLetGo) {
    build(R"({"name": "menu", "canvas": {"drawOrder": 1}, "uiGroup": {}, "children": [{"name": "fire", "uiImage": {}, "uiButton": {}}]})");
    const auto menu = world().find("menu");
    const auto fire = menu->getBelow<uiButton>();
    hands.placeFinger({640, 360});
    next();
    EXPECT_TRUE(fire->isPressed());
    // Locked between press and release: the button must not stay pressed because the release came
    // while it could not react, so its state is read after unlocking.
    menu->get<uiGroup>()->setInteractable(false);
    hands.liftFinger();
    next();
    menu->get<uiGroup>()->setInteractable(true);
    EXPECT_FALSE(fire->isPressed());
    // Clears the way for the second half, which uses the list again.
    world().destroyNow(menu);

    hands.placeMouse({1000, 500});
    hands.press(keyCode::Mouse0);
    next();
    hands.placeMouse({1000, 600});
    EXPECT_THAT(next(), testing::HasSubstr("drag:list"));
    // Hidden in the middle of a drag, and the mouse is released while nothing is there to receive
    // it. If the drag survived, the move at the end would be told as another drag.
    world().find("hud")->setActive(false);  // no canvas is left
    hands.release(keyCode::Mouse0);
    next(2);
    world().find("hud")->setActive(true);
    // Drops what the mouse tells as it finds the list again.
    next();
    hands.placeMouse({1000, 500});
    EXPECT_EQ(next(), "");
}

TEST_F(pointers, losingFocusLetsGoWithoutAClick) {
    hands.placeMouse({200, 100});
    hands.press(keyCode::Mouse0);
    hands.placeFinger({400, 100});
    next();
    hands.setWindowFocus(false);
    // The order in which mouse and finger let go is left open, so the text is searched for each of
    // them.
    const std::string s = next();
    EXPECT_THAT(s, testing::HasSubstr("up:a"));
    EXPECT_THAT(s, testing::HasSubstr("up:b"));
    EXPECT_THAT(s, testing::Not(testing::HasSubstr("click")));
}

TEST_F(pointers, sceneDataBindsEvents) {
    // The pad has no image; its events alone make it something a finger can hit. Both children
    // name their parent as the receiver, so the story ends in the menu's name.
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "menu", "canvas": {"drawOrder": 1}, "touched": {}, "children": [
        {"name": "pad", "uiRect": {"size": [100, 100]}, "uiEvents": {
            "onDown": [{"on": "..", "call": "hear", "with": "pressed"}], "onUp": [{"on": "..", "call": "hear", "with": "released"}]}},
        {"name": "resume", "uiImage": {}, "uiRect": {"anchoredPosition": [200, 0]}, "uiButton": {"onClick": [{"on": "..", "call": "hear", "with": "resumed"}]}}]}]})"),
            0);
    hands.placeFinger({640, 360});
    EXPECT_THAT(next(), testing::HasSubstr("pressed:menu"));
    hands.liftFinger();
    EXPECT_THAT(next(), testing::HasSubstr("released:menu"));
    const auto button = world().find("menu/resume")->get<uiButton>();
    // Drops the story of the press, so that a call made too early, before the finger is lifted,
    // would not count as a click.
    const auto click = [&] {
        hands.placeFinger({840, 360});
        next();
        hands.liftFinger();
        return next().find("resumed") != std::string::npos;
    };
    EXPECT_TRUE(click());
    button->setInteractable(false);
    EXPECT_FALSE(click());
    button->setInteractable(true);
    // A group on the parent locks the button although the button itself is interactable again.
    const auto lock = world().find("menu")->add<uiGroup>();
    lock->setInteractable(false);
    EXPECT_FALSE(click());
    lock->setInteractable(true);
    EXPECT_TRUE(click());
}

TEST_F(pointers, aGamepadMovesTheSelectionAndPresses) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "menu", "canvas": {}, "touched": {}, "children": [
        {"name": "top", "uiButton": {}, "uiRect": {"anchoredPosition": [0, 200]}, "touched": {}},
        {"name": "off", "uiButton": {"interactable": false}, "uiRect": {"anchoredPosition": [0, 100]}},
        {"name": "bottom", "uiButton": {"onClick": [{"on": "..", "call": "hear", "with": "confirmed"}]}, "uiEvents": {"onClick": [{"on": "..", "call": "hear", "with": "clicked"}]}, "uiRect": {"anchoredPosition": [30, 0]}},
        {"name": "side", "uiButton": {}, "uiRect": {"anchoredPosition": [300, 10]}}]}]})"),
            0);
    hands.connectGamepad();
    const vector3 top = world().find("menu/top")->transform.position();
    // Leaves the mouse on a button, so that the checks below can tell pointing from selecting.
    hands.placeMouse({top.x, top.y});
    EXPECT_THAT(next(2), testing::HasSubstr("enter:top"));
    hands.tap(keyCode::DownArrow);
    frames(2);
    EXPECT_FALSE(selectedElement());  // nothing to start from
    selectElement(world().find("menu/top"));
    hands.setAxis("DPad Y1", 1);
    frames(3);
    // The button that is not interactable lies nearer, at half the way, but is passed over; the
    // one found is 30 to the side, so they need not stand in line.
    EXPECT_EQ(selectedElement(), world().find("menu/bottom"));
    EXPECT_THAT(next(), testing::HasSubstr("exit:top")) << "the mouse that merely lies there chooses nothing";
    // Back to the middle, so that the held direction does not go on steering.
    hands.setAxis("DPad Y1", 0);
    hands.tap(keyCode::Joystick1Button0);
    // One press on the gamepad reaches both the button's own click and the events beside it.
    EXPECT_THAT(next(2), testing::AllOf(testing::HasSubstr("confirmed"), testing::HasSubstr("clicked")));
    hands.tap(keyCode::RightArrow);
    frames(2);
    EXPECT_EQ(selectedElement(), world().find("menu/side"));
    for (const bool steers : {false, true}) {  // the stick may move something else
        world().find("menu")->get<canvas>()->stickSteers = steers;
        // Returns to the middle each time so that the second push counts as a new one. The
        // selection stays at the side as long as the canvas does not let the stick steer.
        hands.setAxis("Horizontal X1", -1), frames(3), hands.setAxis("Horizontal X1", 0), frames(3);
        EXPECT_EQ(selectedElement(), world().find(steers ? "menu/bottom" : "menu/side"));
    }
    // A selection in a menu that is switched off is gone at once, before another frame.
    world().find("menu")->setActive(false);
    EXPECT_FALSE(selectedElement());
}

/// What both may press takes the place of what each has selected.
TEST_F(pointers, eachPlayerSelectsOnHisOwnCanvas) {
    // In this test 0 stands for the keyboard, 1 for the first gamepad and -1 for both. Without a
    // receiver named, the call goes to the button itself, so its story reads as the page's name
    // and then its own.
    const auto page = [](const std::string& name, int steeredBy) {
        return R"({"name": ")" + name + R"(", "canvas": {"steeredBy": )" + std::to_string(steeredBy) + R"(}, "children": [
            {"name": "top", "uiRect": {"anchoredPosition": [0, 200]}, "uiButton": {"onClick": [{"call": "hear", "with": ")"
                + name + R"("}]}, "touched": {}}, {"name": "bottom", "uiButton": {}}]})";
    };
    ASSERT_EQ(buildFromText(R"({"objects": [)" + page("keys", 0) + "," + page("pad", 1) + "," + page("both", -1) + "]}"), 0);
    // Two frames down and two up, so that the same key can be tapped again as a new press.
    const auto tap = [this](keyCode key) { hands.press(key), frames(2), hands.release(key), frames(2); };
    hands.connectGamepad();
    // The two selections stand side by side, as no player can steer the other's canvas.
    for (const char* top : {"keys/top", "pad/top"}) selectElement(world().find(top));
    tap(keyCode::DownArrow);
    // The arrow key belongs to the keyboard's canvas, so the gamepad's selection has not moved.
    EXPECT_TRUE(isSelected(*world().find("keys/bottom")) && isSelected(*world().find("pad/top")));
    story();
    tap(keyCode::Joystick1Button0);
    EXPECT_EQ(story(), "pad:top click:top");
    selectElement(world().find("both/top"));
    for (const char* page : {"keys/bottom", "pad/top"}) EXPECT_FALSE(isSelected(*world().find(page)));
    // The shared canvas has taken both selections away, so this is the one that the gamepad can
    // press after the canvas has changed hands.
    selectElement(world().find("keys/top"));
    world().find("keys")->get<canvas>()->steeredBy = 1;  // they change hands
    frames(1), story();
    tap(keyCode::Joystick1Button0);
    EXPECT_EQ(story(), "keys:top click:top");
}

TEST_F(pointers, reachThingsWithoutAnyCanvas) {
    world().clear();
    // The thing in the other layer is nearer to the camera but must not catch the finger.
    build(R"([{"name": "eye", "localPosition": [0, 0, -3], "camera": {}, "scenePointer": {}}, {"name": "lever", "boxCollider": {}, "touched": {}},
        {"name": "unseen", "layer": "Examined", "localPosition": [0, 0, -1], "boxCollider": {}, "touched": {}}])");
    hands.placeFinger({640, 360});
    EXPECT_EQ(next(), "enter:lever down:lever");
}

TEST_F(pointers, reachScreensAndThingsInTheWorld) {
    world().destroyNow(world().find("hud"));
    build(R"([{"name": "eye", "localPosition": [0, 1, -3], "camera": {}, "scenePointer": {}},
        {"name": "cockpit", "localPosition": [1, 1, 0], "localRotation": [0, 30, 10], "localScale": [0.01, 0.01, 0.01], "uiRect": {"size": [100, 100]}, "canvas": {"kind": "world"},
         "children": [{"name": "lever", "uiImage": {}, "uiRect": {"place": "topRight", "size": [20, 20]}, "touched": {}}]},
        {"name": "fog", "localPosition": [-1, 1, -1], "boxCollider": {"isTrigger": true}},
        {"name": "plate", "localPosition": [-1, 1, 0], "boxCollider": {}, "touched": {}},
        {"name": "wall", "localPosition": [-1, 1, 2], "boxCollider": {}}])");
    const auto eye = world().first<camera>();
    // Goes through the camera itself, so the checks hold for whatever angle of view it has.
    const auto pixel = [&](vector3 point) {
        const vector3 p = eye->worldToScreen(point);
        return vector2{p.x, p.y};
    };
    const auto& lever = world().find("cockpit/lever")->transform;
    // The pivot is the upper right corner, so the square runs from -20 to 0 in its own units: -18
    // is just inside the far corner, and 2 is just outside the near one.
    hands.placeFinger(pixel(lever.pointToWorld({-18, -18, 0})));
    EXPECT_EQ(next(), "enter:lever down:lever");
    hands.placeFinger(pixel(lever.pointToWorld({2, 2, 0})));
    // The finger is still down and has left the lever; that alone neither lets it go nor clicks.
    EXPECT_EQ(next(), "exit:lever");
    hands.liftFinger();
    next();
    hands.placeFinger(pixel({-1, 1, 0}));
    EXPECT_EQ(next(), "enter:plate down:plate");
    // Colliders come nearest first. The trigger in front is left out, while the wall is listed
    // although nothing on it listens.
    const auto found = elementsAt(pixel({-1, 1, 0}));
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0]->name + found[1]->name, "platewall");
    // Colliders are found at a point but do not count as interface.
    EXPECT_FALSE(isOverInterface(pixel({-1, 1, 0})));
    // Sends the event straight to the thing, with no pointer involved.
    sendPointerEvent(world().find("plate"), callbackKind::pointerClicked);
    EXPECT_EQ(story(), "click:plate");
}

/// A button in the world at the origin, seen from two halves of the screen; only the upper camera is its own.
TEST_F(pointers, pressNothingThatNobodySees) {
    world().clear();
    // The plate's front is at 0.04 - 0.05 = -0.01, a hair before the sheet at 0, and must not hide
    // the button. The wall a whole unit in front must.
    build(R"([{"name": "resting", "localPosition": [0, 0, -3], "camera": {"enabled": false}},
        {"name": "eye", "localPosition": [0, 0, -3], "camera": {"viewport": {"y": 0.5, "height": 0.5}}, "scenePointer": {}}, {"name": "other", "localPosition": [0, 50, 0], "camera": {"viewport": {"height": 0.5}, "drawOrder": 1}, "scenePointer": {}},
        {"name": "cliff", "localPosition": [0, 50, 5], "boxCollider": {"size": [50, 50, 1]}},
        {"name": "sheet", "localScale": [0.1, 0.1, 0.1], "uiRect": {"size": [100, 100]}, "canvas": {"kind": "world"}, "children": [{"name": "button", "uiImage": {}, "uiRect": {"place": "whole", "size": [0, 0]}}]},
        {"name": "plate", "localPosition": [0, 0, 0.04], "boxCollider": {"size": [10, 10, 0.1]}},
        {"name": "wall", "active": false, "localPosition": [0, 0, -1], "boxCollider": {"size": [1, 1, 0.2]}}])");
    next();
    const auto front = [](vector2 pixels) {
        const auto found = elementsAt(pixels);
        return found.empty() ? "" : found.front()->name;
    };
    // The middle of the upper half, which runs from 360 to 720.
    EXPECT_EQ(front({640, 540}), "button");
    EXPECT_EQ(front({640, 300}), "cliff") << "each in its own half";
    world().find("wall")->setActive(true);
    EXPECT_EQ(front({640, 540}), "wall");
    world().find("eye")->get<scenePointer>()->setEnabled(false);
    // The wall is no longer found itself, but it still covers the button behind it.
    EXPECT_EQ(front({640, 540}), "") << "nor through the wall while things can't be touched";
    world().find("wall")->setActive(false);
    // The scene pointer is still off here: a canvas in the world can be pressed without one.
    EXPECT_EQ(front({640, 540}), "button");
    // The disabled camera stands where the active one does, so it is not the view but the camera's
    // state that makes the difference.
    world().find("sheet")->get<canvas>()->setDrawnBy(world().find("resting")->get<camera>());
    EXPECT_EQ(front({640, 540}), "") << "its camera rests";
}

/// 43 pixels to either side of a middle.
TEST_F(pointers, aFingerPressesTheSmallButtonBesideItButNothingBehindASheet) {
    world().clear();
    build(R"({"name": "hud", "canvas": {}, "children": [
        {"name": "small", "uiImage": {}, "uiRect": {"size": [20, 20]}, "uiButton": {}, "touched": {}}, {"name": "next", "uiImage": {}, "uiRect": {"anchoredPosition": [60, 0], "size": [20, 20]}, "uiButton": {}, "touched": {}},
        {"name": "sheet", "active": false, "uiImage": {}, "uiRect": {"place": "whole", "size": [0, 0]}, "uiEvents": {}}]})");
    next();
    const auto tap = [&](vector2 at) {
        hands.placeFinger(at), frames(2), hands.liftFinger(), frames(2);
        const std::string told = story();
        // Cuts five letters after the click, enough for the longer name; the shorter one may bring
        // along a character that follows it, which its check trims away.
        return told.find("click:") == std::string::npos ? "" : told.substr(told.find("click:") + 6, 5);
    };
    EXPECT_EQ(tap({640, 360}), "small");
    // Outside the 20 × 20 image, but 40 from its middle in both directions and so within reach;
    // 50, as in the next tap, is too far.
    EXPECT_EQ(tap({600, 400}), "small");
    EXPECT_EQ(tap({640, 410}), "");
    // The first button ends at 650 and the second begins at 690: 665 is 15 and 25 away from them,
    // 675 the other way round.
    EXPECT_EQ(tap({665, 360}), "small");
    EXPECT_EQ(tap({675, 360}).substr(0, 4), "next") << "the nearer edge";
    world().find("hud/sheet")->setActive(true);
    // The sheet listens itself and is directly under the finger, so the button's wider reach does
    // not count through it.
    EXPECT_EQ(tap({600, 400}), "");
}

TEST_F(pointers, aThumbThatRollsHasPressedAllTheSame) {
    hands.setTouchPlatform(true);
    for (const float from : {200.f, 155.f}) {  // the button ends at 150
        // The thumb rolls 22 to the side and 11 up, about 25 pixels. From 155 it ends at 133, off
        // the button, and the click must still come.
        hands.placeFinger({from, 100}), frames(2), hands.placeFinger({from - 22, 111}), frames(2), hands.liftFinger();
        EXPECT_THAT(next(), testing::HasSubstr("click:a")) << from;
    }
    // Thirty pixels are a drag even on a touch platform.
    hands.placeFinger({200, 100}), frames(2), hands.placeFinger({200, 130});
    EXPECT_THAT(next(), testing::HasSubstr("drag:list"));
}

TEST_F(pointers, aFingerPressesWhatAListShowsHalf) {
    world().clear();
    build(R"({"name": "hud", "canvas": {}, "children": [{"name": "list", "uiRect": {"size": [200, 200]}, "uiScrollView": {}, "children": [
        {"name": "content", "uiRect": {"size": [200, 300]}, "children": [{"name": "half", "uiImage": {}, "uiRect": {"anchoredPosition": [0, -90], "size": [100, 80]}, "uiButton": {}, "touched": {}}]}]}]})");
    next();
    // The button reaches from 230 to 310 and the list cuts it off below 260, so the finger is on
    // its hidden part, 10 under the edge; the reach around small buttons lets it press the visible
    // one.
    hands.placeFinger({640, 250}), frames(2), hands.liftFinger();  // the list ends at 260
    EXPECT_THAT(next(2), testing::HasSubstr("click:half"));
}

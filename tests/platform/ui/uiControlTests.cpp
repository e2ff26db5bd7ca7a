#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiToggle.h"
#include "tests/support/testScene.h"
#include "tests/support/touched.h"
#include "tests/support/witness.h"

class widgets : public testScene {
protected:
    widgets() { setScreenSize(1280, 720); }

    template <class T>
    ref<T> build(const std::string& data) {
        EXPECT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "touched": {}, "children": [{"name": "it", )" + data
                          + "}]}]}"),
                0);
        frames(1);
        touched::story.clear();
        return world().find("hud/it")->get<T>();
    }

    void drag(vector2 from, vector2 to) {
        hands.placeFinger(from);
        frames(1);
        hands.placeFinger(to);
        frames(1);
        hands.liftFinger();
        frames(1);
    }

    int changes() {
        int n = 0;
        for (std::size_t i = 0; (i = touched::story.find("changed", i)) != std::string::npos; ++i) ++n;
        touched::story.clear();
        return n;
    }

    scriptedInput hands;
};

static const std::string tells = R"("onChange": [{"on": "..", "call": "hear", "with": "changed"}])";

TEST_F(widgets, aSliderKeepsItsLimitsAndTellsOfChanges) {
    const auto s = build<uiSlider>(R"("uiRect": {"size": [200, 20]}, "uiImage": {}, "uiSlider": {"maxValue": 100, "value": 250, )" + tells
            + R"(}, "children": [{"name": "fill", "uiImage": {}, "uiRect": {"size": [0, 0]}}])");
    EXPECT_EQ(s->value(), 100);

    struct written {
        float value, becomes;
        int changes;
    } const cases[] = {{50, 50, 1}, {50, 50, 0}, {-3, 0, 1}, {-8, 0, 0}, {1e9f, 100, 1}, {NAN, 100, 0}};

    for (const auto& c : cases) {
        s->setValue(c.value);
        EXPECT_EQ(s->value(), c.becomes) << c.value;
        EXPECT_EQ(changes(), c.changes) << c.value;
    }
    s->setMaxValue(40);
    EXPECT_EQ(s->value(), 40);
    s->setValue(10);
    EXPECT_EQ(s->fill->width(), 50);
    changes();
    drag({540 + 100, 360}, {540 + 150, 380});
    EXPECT_EQ(s->value(), 30);
    EXPECT_EQ(changes(), 2);
    s->direction = uiSlider::directions::left;
    drag({540 + 150, 360}, {0, 360});
    EXPECT_EQ(s->value(), 40);
}

TEST_F(widgets, aSliderTellsTheValueThatItTook) {
    const auto s = build<uiSlider>(R"("witness": {}, "uiSlider": {"value": 0.5, "onValue": [{"on": ".", "call": "hear"}]})");
    s->setValue(1.05f);
    EXPECT_EQ(s->object().get<witness>()->heard, "1");
}

TEST_F(widgets, aReadyMadeSliderFollowsTheFinger) {
    const auto s = build<uiSlider>(R"("template": "ui/slider")");
    for (float wanted : {0.25f, 1.f, 0.f}) {
        const auto& track = s->handle->object().parent()->get<uiRect>();
        const vector3 to = track->object().transform.pointToWorld({track->width() * (wanted - 0.5f), 0, 0});
        drag({640, 360}, {to.x, to.y});
        EXPECT_NEAR(s->value(), wanted, 1e-4f);
        EXPECT_NEAR(s->handle->position().x, to.x, 0.01f);  // the handle lies under the finger
    }
}

TEST_F(widgets, aSliderOfTwoValuesTurnsWhereverItIsPressed) {
    const auto s = build<uiSlider>(R"("template": "ui/slider", "uiSlider": {"wholeNumbers": true})");
    for (const float becomes : {1.f, 0.f}) {
        drag({600, 360}, {600, 360});
        EXPECT_EQ(s->value(), becomes);
    }
    drag({600, 360}, {600, 600});
    EXPECT_EQ(s->value(), 0) << "a stroke over a list is no press";
}

TEST_F(widgets, aToggleTurns) {
    const auto t = build<uiToggle>(R"("uiImage": {}, "uiToggle": {"isOn": true, )" + tells
            + R"(}, "children": [{"name": "mark", "uiImage": {}}])");
    const auto mark = world().find("hud/it/mark");
    EXPECT_TRUE(mark->isActive());
    drag({640, 360}, {641, 360});
    EXPECT_FALSE(t->isOn);
    EXPECT_FALSE(mark->isActive());
    t->setIsOn(false);
    EXPECT_EQ(changes(), 1);
}

TEST_F(widgets, aScrollBarWithTwoPlacesIsASwitch) {
    const auto b = build<uiScrollBar>(
            R"("uiImage": {}, "uiRect": {"size": [100, 20]}, "uiScrollBar": {"direction": "right", "steps": 2, "handleSize": 0.5, )" + tells
            + R"(}, "children": [{"name": "handle", "uiImage": {}}])");
    for (float x : {600, 600, 680, 680}) {
        const float before = b->value;
        drag({x, 360}, {x, 360});
        EXPECT_EQ(b->value(), 1 - before);
        EXPECT_EQ(changes(), 1);
    }
    b->setValue(0.7f);
    EXPECT_EQ(b->value(), 1);
}

/// A press that moves a little is still a click, but here there is nothing to click.
TEST_F(widgets, aScrollBarFollowsFromTheFirstPixelOn) {
    const auto b = build<uiScrollBar>(
            R"("uiImage": {}, "uiRect": {"size": [200, 20]}, "uiScrollBar": {"direction": "right", "value": 0.5}, "children": [{"name": "handle", "uiImage": {}}])");
    drag({640, 360}, {648, 360});
    EXPECT_NEAR(b->value(), 0.55f, 0.01f);
}

TEST_F(widgets, aScrollViewGlidesOnOnlyWhenItIsThrown) {
    const auto v = build<uiScrollView>(R"("uiImage": {}, "uiRect": {"size": [200, 200]}, "uiScrollView": {}, "children": [
        {"name": "content", "uiImage": {}, "uiRect": {"place": "wholeTop", "size": [0, 5000]}}])");
    for (const bool rests : {false, true}) {
        v->setVerticalPosition(1);
        for (float y : {360, 380, 400, 420}) hands.placeFinger({640, y}), frames(1);
        frames(rests ? 20 : 0);
        const float before = v->verticalPosition();
        hands.liftFinger();
        frames(20);
        EXPECT_EQ(v->verticalPosition() == before, rests);
    }
}

/// It ran on under the finger, which chose what lay there; and who began at a switch pulled nothing.
TEST_F(widgets, aFingerStopsAScrollViewAndPressesNothing) {
    const auto v = build<uiScrollView>(R"("uiRect": {"size": [200, 200]}, "uiScrollView": {}, "children": [
        {"name": "content", "uiRect": {"place": "wholeTop", "size": [0, 5000]}, "uiImage": {}, "uiSlider": {"wholeNumbers": true}}])");
    const auto lies = v->content->object().get<uiSlider>();
    for (float y : {360, 380, 400, 420}) hands.placeFinger({640, y}), frames(1);
    hands.liftFinger(), frames(5);
    EXPECT_LT(v->verticalPosition(), 1);
    hands.placeFinger({640, 360}), frames(1);
    const float stopped = v->verticalPosition();
    frames(5), hands.liftFinger(), frames(5);
    EXPECT_TRUE(v->verticalPosition() == stopped && lies->value() == 0);
    drag({640, 360}, {640, 360});
    EXPECT_EQ(lies->value(), 1);
}

TEST_F(widgets, aScrollViewMovesWithinItsContent) {
    const auto v = build<uiScrollView>(
            R"("uiImage": {}, "uiRect": {"size": [200, 200]}, "uiScrollView": {"glides": false, "verticalBar": "bar"}, "children": [
        {"name": "content", "uiRect": {"place": "wholeTop", "size": [0, 0]}, "uiListLayout": {"spacing": [0, 0], "fitsChildren": true},
         "children": [{"name": "entry", "uiImage": {}, "uiRect": {"size": [0, 300]}}]},
        {"name": "bar", "uiScrollBar": {}, "uiRect": {"place": "wholeRight", "size": [10, 0]}, "children": [{"name": "handle"}]}])");
    const auto content = world().find("hud/it/content");
    EXPECT_EQ(v->verticalPosition(), 1);
    EXPECT_EQ(v->verticalBar->value(), 1);
    drag({640, 360}, {640, 385});
    EXPECT_EQ(v->verticalPosition(), 0.75f);
    EXPECT_EQ(v->verticalBar->value(), 0.75f);
    drag({640, 360}, {640, 1000});
    EXPECT_EQ(v->verticalPosition(), 0);
    v->verticalBar->setValue(0.5f);
    EXPECT_EQ(v->verticalPosition(), 0.5f);

    // What has just been added counts at once, and the place in it stays.
    world().copy(world().find("hud/it/content/entry"), content);
    v->setVerticalPosition(0);
    EXPECT_NEAR(content->get<uiRect>()->anchoredPosition().y, 400, 0.01f);
    world().destroyNow(world().find("hud/it/content/entry"));
    frames(2);
    EXPECT_EQ(v->verticalPosition(), 0);
    v->vertical = false;
    drag({640, 360}, {640, 300});
    EXPECT_EQ(v->verticalPosition(), 0);

    // Beyond its edges nothing can be touched.
    world().find("hud/it/content/entry(Clone)")->add<touched>();
    drag({640, 460 + 5}, {640, 460 + 5});
    EXPECT_THAT(touched::story, testing::Not(testing::HasSubstr("entry")));
    drag({640, 460 - 5}, {640, 460 - 5});
    EXPECT_THAT(touched::story, testing::HasSubstr("down:entry"));

    EXPECT_TRUE(v->verticalBar->canBeUsed());
    world().destroyNow(world().find("hud/it/content/entry(Clone)"));
    frames(2);
    EXPECT_FALSE(v->verticalBar->canBeUsed()) << "everything is seen";
}

TEST_F(widgets, keysGoOnFromAWareToWhatBuysIt) {
    build<uiButton>(R"("uiButton": {}, "uiRect": {"size": [10, 10]}, "uiWay": {"right": ["buy", "sell"]}, "children": [
        {"name": "near", "uiButton": {}, "uiRect": {"anchoredPosition": [100, 0], "size": [10, 10]}}, {"name": "buy", "active": false, "uiButton": {}, "uiRect": {"anchoredPosition": [200, 300], "size": [10, 10]}},
        {"name": "sell", "uiButton": {}, "uiRect": {"anchoredPosition": [200, 300], "size": [10, 10]}}])");
    selectElement(world().find("hud/it"));
    hands.tap(keyCode::RightArrow);
    frames(2);
    EXPECT_EQ(selectedElement()->name, "sell");
}

TEST_F(widgets, keysGoOnIntoAList) {
    build<uiButton>(R"("uiButton": {}, "uiRect": {"size": [10, 10]}, "uiWay": {"right": ["list"]}, "children": [
        {"name": "near", "uiButton": {}, "uiRect": {"anchoredPosition": [20, 0], "size": [10, 10]}}, {"name": "list", "uiRect": {"anchoredPosition": [200, 0]}, "children": [
            {"name": "pattern", "active": false, "uiButton": {}, "uiRect": {"size": [10, 10]}}, {"name": "first", "uiButton": {}, "uiRect": {"size": [10, 10]}}]}])");
    selectElement(world().find("hud/it"));
    hands.tap(keyCode::RightArrow);
    frames(2);
    EXPECT_EQ(selectedElement()->name, "first");
}

/// From the last thing of a short row they went up to the tab above it, or to the next row.
TEST_F(widgets, keysLeaveAListAtTheEndOfItsRows) {
    for (const std::string way : {"", R"("uiWay": {"right": ["../deeds"]}, )"}) {
        world().clear(true);
        build<uiRect>(R"("uiRect": {}, "children": [{"name": "things", "uiRect": {}, )" + way + R"("children": [
                {"name": "a", "uiButton": {}, "uiRect": {"size": [46, 46]}}, {"name": "b", "uiButton": {}, "uiRect": {"anchoredPosition": [50, 0], "size": [46, 46]}}, {"name": "above", "uiButton": {}, "uiRect": {"anchoredPosition": [100, 50], "size": [46, 46]}}]},
            {"name": "tab", "uiButton": {}, "uiRect": {"anchoredPosition": [105, -50], "size": [46, 20]}}, {"name": "beside", "uiButton": {}, "uiRect": {"anchoredPosition": [400, 0], "size": [20, 20]}},
            {"name": "deeds", "uiRect": {"anchoredPosition": [300, -100]}, "children": [{"name": "use", "uiButton": {}, "uiRect": {"size": [80, 40]}}]}])");
        selectElement(world().find("hud/it/things/a"));
        for (const char* wanted : {"b", way.empty() ? "beside" : "use"}) {
            hands.tap(keyCode::RightArrow), frames(2);
            EXPECT_EQ(selectedElement()->name, wanted);
        }
    }
}

TEST_F(widgets, keysStayInARowOfButtonsBelowAList) {
    build<uiButton>(R"("uiButton": {}, "uiRect": {"anchoredPosition": [-40, 0], "size": [30, 30]}, "children": [
        {"name": "half hidden", "uiButton": {}, "uiRect": {"anchoredPosition": [50, 25], "size": [300, 30]}}, {"name": "next", "uiButton": {}, "uiRect": {"anchoredPosition": [90, 0], "size": [30, 30]}}])");
    selectElement(world().find("hud/it"));
    hands.tap(keyCode::RightArrow);
    frames(2);
    EXPECT_EQ(selectedElement()->name, "next");
}

TEST_F(widgets, keysPassByWhatAListHides) {
    build<uiRect>(R"("uiRect": {"size": [300, 300]}, "children": [
        {"name": "list", "uiRect": {"size": [200, 100]}, "uiScrollView": {}, "children": [{"name": "content", "uiRect": {"place": "wholeTop", "size": [0, 0]}, "uiListLayout": {"spacing": [0, 0], "fitsChildren": true}, "children": [
            {"name": "seen", "uiButton": {}, "uiRect": {"size": [0, 90]}}, {"name": "hidden", "uiButton": {}, "uiRect": {"size": [0, 60]}}]}]},
        {"name": "a", "uiButton": {}, "uiRect": {"anchoredPosition": [-80, -70], "size": [10, 10]}}, {"name": "b", "uiButton": {}, "uiRect": {"anchoredPosition": [80, -70], "size": [10, 10]}}])");
    selectElement(world().find("hud/it/a"));
    for (const auto& [key, next] : {std::pair(keyCode::RightArrow, "b"), {keyCode::UpArrow, "seen"}, {keyCode::DownArrow, "hidden"}}) {
        hands.tap(key), frames(2);
        EXPECT_EQ(selectedElement()->name, next);
    }
}

TEST_F(widgets, keysGoOnInWhatOpensOverTheOthers) {
    build<uiRect>(R"("uiRect": {"size": [300, 300]}, "children": [
        {"name": "a", "uiButton": {}, "uiImage": {}, "uiRect": {"anchoredPosition": [0, 50], "size": [30, 30]}}, {"name": "b", "uiButton": {}, "uiImage": {}, "uiRect": {"anchoredPosition": [50, 50], "size": [30, 30]}},
        {"name": "sure", "active": false, "uiImage": {}, "uiRect": {"size": [200, 200]}, "children": [
            {"name": "no", "uiButton": {}, "uiImage": {}, "uiRect": {"anchoredPosition": [-50, 0], "size": [30, 30]}}, {"name": "yes", "uiButton": {}, "uiImage": {}, "uiRect": {"anchoredPosition": [80, 0], "size": [30, 30]}}]}])");
    selectElement(world().find("hud/it/a"));
    world().find("hud/it/sure")->setActive(true);
    frames(2);
    EXPECT_EQ(selectedElement()->name, "no");
    hands.tap(keyCode::RightArrow), frames(2);
    EXPECT_EQ(selectedElement()->name, "yes") << "past what lies below";
}

TEST_F(widgets, aGamepadWalksThroughALongList) {
    const auto v = build<uiScrollView>(R"("uiRect": {"size": [200, 100]}, "uiScrollView": {"verticalBar": "bar"}, "children": [
        {"name": "content", "uiRect": {"place": "wholeTop", "size": [0, 0]}, "uiListLayout": {"spacing": [0, 0], "fitsChildren": true}, "children": [
            {"name": "a", "uiButton": {}, "uiRect": {"size": [0, 60]}}, {"name": "b", "uiButton": {}, "uiRect": {"size": [0, 60]}}, {"name": "c", "uiButton": {}, "uiRect": {"size": [0, 60]}}]},
        {"name": "bar", "uiScrollBar": {}, "uiRect": {"place": "wholeRight", "size": [10, 0]}, "children": [{"name": "handle"}]}, {"name": "beyond", "uiButton": {}, "uiRect": {"anchoredPosition": [150, 0], "size": [10, 10]}}])");
    selectElement(world().find("hud/it/content/a"));
    const float positions[] = {1 - 20 / 80.f, 0};
    for (float p : positions) {
        hands.tap(keyCode::DownArrow);
        frames(2);
        EXPECT_NEAR(v->verticalPosition(), p, 1e-4f);
    }
    EXPECT_EQ(selectedElement()->name, "c");
    hands.tap(keyCode::RightArrow);
    frames(2);
    EXPECT_EQ(selectedElement()->name, "beyond") << "the bar follows by itself";
}

/*
 * Builds small canvases from scene text or by hand and checks where their elements stand, how
 * large they are and which of them lie at a point. Positions are in screen pixels from the lower
 * left corner, while sizes and anchored positions are in canvas units, so the two differ as soon
 * as a canvas is scaled. Some changes show at once; after others, such as a new screen size or a
 * moved transform, the tests run a frame so that the layout can take them up.
 */
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiListLayout.h"
#include "platform/ui/uiText.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"

class layout : public testScene {
protected:
    // Equals the reference resolution a canvas has by default, so one unit is one pixel until a
    // test changes either of them.
    layout() { setScreenSize(1280, 720); }

    ref<uiRect> rect(const char* path) { return world().find(path)->get<uiRect>(); }

    // Joins the names in the order given, so that one comparison checks both count and order; an
    // empty list gives an empty text.
    static std::string list(const std::vector<ref<sceneObject>>& all) {
        std::string names;
        for (const auto& o : all) names += (names.empty() ? "" : " ") + o->name;
        return names;
    }
};

TEST_F(layout, placesElementsByTheirAnchors) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "middle", "uiRect": {"size": [200, 100]}},
        {"name": "corner", "uiRect": {"place": "topLeft", "anchoredPosition": [20, -10], "size": [100, 50]}},
        {"name": "bar", "uiRect": {"place": "wholeBottom", "anchoredPosition": [0, 5], "size": [-40, 30]}},
        {"name": "panel", "uiRect": {"place": "whole", "size": [-80, -20]}, "children": [
            {"name": "inner", "uiRect": {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "pivot": [0, 0], "size": [0, 0]}},
            {"name": "folder", "children": [{"name": "inFolder", "uiRect": {"place": "bottomRight", "size": [10, 10]}}]}]}]}]})"),
            0);

    // The position is that of the pivot. Where an element stretches, its size is added to the
    // stretch between its anchors: the bar is 1280 - 40 = 1240 wide, the panel 1200 × 700 with its
    // lower left corner at (40, 10). The inner element takes half the panel's width, 600. The
    // folder has no rectangle of its own, so what lies in it is placed by the panel, whose right
    // edge is at 40 + 1200 = 1240.
    struct expected {
        const char* path;
        vector3 position;
        vector2 size;
    } const cases[] = {
            {"hud", {640, 360, 0}, {1280, 720}},
            {"hud/middle", {640, 360, 0}, {200, 100}},
            {"hud/corner", {20, 710, 0}, {100, 50}},
            {"hud/bar", {640, 5, 0}, {1240, 30}},
            {"hud/panel", {640, 360, 0}, {1200, 700}},
            {"hud/panel/inner", {40, 10, 0}, {600, 700}},
            {"hud/panel/folder/inFolder", {1240, 10, 0}, {10, 10}},
    };

    // At twice the screen size the pixel positions double, the corner standing at (40, 1420),
    // while the sizes stay as they are because they are in canvas units.
    for (int scale : {1, 2}) {
        setScreenSize(1280 * scale, 720 * scale);
        frames(1);
        for (const auto& c : cases) {
            EXPECT_LT(distance(rect(c.path)->position(), c.position * float(scale)), 0.01f) << c.path << " at scale " << scale;
            EXPECT_EQ(rect(c.path)->actualSize(), c.size) << c.path;
        }
    }
}

TEST_F(layout, theReferenceAlwaysFits) {
    const auto c = world().create("hud")->add<canvas>();

    // The smaller of the two ratios to 1280 × 720 is the scale. At 640 × 720 they are 0.5 and 1,
    // so the scale is 0.5 and the canvas measures 640 / 0.5 by 720 / 0.5, which is 1280 × 1440.
    struct expected {
        int width, height;
        vector2 size;
    } const cases[] = {{1280, 720, {1280, 720}}, {2560, 720, {2560, 720}}, {640, 720, {1280, 1440}}, {1920, 1080, {1280, 720}}};

    for (const auto& e : cases) {
        setScreenSize(e.width, e.height);
        frames(1);
        EXPECT_LT(distance(c->size(), e.size), 0.01f) << e.width << " x " << e.height;
    }
    // Without a reference a unit is a pixel; the screen still has the size of the last case.
    c->setReferenceResolution({});
    EXPECT_EQ(c->size(), (vector2{1920, 1080}));
}

TEST_F(layout, whoMovesTheTransformMovesTheElement) {
    const auto hud = world().create("hud");
    hud->add<canvas>();
    const auto icon = world().create("icon", hud)->add<uiRect>();
    icon->setPlace(uiRect::places::bottomLeft);
    icon->setAnchoredPosition({30, 40});
    EXPECT_EQ(icon->position(), (vector3{30, 40, 0}));  // at once, also before the first frame
    icon->object().transform.setPosition({300, 200, 0});
    frames(1);
    EXPECT_EQ(icon->anchoredPosition(), (vector2{300, 200}));
    // From here on the scale is 2, so pixel positions are twice the anchored ones.
    setScreenSize(2560, 1440);
    frames(1);
    EXPECT_EQ(icon->position(), (vector3{600, 400, 0}));
    icon->setPosition({100, 100, 3});  // a depth behind it changes nothing
    EXPECT_EQ(icon->anchoredPosition(), (vector2{50, 50}));
    EXPECT_TRUE(icon->contains({100, 100}));
    // The transform was moved from outside before; two frames show that the layout does not take
    // that for another such move and undo this one.
    icon->setAnchoredPosition({0, 0});
    frames(2);
    EXPECT_EQ(icon->anchoredPosition(), vector2());

    // A copy put at a place stays there; one without a place stands like the original.
    icon->setAnchoredPosition({10, 10});
    // The first copy is given in pixels, and 500 at scale 2 is an anchored position of 250.
    const auto placed = world().copy(&icon->object(), {500, 500, 0}, {}, hud)->get<uiRect>(),
               same = world().copy(&icon->object(), hud)->get<uiRect>();
    frames(1);
    EXPECT_EQ(placed->anchoredPosition(), (vector2{250, 250}));
    EXPECT_EQ(same->anchoredPosition(), (vector2{10, 10}));
}

TEST_F(layout, aHudBelowACharacterStaysOnTheScreen) {
    const auto player = world().create("player"), hud = world().create("hud", player);
    hud->add<canvas>();
    const auto icon = world().create("icon", hud)->add<uiRect>();
    // The canvas fills the screen whatever its parent does, so the icon stays in the middle of
    // 1280 × 720 and takes on neither the shift nor the turn.
    player->transform.setPose({10, 2, 50}, rotation::fromEuler(0, 70, 0));
    EXPECT_EQ(icon->position(), (vector3{640, 360, 0}));
}

TEST_F(layout, aCameraThatDrawsAMapHasNoHud) {
    const auto map = asset::make<texture>("map");
    map->makeRenderTarget(64, 64);
    // Created first, so that a canvas which simply took the first camera would measure 64 × 64.
    world().create("eye of the map")->add<camera>()->target = map;
    world().create("eye")->add<camera>()->viewport.height = 0.5f;
    const auto hud = world().create("hud")->add<canvas>();
    hud->setReferenceResolution({});
    hud->setKind(canvas::kinds::camera);
    // Half the height of the screen, as the viewport of the second camera says.
    EXPECT_EQ(hud->size(), (vector2{1280, 360}));
}

TEST_F(layout, listsAndGridsArrangeTheirActiveChildren) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "list", "uiRect": {"place": "topLeft", "size": [300, 10]}, "uiListLayout": {"spacing": [5, 5], "padding": {"left": 10, "right": 10, "top": 20, "bottom": 20}, "fitsChildren": true},
         "children": [{"name": "a", "uiRect": {"size": [50, 30]}}, {"name": "off", "active": false, "uiRect": {}}, {"name": "b", "uiRect": {"size": [50, 40]}},
            {"name": "grid", "uiRect": {"size": [0, 0]}, "uiGridLayout": {"cellSize": [80, 20], "spacing": [10, 5], "fitsChildren": true},
             "children": [{"name": "1", "uiRect": {}}, {"name": "2", "uiRect": {}}, {"name": "3", "uiRect": {}}, {"name": "4", "uiRect": {}}]}]}]}]})"),
            0);
    frames(1);
    // Padding, the two plain children, the gaps and the grid add up to 165; the inactive child
    // takes neither room nor a gap. The grid is 45 high: two rows of 20 and a gap of 5.
    EXPECT_EQ(rect("hud/list")->actualSize(), (vector2{300, 20 + 30 + 5 + 40 + 5 + 45 + 20}));
    // The list stretches its children to its own width less the padding, 300 - 10 - 10, whatever
    // width they ask for.
    EXPECT_EQ(rect("hud/list/b")->actualSize(), (vector2{280, 40}));
    EXPECT_EQ(rect("hud/list/b")->position(), (vector3{150, 720 - 20 - 30 - 5 - 20, 0}));
    // Three cells and two gaps need 260 of the 280 units and a fourth would need 350, so it starts
    // the second row. The grid begins 100 below the top, the second row 25 below that, and half a
    // cell is 10.
    EXPECT_EQ(rect("hud/list/grid/4")->position(), (vector3{10 + 40, 720 - 100 - 25 - 10, 0}));  // three in a row
    world().find("hud/list/off")->setActive(true);
    // Arranges the list without a frame. The child switched on has the default height of 100,
    // which with one more gap moves the next one down by 105.
    rect("hud/list")->object().get<uiListLayout>()->rebuildNow();
    EXPECT_EQ(rect("hud/list/b")->position().y, 720 - 20 - 30 - 5 - 100 - 5 - 20);
}

TEST_F(layout, aPanelIsAsLargeAsWhatItSays) {
    build(R"({ "name": "hud", "canvas": {}, "children": [ { "name": "panel", "uiRect": { "size": [10, 10] }, "uiListLayout": { "isRow": true, "alignment": "middle", "fitsChildren": true, "padding": { "left": 5 } }, "children": [
        { "name": "words", "uiText": { "fontSize": 20, "shrinks": true, "growsTo": [200, 70] } } ] } ] })");
    const auto words = world().find("hud/panel/words")->get<uiText>();
    // Each call keeps the words of the one before as its starting point, so the order of the calls
    // matters for the last check.
    const auto sizeFor = [&](const std::string& text) {
        words->setText(text), frames(1);
        return rect("hud/panel")->actualSize();
    };
    const vector2 one = sizeFor("Open"), two = sizeFor("Open the old gate of the mill"),
                  most = sizeFor(std::string(40, 'w') + std::string(400, 'm'));
    EXPECT_TRUE(one.x < 80 && one.y < 30);
    // The text may grow to 200 and the padding adds 5, so 206 leaves one unit for rounding. The
    // longer text has to wrap, which shows in the height.
    EXPECT_TRUE(two.x > 120 && two.x <= 206 && two.y > 1.8f * one.y);
    EXPECT_TRUE(most.x <= 206 && most.y <= 71);
    // Going back to the short text must shrink the panel again, with nothing left over from the
    // longer ones.
    EXPECT_EQ(sizeFor("Open"), one);
    EXPECT_NEAR(rect("hud/panel/words")->position().y, 360, 0.5f);
}

TEST_F(layout, findsAllElementsAtAPointFrontFirst) {
    ASSERT_EQ(buildFromText(R"({"objects": [
        {"name": "hud", "canvas": {}, "children": [
            {"name": "back", "uiImage": {}, "uiRect": {"place": "whole", "size": [0, 0]}},
            {"name": "panel", "uiImage": {}, "uiRect": {"size": [400, 400]}, "children": [
                {"name": "label", "uiText": {"text": "no target"}},
                {"name": "tilted", "uiImage": {}, "localRotation": [0, 0, 45], "uiRect": {"size": [100, 100]}},
                {"name": "hidden", "active": false, "uiImage": {}},
                {"name": "locked", "uiGroup": {"takesPointer": false}, "children": [{"name": "ghost", "uiImage": {}}]}]}]},
        {"name": "menu", "canvas": {"drawOrder": 1}, "children": [{"name": "top", "uiImage": {}, "uiRect": {"size": [20, 20]}}]}]})"),
            0);
    // The canvas with the higher draw order comes first, and within a canvas what is drawn later
    // comes before what lies under it. Text, inactive elements and those in a group that takes no
    // pointer are left out.
    EXPECT_EQ(list(elementsAt({640, 360})), "top tilted panel back");
    // Turned by 45 degrees, the square of 100 reaches 70.7 to the side, so 60 is still inside.
    EXPECT_EQ(list(elementsAt({640 + 60, 360})), "tilted panel back");  // its corner
    // This point is 63.6 from the middle along the square's own axis, beyond its half side of 50;
    // upright, the square would contain it.
    EXPECT_EQ(list(elementsAt({640 + 45, 360 + 45})), "panel back");
    EXPECT_EQ(list(elementsAt({5, 5})), "back");
    EXPECT_EQ(list(elementsAt({-5, 5})), "");
    // The first sibling is drawn first, so the back image now covers the panel and what is on it.
    world().find("hud/panel")->transform.moveToFirst();
    EXPECT_EQ(list(elementsAt({640 + 60, 360})), "back tilted panel");
    world().destroyNow(world().find("hud/back"));
    EXPECT_EQ(list(elementsAt({640 + 60, 360})), "tilted panel");
}

TEST_F(layout, elementsMoveFromCanvasToCanvas) {
    build(R"([{"name": "hud", "canvas": {}, "children": [{"name": "icon", "uiImage": {}}]},
              {"name": "menu", "canvas": {"referenceResolution": [640, 360]}, "children": [{"name": "inner", "canvas": {}, "uiRect": {"place": "left"}}]}])");
    frames(2);
    const auto icon = world().find("hud/icon")->get<uiRect>(), inner = world().find("menu/inner")->get<uiRect>();
    // The menu is scaled by 2, so the inner canvas covers 200 pixels at the left edge and the icon
    // in its middle covers them too. That is why x = 50 finds it and the middle of the screen no
    // longer does.
    icon->object().transform.setParent(&inner->object().transform, false);
    EXPECT_EQ(list(elementsAt({640, 360})), "");
    EXPECT_EQ(list(elementsAt({50, 360})), "icon");
    EXPECT_EQ(icon->canvas()->object().name, "menu");  // one below another is an element
    EXPECT_EQ(inner->object().get<canvas>()->size(), (vector2{100, 100}));
    world().find("hud")->transform.setParent(&inner->object().transform);  // one that was free stays it
    // Found in the middle of the screen, the badge shows that its canvas still spans the whole of
    // it and was not fitted into the small one.
    const auto badge = world().create("badge", world().find("menu/inner/hud"));
    badge->add<uiImage>();
    EXPECT_EQ(list(elementsAt({640, 360})), "badge");
}

TEST_F(layout, aFrameThatChangesNothingTakesNoMemory) {
    const auto hud = world().create("hud");
    hud->add<canvas>();
    for (int i = 0; i < 200; ++i) world().create("label", hud)->add<uiText>()->setText("text " + toText(i));
    // Lets the first layout and the texts settle, so that the count below covers idle frames
    // alone.
    frames(3);
    const long before = allocations();
    frames(3);
    EXPECT_EQ(allocations(), before);
}

#include "platform/graphics/font.h"
#include "platform/graphics/material.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"
#include "tests/support/pictureTest.h"

/// The interface as a player sees it. Places are those of a screen of 1280 × 720, half of which is drawn.
class uiPicture : public pictureTest {
protected:
    uiPicture() : pictureTest(640, 360) {}

    static color seen(float x, float y) { return at(x / 1280, y / 720); }

    static float brightest(vector2 low, vector2 high) {
        const image i = screenshot();
        int most = 0;
        for (int y = toInt(low.y / 2); y < toInt(high.y / 2); ++y)
            for (int x = toInt(low.x / 2); x < toInt(high.x / 2); ++x) most = std::max<int>(most, i.at(x, i.height - 1 - y)[1]);
        return static_cast<float>(most) / 255;
    }
};

#define EXPECT_COLOR(is, wanted, within)                                                                              \
    EXPECT_LT(std::max({std::fabs(is.r - wanted.r), std::fabs(is.g - wanted.g), std::fabs(is.b - wanted.b)}), within) \
            << is.r << " " << is.g << " " << is.b

TEST_F(uiPicture, readyMadeWidgetsLookLikeThemselves) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "sky", "uiRect": {"place": "wholeTop", "size": [0, 330]}, "uiImage": {"color": "#a7c4d8"}},
        {"name": "ground", "uiRect": {"place": "wholeBottom", "size": [0, 390]}, "uiImage": {"color": "#7c7568"}},
        {"template": "ui/menu", "uiRect": {"place": "left", "anchoredPosition": [60, 0]}, "children": [
            {"name": "title", "uiText": {"text": "Paused"}},
            {"name": "entries", "children": [
                {"name": "resume", "template": "ui/button", "uiButton": {"caption": "Resume"}},
                {"name": "load", "template": "ui/button", "uiButton": {"caption": "Load game", "interactable": false}},
                {"name": "options", "template": "ui/button", "uiButton": {"caption": "Options"}},
                {"name": "volume", "template": "ui/slider", "uiSlider": {"value": 0.6}},
                {"name": "invert", "template": "ui/toggle", "uiToggle": {"isOn": true}, "children": [{"name": "caption", "uiText": {"text": "Invert the view"}}]},
                {"name": "subtitles", "template": "ui/toggle", "children": [{"name": "caption", "uiText": {"text": "Subtitles"}}]}]}]},
        {"name": "log", "template": "ui/scrollView", "uiRect": {"place": "topRight", "anchoredPosition": [-40, -40], "size": [460, 260]}, "children": [{"name": "view", "children": [{"name": "content", "children": [
            {"template": "ui/label", "uiText": {"text": "The gate is open."}}, {"template": "ui/label", "uiText": {"text": "Größe, naïve, Привет, Ελλάδα"}},
            {"template": "ui/label", "uiText": {"text": "Ammunition: 24"}}, {"template": "ui/label", "uiText": {"text": "Boots ready"}},
            {"template": "ui/label", "uiText": {"text": "A drone has seen you"}}, {"template": "ui/label", "uiText": {"text": "Walk on the ceiling"}},
            {"template": "ui/label", "uiText": {"text": "and mind the step"}, "uiImage": {"color": "#ff0000"}}]}]}]},
        {"name": "health", "template": "ui/bar", "uiRect": {"place": "bottomRight", "anchoredPosition": [-40, 40]}, "uiSlider": {"maxValue": 100, "value": 72}},
        {"name": "hint", "template": "ui/caption", "uiRect": {"place": "bottom", "anchoredPosition": [0, 60]}, "uiText": {"text": "Press E to open the gate"}},
        {"name": "clock", "uiRect": {"anchoredPosition": [520, -110], "size": [80, 80]}, "uiImage": {"color": "#ff0000", "fillAmount": 0.75, "filling": "clockwise"}}]}]})"),
            0);
    selectElement(world().find("hud/menu/entries/options"));
    frames(2);
    const color sky{0.65f, 0.77f, 0.85f}, panel{0.14f, 0.17f, 0.2f}, button{0.2f, 0.27f, 0.35f}, accent{0.18f, 0.52f, 0.72f},
            chosen{0.15f, 0.37f, 0.61f};
    EXPECT_COLOR(seen(600, 700), sky, 0.02f);
    EXPECT_COLOR(seen(61, 567), sky, 0.1f);  // beside its round corner
    EXPECT_COLOR(seen(240, 560), panel, 0.03f);
    EXPECT_COLOR(seen(100, 464), button, 0.03f);
    EXPECT_COLOR(seen(100, 340), chosen, 0.03f);          // the selected one
    EXPECT_GT(brightest({180, 450}, {300, 480}), 0.85f);  // its caption …
    EXPECT_LT(brightest({170, 390}, {310, 415}), 0.6f);   // … and that of the locked one
    EXPECT_COLOR(seen(130, 288), accent, 0.05f);          // the slider's fill
    EXPECT_COLOR(seen(340, 288), button, 0.05f);
    EXPECT_GT(seen(103, 244).b, 0.8f);          // marked
    EXPECT_LT(seen(103, 198).b, 0.5f);          // not marked
    EXPECT_COLOR(seen(1000, 412), sky, 0.02f);  // the list is cut off at its edge
    EXPECT_COLOR(seen(1185, 275), color::red, 0.02f);
    EXPECT_COLOR(seen(1185, 225), color::red, 0.02f);
    EXPECT_GT(seen(1135, 275).g, 0.3f);  // the last quarter of the clock
}

TEST_F(uiPicture, aMapCanBeRound) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "ground", "uiRect": {"place": "whole", "size": [0, 0]}, "uiImage": {"color": "#00ff00"}},
        {"name": "round", "uiRect": {"anchoredPosition": [-300, 0], "size": [400, 400]}, "uiRawImage": {"cornerRadius": 200}},
        {"name": "soft", "uiRect": {"anchoredPosition": [300, 0], "size": [400, 200]}, "uiRawImage": {"cornerRadius": 60, "shownFrom": [0.5, 0]}}]}]})"),
            0);
    const auto halves = asset::make<texture>("halves");
    image i{64, 1, {}};
    for (int x = 0; x < i.width; ++x)
        for (const int v : {x < 32 ? 255 : 0, 0, x < 32 ? 0 : 255, 255}) i.pixels.push_back(static_cast<std::uint8_t>(v));
    halves->setImage(i, texture::filtering::nearest);
    for (const char* path : {"hud/round", "hud/soft"}) world().find(path)->get<uiRawImage>()->setTexture(halves);
    frames(2);
    for (int turn = 0; turn < 360; turn += 15) {  // all around, close to the edge
        const vector2 way{std::sin(static_cast<float>(turn) * degreesToRadians), std::cos(static_cast<float>(turn) * degreesToRadians)},
                in = way * 193, out = way * 207;
        const color side = way.x < 0 ? color::red : color::blue;
        if (std::fabs(way.x) > 0.1f) EXPECT_COLOR(seen(340 + in.x, 360 + in.y), side, 0.02f);
        EXPECT_COLOR(seen(340 + out.x, 360 + out.y), color::green, 0.02f);
    }
    EXPECT_COLOR(seen(300, 300), color::red, 0.02f);
    for (const float x : {746.f, 940.f, 1134.f}) EXPECT_COLOR(seen(x, 360), color::blue, 0.02f);
    for (const float x : {750.f, 1130.f})
        for (const float y : {270.f, 450.f}) EXPECT_COLOR(seen(x, y), color::green, 0.02f);
    asset::discard(halves);
}

TEST_F(uiPicture, aPictureThatNobodyDrewYetHidesNothing) {
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "map", "uiRect": {"anchoredPosition": [-300, 0], "size": [200, 200]}, "uiRawImage": {}},
        {"name": "behindIt", "uiRect": {"anchoredPosition": [300, 0], "size": [200, 200]}, "uiImage": {"color": "#ff0000"}}]}]})"),
            0);
    frames(1);
    const auto map = asset::make<texture>("map");
    map->makeRenderTarget(64, 64);
    world().find("hud/map")->get<uiRawImage>()->setTexture(map);
    frames(1);
    EXPECT_COLOR(seen(940, 360), color::red, 0.01f);
    EXPECT_COLOR(seen(340, 360), color::black, 0.01f);
    asset::discard(map);
}

TEST_F(uiPicture, whatChangesAmongOthersLooksAsIfItHadAlwaysBeenSo) {
    const auto shows = [this](const std::string& text, const std::string& tint, float size) {
        world().clear(true);
        ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
            {"name": "back", "uiRect": {"size": [900, 600]}, "uiImage": {"color": "#335577"}},
            {"name": "map", "uiRect": {"anchoredPosition": [-200, 0], "size": [300, 300]}, "uiRawImage": {"texture": "textures/signs/lightning.png", "cornerRadius": 40}},
            {"name": "count", "uiRect": {"anchoredPosition": [100, 100], "size": [400, 80]}, "uiText": {"fontSize": 40, "text": ")"
                          + text + R"("}},
            {"name": "badge", "uiRect": {"anchoredPosition": [100, 0], "size": [)"
                          + toText(size) + R"(, 60]}, "uiImage": {"color": ")" + tint + R"("}},
            {"name": "last", "uiRect": {"anchoredPosition": [100, -100], "size": [400, 80]}, "uiText": {"fontSize": 40, "text": "Last"}}]}]})"),
                0);
        frames(2);
    };
    shows("A long line", "#ff0000", 100);
    const image before = screenshot();
    world().find("hud/count")->get<uiText>()->setText("7");
    frames(1);
    world().find("hud/badge")->get<uiImage>()->setColor(color::green);
    world().find("hud/badge")->get<uiRect>()->setWidth(200);
    frames(1);
    const image changed = screenshot();
    shows("7", "#00ff00", 200);
    EXPECT_TRUE(changed.pixels == screenshot().pixels);
    EXPECT_FALSE(changed.pixels == before.pixels);
}

TEST_F(uiPicture, canvasesStandOnTheirCameraAndInTheWorld) {
    ASSERT_EQ(buildFromText(R"({"objects": [
        {"name": "left", "localPosition": [0, 1, -4], "camera": {"clears": "color", "background": [0, 0, 0], "viewport": {"width": 0.5}}},
        {"name": "right", "localPosition": [0, 1, -2], "camera": {"clears": "color", "background": [0, 0, 0], "drawOrder": 1, "viewport": {"x": 0.5, "width": 0.5}}},
        {"name": "wall", "localPosition": [0.45, 1, -1], "meshRenderer": {"mesh": "box 0.5 4 0.1"}},
        {"name": "screen", "localPosition": [0, 1, 0], "localScale": [0.01, 0.01, 0.01], "uiRect": {"size": [100, 100]}, "canvas": {"kind": "world"}, "children": [
            {"name": "back", "uiRect": {"place": "whole", "size": [0, 0]}, "uiImage": {"color": "#ff0000"}}, {"name": "front", "uiRect": {"size": [40, 40]}, "uiImage": {"color": "#0000ff"}}]},
        {"name": "hud", "canvas": {"kind": "camera", "drawnBy": "scene:right"}, "children": [{"name": "corner", "uiRect": {"place": "bottomLeft", "size": [200, 200]}, "uiImage": {"color": "#00ff00"}}]}]})"),
            0);
    frames(2);
    EXPECT_COLOR(seen(320, 360), color::blue, 0.02f);
    EXPECT_COLOR(seen(260, 360), color::red, 0.02f);
    EXPECT_COLOR(seen(960, 360), color::blue, 0.02f);
    EXPECT_LT(seen(380, 400).r, 0.9f);  // behind the wall
    EXPECT_COLOR(seen(20, 20), color::black, 0.02f);
    EXPECT_COLOR(seen(660, 20), color::green, 0.02f);
    EXPECT_COLOR(seen(760, 20), color::black, 0.02f);  // drawn at half the size
}

TEST_F(uiPicture, longWordsStayWithinReadyMadeWidgets) {
    const std::string words = "Umgekehrte senkrechte Blickrichtung bei abgeschalteter Schwerkraft";
    ASSERT_EQ(buildFromText(R"({"objects": [{"name": "hud", "canvas": {}, "children": [
        {"name": "label", "template": "ui/label"}, {"name": "button", "template": "ui/button"}, {"name": "toggle", "template": "ui/toggle"}]}]})"),
            0);
    for (const char* path : {"hud/label", "hud/button/caption", "hud/toggle/caption"}) {
        const auto t = world().find(path)->get<uiText>();
        t->setText(words);
        EXPECT_LE(t->preferredSize().y, t->rect()->height() + 1) << path;
    }
}

TEST_F(uiPicture, aBlurredPanelShowsWhatItsOwnCameraSees) {
    ASSERT_EQ(buildFromText(R"({"objects": [
        {"name": "left", "camera": {"clears": "color", "background": [0, 0, 0], "viewport": {"width": 0.5}}},
        {"name": "right", "camera": {"clears": "color", "background": [0, 0, 0], "drawOrder": 1, "viewport": {"x": 0.5, "width": 0.5}}},
        {"name": "ball", "localPosition": [0, 0, 4], "meshRenderer": {"mesh": "sphere 1", "color": "#ff0000"}},
        {"name": "hud", "canvas": {"kind": "camera", "drawnBy": "scene:right"}, "children": [{"name": "panel", "uiRect": {"place": "whole", "size": [0, 0]}, "uiImage": {"color": [0, 0, 0, 0.01]}}]}]})"),
            0);
    world().find("hud/panel")->get<uiImage>()->setMaterial(makeMaterial(shaderNamed("blur")));
    frames(2);
    EXPECT_GT(seen(960, 360).r, 0.3f);
    EXPECT_LT(seen(700, 360).r, 0.1f);
}

TEST_F(uiPicture, textFillsTheRoomItIsGiven) {
    ASSERT_EQ(
            buildFromText(
                    R"({"objects": [{"name": "hud", "canvas": {}, "children": [{"name": "text", "uiRect": {"size": [400, 300]}, "uiText": {}}]}]})"),
            0);
    const auto t = world().find("hud/text")->get<uiText>();
    t->setText("Walls are floors, and floors are walls, for whoever wears the boots.");
    const float line = t->preferredSize().y;
    EXPECT_GT(line, 24 * 2);  // several lines
    EXPECT_LE(t->preferredSize().x, 400);
    t->setWraps(false);
    EXPECT_LT(t->preferredSize().y, 24 * 1.5f);
    EXPECT_GT(t->preferredSize().x, 600);
    t->setText("a\n\nb");
    EXPECT_NEAR(t->preferredSize().y, 3 * 28, 4);
    t->setText("Donaudampfschifffahrtsgesellschaftskapitänsmütze");
    t->setWraps(true);
    EXPECT_LE(t->preferredSize().x, 400);  // a word too long for any line is broken
    t->setText("Press E to open the gate");
    t->setShrinks(true);
    t->rect()->setSize({200, 30});
    EXPECT_LE(t->preferredSize().y, 30.5f);
    t->setText("30/120");
    t->rect()->setSize({60, 60});
    EXPECT_NEAR(t->preferredSize().y, 2 * 28, 4);  // rather two lines than small ones

    // Nine places: the letter shows in that corner of the element and nowhere else.
    t->rect()->setSize({600, 600});
    t->setShrinks(false);
    t->setText("W");
    t->setFontSize(80);
    for (int i = 0; i < 9; ++i) {
        t->setAlignment(static_cast<uiText::alignments>(i));
        frames(1);
        for (int k = 0; k < 9; ++k) {
            const vector2 middle{640 + 260.f * static_cast<float>(k % 3 - 1), 360 - 253.f * static_cast<float>(k / 3 - 1)}, half{40, 40};
            EXPECT_EQ(brightest(middle - half, middle + half) > 0.5f, i == k) << i << " at " << k;
        }
    }
}

TEST_F(uiPicture, closeLinesAreAllDrawn) {
    ASSERT_EQ(
            buildFromText(
                    R"({"objects": [{"name": "hud", "canvas": {}, "children": [ {"name": "words", "uiRect": {"size": [300, 120]}, "uiText": {"text": "MMMM", "fontSize": 60, "lineSpacing": 0.7}} ]}]})"),
            0);
    frames(2);
    EXPECT_GT(brightest({540, 320}, {740, 400}), 0.9f);
}

TEST_F(uiPicture, largeLettersOfAllKindsFindRoomInOnePicture) {
    const unsigned before = font::atlasGeneration();
    std::string all;
    for (char c = '!'; c <= '}'; ++c) all += c;
    for (const bool bold : {false, true}) {
        const auto sheet = world().create("sheet");
        sheet->add<canvas>();
        const auto text = world().create("text", sheet)->add<uiText>();
        text->setText(all), text->setFontSize(500), text->setBold(bold);
    }
    frames(2);
    EXPECT_EQ(font::atlasGeneration(), before) << "it began anew";
}

#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "tests/support/testScene.h"

/// The ready-made widgets as a player sees them.
class uiPicture : public testScene {
protected:
    uiPicture() {
        setScreenSize(1280, 720);
        EXPECT_TRUE(openWindow("test", true));
    }
    void save(const char* name) { if (const char* to = std::getenv("PICTURES")) savePicture(std::string(to) + "/" + name + ".png"); }
};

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
            {"template": "ui/label", "uiText": {"text": "The gate is open."}},
            {"template": "ui/label", "uiText": {"text": "Ammunition picked up: 24"}},
            {"template": "ui/label", "uiText": {"text": "Größe, naïve, Привет, Ελλάδα"}},
            {"template": "ui/label", "uiText": {"text": "Magnetic boots ready"}},
            {"template": "ui/label", "uiText": {"text": "A drone has seen you"}},
            {"template": "ui/label", "uiText": {"text": "Walk on the ceiling"}},
            {"template": "ui/label", "uiText": {"text": "and mind the step"}}]}]}]},
        {"name": "health", "template": "ui/bar", "uiRect": {"place": "bottomRight", "anchoredPosition": [-40, 40]}, "uiSlider": {"maxValue": 100, "value": 72}},
        {"name": "hint", "template": "ui/caption", "uiRect": {"place": "bottom", "anchoredPosition": [0, 60]}, "uiText": {"text": "Press E to open the gate"}},
        {"name": "note", "uiRect": {"anchoredPosition": [240, -110], "size": [420, 120]}, "uiText": {"text": "Text wraps at the width of its element, stays sharp and may stand anywhere in it.", "alignment": "topLeft", "fontSize": 20}},
        {"name": "load", "uiRect": {"anchoredPosition": [520, -110], "size": [80, 80]}, "uiImage": {"color": "#58c4f0", "fillAmount": 0.7, "filling": "clockwise"}}
        ]}]})"), 0);
    selectElement(world().find("hud/menu/entries/options"));
    frames(2);
    save("widgets");
}

TEST_F(uiPicture, other) {
    ASSERT_EQ(buildFromText(R"({"objects": [
        {"name": "left", "localPosition": [0, 1, -4], "camera": {"viewport": {"width": 0.5}}},
        {"name": "right", "localPosition": [0, 1, -3], "camera": {"drawOrder": 1, "viewport": {"x": 0.5, "width": 0.5}}},
        {"name": "sun", "localRotation": [50, 30, 0], "lightSource": {"kind": "sun"}},
        {"name": "floor", "localPosition": [0, -0.5, 0], "meshRenderer": {"mesh": "box 20 1 20"}},
        {"name": "post", "localPosition": [0.9, 1, -0.5], "meshRenderer": {"mesh": "box 0.2 2 0.2"}},
        {"name": "screen", "localPosition": [0, 1, 0], "localRotation": [0, 25, 0], "localScale": [0.004, 0.004, 0.004], "uiRect": {"size": [400, 300]}, "canvas": {"kind": "world"}, "children": [
            {"template": "ui/menu", "children": [{"name": "title", "uiText": {"text": "Lift"}}, {"name": "entries", "children": [
                {"template": "ui/button", "uiButton": {"caption": "Up"}}, {"template": "ui/button", "uiButton": {"caption": "Down"}}]}]}]},
        {"name": "hudLeft", "canvas": {"kind": "camera", "drawnBy": "scene:left", "referenceResolution": [1280, 720]}, "children": [{"template": "ui/bar", "uiSlider": {"value": 0.5}, "uiRect": {"place": "bottomLeft", "anchoredPosition": [20, 20]}}]},
        {"name": "hudRight", "canvas": {"kind": "camera", "drawnBy": "scene:right", "referenceResolution": [1280, 720]}, "children": [{"template": "ui/caption", "uiText": {"text": "Player 2"}, "uiRect": {"place": "top", "anchoredPosition": [0, -20]}}]}
        ]})"), 0);
    frames(3);
    save("canvases");
}

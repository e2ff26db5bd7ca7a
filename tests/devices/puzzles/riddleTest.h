#pragma once
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/scene/scene.h"
#include "tests/camera/viewTest.h"

/// A thing that keeps its player before it, worked by mouse and keys. "Open" tells whether it has called who waits for that.
class riddleTest : public viewTest {
protected:
    /// The thing before the player, who uses it. Its data may differ from the template's.
    void sitAt(const std::string& file, const std::string& settings = "", vector3 place = {0, 1.4f, 1.2f}) {
        const std::string at = "[" + toText(place.x) + ", " + toText(place.y) + ", " + toText(place.z) + "]";
        makePlayer(R"({ "name": "door", "active": false }, { "name": "thing", "template": ")" + file + R"(", "localPosition": )" + at
                + (settings.empty() ? "" : ", " + settings) + " }, ");
        thing = world().find("thing");
        use();
    }

    void use() {
        hands.tap(keyCode::E);
        play(0.8f);
    }

    bool isUsed() const { return thing->get<electronicDevice>()->usingDevice; }

    bool isOpen() const { return world().find("door")->isActive(); }

    static constexpr const char* opens = R"([ { "on": "scene:door", "call": "setActive", "with": true } ])";

    ref<sceneObject> part(const std::string& path) const {
        const auto found = thing->transform.find(path);
        EXPECT_TRUE(found) << path;
        return found ? ref<sceneObject>(&found->object()) : nullptr;
    }

    vector2 onScreen(vector3 point) const {
        const vector3 place = rig->mainCamera->worldToScreen(point);
        return {place.x, place.y};
    }

    void point(vector3 at) {
        hands.placeMouse(onScreen(at));
        play(0.04f);
    }

    void click(vector3 at) {
        point(at);
        hands.press(keyCode::Mouse0), play(0.06f);
        hands.release(keyCode::Mouse0), play(0.06f);
    }

    void click(const std::string& path) { click(part(path)->transform.position()); }

    void drag(vector3 from, vector3 to, float time = 0.3f) {
        point(from);
        hands.press(keyCode::Mouse0), play(0.06f);
        for (int i = 1; i <= 5; ++i) hands.placeMouse(lerp(onScreen(from), onScreen(to), static_cast<float>(i) / 5)), play(time / 5);
        hands.release(keyCode::Mouse0), play(0.06f);
    }

    ref<sceneObject> thing;
};

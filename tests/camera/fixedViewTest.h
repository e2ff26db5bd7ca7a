#pragma once
#include "tests/camera/viewTest.h"

/// A player at the origin, and views of the level that look at him from where the test puts them.
class fixedViewTest : public viewTest {
protected:
    using type = playerCamera::typeOfCamera;
    using axis = shared<cameraAxis>;

    /// Pivot › axis › camera, recorded as a zone does it.
    axis makeView(vector3 pivot, vector3 place, float pitch = 0, float yaw = 0) {
        const auto data = [](const char* name, vector3 at, vector3 turned, const std::string& below) {
            const auto list = [](vector3 v) { return "[" + toText(v.x) + ", " + toText(v.y) + ", " + toText(v.z) + "]"; };
            return std::string(R"({ "name": ")") + name + R"(", "localPosition": )" + list(at) + R"(, "localRotation": )" + list(turned)
                    + R"(, "children": [)" + below + "] }";
        };
        const auto top = build(data("view", pivot, {},
                data("axis", place, {0, yaw, 0}, data("camera", {}, {pitch, 0, 0}, ""))
                        + R"(, { "name": "look", "localPosition": [0, 1.3, 0], "children": [ { "name": "point" } ] })"));
        const auto view = std::make_shared<cameraAxis>();
        view->lockedCameraPivot = &top->transform;
        view->axis = top->transform.find("axis");
        view->cameraPosition = top->transform.find("axis/camera");
        view->pivot2_5d = view->topDownPivot = top->transform.find("look");
        view->lookDirection2_5d = view->topDownLookDirection = top->transform.find("look/point");
        view->originalPivotRotationY = yaw;
        view->originalCameraRotationX = pitch;
        view->originalCameraAxisLocalPosition = place;
        view->originalLockedCameraPivotPosition = pivot;
        view->originalCameraForward = view->axis->directionToLocal(view->cameraPosition->forward());
        return view;
    }

    void lock(const axis& view) { rig->setCameraToFreeOrLocked(type::locked, view); }

    void leave(const axis& way) { rig->setCameraToFreeOrLocked(type::free, way); }

    bool isAt(const axis& view) {
        return distance(eye().position(), view->cameraPosition->position()) < 0.01f
                && angleBetween(eye().rotation(), view->cameraPosition->rotation()) < 0.1f;
    }

    /// Frame by frame from a change on: the greatest way that the picture has gone from one to the next.
    float greatestStep(float time, float rate, auto change) {
        float greatest = 0;
        vector3 last = eye().position();
        for (change(); time > 0; time -= 1 / rate) {
            frames(1, 1 / rate);
            greatest = std::max(greatest, distance(last, eye().position()));
            last = eye().position();
        }
        return greatest;
    }
};

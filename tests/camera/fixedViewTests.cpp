#include "tests/camera/viewTest.h"

/// A player at the origin, and views of the level that look at him from where the test puts them.
class fixedViewTest : public viewTest {
protected:
    using type = playerCamera::typeOfCamera;
    using axis = std::shared_ptr<cameraAxis>;

    /// Pivot › axis › camera, recorded as a zone does it.
    axis makeView(vector3 pivot, vector3 place, float pitch = 0, float yaw = 0) {
        const auto data = [](const char* name, vector3 at, vector3 turned, const std::string& below) {
            const auto list = [](vector3 v) { return "[" + toText(v.x) + ", " + toText(v.y) + ", " + toText(v.z) + "]"; };
            return std::string(R"({ "name": ")") + name + R"(", "localPosition": )" + list(at) + R"(, "localRotation": )" + list(turned) + R"(, "children": [)" + below + "] }";
        };
        const auto top = build(data("view", pivot, {}, data("axis", place, {0, yaw, 0}, data("camera", {}, {pitch, 0, 0}, "")) + R"(, { "name": "look", "localPosition": [0, 1.3, 0], "children": [ { "name": "point" } ] })"));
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

    bool isAt(const axis& view) { return distance(eye().position(), view->cameraPosition->position()) < 0.01f && angleBetween(eye().rotation(), view->cameraPosition->rotation()) < 0.1f; }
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

/// Cut after cut, in first and third person: each frame shows the one place or the other.
TEST_F(fixedViewTest, aCutShowsNothingBetweenTwoPlaces) {
    for (const bool firstPerson : {false, true}) atAllRates([&] {
        makePlayer();
        if (firstPerson) rig->changeCameraToThirdOrFirstView(true);
        play(1);
        const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270), out = makeView({}, {});
        const float free = distance(eye().position(), head());
        for (const auto& view : {first, second, first}) {
            lock(view);
            for (int i = 0; i < 5; ++i) {
                frames(1);
                EXPECT_TRUE(isAt(view)) << i;
            }
        }
        leave(out);
        for (int i = 0; i < 5; ++i) {
            frames(1);
            EXPECT_NEAR(distance(eye().position(), head()), free, 0.05f) << firstPerson << i;
        }
        EXPECT_EQ(rig->firstPersonActive, firstPerson);
    });
}
/// Wherever it is, it goes on from there: into a view, to the next one halfway, out and in again.
TEST_F(fixedViewTest, aGlideBeginsWhereThePictureIs) {
    for (const bool firstPerson : {false, true}) for (const float rate : {30.f, 60.f, 144.f}) {
        playAt(rate);
        SCOPED_TRACE(toText(rate) + (firstPerson ? " first" : " third"));
        makePlayer();
        if (firstPerson) rig->changeCameraToThirdOrFirstView(true);
        play(1);
        const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270), out = makeView({}, {});
        for (const auto& v : {first, second, out}) v->smoothCameraTransition = true, v->cameraTransitionSpeed = 2;
        const float most = 60 / rate;           // twelve metres in half a second
        EXPECT_LT(greatestStep(0.3f, rate, [&] { lock(first); }), most);
        EXPECT_LT(greatestStep(0.7f, rate, [&] { lock(second); }), most);
        EXPECT_TRUE(isAt(second));
        EXPECT_LT(greatestStep(0.7f, rate, [&] { lock(first); }), most);
        EXPECT_TRUE(isAt(first));
        EXPECT_LT(greatestStep(0.2f, rate, [&] { leave(out); }), most);
        EXPECT_LT(greatestStep(0.2f, rate, [&] { lock(second); }), most);
        EXPECT_LT(greatestStep(1, rate, [&] { leave(out); }), most);
        EXPECT_EQ(eye().parent(), rig->mainCameraTransform);
        EXPECT_LT(length(eye().localPosition()), 0.05f);
        EXPECT_EQ(rig->firstPersonActive, firstPerson);
        world().clear(true);
    }
}
/// A cut ends a glide that is under way.
TEST_F(fixedViewTest, aCutEndsAGlide) {
    atAllRates([&] {
        makePlayer();
        const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270);
        first->smoothCameraTransition = true;
        first->cameraTransitionSpeed = 1;
        lock(first);
        play(0.3f);
        lock(second);
        frames(1);
        EXPECT_TRUE(isAt(second));
        leave(first);
        play(0.3f);
        lock(second);
        frames(1);
        EXPECT_TRUE(isAt(second));
        play(1);
        EXPECT_TRUE(isAt(second));
    });
}

#include "camera/playerCamera.h"
#include "damage/applyDamage.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/layers.h"
#include "tests/character/playedCourse.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Somebody who plays in the playground's fixed views: he presses the keys that lead to where he wants on the picture,
/// and lets go for a moment when it changes.
class viewsPlace : public playedCourse {
protected:
    using enum keyCode;

    void beginHere(float rate) {
        rate_ = rate;
        beginAt("yard/views/start", rate);
        corner_ = world().find("yard/views")->transform.position();
        view_ = {};
    }

    // without "yard/views/"
    std::string view() const {
        return rig().cameraCurrentlyLocked ? rig().currentLockedCameraAxisInfo->axis->parent()->parent()->object().path().substr(11)
                                           : "free";
    }

    bool isSeen() const {
        const vector3 chest = body().pointToWorld({0, 1.2f, 0}), place = rig().mainCamera->worldToViewport(chest),
                      eye = rig().mainCamera->object().transform.position();
        rayHit wall;
        return place.z > 0 && place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1
                && !findSolid(eye, chest - eye, wall, distance(eye, chest), rig().settings.layer);
    }

    /// To a point of the place, from its corner. False when he does not get there.
    bool goTo(float x, float z) {
        const vector3 goal = corner_ + vector3{x, 0, z};
        float stands = 0;
        for (float time = 0; time < 9; time += 1 / rate_) {
            const vector3 way = goal - body().position();
            const bool there = length(vector2{way.x, way.z}) < 0.6f, changed = std::exchange(view_, view()) != view_;
            if (there || changed) keepDown({});
            if (there) return true;
            if (changed) play(0.25f);
            const transform& eye = rig().mainCamera->object().transform;
            const vector3 ahead = normalized(projectOnPlane(eye.forward() + eye.up(), vector3::up)),
                          toGoal = normalized(projectOnPlane(way, vector3::up));
            const float up = dot(toGoal, ahead), right = dot(toGoal, cross(vector3::up, ahead));
            std::vector<keyCode> keys;
            if (std::fabs(up) > 0.38f) keys.push_back(up > 0 ? W : S);
            if (std::fabs(right) > 0.38f) keys.push_back(right > 0 ? D : A);
            if (stands > 0.3f) keys.push_back(Space), stands = 0;  // something is in the way: over it
            keepDown(keys);
            const vector3 before = body().position();
            play(1 / rate_);
            stands = distance(before, body().position()) * rate_ < 0.3f ? stands + 1 / rate_ : 0;
            ++frames_;
            if (!isSeen()) ++unseen_;
        }
        return false;
    }

    int frames_ = 0, unseen_ = 0;

private:
    void keepDown(const std::vector<keyCode>& keys) {
        for (const keyCode k : held_)
            if (!contains(keys, k)) hands.release(k);
        for (const keyCode k : keys)
            if (!contains(held_, k)) hands.press(k);
        held_ = keys;
    }

    std::vector<keyCode> held_;
    std::string view_;
    vector3 corner_;
    float rate_ = 50;
};

/// From the corridor to the way out: each view comes in its turn, shows him all the while, and his keys lead where the picture says.
TEST_F(viewsPlace, isWalkedThroughByThePictureAlone) {
    struct stop {
        float x, z;
        const char* view;
    };

    const stop stops[] = {{3, 3.4f, "corridor/view"}, {12.8f, 3.4f, "corridor/view"}, {15.7f, 3.4f, "square/view"},
            {15.7f, 6.6f, "square/view"}, {7.9f, 6.6f, "square/view"}, {7.9f, 9.3f, "square/view"}, {10.4f, 13.3f, "square/view"},
            {10.4f, 15.7f, "square/view"}, {6.8f, 15.7f, "square/view"}, {6.8f, 18.6f, "hall/view"}, {14.8f, 19.5f, "hall/view"},
            {14.8f, 24.4f, "hall/view"}, {11.8f, 24.6f, "hall/view"}, {11.8f, 28, "rooms/firstView"}, {11.3f, 33, "rooms/firstView"},
            {8, 33, "rooms/secondView"}, {4, 30.8f, "rooms/secondView"}, {0.5f, 30.8f, "free"}, {0.5f, 20, "free"}};
    for (const float rate : {30.f, 60.f, 144.f}) {
        beginHere(rate);
        for (const stop& s : stops) {
            SCOPED_TRACE(toText(rate) + " to " + toText(s.x) + " " + toText(s.z));
            ASSERT_TRUE(goTo(s.x, s.z)) << view();
            if (s.view == std::string("free")) play(1);
            EXPECT_EQ(view(), s.view);
        }
        EXPECT_LT(unseen_, frames_ / 100);
    }
}

/// Into the next view's entry and back with the same stick: the picture is the one of where he stands.
TEST_F(viewsPlace, aBorderIsCrossedToAndFro) {
    beginHere(60);
    ASSERT_TRUE(goTo(3, 3.4f));
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(goTo(0.3f, 3.4f));
        play(1);
        EXPECT_EQ(view(), "free");
        ASSERT_TRUE(goTo(3, 3.4f));
        play(1);
        EXPECT_EQ(view(), "corridor/view");
    }
}

/// The corridor's front is open along all that stands in it.
TEST_F(viewsPlace, nobodyIsCaughtWhereHeStepsIn) {
    for (const float x : {6.2f, 10.2f, 11.f}) {
        SCOPED_TRACE(x);
        beginHere(60);
        body().setPose(world().find("yard/views")->transform.position() + vector3{x, 0.1f, -0.7f}, {});
        hands.press(W), play(1.2f), hands.release(W);
        EXPECT_EQ(view(), "corridor/view");
        EXPECT_TRUE(goTo(12.8f, 3.4f));
    }
}

TEST_F(viewsPlace, whoStepsInBetweenTwoBlocksStandsOnOne) {
    beginHere(50);
    const vector3 corner = world().find("yard/views")->transform.position();
    for (const float x : {6.3f, 6.72f, 6.78f, 6.96f}) {
        SCOPED_TRACE(x);
        body().setPose(corner + vector3{x, 0.1f, -2}, {});
        play(0.5f);
        hands.press(W), play(1.5f), hands.release(W);
        EXPECT_GT(body().position().y, 0.6f);
    }
}

TEST_F(viewsPlace, whoComesOutOverAWallIsSeenAgain) {
    beginHere(50);
    const vector3 corner = world().find("yard/views")->transform.position(), inside{6.3f, 0.1f, 31};
    for (const vector3 outside : {vector3(6.3f, 0.1f, 35.6f), vector3(18, 0.1f, 31)}) {
        body().setPosition(corner + inside);
        play(0.3f);
        EXPECT_EQ(view(), "rooms/secondView");
        body().setPosition(corner + outside);
        play(1);
        EXPECT_EQ(view(), "free");
    }
}

TEST_F(viewsPlace, whoIsThrownOutIsSeenAgain) {
    beginHere(60);
    body().setPosition(world().find("yard/views")->transform.position() + vector3{4, 0.1f, 19});
    play(0.3f);
    EXPECT_EQ(view(), "hall/view");
    applyDamage::pushCharacter(&body().object(), {14, 10, 0});
    play(3);
    EXPECT_EQ(view(), "free");
}

/// At what he faces, and then where the hand leads: what only notices who comes in is nothing to aim at.
TEST_F(viewsPlace, whoAimsInsideLeadsTheSights) {
    for (const auto& [x, z, layer] : {std::tuple{9.7f, 19.f, "Default"}, {13.7f, 31.f, "Default"}, {13.7f, 31.f, "Ground"}}) {
        SCOPED_TRACE(toText(x) + layer);
        beginHere(50);
        for (const auto& its : world().find("yard")->allBelow<collider>())
            if (its->object().layer() == 0 && !its->isTrigger && !its->body()) its->object().setLayer(layerIndexNamed(layer));
        body().setPosition(world().find("yard/views")->transform.position() + vector3{x, 0.1f, z});
        play(2);
        player().object().get<playerWeaponsManager>()->drawOrKeepWeapon(true);
        play(1.5f);
        const vector3 ahead = body().forward();
        hands.press(Mouse1), play(1);
        ASSERT_TRUE(player().isPlayerAiming());
        EXPECT_LT(angleBetween(body().forward(), ahead), 30);
        const auto sights = [&] { return rig().mainCamera->worldToViewport(rig().pointTargetPosition).x; };
        const float before = sights();
        for (int i = 0; i < 20; ++i) hands.moveMouse({15, 0}), frames(1);
        EXPECT_GT(sights(), before + 0.05f);
        hands.release(Mouse1);
    }
}

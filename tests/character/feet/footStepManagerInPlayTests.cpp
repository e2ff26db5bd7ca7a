#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/feet/footStepSurfaceSystem.h"
#include "character/feet/freeFallCharacterActivator.h"
#include "character/feet/playerIdleSystem.h"
#include "character/gravity/gravitySystem.h"
#include "platform/physics/queries.h"
#include "platform/scene/loading.h"
#include "tests/character/playedCourse.h"
#include "tests/support/witness.h"

using enum keyCode;

/// Steps, idling and falls of the player on a wide floor.
class feetInPlay : public playedCourse {
protected:
    template <class T>
    T& own() const {
        return *player().object().get<T>();
    }
};

TEST_F(feetInPlay, allGroundIsHeardUnderfoot) {
    for (const char* name : {"arena", "playground"}) {
        loadScene(findOrListScene(name));
        play(1.5f);
        const auto steps = world().first<playerCamera>()->playerControllerManager->stepManager;
        std::set<std::string> silent;
        for (const auto& ground : world().all<footStepSurfaceSystem>())
            if (!steps->getSound({}, &ground->object(), footStep::footSideType::left)) silent.insert(ground->surfaceName);
        EXPECT_THAT(silent, testing::IsEmpty()) << name;
    }
}

TEST_F(feetInPlay, paintedRoadsAreNoMeadow) {
    const struct {
        const char* scene;
        vector3 at;
        const char* surface;
    } cases[] = {{"arena", {0, 1, 9}, "Earth"}, {"arena", {0, 1, 0}, "Stone"}, {"arena", {6, 1, 30}, "Grass"},
            {"valley", {0, 1, 60}, "Earth"}, {"valley", {9, 1, 60}, "Grass"}};

    std::string loaded;
    for (const auto& c : cases) {
        if (std::exchange(loaded, c.scene) != c.scene) loadScene(findOrListScene(c.scene)), play(0.1f);
        rayHit hit;
        ASSERT_TRUE(castRay(c.at, -vector3::up, hit, 3, layerMask{1u})) << c.scene;
        const auto surface = hit.object->get<footStepSurfaceSystem>();
        EXPECT_EQ(surface ? surface->surfaceName : "none", c.surface) << c.scene << " " << c.at.x << " " << c.at.z;
    }
}

TEST_F(feetInPlay, printsOnAStretchedLiftKeepTheirShape) {
    beginOnPlain();
    const auto lift = build(
            R"({ "localPosition": [0, 110, 0], "localRotation": [0, 30, 0], "localScale": [9, 1, 3], "boxCollider": {}, "parentAssignedSystem": {}, "footStepSurfaceSystem": { "surfaceName": "Wood" } })");
    footStepManager& steps = own<footStepManager>();
    steps.useFootPrints = steps.useFootPrintMaxAmount = true;
    steps.footPrintMaxAmount = 1;
    steps.maxFootPrintDistance = 1;
    steps.leftFootPrint = steps.rightFootPrint = build(R"({ "witness": {} })");
    body().setPosition({0, 110.5f, 0});
    play(1);
    for (int i = 0; i < 6; ++i) {
        steps.getSound({}, lift, footStep::footSideType::center);
        for (const auto& print : world().all<witness>()) {
            const transform::worldPose& pose = print->object().transform.pose();
            EXPECT_NEAR(length(pose.zAxis), 1, 0.01f) << i;
            EXPECT_NEAR(angleBetween(pose.xAxis, pose.zAxis), 90, 1) << i;
        }
    }
}

TEST_F(feetInPlay, nobodyIdlesWhileHeWalks) {
    beginOnPlain();
    const auto idle = build(
            R"({ "witness": {}, "playerIdleSystem": { "idleInfoList": [ { "duration": 1, "eventToSetIdle": [ { "call": "hear", "with": "look" } ] } ] } })")
                              ->get<playerIdleSystem>();
    idle->mainPlayerController = &player();
    hands.press(W);
    play(0.5f);
    idle->deactivateIdle();  // weapons up …
    play(0.2f);
    idle->object().get<witness>()->take();
    idle->activateIdle();  // … and down again
    play(2.5f);
    EXPECT_LE(idle->object().get<witness>()->take().size(), 4u);
    hands.release(W);
    play(0.1f);
    EXPECT_EQ(idle->object().get<witness>()->take(), "look");
}

TEST_F(feetInPlay, aFreeFallEndsWithTheFall) {
    const std::pair<const char*, std::function<void()>> ends[] = {
            {"zero gravity", [&] { player().gravityManager->setZeroGravityModeOnState(true); }}, {"the power", [&] { tap(F); }}};
    for (const auto& [by, end] : ends) {
        beginOnPlain();
        body().setPosition({0, 600, 0});
        play(2.5f);
        ASSERT_TRUE(own<freeFallCharacterActivator>().freeFallActive);
        end();
        play(1);
        EXPECT_FALSE(own<freeFallCharacterActivator>().freeFallActive) << by;
    }
}

TEST_F(feetInPlay, theCameraOfAFreeFallGivesWay) {
    struct {
        const char* what;
        keyCode first, key;
        const char* expected;
    } cases[] = {{"aiming", G, Mouse1, "Aim Right"}, {"another view", V, V, "Third Person"}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        beginOnPlain();
        own<freeFallCharacterActivator>().setNewCameraStateOnFreeFallActive = true;
        own<freeFallCharacterActivator>().newCameraStateOnFreeFall = "Move Away";
        tap(c.first);
        play(2);
        body().setPosition({0, 600, 0});
        play(2.5f);
        ASSERT_TRUE(own<freeFallCharacterActivator>().freeFallActive);
        hands.press(c.key);
        play(0.5f);
        if (c.key == V) body().setPosition({0, 101, 0});
        play(1);
        EXPECT_EQ(rig().currentStateName, c.expected);
        hands.release(c.key);
    }
}

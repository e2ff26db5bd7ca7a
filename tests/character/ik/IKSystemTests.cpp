#include "tests/character/testCharacter.h"
#include "character/ik/IKSystem.h"
#include "character/ik/handsOnSurfaceIKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/headTrackTarget.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/closecombat/closeCombatSystem.h"

/// A whole character on a floor, posed though nobody sees it.
class bodyIk : public characterScene {
protected:
    void SetUp() override { makeBox({0, -0.5f, 0}, {40, 1, 40}); }

    void stand(vector3 place, const std::string& more = "") {
        const auto o = build(
                R"({ "template": "characterBody", "tag": "friend", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true }, "closeCombatSystem": {})"
                + more + " }");
        o->transform.setPosition(place);
        character = o->get<playerController>();
        seconds(1.5f);
    }

    const transform& bone(bodyBone b) const { return *character->animator->bone(b); }

    float lookAside() const { return signedAngle(character->object().transform.forward(), bone(bodyBone::head).forward(), vector3::up); }

    /// Its palm lies flat on a surface, given by a point of it and its normal.
    bool touches(bodyBone hand, vector3 surface, vector3 normal) const {
        const float away = dot(bone(hand).position() - surface, normal);
        return away > 0 && away < 0.08f && angleBetween(bone(hand).up(), normal) < 25;
    }

    ref<headTrackTarget> thing(vector3 place) {
        const auto o = build(
                R"({ "sphereCollider": { "isTrigger": true, "radius": 6 }, "headTrackTarget": { "tagsToLocate": ["friend"], "minDistanceToLook": 5, "visibilityTypes": "Raycast" } })");
        o->transform.setPosition(place);
        return o->get<headTrackTarget>();
    }
};

TEST_F(bodyIk, feetStandOnWhatIsUnderThem) {
    using enum bodyBone;
    stand({5, 0, 0});
    const float left = bone(leftFoot).position().y, right = bone(rightFoot).position().y, middle = bone(hips).position().y;
    character->object().setActive(false);
    for (float height : {0.1f, 0.2f}) {
        const auto step = makeBox({-0.52f, height * 0.5f, 0}, {1, height, 2});  // under the left foot
        stand({-0.08f, height, 0});                                             // the right one hangs over the edge
        const float ground = position().y;
        EXPECT_NEAR(bone(leftFoot).position().y, left + height, 0.025f);
        EXPECT_NEAR(bone(rightFoot).position().y, right, 0.025f);
        EXPECT_LT(bone(hips).position().y, middle + height);
        EXPECT_LT(ground, height + 0.01f);
        character->object().setActive(false);
        step->setActive(false);
    }
}

TEST_F(bodyIk, feetStandOnAStepWhoeverTheyBelongTo) {
    const auto floats = [&] {
        character->gravityManager->setZeroGravityModeOnState(true);
        character->useJumpPlatform({0, 2, 0}, forceMode::velocityChange);
        seconds(1);
        character->gravityManager->setZeroGravityModeOnState(false);
        seconds(3);
    };

    struct {
        const char* who;
        std::string more;
        float size = 1, clearance = 0;
        std::function<void()> before = [] {};
    } cases[] = {{"a child", R"(, "localScale": [0.5, 0.5, 0.5])", 0.5f}, {"a giant", R"(, "localScale": [1.5, 1.5, 1.5])", 1.5f},
            {"thick soles", R"(, "IKFootSystem": { "extraFootOffset": 0.05 })", 1, 0.05f},
            {"floated, one hand left alone",
                    R"(, "IKSystem": { "IKBodyInfoStateList": { "Zero Gravity Mode": { "IKBodyInfoList": { "left hand": { "IKBodyPartEnabled": false } } } } })",
                    1, 0, floats}};

    for (const auto& c : cases) {
        const auto step = makeBox(vector3{-0.52f, 0.1f, 0} * c.size, vector3{1, 0.2f, 2} * c.size);
        stand(vector3{-0.08f, 0.2f, 0} * c.size, c.more);
        c.before();
        EXPECT_NEAR(bone(bodyBone::leftFoot).position().y, 0.285f * c.size + c.clearance, 0.02f) << c.who;
        character->object().setActive(false);
        step->setActive(false);
    }
}

TEST_F(bodyIk, headsTurnToTheNearestThingInSight) {
    stand({});
    EXPECT_NEAR(lookAside(), 0, 8);
    const auto left = thing({-2, 1.5f, 2});
    build(R"({ "localPosition": [-1, 1.5, 1], "boxCollider": { "isTrigger": true, "size": [0.5, 1, 0.5] } })");  // hides nothing
    seconds(2);
    EXPECT_LT(lookAside(), -25);
    const auto right = thing({1, 1.5f, 1});
    seconds(2);
    EXPECT_GT(lookAside(), 25);
    const auto wall = makeBox({0.5f, 1.5f, 0.6f}, {0.8f, 3, 0.1f}, {0, 45, 0});  // now it is hidden
    seconds(3);
    EXPECT_LT(lookAside(), 10);
    wall->setActive(false);
    seconds(2);
    EXPECT_GT(lookAside(), 25);
    right->object().setActive(false);
    seconds(2);
    EXPECT_LT(lookAside(), -25);
    right->object().setActive(true);
    seconds(2);
    EXPECT_GT(lookAside(), 25);
    const auto head = character->object().get<headTrack>();
    head->setHeadTrackSmoothPauseState(true);
    seconds(3);
    EXPECT_NEAR(lookAside(), 0, 8);
    head->setHeadTrackSmoothPauseState(false);
    right->object().transform.setPosition({1, 1.5f, -1.5f});  // behind its back
    left->disableState();
    seconds(3);
    EXPECT_NEAR(lookAside(), 0, 8);
}

TEST_F(bodyIk, floatingLimbsDrift) {
    using enum bodyBone;
    stand({});
    const auto ik = character->IKSystemManager;
    character->gravityManager->setZeroGravityModeOnState(true);
    character->useJumpPlatform({0, 3, 0}, forceMode::velocityChange);
    seconds(2);
    ASSERT_FALSE(character->playerOnGround);
    const auto target = [&](const char* name) {
        return character->object().transform.find(std::string("gravityCenter/COM/") + name)->position();
    };
    for (int i = 0; i < 5; ++i) {
        seconds(0.5f);
        EXPECT_LT(distance(bone(leftHand).position(), target("floatingLeftHand")), 0.12f);
        EXPECT_LT(distance(bone(rightHand).position(), target("floatingRightHand")), 0.12f);
    }
    ik->objectGrabbed = true;  // its hands are full
    seconds(1);
    EXPECT_GT(distance(bone(leftHand).position(), target("floatingLeftHand")), 0.2f);
    ik->objectGrabbed = false;
    character->axisValues = {};
    character->gravityManager->setZeroGravityModeOnState(false);
    seconds(3);
    EXPECT_TRUE(character->playerOnGround);
    EXPECT_FALSE(ik->IKBodyInfoActive);
    EXPECT_LT(angleBetween(ik->IKBodyCOM->localRotation(), {}), 0.5f);
}

TEST_F(bodyIk, fullHandsDoNotFloatAndAResetStandsStraight) {
    stand({});
    const auto ik = character->IKSystemManager;
    ik->objectGrabbed = true;
    const auto hand = ik->IKBodyInfoStateList[0]->IKBodyInfoList[2];
    for (const char* time : {"first", "second"}) {
        character->gravityManager->setZeroGravityModeOnState(true);
        character->useJumpPlatform({0, 3, 0}, forceMode::velocityChange);
        float most = 0;
        for (int i = 0; i < 50; ++i) frames(1), most = std::max(most, hand->currentIKWeight);
        EXPECT_EQ(most, 0) << time;
        character->gravityManager->setZeroGravityModeOnState(false);
        seconds(2);
    }
    character->gravityManager->setZeroGravityModeOnState(true);
    character->useJumpPlatform({0, 3, 0}, forceMode::velocityChange);
    walk({0, 0, 1}, 1.5f);
    EXPECT_GT(angleBetween(ik->IKBodyCOM->localRotation(), {}), 5);
    character->gravityManager->setZeroGravityModeOnState(false);
    ik->stopAllMovementRoutines();
    ik->disableAllIKStates();
    seconds(1);
    EXPECT_LT(angleBetween(ik->IKBodyCOM->localRotation(), {}), 1);
}

TEST_F(bodyIk, handsRestOnWhatIsBeforeOrBesideThem) {
    using enum bodyBone;

    struct {
        const char* where;
        vector3 middle, normal;
        bool left, right;
    } cases[] = {{"ahead", {0, 1.5f, 0.9f}, {0, 0, -1}, true, true}, {"to the right", {0.9f, 1.5f, 0}, {-1, 0, 0}, false, true},
            {"to the left", {-0.9f, 1.5f, 0}, {1, 0, 0}, true, false}, {"behind", {0, 1.5f, -0.9f}, {0, 0, 1}, false, false},
            {"far ahead", {0, 1.5f, 1.5f}, {0, 0, -1}, false, false}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.where);
        const auto wall = makeBox(c.middle, {1, 3, 1});
        stand({});
        seconds(1);
        const vector3 surface = c.middle + c.normal * 0.5f;
        EXPECT_EQ(touches(leftHand, surface, c.normal), c.left);
        EXPECT_EQ(touches(rightHand, surface, c.normal), c.right);
        character->object().setActive(false);
        wall->setActive(false);
    }
}

TEST_F(bodyIk, aHandSlidesAlongAWall) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeBox({0.9f, 1.5f, 5}, {1, 3, 14});
        stand({});
        seconds(1);
        go({0, 0, 0.5f});
        seconds(1);
        const float from = position().z;
        for (int i = 0; i < 20; ++i) {
            seconds(0.1f);
            EXPECT_TRUE(touches(bodyBone::rightHand, {0.4f, 0, 0}, {-1, 0, 0}))
                    << i << " " << toText(bone(bodyBone::rightHand).position().x - position().x);
        }
        EXPECT_GT(position().z, from + 1);
    });
}

TEST_F(bodyIk, handsLetGoWhenNeededElsewhereAndComeBack) {
    makeBox({0, 1.5f, 0.9f}, {3, 3, 1});
    stand({});
    seconds(1);
    const auto hands = character->object().get<handsOnSurfaceIKSystem>();
    const auto onWall = [&] { return touches(bodyBone::leftHand, {0, 0, 0.4f}, {0, 0, -1}); };
    ASSERT_TRUE(onWall());
    const std::pair<const char*, std::function<void(bool)>> reasons[] = {{"crouching", [&](bool on) { character->setCrouchState(on); }},
            {"something in them", [&](bool on) { character->IKSystemManager->objectGrabbed = on; }},
            {"a pause", [&](bool on) { hands->setAdjustHandsPausedState(on); }},
            {"switched off", [&](bool on) { hands->setAdjustHandsToSurfacesEnabledState(!on); }},
            {"hanging",
                    [&](bool on) {
                        on ? character->hold(playerController::held::groundCheck, hands)
                           : character->letGo(playerController::held::groundCheck, hands);
                    }},
            {"an act",
                    [&](bool on) {
                        if (on) hands->setSmoothBusyDisableActiveState(true), character->hold(playerController::held::handIK, hands);
                        else character->letGo(playerController::held::handIK, hands);
                    }},
            {"fists", [&](bool on) { character->object().get<closeCombatSystem>()->currentPlayerMode = on; }}};
    for (const auto& [reason, set] : reasons) {
        SCOPED_TRACE(reason);
        set(true);
        seconds(2);
        EXPECT_FALSE(onWall());
        EXPECT_TRUE(hands->currentWeightInBothHandsEqualTo(0));
        set(false);
        seconds(3);
        EXPECT_TRUE(onWall());
    }
    reasons[5].second(true);  // an act lets them sink slowly
    frames(3);
    EXPECT_GT(hands->handsToSurfaceInfoList[0]->currentHandWeight, 0.5f);
}

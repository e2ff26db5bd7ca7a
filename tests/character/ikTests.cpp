#include "tests/character/testCharacter.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/headTrackTarget.h"

/// A whole character on a floor, posed though nobody sees it.
class bodyIk : public characterScene {
protected:
    void SetUp() override { makeBox({0, -0.5f, 0}, {40, 1, 40}); }
    void stand(vector3 place) {
        const auto o = build(R"({ "template": "characterBody", "tag": "friend", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true } })");
        o->transform.setPosition(place);
        character = o->get<playerController>();
        seconds(1.5f);
    }
    const transform& bone(bodyBone b) const { return *character->animator->bone(b); }
    float lookAside() const { return signedAngle(character->object().transform.forward(), bone(bodyBone::head).forward(), vector3::up); }
    ref<headTrackTarget> thing(vector3 place) {
        const auto o = build(R"({ "sphereCollider": { "isTrigger": true, "radius": 6 }, "headTrackTarget": { "tagsToLocate": ["friend"], "minDistanceToLook": 5, "visibilityTypes": "Raycast" } })");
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
        const auto step = makeBox({-0.52f, height * 0.5f, 0}, {1, height, 2});   // under the left foot
        stand({-0.08f, height, 0});            // the right one hangs over the edge
        const float ground = position().y;
        EXPECT_NEAR(bone(leftFoot).position().y, left + height, 0.025f);
        EXPECT_NEAR(bone(rightFoot).position().y, right, 0.025f);
        EXPECT_LT(bone(hips).position().y, middle + height);
        EXPECT_LT(ground, height + 0.01f);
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
    right->object().transform.setPosition({1, 1.5f, -1.5f});   // behind its back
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
    const auto target = [&](const char* name) { return character->object().transform.find(std::string("gravityCenter/COM/") + name)->position(); };
    for (int i = 0; i < 5; ++i) {
        seconds(0.5f);
        EXPECT_LT(distance(bone(leftHand).position(), target("floatingLeftHand")), 0.12f);
        EXPECT_LT(distance(bone(rightHand).position(), target("floatingRightHand")), 0.12f);
    }
    ik->objectGrabbed = true;                  // its hands are full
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

#include "camera/playerCamera.h"
#include "character/actions/spriteAnimatorSystem.h"
#include "platform/animation/animatorController.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"

/// A character whose body can give way to a picture, seen by a rig that looks along z.
class spriteCharacter : public characterScene {
protected:
    void SetUp() override {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeCharacter();
        controller.floats = {"Camera Angle", "Air Speed Y"};
        controller.bools = {"Grounded", "Moving", "Jump", "Run"};
        const scene::callbackDeferral complete;
        auto& body = character->object();
        const auto picture = world().create("picture", &body), rig = world().create("rig"), eye = world().create("eye");
        picture->transform.setLocalScale({2, 3, 1});
        eye->transform.setPosition({0, 1, -5});
        sprite = body.add<spriteAnimatorSystem>();
        sprite->mainPlayerController = character;
        sprite->mainAnimator = body.add<animator>();
        sprite->mainSpriteAnimator = picture->add<animator>();
        sprite->mainSpriteAnimator->setController(&controller);
        sprite->mainPlayerCamera = rig->add<playerCamera>();
        sprite->mainPlayerCamera->setEnabled(false);
        sprite->mainCameraTransform = &eye->transform;
        sprite->playerSpriteSceneObject = picture;
        sprite->playerSpriteTransform = &picture->transform;
        sprite->movementLastDirection = &world().create("last way")->transform;
        sprite->adjustSpriteToRotationToCameraDirection = true;
    }

    animatorController controller;
    ref<spriteAnimatorSystem> sprite;
};

TEST_F(spriteCharacter, takesThePlaceOfTheBodyOnce) {
    const auto log = build(R"({ "name": "log", "witness": {}, "spriteAnimatorSystem": { "spriteAnimatorEnabled": false,
        "eventOnSpriteEnabled": [ { "call": "hear", "with": "on" } ], "eventOnSpriteDisabled": [ { "call": "hear", "with": "off" } ] } })");
    const auto other = log->get<spriteAnimatorSystem>();
    sprite->eventOnSpriteEnabled = other->eventOnSpriteEnabled;
    sprite->eventOnSpriteDisabled = other->eventOnSpriteDisabled;
    character->setUseRootMotionActiveState(false);
    for (const bool state : {true, true, false, false}) {
        sprite->setSpriteAnimatorActiveState(state);
        EXPECT_EQ(sprite->mainAnimator->isEnabled(), !state);
        EXPECT_EQ(sprite->playerSpriteSceneObject->isActive(), state);
        EXPECT_EQ(character->useFirstPersonPhysicsInThirdPersonActive, state);
    }
    EXPECT_EQ(log->get<witness>()->take(), "on off");
}

TEST_F(spriteCharacter, isSeenFromTheSideThatItTurnsToTheCamera) {
    sprite->setSpriteAnimatorActiveState(true);
    for (const auto& [angle, side] :
            {std::pair{10, 0}, {-29, 0}, {31, 1}, {-59, 1}, {61, 2}, {119, 2}, {-121, 2}, {149, 2}, {151, 3}, {180, 3}}) {
        SCOPED_TRACE(angle);
        go(rotation::fromEuler(0, static_cast<float>(angle), 0) * vector3::forward);
        frames(3);
        EXPECT_EQ(sprite->mainSpriteAnimator->getFloat("Camera Angle"), side);
        const auto& picture = *sprite->playerSpriteTransform;
        EXPECT_LT(angleBetween(picture.rotation(), rotation::looking(projectOnPlane(picture.position() - vector3{0, 1, -5}, vector3::up))),
                1);
        EXPECT_EQ(picture.localScale().x, angle > 0 && angle < 180 ? 2 : angle < 0 ? -2 : picture.localScale().x);
    }
    EXPECT_TRUE(sprite->mainSpriteAnimator->getBool("Moving"));
    go({});
    seconds(0.3f);
    EXPECT_TRUE(sprite->mainSpriteAnimator->getBool("Moving")) << "the feet come to rest first";
    seconds(0.2f);
    EXPECT_FALSE(sprite->mainSpriteAnimator->getBool("Moving"));
    EXPECT_TRUE(sprite->mainSpriteAnimator->getBool("Grounded"));
}

TEST_F(spriteCharacter, showsAJumpUntilItComesDown) {
    atAllRates([&] {
        if (!sprite) SetUp();
        sprite->setSpriteAnimatorActiveState(true);
        seconds(0.5f);
        character->activateJump();
        seconds(0.1f);
        EXPECT_TRUE(sprite->jumpActive);
        seconds(3);
        EXPECT_FALSE(sprite->jumpActive);
    });
}

TEST_F(spriteCharacter, walksAlsoIfItIsOneFromTheBeginning) {
    sprite->spriteAnimatorActive = true;  // as data sets it
    sprite->playerSpriteSceneObject->setActive(false);
    frames(2);
    EXPECT_TRUE(character->useFirstPersonPhysicsInThirdPersonActive) << "the body's animation doesn't carry it";
    EXPECT_TRUE(sprite->playerSpriteSceneObject->isActive());
}

#include "core/MVX_Utils.h"
#include "melee/grab/grabObjects.h"
#include "platform/audio/soundSource.h"
#include "tests/support/testScene.h"

using utilities = testScene;

TEST_F(utilities, keepTheirPaceInSlowMotion) {
    const struct {
        float scale, fixedStep, deltaTime, scaleTime;
    } cases[] = {{1, 0.01f, 1, 1}, {0.5f, 0.01f, 2, 2}, {0, 0.02f, 1, 1}};

    for (const auto& c : cases) {
        gameTime().scale = c.scale;
        gameTime().fixedStep = c.fixedStep;
        EXPECT_FLOAT_EQ(MVX_Utils::getCurrentDeltaTime(), c.deltaTime) << c.scale;
        EXPECT_FLOAT_EQ(MVX_Utils::getCurrentScaleTime(), c.scaleTime) << c.scale;
    }
}

TEST_F(utilities, lowerSoundsInSlowMotionButStopNone) {
    const auto source = build(R"({ "soundSource": {} })")->get<soundSource>();
    for (const auto& [scale, pitch] : {std::pair{1.f, 1.f}, {0.4f, 0.4f}, {0.f, 1.f}}) {  // behind a menu, say
        gameTime().scale = scale;
        MVX_Utils::checkAudioSourcePitch(source);
        EXPECT_FLOAT_EQ(source->pitch, pitch) << scale;
    }
}

TEST_F(utilities, clampLengthsBothWays) {
    const vector3 v{3, 4, 0};
    EXPECT_EQ(MVX_Utils::ClampMagnitude(v, 2, 1), (vector3{1.2f, 1.6f, 0}));
    EXPECT_EQ(MVX_Utils::ClampMagnitude(v, 10, 6), (vector3{3.6f, 4.8f, 0}));
    EXPECT_EQ(MVX_Utils::ClampMagnitude(v, 10, 1), v);
}

TEST_F(utilities, leaveAloneWhoLacksThePart) {
    for (const ref<sceneObject>& who : {ref<sceneObject>(), world().create("stone")}) {
        const ref<transform> where = who ? &who->transform : nullptr;
        MVX_Utils::removeEnemiesFromNewFriendFaction(where);
        MVX_Utils::setGravityValueOnObjectFromPlayerValues({}, who, 1);
        MVX_Utils::checkDropObject(who);
        MVX_Utils::dropObject(who, who);
        MVX_Utils::dropObject(who);
        MVX_Utils::dropObjectIfNotGrabbedPhysically(who, true);
        MVX_Utils::disableKeepGrabbedObjectStateAfterAction(who);
        MVX_Utils::keepMeleeWeaponGrabbed(who);
        MVX_Utils::drawMeleeWeaponGrabbed(who);
        MVX_Utils::enableOrDisableAbilityGroupByName(where, true, {"Dash"});
        MVX_Utils::activateAbilityByName(where, "Dash", true);
        EXPECT_FALSE(MVX_Utils::checkIfAbilitiesOnUseOrCooldown(where, "Dash"));
    }
    MVX_Utils::activateTimeBulletXSeconds(0, 0.3f);
    EXPECT_TRUE(logged().empty());
}

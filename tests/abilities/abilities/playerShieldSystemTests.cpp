#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerShieldSystem.h"
#include "abilities/powers/armorSurfaceSystem.h"
#include "abilities/powers/otherPowers.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "tests/support/playerScene.h"
#include <functional>

class shields : public playerScene {
protected:
    ref<playerShieldSystem> its;

    void begin() {
        makePlayer("character",
                R"({ "name": "gun", "template": "playground/harm/gun", "localPosition": [0, 0, 8], "localRotation": [0, 180, 0], "health": { "objectIsCharacter": false, "healthAmount": 100 } }, { "template": "slowMotion" })");
        seconds(0.5f);
        its = part<playerShieldSystem>();
        part<playerAbilitiesSystem>()->chooseToUse("Shield");
        tap(keyCode::B);
        EXPECT_TRUE(its->shieldActive);
    }

    void fire(float time) {
        const auto gun = world().find("gun/barrel");
        gun->send("inputHoldOrReleaseShootWeapon", true);
        seconds(time);
        gun->send("inputHoldOrReleaseShootWeapon", false);
        seconds(0.5f);
    }
};

TEST_F(shields, catchShotsAndThrowThemBack) {
    begin();
    fire(0.4f);
    EXPECT_TRUE(its->armorSurfaceManager->thereAreProjectilesStored());
    EXPECT_EQ(part<health>()->healthAmount, part<health>()->maxHealthAmount);
    tap(keyCode::B);
    EXPECT_TRUE(its->shieldActive && !its->armorSurfaceManager->thereAreProjectilesStored());
    tap(keyCode::B);
    EXPECT_FALSE(its->shieldActive);
    fire(0.4f);
    EXPECT_LT(part<health>()->healthAmount, part<health>()->maxHealthAmount);
}

TEST_F(shields, costEnergyUntilThereIsNone) {
    begin();
    part<otherPowers>()->regeneratePower = false;
    const float before = part<otherPowers>()->getCurrentEnergyAmount();
    seconds(1);
    EXPECT_NEAR(before - part<otherPowers>()->getCurrentEnergyAmount(), 6, 0.5f);
    part<otherPowers>()->removeEnergy(100);
    frames(3);
    EXPECT_FALSE(its->shieldActive || its->shield->isActive());
}

TEST_F(shields, goDownWithWhoFallsAndLeaveNothingInTheAir) {
    begin();
    fire(0.4f);
    part<playerStatesManager>()->letGoOfEverything();
    EXPECT_FALSE(its->shieldActive || its->shield->isActive() || its->armorSurfaceManager->thereAreProjectilesStored());
    tap(keyCode::B);
    EXPECT_TRUE(its->shieldActive);
}

TEST_F(shields, takeOnABeamWhileItIsThere) {
    begin();
    const auto emitter = world().create("emitter");
    its->setLaser(emitter, laser::laserType::refraction);
    its->activateLaserForceField({0, 1, 2});
    EXPECT_TRUE(its->laserActive && !its->shieldActive && its->shield->isActive());
    world().destroyNow(emitter);
    frames(3);
    EXPECT_FALSE(its->laserActive || its->shield->isActive());
    part<playerAbilitiesSystem>()->chooseToUse("Teleport");
    its->activateLaserForceField({0, 1, 2});
    EXPECT_FALSE(its->laserActive) << "another ability is chosen";
}

TEST_F(shields, areOnlyLoweredByTheEndOfTheirLimit) {
    const std::pair<const char*, std::function<void()>> cases[] = {
            {"it has caught something", [&] { fire(0.4f); }}, {"an event had lowered it", [&] { its->setShieldState(false); }}};
    for (const auto& [what, happens] : cases) {
        world().clear(true);
        begin();
        its->callInputToDeactivateAbilityOnTimeLimit = its->useTimeLimit = true;
        its->timeLimit = 2;
        its->activateTimeLimit();
        happens();
        seconds(2.5f);
        EXPECT_FALSE(its->shieldActive) << what;
    }
}

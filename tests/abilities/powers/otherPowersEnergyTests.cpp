#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/ui/uiSlider.h"
#include "tests/support/playerScene.h"

using energy = playerScene;

TEST_F(energy, isOnePurseWhoeverSpendsOrFillsIt) {
    makePlayer();
    seconds(0.5f);
    otherPowers& pool = *part<otherPowers>();
    playerStatsSystem& stats = *part<playerStatsSystem>();
    const uiSlider& bar = *pool.settings.powerBar;
    const std::function<void(float)> acts[] = {
            [&](float amount) { part<playerAbilitiesSystem>()->usePowerBar(amount); },
            [&](float amount) { pool.usePowerBar(std::min(amount, pool.getCurrentEnergyAmount())); },
            [&](float amount) { applyDamage::removeEnergy(amount, body); },
            [&](float amount) { applyDamage::setEnergy(amount, body); },
            [&](float amount) { stats.addOrRemovePlayerStateAmount("Current Energy", amount); },
            [&](float amount) { stats.addOrRemovePlayerStateAmount("Current Energy", -amount); },
            [&](float amount) { stats.usePlayerStat("Current Energy", amount); },
            [&](float amount) { pool.infinitePower = amount > 20; },
            [&](float amount) { part<health>()->dead = pool.playerIsDead = amount > 22; },
            [&](float amount) {
                if (amount > 24) stats.increasePlayerStat("Max Energy", 1);
            },
    };
    for (int i = 0; i < 10000; ++i) {
        const int act = randomIntBelow(0, static_cast<int>(std::size(acts)));
        acts[act](randomFloat(0, 25));
        const float amount = pool.getCurrentEnergyAmount();
        ASSERT_TRUE(amount >= 0 && amount <= pool.getMaxEnergyAmount() && pool.getAuxEnergyAmount() == amount) << act << " " << amount;
        ASSERT_FLOAT_EQ(stats.getStatValue("Current Energy"), amount) << act;
        ASSERT_FLOAT_EQ(bar.value, amount) << act;
    }
}

TEST_F(energy, aDebtIsNotPaidByALoss) {
    makePlayer();
    seconds(0.5f);
    otherPowers& pool = *part<otherPowers>();
    pool.initializePowerAmount(5);
    pool.usePowerBar(20);
    pool.removeEnergy(1);
    EXPECT_FLOAT_EQ(pool.getCurrentEnergyAmount(), -15);
}

TEST_F(energy, comesBackAfterARest) {
    atAllRates([&] {
        makePlayer();
        seconds(0.5f);
        otherPowers& pool = *part<otherPowers>();
        pool.usePowerBar(50);
        seconds(2.4f);
        EXPECT_NEAR(pool.getCurrentEnergyAmount(), 50, 0.5f);
        seconds(2.1f);
        EXPECT_NEAR(pool.getCurrentEnergyAmount(), 64, 1);
    });
}

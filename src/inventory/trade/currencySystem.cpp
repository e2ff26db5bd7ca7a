#include "inventory/trade/currencySystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"

void currencySystem::updateStat() {
    if (playerStatsManager) playerStatsManager->updateStatValue(statName, getCurrentMoneyAmount());
}

bool currencySystem::canSpendMoneyAmount(float amountToSpend) const { return currentMoneyAmount >= toInt(amountToSpend); }

void currencySystem::increaseTotalMoneyAmount(float extraValue) {
    if (increaseMoneyTextSmoothly && moneyToAdd == 0) {
        previousMoneyToAddChecked = false;
        previousMoneyAmount = currentMoneyAmount;
    }
    const int amount = toInt(extraValue);
    lastAmountAddedIsPositive = extraValue > 0;
    currentMoneyAmount += amount;
    updateStat();
    eventOnReceiveMoney();
    eventOnReceiveMoneyWithString((extraValue > 0 ? "+" : "-") + toText(std::fabs(extraValue)) + extraStringContent);
    if (!showTotalMoneyAmountOnChange) return;
    if (increaseMoneyTextSmoothly) moneyToAdd += amount;
    showTotalMoneyAmountPanel();
}

void currencySystem::increaseTotalMoneyAmount(float extraValue, float customMoneyChangeSpeedValue) {
    customMoneyChangeSpeed = customMoneyChangeSpeedValue;
    increaseTotalMoneyAmount(extraValue);
}

bool currencySystem::tryPay(float amount) {
    const bool isEnough = canSpendMoneyAmount(amount);
    if (isEnough) {
        currentMoneyAmount -= toInt(amount);
        if (moneyToAdd == 0) showAmount(currentMoneyAmount);  // its panel may still be there from the last gain
    }
    updateStat();  // who asked through the stat hears it, too
    return isEnough;
}

bool currencySystem::useMoney(float amountToUse) {
    const bool paid = tryPay(amountToUse);
    if (paid) eventOnUseMoney();
    return paid;
}

void currencySystem::useMoneyMine(float amountToUse) { tryPay(amountToUse); }

void currencySystem::showAmount(int amount) { writeText(totalMoneyAmountText, toText(amount) + " " + extraStringContent); }

/// What the panel had not counted yet is forgotten.
void currencySystem::switchedOff() {
    showTotalMoneyRoutine.stop();
    setActiveIfPresent(totalMoneyAmountPanel, false);
    moneyToAdd = 0;
    customMoneyChangeSpeed = 0;
}

/// Counts toward the present amount, faster when much is missing.
routine currencySystem::showTotalMoneyAmountPanelRoutine() {
    setActiveIfPresent(totalMoneyAmountPanel, true);
    if (!std::exchange(firstAmountAssigned, true)) showAmount(previousMoneyAmount);
    if (increaseMoneyTextSmoothly) {
        if (!previousMoneyToAddChecked) {
            co_await seconds(delayToStartIncreasMoneyText);
            previousMoneyToAddChecked = true;
        }
        const auto uncounted = [this] { return std::abs(currentMoneyAmount - previousMoneyAmount); };
        if (moneyToAdd != 0) moneyToAdd = uncounted();
        const int extraSpeed = customMoneyChangeSpeed == 0 ? 12 : toInt(customMoneyChangeSpeed);
        const int coinsPerStep = moneyToAdd > 900 ? std::max(1 + moneyToAdd / 900 + extraSpeed, 1) : 1;
        for (float stepsDue = 1; moneyToAdd > 0;
                stepsDue += frameTime() / std::max(increaseMoneyTextRate, 0.001f)) {  // several in a long frame
            for (; stepsDue >= 1 && moneyToAdd > 0; --stepsDue) {
                previousMoneyAmount += clamp(currentMoneyAmount - previousMoneyAmount, -coinsPerStep, coinsPerStep);
                moneyToAdd = uncounted();
            }
            showAmount(previousMoneyAmount);
            co_await nextFrame();
        }
    }
    showAmount(currentMoneyAmount);
    lastAmountAddedIsPositive = true;
    co_await seconds(timeToShowTotalMoneyAmount);
    setActiveIfPresent(totalMoneyAmountPanel, false);
    customMoneyChangeSpeed = 0;
}

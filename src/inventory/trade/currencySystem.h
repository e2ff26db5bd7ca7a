#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class playerStatsSystem;
class uiText;

/// A character's money, in whole coins, and a panel that counts them out.
class currencySystem : public component {
public:
    int currentMoneyAmount = 0;
    std::string statName = "Money", extraStringContent = "$";
    bool showTotalMoneyAmountOnChange = false;
    float timeToShowTotalMoneyAmount = 0;
    bool increaseMoneyTextSmoothly = false;
    float increaseMoneyTextRate = 0.01f, delayToStartIncreasMoneyText = 0.5f;
    event<> eventOnReceiveMoney, eventOnUseMoney;
    eventParameters::eventToCallWithString eventOnReceiveMoneyWithString;
    ref<sceneObject> totalMoneyAmountPanel;
    ref<uiText> totalMoneyAmountText;
    ref<playerStatsSystem> playerStatsManager;

    int moneyToAdd = 0;           ///< That the panel has not counted yet; below 0: too many already.
    int previousMoneyAmount = 0;  ///< What it shows.
    bool firstAmountAssigned = false, previousMoneyToAddChecked = true, lastAmountAddedIsPositive = true;
    float customMoneyChangeSpeed = 0;

    void increaseTotalMoneyAmount(float extraValue);
    void increaseTotalMoneyAmount(float extraValue, float customMoneyChangeSpeedValue);
    bool useMoney(float amountToUse);  ///< False: there is not so much.
    void useMoneyMine(float amountToUse);
    bool canSpendMoneyAmount(float amountToSpend) const;

    float getCurrentMoneyAmount() const { return static_cast<float>(currentMoneyAmount); }

    void initializeMoneyAmount(float newValue) { currentMoneyAmount = toInt(newValue); }

    void showTotalMoneyAmountPanel() { showTotalMoneyRoutine = showTotalMoneyAmountPanelRoutine(); }

    void stopShowTotalMoneyAmountPanelRoutine() { showTotalMoneyRoutine.stop(); }

protected:
    void start() override { updateStat(); }

    void switchedOff() override;

private:
    bool tryPay(float amount);
    void updateStat();
    void showAmount(int amount);
    routine showTotalMoneyAmountPanelRoutine();
    routineSlot showTotalMoneyRoutine;
};

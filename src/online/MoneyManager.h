#pragma once
#include "platform/scene/component.h"

class playerStatsSystem;
class uiText;

/// Shows the player's money.
class MoneyManager : public component {
public:
    ref<playerStatsSystem> playerStatsManager;  ///< None: the player's.
    int moneyAmount = 0;                        ///< As last read.
    ref<uiText> moneyText;                      ///< None: the one beside it.

    void UpdateMoney();

protected:
    void switchedOn() override { pollRoutine = pollMoney(); }

    void switchedOff() override { pollRoutine.stop(); }

private:
    int readMoney();
    void showMoney();
    routine pollMoney();
    routineSlot pollRoutine;
};

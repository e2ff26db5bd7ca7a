/*
 * Mirrors one stat by following its events: the initial one sets the amount, later ones add or
 * subtract, and bool events replace the state.
 */
#pragma once
#include "abilities/stats/statType.h"

/// Keeps a stat's amount and state for whoever reads them here.
class templateStatTypeComponent : public statType {
public:
    float currentStatAmount = 0;
    bool currentStateBoolValue = false;

    void eventToInitializeStat(float newValue) override { currentStatAmount = newValue; }

    void eventToIncreaseStat(float newValue) override { currentStatAmount += newValue; }

    // Uses arrive as positive amounts, so a removal of 15 turns 50 into 35.
    void eventToUseStat(float newValue) override { currentStatAmount -= newValue; }

    void eventToAddAmount(float newValue) override { currentStatAmount += newValue; }

    void eventToInitializeBoolStat(bool newValue) override { currentStateBoolValue = newValue; }

    void eventToActivateBoolStat(bool newValue) override { currentStateBoolValue = newValue; }
};

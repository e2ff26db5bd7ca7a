/*
 * Holds a single integer that the stat overrides set, raise or lower; each change is cut to whole
 * points before it counts, so two gains of 0.6 leave it unchanged.
 */
#pragma once
#include "abilities/stats/statType.h"

/// A character's persuasion, in whole points: fractions of changes are dropped.
class persuasionSystem : public statType {
public:
    int currentPersuasionAmount = 0;

    void eventToInitializeStat(float newValue) override { currentPersuasionAmount = toInt(newValue); }

    void eventToIncreaseStat(float newValue) override { currentPersuasionAmount += toInt(newValue); }

    void eventToUseStat(float newValue) override { currentPersuasionAmount -= toInt(newValue); }

    void eventToAddAmount(float newValue) override { currentPersuasionAmount += toInt(newValue); }
};

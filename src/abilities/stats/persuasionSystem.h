#pragma once
#include "abilities/stats/statType.h"

/// How well a character talks others round, in whole points: of each change only these count.
class persuasionSystem : public statType {
public:
    int currentPersuasionAmount = 0;

    void eventToInitializeStat(float newValue) override { currentPersuasionAmount = toInt(newValue); }
    void eventToIncreaseStat(float newValue) override { currentPersuasionAmount += toInt(newValue); }
    void eventToUseStat(float newValue) override { currentPersuasionAmount -= toInt(newValue); }
    void eventToAddAmount(float newValue) override { currentPersuasionAmount += toInt(newValue); }
};

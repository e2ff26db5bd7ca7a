#pragma once
#include "platform/scene/component.h"

/// A character's numbers by name: health, strength, skill points.
class playerStatsSystem : public component {
public:
    bool isStatOnMaxAmount(const std::string& statName);
    void usePlayerStat(const std::string& statName, float amountToUse);
    void updateStatValue(const std::string& statName, float newValue);
    void addOrRemovePlayerStateAmount(const std::string& statName, float amountToUse);
};

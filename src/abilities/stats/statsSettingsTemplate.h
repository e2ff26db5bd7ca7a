#pragma once
#include "abilities/stats/playerStatsSystem.h"
#include "platform/scene/asset.h"

/// A stored set of values that a character can begin with.
class statsSettingsTemplate : public asset {
public:
    int characterTemplateID = 0;  ///< For tools: which character the values were made for.
    std::vector<shared<playerStatsSystem::statTemplateInfo>> statTemplateInfoList;
};

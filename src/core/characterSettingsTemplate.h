#pragma once
#include "core/buildPlayer.h"
#include "platform/scene/asset.h"

/// Settings of a kind of character, kept in a file for the next one: names and values, without what they are passed to.
class characterSettingsTemplate : public asset {
public:
    int characterTemplateID = 0;  ///< Of the characters that it fits.
    std::vector<shared<buildPlayer::settingsInfoCategory>> settingsInfoCategoryList;
};

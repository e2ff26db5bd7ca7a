#pragma once
#include "platform/scene/asset.h"

/// A stored choice of skills that a character can begin with.
class skillSettingsTemplate : public asset {
public:
    struct skillTemplateInfo {
        std::string Name;
        bool skillEnabled = true, skillComplete = false;
    };

    struct skillTemplateCategoryInfo {
        std::string Name;
        std::vector<shared<skillTemplateInfo>> skillTemplateInfoList;
    };

    int characterTemplateID = 0;  ///< For tools: which character it was made for.
    std::vector<shared<skillTemplateCategoryInfo>> skillTemplateCategoryInfoList;
};

#pragma once
#include "platform/scene/component.h"

/// Plays named actions of a character.
class playerActionSystem : public component {
public:
    std::string currentActionName, currentActionCategoryActive;

    void activateCustomAction(const std::string& actionName);
    void stopCustomAction(const std::string& actionName);
    void updateActionRootMotion();
    void stopAllActions();
};

#pragma once
#include "platform/scene/component.h"

class playerInputManager;

/// Switches groups of a character's actions off by category, and on again those that were on before.
class playerInputPauseSystem : public component {
public:
    struct inputInfo {
        std::string inputName;             ///< A group of the character's input.
        bool previousActiveState = false;  ///< Comes back with the category.
    };

    struct inputCategoryInfo {
        std::string Name;
        std::vector<shared<inputInfo>> inputInfoList;
    };

    std::vector<shared<inputCategoryInfo>> inputCategoryInfoList;
    ref<playerInputManager> mainPlayerInputManager;
    bool pauseInputListDuringActionActiveAlways = true;  ///< Does nothing.

    void pauseInputByCategory(const std::string& categoryName);
    void resumeInputByCategory(const std::string& categoryName);

protected:
    void removedFromScene() override;  // nobody else gives back what it has taken

private:
    bool isPaused(const std::string& groupName) const;
    template <class F>
    void eachGroup(const std::string& categoryName, F&&);
};

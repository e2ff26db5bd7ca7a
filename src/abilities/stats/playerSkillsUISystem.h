#pragma once
#include "abilities/stats/playerSkillsSystem.h"

class playerExperienceSystem;
class skillSlotPanel;
struct skillSlotPanelInfo;
class uiRect;
class uiScrollBar;
class uiScrollView;
class uiText;

/// The screen of skills: on the left the categories, a place for each skill, and what there is to know about the chosen one.
/// A press chooses a place; another one on the same place asks whether it shall be bought.
class playerSkillsUISystem : public component {
public:
    struct skillUIInfo {
        std::string Name;  ///< Of the skill.
        ref<skillSlotPanel> mainSkillSlotPanel;
        int categorySkillIndex = 0, skillIndex = 0;  ///< Where it stands among the skills; found by the names.
        bool unlockOtherSkillSlots = false;
        bool unlockWhenCurrentSlotIsComplete = false;
        bool useMinSkillLevelToUnlock = false;
        int minSkillLevelToUnlock = 0;
        std::vector<std::string> skillNameListToUnlock;  ///< In the same category.
    };

    struct skillUICategoryInfo {
        std::string Name;                                   ///< Of the category.
        ref<sceneObject> categorySlot, categorySkillPanel;  ///< Its button, and its places.
        std::vector<shared<skillUIInfo>> skillUIInfoList;
    };

    std::vector<shared<skillUICategoryInfo>> skillUICategoryInfoList;
    bool skillsMenuOpened = false;
    bool showLockedSkillName = true;
    std::string lockedSkillNameToShow = "???";
    bool showLockedSkillDescription = true;
    std::string lockedSkillDescriptionToShow = "???";
    ref<sceneObject> skillsMenuPanel;
    ref<uiText> currentSkillCategoryNameText, currentSkillNameText, currentSkillDescriptionText, currentSkillLevelDescriptionText,
            currentSkillPointsText, requiredSkillPointsText;
    ref<uiRect> confirmUseSkillPointsPanel;
    ref<uiScrollBar> categoryScrollBar;
    ref<uiRect> categoryListContent;
    ref<uiScrollView> categoryScrollRect;
    event<> eventOnSkillMenuOpened, eventOnSkillMenuClosed, eventOnSkillPointsUsed, eventOnNotEnoughSkillPoints;
    ref<playerExperienceSystem> playerExperienceManager;
    ref<playerSkillsSystem> playerSkillsManager;
    shared<skillUICategoryInfo> currentSkillUICategoryInfo;
    shared<skillUIInfo> currentSkillUIInfo, previousSkillUIInfo;  ///< The chosen place; that of the press before.
    shared<skillSlotPanelInfo> currentSkillSlotPanelInfo;
    std::string skillSlotsName = "Skill Slot ";
    bool showDebugPrint = false;
    shared<playerSkillsSystem::skillInfo> currentSkillInfo;

    void openOrCloseSkillsMenu(bool state);
    void checkSkillCategoryPressed(ref<sceneObject> categorySlot);
    void checkSkillPressed(ref<sceneObject> skillSlot);
    void confirmUseSkillPointsOnCurrentSkillSlot();
    void cancelUseSkillPointsOnCurrentSkillSlot();
    void unlockSkillSlot(int skillSlotIndex);
    void updateSkillSlots();
    void updateCurrentSkillInfo();

    void resetScroll(ref<uiScrollBar> scrollBarToReset) { run(scrollBarToTop(scrollBarToReset)); }

    void resetScrollRectTransfrom(ref<uiRect> listContent, ref<uiScrollView> scrollRectToReset) {
        run(scrollViewToTop(listContent, scrollRectToReset));
    }

    // For tools that prepare the screen.
    void assignSkillsToSlots();
    void assignSkillsNamesToSlots(int listIndex);
    void activateAllSkills(int listIndex);

protected:
    void dataLoaded() override { assignSkillsToSlots(); }

    void switchedOff() override;

private:
    void pressSlot(const shared<skillUIInfo>& slot);
    void showBuyConfirmation(bool state);
    void unlockDependentSkills();
    void unlock(const skillUIInfo& slot);
    routine scrollBarToTop(ref<uiScrollBar> bar);
    routine scrollViewToTop(ref<uiRect> content, ref<uiScrollView> view);
};

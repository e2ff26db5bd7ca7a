/*
 * Shows the skills as slots in a menu and lets the player choose, unlock and buy them. The skills
 * themselves stay in playerSkillsManager, and each slot points to one by its category and skill
 * index. Pressing a slot makes it the current one and fills in the texts; pressing it again asks
 * for confirmation, and confirming buys the skill and takes the points from
 * playerExperienceManager. After a purchase, and whenever the menu opens, the slots that depend on
 * bought skills are unlocked before the icons are redrawn.
 */
#include "abilities/stats/playerSkillsUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/skillSlotPanel.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiLayout.h"
#include "platform/ui/uiScrollView.h"

using skillInfo = playerSkillsSystem::skillInfo;

// A slot without a panel gets one shared empty info, so callers can use its parts without asking
// first whether there is a panel.
static const skillSlotPanelInfo& panelInfoOf(const playerSkillsUISystem::skillUIInfo& slot) {
    static const skillSlotPanelInfo none;
    return slot.mainSkillSlotPanel ? *slot.mainSkillSlotPanel->mainSkillSlotPanelInfo : none;
}

// The index of the next level equals the number already bought, until the last purchase leaves it
// at the last level. With three levels it reads 0, 1, 2 and, once complete, 2 + 1 = 3.
static int levelsBought(const skillInfo& skill) { return skill.currentSkillLevel + (skill.skillComplete ? 1 : 0); }

static std::string levelCountText(const skillInfo& skill) {
    return toText(levelsBought(skill)) + "/" + toText(static_cast<int>(skill.skillLevelInfoList.size()));
}

// For a complete skill this is its last level, since the index stays there.
static shared<playerSkillsSystem::skillLevelInfo> nextLevel(const skillInfo& skill) {
    const int level = skill.currentSkillLevel;
    return skill.useSkillLevel && level >= 0 && level < static_cast<int>(skill.skillLevelInfoList.size()) ? skill.skillLevelInfoList[level]
                                                                                                          : nullptr;
}

// Open and closed

void playerSkillsUISystem::openOrCloseSkillsMenu(bool state) {
    skillsMenuOpened = state;
    setActiveIfPresent(skillsMenuPanel, state);
    showBuyConfirmation(false);
    // Forgets the slot pressed last time, so that the first press after opening can't pass for a
    // second one.
    previousSkillUIInfo = nullptr;
    if (state && playerSkillsManager) {
        // Has to come before updateSkillSlots, which skips locked skills and would leave the newly
        // unlocked ones looking locked.
        unlockDependentSkills();  // he may have been given skills since
        updateSkillSlots();
        // Chooses the first category and with it its first slot, so the texts have something to
        // show.
        if (!skillUICategoryInfoList.empty()) checkSkillCategoryPressed(skillUICategoryInfoList.front()->categorySlot);
        if (categoryScrollBar) resetScroll(categoryScrollBar);
        if (categoryScrollRect) resetScrollRectTransfrom(categoryListContent, categoryScrollRect);
    }
    (state ? eventOnSkillMenuOpened : eventOnSkillMenuClosed)();
}

// Closes an open menu properly, so that its closing event is raised; not while the world is being
// cleared.
void playerSkillsUISystem::switchedOff() {
    if (!world().isClearing() && skillsMenuOpened) openOrCloseSkillsMenu(false);
}

/// The list has its new length a frame later.
routine playerSkillsUISystem::scrollBarToTop(ref<uiScrollBar> bar) {
    co_await endOfFrame();
    co_await endOfFrame();
    // The bar may have been destroyed during the two frames of waiting.
    if (bar) bar->setValue(1);
}

routine playerSkillsUISystem::scrollViewToTop(ref<uiRect> content, ref<uiScrollView> view) {
    // The layout is worked out at once, before the wait, so that the content has its new height
    // when the view is moved.
    if (const auto layout = content ? content->object().get<uiLayout>() : nullptr) layout->rebuildNow();
    co_await endOfFrame();
    co_await endOfFrame();
    if (view) view->setVerticalPosition(1);
}

// Needs playerSkillsManager, which the callers check. Locked skills are passed over, so this never
// turns a locked icon on, only off.
void playerSkillsUISystem::updateSkillSlots() {
    for (const auto& category : skillUICategoryInfoList)
        for (const auto& slot : category->skillUIInfoList) {
            const auto skill = playerSkillsManager->getSkillInfoByIndex(slot->categorySkillIndex, slot->skillIndex);
            if (!skill || !skill->skillUnlocked) continue;
            const skillSlotPanelInfo& panel = panelInfoOf(*slot);
            setActiveIfPresent(panel.slotLocked, false);
            setActiveIfPresent(panel.slotActive, skill->skillActive);
            setActiveIfPresent(panel.slotUnlocked, !skill->skillActive);
            if (skill->useSkillLevel) writeText(panel.slotSkillAmountText, levelCountText(*skill));
        }
}

// Chosen

void playerSkillsUISystem::checkSkillCategoryPressed(ref<sceneObject> categorySlot) {
    // Choosing a category starts the count of presses anew, even if the same slot was pressed
    // before.
    previousSkillUIInfo = nullptr;
    for (const auto& category : skillUICategoryInfoList) {
        const bool isChosen = category->categorySlot == categorySlot;
        setActiveIfPresent(category->categorySkillPanel, isChosen);
        if (!isChosen) continue;
        currentSkillUICategoryInfo = category;
        // This counts as the first press of that slot, so a single press by the player then brings
        // up the confirmation.
        if (!category->skillUIInfoList.empty()) pressSlot(category->skillUIInfoList.front());
    }
    showBuyConfirmation(false);
}

// Slots without a panel have no object to compare with, so a null argument is ruled out first;
// otherwise it could match one of them. An object that belongs to no slot changes nothing.
void playerSkillsUISystem::checkSkillPressed(ref<sceneObject> skillSlot) {
    for (const auto& category : skillUICategoryInfoList)
        for (const auto& slot : category->skillUIInfoList)
            if (skillSlot && panelInfoOf(*slot).skillSlot == skillSlot) return pressSlot(slot);
}

void playerSkillsUISystem::pressSlot(const shared<skillUIInfo>& slot) {
    // The icon of the old slot must go off before the current panel is replaced, as nothing else
    // remembers which one was lit.
    if (currentSkillSlotPanelInfo) setActiveIfPresent(currentSkillSlotPanelInfo->slotPressedIcon, false);
    currentSkillUIInfo = slot;
    currentSkillSlotPanelInfo = slot->mainSkillSlotPanel ? slot->mainSkillSlotPanel->mainSkillSlotPanelInfo : nullptr;
    // Looks up currentSkillInfo for the new slot, which the decision on the confirmation below
    // relies on.
    updateCurrentSkillInfo();
    if (showDebugPrint) logInformation(slot->Name);
    // Compares with the slot pressed before and stores the new one in a single step. Pressing A,
    // A, B, B gives false, true, false, true.
    const bool isSecondPress = std::exchange(previousSkillUIInfo, slot) == slot;
    if (currentSkillSlotPanelInfo) setActiveIfPresent(currentSkillSlotPanelInfo->slotPressedIcon, true);
    // The confirmation appears only for a skill that is unlocked and still has something left to
    // buy.
    showBuyConfirmation(isSecondPress && currentSkillInfo && currentSkillInfo->skillUnlocked && !currentSkillInfo->skillComplete);
}

void playerSkillsUISystem::showBuyConfirmation(bool state) {
    if (!confirmUseSkillPointsPanel) return;
    confirmUseSkillPointsPanel->object().setActive(state);
    // The panel moves only when it is being shown and the slot has a place for it; otherwise it
    // stays where it was.
    const ref<transform> panelPosition =
            state && currentSkillSlotPanelInfo ? currentSkillSlotPanelInfo->confirmUseSkillPointsPanelPosition : nullptr;
    if (panelPosition) confirmUseSkillPointsPanel->setPosition(panelPosition->position());
}

void playerSkillsUISystem::cancelUseSkillPointsOnCurrentSkillSlot() { showBuyConfirmation(false); }

void playerSkillsUISystem::updateCurrentSkillInfo() {
    if (!currentSkillUIInfo || !playerSkillsManager) return;
    currentSkillInfo = playerSkillsManager->getSkillInfoByIndex(currentSkillUIInfo->categorySkillIndex, currentSkillUIInfo->skillIndex);
    // A slot whose skill isn't found leaves the texts of the previous one in place.
    if (!currentSkillInfo) return;
    const skillInfo& skill = *currentSkillInfo;
    const bool showsDescription = showLockedSkillDescription || skill.skillUnlocked;
    const auto level = nextLevel(skill);
    const std::string levelDescription = level ? level->skillLevelDescription : "";
    if (currentSkillUICategoryInfo) writeText(currentSkillCategoryNameText, currentSkillUICategoryInfo->Name);
    writeText(currentSkillNameText, showLockedSkillName || skill.skillUnlocked ? currentSkillUIInfo->Name : lockedSkillNameToShow);
    writeText(currentSkillDescriptionText, showsDescription ? skill.skillDescription : lockedSkillDescriptionToShow);
    // A skill without a next level shows an empty line here, not the words for a locked
    // description.
    writeText(currentSkillLevelDescriptionText,
            showsDescription || levelDescription.empty() ? levelDescription : lockedSkillDescriptionToShow);
    if (playerExperienceManager) writeText(currentSkillPointsText, toText(playerExperienceManager->getSkillPointsAmount()));
    // Follows the same rule as the purchase itself: a skill with the price 2 and levels at 1 and 3
    // shows 2, then 1, then 3.
    const int cost = skill.skillActive && level ? level->neededSkillPoints : skill.neededSkillPoints;  // the first purchase only begins it
    writeText(requiredSkillPointsText, skill.skillComplete ? "" : toText(cost));
    if (requiredSkillPointsText) requiredSkillPointsText->object().setActive(!skill.skillComplete);  // with the words beside it
}

// Bought

void playerSkillsUISystem::confirmUseSkillPointsOnCurrentSkillSlot() {
    // Looks the skill up again by the current slot instead of relying on currentSkillInfo, and
    // does not ask whether it is unlocked; that is checked in pressSlot, before the confirmation
    // is shown.
    if (!currentSkillUIInfo || !playerSkillsManager || !playerExperienceManager) return;
    const skillUIInfo& slot = *currentSkillUIInfo;
    const auto skill = playerSkillsManager->getSkillInfoByIndex(slot.categorySkillIndex, slot.skillIndex);
    const bool canBeBought = skill && !skill->skillComplete;
    // The purchase takes place inside this call, with its events, and only the price comes back.
    // The points are still untouched then and are taken further down.
    const int cost = canBeBought ? playerSkillsManager->useSkillPoints(slot.categorySkillIndex, slot.skillIndex,
                             playerExperienceManager->getSkillPointsAmount(), false)
                                 : 0;
    if (showDebugPrint) logInformation(toText(cost));
    showBuyConfirmation(false);
    // A complete or missing skill ends here without any event.
    if (!canBeBought) return;
    if (cost < 1) return eventOnNotEnoughSkillPoints();
    playerExperienceManager->useSkillPoints(cost);
    // Dependents are unlocked first, then the icons are redrawn, then the texts, which by now show
    // the reduced points and the next price. The slot remains the one pressed last, so one more
    // press offers the next level.
    unlockDependentSkills();
    updateSkillSlots();
    updateCurrentSkillInfo();
    eventOnSkillPointsUsed();
}

// The skill must at least be bought, and complete if the slot demands it. The minimum level
// matters only for skills with levels: with a minimum of 2, two levels must be bought, and
// beginning the skill does not count as one.
static bool unlocksOthers(const playerSkillsUISystem::skillUIInfo& slot, const skillInfo& skill) {
    if (!slot.unlockOtherSkillSlots || !skill.skillActive || (slot.unlockWhenCurrentSlotIsComplete && !skill.skillComplete)) return false;
    return !skill.useSkillLevel || !slot.useMinSkillLevelToUnlock || levelsBought(skill) >= slot.minSkillLevelToUnlock;
}

// Only slots of the same category can unlock one another. One pass is enough: a skill unlocked
// here is not yet bought, so it can't unlock others in turn.
void playerSkillsUISystem::unlockDependentSkills() {
    const auto skillOf = [this](const skillUIInfo& slot) {
        return playerSkillsManager->getSkillInfoByIndex(slot.categorySkillIndex, slot.skillIndex);
    };
    for (const auto& category : skillUICategoryInfoList)
        for (const auto& slot : category->skillUIInfoList) {
            const auto skill = skillOf(*slot);
            if (!skill || !unlocksOthers(*slot, *skill)) continue;
            for (const auto& otherSlot : category->skillUIInfoList) {
                const auto dependent = contains(slot->skillNameListToUnlock, otherSlot->Name) ? skillOf(*otherSlot) : nullptr;
                // Skills already unlocked are skipped, as unlock would turn the unlocked icon on
                // again for one that is already bought.
                if (dependent && !dependent->skillUnlocked) unlock(*otherSlot);
            }
        }
}

// The index counts within the category chosen at the moment, and one outside its list is ignored.
void playerSkillsUISystem::unlockSkillSlot(int skillSlotIndex) {
    if (!currentSkillUICategoryInfo || skillSlotIndex < 0
            || skillSlotIndex >= static_cast<int>(currentSkillUICategoryInfo->skillUIInfoList.size()))
        return;
    unlock(*currentSkillUICategoryInfo->skillUIInfoList[skillSlotIndex]);
}

void playerSkillsUISystem::unlock(const skillUIInfo& slot) {
    setActiveIfPresent(panelInfoOf(slot).slotLocked, false);
    setActiveIfPresent(panelInfoOf(slot).slotUnlocked, true);
    // Goes by the name of the slot and not by its indices, so slot and skill must be named alike,
    // and every skill of that name is unlocked.
    playerSkillsManager->unlockSkillSlotByName(slot.Name);
    if (showDebugPrint) logInformation("unlock " + slot.Name);
}

// For tools

void playerSkillsUISystem::assignSkillsToSlots() {
    if (!playerSkillsManager) return;
    for (const auto& category : skillUICategoryInfoList)
        for (const auto& slot : category->skillUIInfoList) {
            slot->categorySkillIndex = playerSkillsManager->getCategoryIndex(category->Name);
            slot->skillIndex = playerSkillsManager->getSkillIndex(category->Name, slot->Name);
            // The slot keeps the index -1, for which no skill is found later, so the menu passes
            // over it.
            if (slot->skillIndex < 0) {
                logWarning("WARNING: the skill slot with the name " + slot->Name
                                + " hasn't found the skill configured. Make sure it exists",
                        this);
            } else if (showDebugPrint)
                logInformation("Assigned skill " + slot->Name + " " + toText(slot->categorySkillIndex) + " " + toText(slot->skillIndex));
        }
    if (showDebugPrint) logInformation("All skills assigned to every slot");
}

void playerSkillsUISystem::assignSkillsNamesToSlots(int listIndex) {
    if (listIndex < 0 || listIndex >= static_cast<int>(skillUICategoryInfoList.size())) return;
    for (const auto& slot : skillUICategoryInfoList[listIndex]->skillUIInfoList)
        if (slot->mainSkillSlotPanel) slot->mainSkillSlotPanel->object().name = skillSlotsName + slot->Name;
}

// Goes the way of a player: each slot is pressed to make it current and then confirmed, so points
// are really spent, in the order of the list. Each call buys once per slot, so a skill with levels
// advances by one step only.
void playerSkillsUISystem::activateAllSkills(int listIndex) {
    if (listIndex < 0 || listIndex >= static_cast<int>(skillUICategoryInfoList.size())) return;
    const auto category = skillUICategoryInfoList[listIndex];
    // Makes the category current first, so that the name shown with each slot belongs to it.
    checkSkillCategoryPressed(category->categorySlot);
    for (const auto& slot : category->skillUIInfoList) {
        pressSlot(slot);
        confirmUseSkillPointsOnCurrentSkillSlot();
    }
}

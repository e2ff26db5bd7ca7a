// Which ability is chosen, and which there are. Presses stand in playerAbilitiesSystemPresses.cpp.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"

void playerAbilitiesSystem::created() {
    assignMissing(object(), mainPlayerController, mainPlayerStatsSystem);
    // Empty entries go first, so that the loop below and start() can read each entry without a
    // check.
    std::erase_if(abilityInfoList, [](const auto& ability) { return !ability; });
    for (const auto& ability : abilityInfoList)
        if (!ability->mainPlayerAbilitiesSystem) ability->mainPlayerAbilitiesSystem = this;
}

void playerAbilitiesSystem::start() {
    if (!abilitiesSystemEnabled) return setAbilitiesSystemEnabledState(false);
    if (mainPlayerStatsSystem) energyStatIndex = mainPlayerStatsSystem->getStatValueIndex(energyStatName);
    const int startIndex = currentAbilityIndex;
    // Index 0 needs no check of its own, as the search reaches it first. With the first ability
    // disabled, 0 leads to the next enabled one, while an enabled 2 is taken as it is.
    const bool isUsable =
            startIndex > 0 && startIndex < static_cast<int>(abilityInfoList.size()) && abilityInfoList[startIndex]->abilityEnabled;
    const auto first = isUsable ? abilityInfoList.begin() + startIndex
                                : std::ranges::find_if(abilityInfoList, [](const auto& ability) { return ability->abilityEnabled; });
    // With nothing enabled, no ability is chosen.
    if (first != abilityInfoList.end()) setCurrentAbilityByName(std::string((*first)->Name));
}

bool playerAbilitiesSystem::canMoveNow() const {
    return abilitiesSystemEnabled && mainPlayerController && !mainPlayerController->isPlayerDead() && mainPlayerController->canPlayerMove();
}

void playerAbilitiesSystem::frame() {
    canMove = canMoveNow();
    // Once input was suspended during a press, this stays true until pressedAbility is empty, even
    // if input returns before.
    suspendedDuringPress = pressedAbility && (suspendedDuringPress || isInputSuspended());
}

void playerAbilitiesSystem::switchedOff() { resetKeyState(); }

// Found

ref<abilityInfo> playerAbilitiesSystem::getAbilityByName(const std::string& abilityName) const {
    // The first match wins, enabled or not; indexOfEnabled looks only at those that may be chosen.
    for (const auto& ability : abilityInfoList)
        if (ability && ability->Name == abilityName) return ability;
    return {};
}

int playerAbilitiesSystem::indexOfEnabled(const std::string& abilityName) const {
    const auto found = std::ranges::find_if(abilityInfoList,
            [&](const auto& ability) { return ability && ability->abilityEnabled && ability->Name == abilityName; });
    return found == abilityInfoList.end() ? -1 : static_cast<int>(found - abilityInfoList.begin());
}

int playerAbilitiesSystem::getCurrentAbilityIndex() const {
    // Goes by the marks and not by currentAbilityIndex: after deactivate() the mark is gone and
    // this gives -1, while the index still points at the chosen one.
    for (std::size_t i = 0; i < abilityInfoList.size(); ++i)
        if (abilityInfoList[i] && abilityInfoList[i]->isCurrentAbility) return static_cast<int>(i);
    return -1;
}

int playerAbilitiesSystem::getNumberOfAbilitiesAvailable() const {
    return static_cast<int>(std::ranges::count_if(abilityInfoList, [](const auto& ability) { return ability && ability->abilityEnabled; }));
}

bool playerAbilitiesSystem::checkIfAbilitiesOnUseOrCooldown(const std::string& abilityName) const {
    const auto ability = getAbilityByName(abilityName);
    if (!ability) return false;
    // Each state counts only while its setting is on; an unknown name is neither in use nor
    // cooling down.
    return (ability->useCoolDown && ability->coolDownInProcess) || (ability->useTimeLimit && ability->timeLimitInProcess);
}

// Chosen

void playerAbilitiesSystem::setCurrentAbilityByName(const std::string& abilityName) {
    if (currentAbilityInfo) {
        if (abilityName == currentAbilityName) return;
        // An ability that keeps the others out until its time limit is over refuses the choice
        // here; setCurrentAbilityByNameWithoutChecks does not ask.
        if (currentAbilityInfo->avoidToUseOtherAbilitiesWhileLimitActive && currentAbilityInfo->timeLimitInProcess) {
            if (showDebugPrint) logInformation("ability in process, can't user others in the meantime");
            return;
        }
    }
    setCurrentAbilityByNameWithoutChecks(abilityName);
}

void playerAbilitiesSystem::setCurrentAbilityByNameWithoutChecks(const std::string& abilityName) {
    // Goes through the list in order, so callbacks follow it too: from entry 2 to entry 0, the new
    // one is enabled before the old one is shut down. Disabled entries keep their marks. An
    // unknown name unmarks all enabled ones but leaves currentAbilityInfo as it was.
    for (std::size_t i = 0; i < abilityInfoList.size(); ++i) {
        const auto ability = abilityInfoList[i];
        if (!ability || !ability->abilityEnabled) continue;
        const bool wasCurrent = std::exchange(ability->isCurrentAbility, ability->Name == abilityName);
        if (ability->isCurrentAbility) {
            currentAbilityInfo = ability;
            currentAbilityIndex = static_cast<int>(i);
            currentAbilityName = ability->object().name;
            ability->activateUpdateAbility();
            ability->enableAbility();
            ability->checkEventOnSetCurrentAbility();
        } else if (ability->deactivateAbilityWhenChangeToAnother) {
            // Each enabled ability with this setting is stopped, but only the one that was current
            // gets the deactivation and its event. Without the setting an ability is merely
            // unmarked.
            ability->stopActivateUpdateAbility();
            ability->disableAbilityCurrentActiveFromPressState();
            if (!wasCurrent) continue;
            ability->deactivateAbility();
            ability->checkEventToDeactivateAbility();
        }
    }
}

bool playerAbilitiesSystem::chooseToUse(const std::string& abilityName) {
    setCurrentAbilityByName(abilityName);
    // False when the time limit of another ability refused the choice, or when the name is unknown
    // or disabled.
    return currentAbilityInfo && currentAbilityInfo->Name == abilityName;
}

// On and off

void playerAbilitiesSystem::enableAbilityByName(const std::string& abilityName) {
    if (const auto ability = getAbilityByName(abilityName)) ability->enableAbilityExternally();
}

void playerAbilitiesSystem::disableAbilityByName(const std::string& abilityName) {
    if (const auto ability = getAbilityByName(abilityName)) ability->disableAbilityExternally();
}

void playerAbilitiesSystem::enableOrDisableAbilityGroupByName(const std::vector<std::string>& abilityNameList, bool state) {
    for (const std::string& name : abilityNameList) state ? enableAbilityByName(name) : disableAbilityByName(name);
}

void playerAbilitiesSystem::disableAllAbilites() {
    for (const auto& ability : abilityInfoList)
        if (ability) ability->disableAbilityExternally();
    previousAbilityActiveName.clear();
}

/// It stays the chosen one: the next press finds it there.
void playerAbilitiesSystem::deactivate(abilityInfo& ability) {
    ability.isCurrentAbility = false;
    ability.stopActivateUpdateAbility();
    ability.disableAbilityCurrentActiveFromPressState();
    ability.deactivateAbility();
    // A running time limit passes over into the cooldown if there is one, and is otherwise just
    // stopped. Without a running limit neither is touched.
    if (ability.timeLimitInProcess) ability.useCoolDown ? ability.activateCoolDown() : ability.stopActivateTimeLimit();
    ability.checkEventToDeactivateAbility();
}

void playerAbilitiesSystem::deactivateAbilityByName(const std::string& abilityName) {
    if (const auto ability = getAbilityByName(abilityName)) deactivate(*ability);
}

void playerAbilitiesSystem::deactivateAllAbilites() {
    // With no pressed ability left, frame() clears suspendedDuringPress as well.
    pressedAbility = nullptr;
    for (const auto& ability : abilityInfoList)
        if (ability) deactivate(*ability);
}

// For tools

void playerAbilitiesSystem::enableOrDisableAllAbilitiesFromEditor(bool state) {
    // Checks for empty entries, as created() removes them only once it has run.
    for (const auto& ability : abilityInfoList)
        if (ability) ability->enableOrDisableAbilityFromEditor(state);
}

/*
 * Answers a dodge by slowing characters down and keeping perfectDodgeActive set for just as long.
 * activatePerfectDodge checks its conditions, applies the slowdown and starts a routine that sets
 * the flag and clears it after the characters' duration.
 */
#include "melee/closecombat/perfectDodgeSystem.h"
#include "abilities/effects/characterPropertiesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"

void perfectDodgeSystem::activatePerfectDodge() {
    if (!perfectDogdeEnabled) return;
    // While one is active, another within half a second is ignored; a later one starts the time
    // anew, unless the cooldown forbids it. Refused dodges leave the timestamp alone.
    if (perfectDodgeActive && !lastTimePerfectDodgeActive.hasElapsed(0.5)) return;
    if (useCoolDown && !lastTimePerfectDodgeActive.hasElapsed(coolDownAmount)) return;
    lastTimePerfectDodgeActive.setToNow();
    slowDownCharacters();
    if (activateSlowDownOnMainPlayer) {
        mainPlayerController->setNewAnimSpeedMultiplierDuringXTime(slowDownSpeedDurationOnPlayer);
        mainPlayerController->setReducedVelocity(slowDownSpeedOnPlayer);
    }
    // Ends an active dodge properly, so its disabled event comes before the next enabled one.
    stopActivatePerfectDodgeRoutine();
    perfectDodgeRoutine = activatePerfectDodgeRoutine();
}

void perfectDodgeSystem::slowDownCharacters() {
    for (const auto& character : world().all<playerComponentsManager>())
        if (!contains(AIPlayerControllerList, character)) AIPlayerControllerList.push_back(character);
    std::erase_if(AIPlayerControllerList, [](const auto& character) { return !character; });
    // Runs over a copy and tests each entry again, in case a state's activation changes the list
    // or removes a character.
    const auto all = AIPlayerControllerList;
    for (const auto& character : all)
        if (const auto characterProperties = character ? character->mainCharacterPropertiesSystem : nullptr)
            characterProperties->activateStateAffected(characterStateAffectedName, slowDownSpeedDurationOnCharacters,
                    slowDownSpeedOnCharacters);
}

routine perfectDodgeSystem::activatePerfectDodgeRoutine() {
    setPerfectDodgeState(true);
    co_await seconds(slowDownSpeedDurationOnCharacters);
    setPerfectDodgeState(false);
}

void perfectDodgeSystem::stopActivatePerfectDodgeRoutine() {
    perfectDodgeRoutine.stop();
    if (perfectDodgeActive) setPerfectDodgeState(false);
}

void perfectDodgeSystem::setPerfectDodgeState(bool state) {
    perfectDodgeActive = state;
    checkEventsOnStateChange(state);
}

void perfectDodgeSystem::checkEventsOnStateChange(bool state) {
    if (!useEventsOnStateChange) return;
    if (state) eventOnPerfectDodgeEnabled();
    else eventOnPerfectDodgeDisabled();
}

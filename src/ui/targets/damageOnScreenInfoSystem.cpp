/*
 * Keeps the scene's list of targets that show damage numbers and relays registrations, hits and
 * removals to the players' displays. A display makes its own copy of a target and finds it again
 * by the identifier given out here. Hits are not stored, so a player who joins late receives the
 * targets but not the numbers shown before.
 */
#include "ui/targets/damageOnScreenInfoSystem.h"
#include "blocks/targetLists.h"
#include "ui/targets/playerDamageOnScreenInfoSystem.h"

using playerDamageNumbers = playerDamageOnScreenInfoSystem;

void damageOnScreenInfoSystem::addNewPlayer(ref<playerDamageOnScreenInfoSystem> newPlayer) {
    if (!tryAddPlayer(playerDamageOnScreenInfoSystemList, newPlayer)) return;
    // Players and targets draw from one counter that starts at 0: one player followed by two
    // targets get 0, 1 and 2. Identifiers in the target list can therefore have gaps and are no
    // index.
    newPlayer->damageOnScreenId = currentID++;
    for (const auto& info : targetInfoList) newPlayer->addNewTarget(*info);
}

int damageOnScreenInfoSystem::addNewTarget(ref<transform> newTarget, bool removeDamageInScreenOnDeathValue, vector3 iconOffset) {
    if (!showDamageActive || !newTarget) return -1;
    const auto info = targetInfoList.emplace_back(std::make_shared<targetInfo>());
    info->Name = newTarget->object().name;
    info->target = newTarget;
    info->iconOffset = iconOffset;
    info->useIconOffset = iconOffset != vector3::zero;
    info->ID = currentID++;
    info->removeDamageInScreenOnDeath = removeDamageInScreenOnDeathValue;
    forEachPlayer(playerDamageOnScreenInfoSystemList, [&](playerDamageNumbers& numbers) { numbers.addNewTarget(*info); });
    return info->ID;
}

bool damageOnScreenInfoSystem::isTarget(int objectId) const { return bool(withID(targetInfoList, objectId)); }

void damageOnScreenInfoSystem::setDamageInfo(int objectId, float amount, bool isDamage, vector3 direction, float remainingHealth,
        float criticalDamageProbability) {
    if (showDamageActive && isTarget(objectId))
        forEachPlayer(playerDamageOnScreenInfoSystemList, [&](playerDamageNumbers& numbers) {
            numbers.setDamageInfo(objectId, amount, isDamage, direction, remainingHealth, criticalDamageProbability);
        });
}

void damageOnScreenInfoSystem::removeElementFromList(int objectId) {
    if (showDamageActive && removeWithID(targetInfoList, objectId))
        forEachPlayer(playerDamageOnScreenInfoSystemList, [&](playerDamageNumbers& numbers) { numbers.removeElementFromList(objectId); });
}

// The record has to be found here first, so a second player reporting the same target sets off
// nothing more. The caller is skipped because it drops its own copy itself, right after this call.
void damageOnScreenInfoSystem::removeElementFromTargetListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer) {
    if (showDamageActive && removeWithID(targetInfoList, objectId))
        forEachPlayer(playerDamageOnScreenInfoSystemList, [&](playerDamageNumbers& numbers) {
            if (numbers.player != currentPlayer) numbers.removeElementFromList(objectId);
        });
}

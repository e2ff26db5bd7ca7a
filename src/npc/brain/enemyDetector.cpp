#include "npc/brain/enemyDetector.h"
#include "blocks/getFrom.h"
#include "npc/brain/characterFactionManager.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// A vehicle is as good as its driver.
static ref<sceneObject> driverOrSelf(const ref<sceneObject>& character) {
    const auto vehicle = getFrom<vehicleHUDManager>(character);
    const ref<sceneObject> driver = vehicle && vehicle->isBeingDriven ? vehicle->getCurrentDriver() : nullptr;
    return driver ? driver : character;
}

bool enemyDetector::isRemembered(const ref<sceneObject>& character) const { return contains(fullEnemyList, driverOrSelf(character)); }

void enemyDetector::remember(const ref<sceneObject>& enemy) {
    std::erase_if(fullEnemyList, [](const ref<sceneObject>& listed) { return !listed; });
    if (!isRemembered(enemy)) fullEnemyList.push_back(driverOrSelf(enemy));
}

void enemyDetector::sendSignalToRemoveCharacterAsTarget(ref<sceneObject> objectToRemove) {
    removeEnemy(objectToRemove);
    std::erase(fullEnemyList, objectToRemove);
    for (const auto& enemy : std::vector(enemies))
        if (driverOrSelf(enemy) == objectToRemove && !checkCharacterFaction(enemy, false)) removeEnemy(enemy);
}

void enemyDetector::addNotEnemey(ref<sceneObject> notEnemy) {
    if (getFrom<characterFactionManager>(notEnemy) && !contains(notEnemies, notEnemy)) notEnemies.push_back(notEnemy);
}

bool enemyDetector::isEnemy(const ref<characterFactionManager>& faction, bool damageReceived) const {
    if (!faction || !factionManager) return false;
    return damageReceived ? factionManager->isAttackerEnemy(faction->getFactionName())
                          : factionManager->isCharacterEnemy(faction->getFactionName());
}

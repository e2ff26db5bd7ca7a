#include "npc/brain/enemyDetector.h"
#include "blocks/getFrom.h"
#include "npc/brain/characterFactionManager.h"

void enemyDetector::addNotEnemey(ref<sceneObject> notEnemy) {
    if (getFrom<characterFactionManager>(notEnemy) && !contains(notEnemies, notEnemy)) notEnemies.push_back(notEnemy);
}

bool enemyDetector::isEnemy(const ref<characterFactionManager>& faction, bool damageReceived) const {
    if (!faction || !factionManager) return false;
    return damageReceived ? factionManager->isAttackerEnemy(faction->getFactionName())
                          : factionManager->isCharacterEnemy(faction->getFactionName());
}

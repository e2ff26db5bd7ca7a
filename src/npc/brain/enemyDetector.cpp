#include "npc/brain/enemyDetector.h"
#include "blocks/getFrom.h"
#include "npc/brain/characterFactionManager.h"

void enemyDetector::addNotEnemey(ref<sceneObject> notEnemy) { if (getFrom<characterFactionManager>(notEnemy) && !contains(notEnemies, notEnemy)) notEnemies.push_back(notEnemy); }
bool enemyDetector::checkIfFoe(const ref<characterFactionManager>& side, bool damageReceived) const {
    if (!side || !factionManager) return false;
    return damageReceived ? factionManager->isAttackerEnemy(side->getFactionName()) : factionManager->isCharacterEnemy(side->getFactionName());
}

#include "npc/brain/watcher.h"
#include "blocks/on.h"
#include "npc/brain/characterFactionManager.h"

void watcher::addNotEnemey(ref<sceneObject> notEnemy) { if (on<characterFactionManager>(notEnemy) && !contains(notEnemies, notEnemy)) notEnemies.push_back(notEnemy); }
bool watcher::isFoe(const ref<characterFactionManager>& side, bool damageReceived) const {
    if (!side || !factionManager) return false;
    return damageReceived ? factionManager->isAttackerEnemy(side->getFactionName()) : factionManager->isCharacterEnemy(side->getFactionName());
}

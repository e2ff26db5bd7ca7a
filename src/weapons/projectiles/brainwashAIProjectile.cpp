#include "weapons/projectiles/brainwashAIProjectile.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/collider.h"

/// Runs on the convert: the projectile may be gone before it is over.
static routine convertCharacter(playerComponentsManager& whom, std::string faction, std::string tag, ref<sceneObject> leader, std::vector<std::string> remoteEvents) {
    const auto factionManager = whom.mainCharacterFactionManager;
    factionManager->removeCharacterDeadFromFaction();
    factionManager->changeCharacterToFaction(faction);
    factionManager->addCharacterFromFaction();
    whom.object().setTag(tag);
    if (whom.mainHealth) whom.mainHealth->hacked();
    if (const auto mover = whom.object().get<AINavMesh>()) {
        mover->pauseAI(true);
        mover->pauseAI(false);
    }
    co_await seconds(0.1);
    const auto targetFinder = whom.object().getBelow<findObjectivesSystem>();
    if (targetFinder) {
        targetFinder->clearFullEnemiesList();
        targetFinder->removeCharacterAsTargetOnSameFaction();
    }
    co_await seconds(0.1);
    if (targetFinder) targetFinder->resetAITargets();
    if (targetFinder && leader) targetFinder->addPlayerAsPartner(leader);
    remoteEventSystem::callAll(whom.object().get<remoteEventSystem>(), remoteEvents);
    co_await seconds(0.1);
    if (!whom.mainPlayerController) co_return;
    whom.mainPlayerController->setMainColliderState(false);     // zones notice the new one
    whom.mainPlayerController->setMainColliderState(true);
}
void brainwashAIProjectile::checkObjectDetected(ref<collider> col) {
    if (!registerFinalHit(col)) return;
    const auto& info = currentProjectileInfo;
    const auto owner = col->body() ? applyDamage::getCharacterOrVehicle(objectToDamage) : nullptr;
    const auto whom = owner && !applyDamage::checkIfDead(owner) ? owner->get<playerComponentsManager>() : nullptr;
    if (whom && whom->mainCharacterFactionManager) run(convertCharacter(*whom, factionToConfigure, newTag, info.owner, useRemoteEvents ? info.remoteEventNameList : std::vector<std::string>()));
    disableBullet(info.impactDisableTimer);
}

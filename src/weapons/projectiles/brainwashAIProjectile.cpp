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
static routine convertCharacter(playerComponentsManager& components, std::string faction, std::string tag, ref<sceneObject> leader,
        std::vector<std::string> remoteEvents) {
    const auto factionManager = components.mainCharacterFactionManager;
    factionManager->removeCharacterDeadFromFaction();
    factionManager->changeCharacterToFaction(faction);
    factionManager->addCharacterFromFaction();
    components.object().setTag(tag);
    if (components.mainHealth) components.mainHealth->hacked();
    if (const auto mover = components.object().get<AINavMesh>()) {
        mover->pauseAI(true);
        mover->pauseAI(false);
    }
    co_await seconds(0.1);
    const auto targetFinder = components.object().getBelow<findObjectivesSystem>();
    if (targetFinder) {
        targetFinder->clearFullEnemiesList();
        targetFinder->removeCharacterAsTargetOnSameFaction();
    }
    co_await seconds(0.1);
    if (targetFinder) targetFinder->resetAITargets();
    if (targetFinder && leader) targetFinder->addPlayerAsPartner(leader);
    remoteEventSystem::callEvents(components.object().get<remoteEventSystem>(), remoteEvents);
    co_await seconds(0.1);
    if (!components.mainPlayerController) co_return;
    components.mainPlayerController->setMainColliderState(false);  // zones notice the new tag
    components.mainPlayerController->setMainColliderState(true);
}

void brainwashAIProjectile::checkObjectDetected(ref<collider> col) {
    if (!tryBeginHitAndSpend(col)) return;
    const auto& info = currentProjectileInfo;
    const auto character = col->body() ? applyDamage::getCharacterOrVehicle(objectToDamage) : nullptr;
    const auto components = character && !applyDamage::checkIfDead(character) ? character->get<playerComponentsManager>() : nullptr;
    const bool isPlayer = components && components->getPlayerInputManager();
    if (components && components->mainCharacterFactionManager && !isPlayer)
        run(convertCharacter(*components, factionToConfigure, newTag, info.owner,
                useRemoteEvents ? info.remoteEventNameList : std::vector<std::string>()));
    disableBullet(info.impactDisableTimer);
}

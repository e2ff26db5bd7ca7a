#include "character/traversal/ladderSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "core/playerComponentsManager.h"

void ladderSystem::setZoneState(const ref<sceneObject>& character, bool entering) {
    mainPlayerComponentsManager = character ? character->get<playerComponentsManager>() : nullptr;
    mainPlayerLadderSystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->getPlayerLadderSystem() : nullptr;
    if (mainPlayerLadderSystem) mainPlayerLadderSystem->setLadderFoundState(entering, this);
    if (useEventsEnterExitLadder && character) entering ? eventToSendCurrentPlayerOnEnter(character) : eventToSendCurrentPlayerOnExit(character);
}
void ladderSystem::configure(playerLadderSystem& climber) {
    if (!ladderDirectionTransform) ladderDirectionTransform = &object().transform;
    if (!ladderRaycastDirectionTransform) ladderRaycastDirectionTransform = &object().transform;
    climber.setLadderDirectionTransform(ladderDirectionTransform, ladderRaycastDirectionTransform);
    climber.setLadderHorizontalMovementState(useLadderHorizontalMovement);
    climber.setMoveInLadderCenterState(moveInLadderCenter);
    climber.setUseLocalMovementDirectionState(useLocalMovementDirection);
}

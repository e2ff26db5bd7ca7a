#include "character/traversal/ladderSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "core/playerComponentsManager.h"

void ladderSystem::handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) {
    mainPlayerComponentsManager = character ? character->get<playerComponentsManager>() : nullptr;
    mainPlayerLadderSystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->getPlayerLadderSystem() : nullptr;
    if (mainPlayerLadderSystem) mainPlayerLadderSystem->setLadderFoundState(isEnter, this);
    if (useEventsEnterExitLadder && character)
        isEnter ? eventToSendCurrentPlayerOnEnter(character) : eventToSendCurrentPlayerOnExit(character);
}

void ladderSystem::configureClimber(playerLadderSystem& climber) {
    if (!ladderDirectionTransform) ladderDirectionTransform = &object().transform;
    if (!ladderRaycastDirectionTransform) ladderRaycastDirectionTransform = &object().transform;
    climber.setLadderDirectionTransform(ladderDirectionTransform, ladderRaycastDirectionTransform);
    climber.setLadderHorizontalMovementState(useLadderHorizontalMovement);
    climber.setMoveInLadderCenterState(moveInLadderCenter);
    climber.setUseLocalMovementDirectionState(useLocalMovementDirection);
}

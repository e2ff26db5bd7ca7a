#include "character/traversal/ladderSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void ladderSystem::triggerEntered(ref<collider> col) { checkTriggerInfo(col, true); }
void ladderSystem::triggerLeft(ref<collider> col) { checkTriggerInfo(col, false); }

/// Who is hidden, limp or destroyed on it leaves it, too.
void ladderSystem::frame() { for (const auto& who : inside.takeGone()) change(who, false); }
void ladderSystem::switchedOff() {
    const auto climbers = inside.all();
    inside.clear();
    for (const auto& who : climbers) change(who, false);
}

void ladderSystem::checkTriggerInfo(ref<collider> col, bool entering) {
    const ref<sceneObject> who = &col->object();
    if (entering ? ladderActive && who->hasTag(tagToCheck) && inside.enter(col, who) : inside.leave(col)) change(who, entering);
}
void ladderSystem::change(const ref<sceneObject>& character, bool entering) {
    currentPlayer = character;
    mainPlayerComponentsManager = character ? character->get<playerComponentsManager>() : nullptr;
    mainPlayerLadderSystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->getPlayerLadderSystem() : nullptr;
    if (mainPlayerLadderSystem) mainPlayerLadderSystem->setLadderFoundState(entering, this);
    if (useEventsEnterExitLadder && character) entering ? eventToSendCurrentPlayerOnEnter(character) : eventToSendCurrentPlayerOnExit(character);
}
void ladderSystem::guide(playerLadderSystem& climber) {
    if (!ladderDirectionTransform) ladderDirectionTransform = &object().transform;
    if (!ladderRaycastDirectionTransform) ladderRaycastDirectionTransform = &object().transform;
    climber.setLadderDirectionTransform(ladderDirectionTransform, ladderRaycastDirectionTransform);
    climber.setLadderHorizontalMovementState(useLadderHorizontalMovement);
    climber.setMoveInLadderCenterState(moveInLadderCenter);
    climber.setUseLocalMovementDirectionState(useLocalMovementDirection);
}

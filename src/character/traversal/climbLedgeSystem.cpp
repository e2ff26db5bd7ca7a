#include "character/traversal/climbLedgeSystem.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/ledgeZoneSystem.h"
#include "platform/animation/animator.h"

void climbLedgeSystem::setState(state next) {
    currentState = next;
    climbingLedge = next == state::hanging || next == state::climbingUp;
    grabbingSurface = next == state::holdingWall;
    activateClimbAction = canStartToClimbLedge = next == state::climbingUp;
}

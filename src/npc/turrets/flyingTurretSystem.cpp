#include "npc/turrets/flyingTurretSystem.h"
#include "core/behaviours/followObjectPositionUpdateSystem.h"
#include "npc/turrets/AITurret.h"

void flyingTurretSystem::setFlyingTurretActiveState(bool state) {
    flyingTurretActive = state;
    if (!flyingTurretObject) {
        flyingTurretObject = world().copy(flyingTurretObjectTemplate, objectToFollow->position(), objectToFollow->rotation());
        if (!flyingTurretObject) return;
        if (const auto follower = flyingTurretObject->getBelow<followObjectPositionUpdateSystem>(true))
            follower->setObjectToFollow(objectToFollow);
        if (const auto turret = flyingTurretObject->getBelow<AITurret>(true)) turret->setNewTurretAttacker(&objectToFollow->object());
    }
    flyingTurretObject->setActive(state);
}

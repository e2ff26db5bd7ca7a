#include "npc/turrets/simpleTurretRobot.h"
#include "blocks/getFrom.h"
#include "blocks/playForwardOrBack.h"

void simpleTurretRobot::start() {
    machineGunAnim = getFrom<clipPlayer>(machineGun);
    cannonAnim = getFrom<clipPlayer>(cannon);
}

void simpleTurretRobot::pressButton() {
    activated = !activated;
    if (machineGunAnim) playForwardOrBack(*machineGunAnim, "activateMachineGun", activated, 0.3f);
    if (cannonAnim) playForwardOrBack(*cannonAnim, "activateCannon", activated, 0.3f);
}

void simpleTurretRobot::stopAnimations() {
    if (machineGunAnim) machineGunAnim->stop();
    if (cannonAnim) cannonAnim->stop();
}

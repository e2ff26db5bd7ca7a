#include "npc/turrets/simpleTurretRobot.h"
#include "blocks/on.h"
#include "blocks/runClip.h"

void simpleTurretRobot::start() {
    machineGunAnim = on<clipPlayer>(machineGun);
    cannonAnim = on<clipPlayer>(cannon);
}
void simpleTurretRobot::pressButton() {
    activated = !activated;
    if (machineGunAnim) runClip(*machineGunAnim, "activateMachineGun", activated, 0.3f);
    if (cannonAnim) runClip(*cannonAnim, "activateCannon", activated, 0.3f);
}
void simpleTurretRobot::stopAnimations() {
    if (machineGunAnim) machineGunAnim->stop();
    if (cannonAnim) cannonAnim->stop();
}

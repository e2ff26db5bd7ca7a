#include "abilities/powers/changeGlobalGravityPower.h"
#include "abilities/powers/powerAim.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "vehicles/driving/vehicleGravityControl.h"

bool changeGlobalGravityPower::tryShootAtSurface(vector3& normal) {
    rayHit aimHit;
    if (!powerEnabled) return false;
    if (!findAimed(*this, mainCameraTransform, layer, aimHit) || aimHit.body) {
        reportNothingThere(*this);
        return false;
    }
    if (powersManager) powersManager->createShootParticles();
    normal = aimHit.normal;
    return true;
}

void changeGlobalGravityPower::activatePower() {
    vector3 normal;
    if (tryShootAtSurface(normal)) setWorldGravity(normal * -9.8f);
}

void changeGlobalGravityPower::activateSecondaryPower() {
    vector3 normal;
    if (!tryShootAtSurface(normal)) return;
    if (changeGlobalGravityOnSecondaryPowerActive) setWorldGravity(normal * -9.8f);
    if (changeGravityOnCharacter && gravityManager) {
        gravityManager->changeGravityDirectionDirectly(normal, true);
        if (const auto view = gravityManager->playerCameraManager; view && !(normal == gravityManager->regularGravity))
            view->lookTowardFloor();
    }
    vehicleGravityControlList.clear();
    if (changeGravityOnVehicles) vehicleGravityControlList = world().all<vehicleGravityControl>();
    for (const auto& vehicle : vehicleGravityControlList)
        if (vehicle) vehicle->object().send("rotateVehicleToLandSurface", normal);
    if (!pushNPCS) return;
    for (const auto& character : world().all<playerController>())
        if (character && !contains(ignoreTagList, character->object().tag())) character->object().send(messageNameToSend, normal);
}

/*
 * Fills the lists that the rest of the hub works from: damage receivers, solid colliders with
 * their layers, renderers, fires and the pieces that can fly off. dataLoaded runs the steps in
 * order and then hands the weak spots' multipliers to their receivers; setVehicleParts does the
 * same and refreshes input and weapons too. The lists are rebuilt from what hangs below the
 * vehicle at that moment, so parts added later are missing until the next run.
 */
#include "blocks/getFrom.h"
#include "core/MVX_Utils.h"
#include "input/inputActionManager.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/projectiles/decalManager.h"

// What a vehicle consists of, gathered from its data.

void vehicleHUDManager::dataLoaded() {
    setVehicleDamageReceivers();
    setColliderList();
    setVehicleRendererParts();
    setVehicleParticleSystemList();
    // Must follow setVehicleRendererParts, since the pieces are made from the list it leaves.
    setVehiclePartsInfoList();
    setCustomVehiclePartsListToDestroy();
    for (const auto& spot : advancedSettings.damageReceiverList) {
        // A reference, so a receiver found at the spot is also remembered there. The spot's
        // multiplier overwrites the receiver's own.
        auto& receiver = spot->vehicleDamageReceiverManager;
        if (!receiver && spot->spotTransform) receiver = spot->spotTransform->object().get<vehicleDamageReceiver>();
        if (receiver) receiver->damageMultiplier = spot->damageMultiplier;
    }
}

void vehicleHUDManager::setVehicleParts() {
    dataLoaded();
    setVehicleInput();
    setVehicleWeaponsComponents();
    logInformation("Vehicle list for damage receivers, colliders, renderer,  particles, input and vehicle weapons have been updated", this);
}

/// Without those of a gun mounted on it, which tell guards who sits there.
void vehicleHUDManager::setVehicleDamageReceivers() {
    vehicleDamageReceiverList = object().allBelow<vehicleDamageReceiver>(true);
    // A receiver whose hub above is another one belongs to a mounted gun and keeps reporting to
    // that gun.
    std::erase_if(vehicleDamageReceiverList,
            [this](const ref<vehicleDamageReceiver>& r) { return r->object().getAbove<vehicleHUDManager>() != this; });
    for (const auto& receiver : vehicleDamageReceiverList) receiver->setVehicle(&object(), this);
}

void vehicleHUDManager::setColliderList() {
    // colliderParts and colliderLayerIndexParts share their indices and must be filled together.
    // Layers are noted as they are now: run after a layer change, this would take the changed
    // layer for the original.
    colliderParts.clear(), colliderLayerIndexParts.clear(), colliderWithoutMeshesParts.clear();
    for (const auto& part : object().allBelow<collider>(true)) {
        if (part->isTrigger) continue;
        colliderParts.push_back(part);
        colliderLayerIndexParts.push_back(part->object().layer());
        // Without a renderer there is no piece for it to fly with, so destroyVehicle switches it
        // off.
        if (!part->object().get<renderer>()) colliderWithoutMeshesParts.push_back(part);
    }
}

void vehicleHUDManager::setVehicleRendererParts() {
    vehicleRendererList = object().allBelow<renderer>(true);
    // Ignoring compares the object itself; renderers on objects below it stay in. Those of mounted
    // guns stay in too, unlike their receivers.
    std::erase_if(vehicleRendererList, [this](const auto& r) { return contains(vehiclePartsToIgnore, ref<sceneObject>(&r->object())); });
}

void vehicleHUDManager::setVehicleParticleSystemList() {
    if (damageParticles) fireParticles = damageParticles->allBelow<particles>(true);
}

/// Sparks and writing are no pieces.
void vehicleHUDManager::setVehiclePartsInfoList() {
    vehiclePartInfoList.clear();
    for (const auto& r : vehicleRendererList) {
        if (getFrom<particles>(&r->object())) continue;
        const auto piece = std::make_shared<vehiclePartInfo>();
        piece->vehiclePartSceneObject = &r->object();
        piece->mainRenderer = r;
        piece->mainRigidbody = r->object().get<rigidBody>();
        // May be null; enablePieceCollider then adds a box when the piece comes off.
        piece->mainCollider = r->object().get<collider>();
        vehiclePartInfoList.push_back(piece);
    }
}

void vehicleHUDManager::setCustomVehiclePartsListToDestroy() {
    // mainRenderer is left alone, as custom pieces are launched without looking at it.
    if (useCustomVehiclePartsToDestroy)
        for (const auto& piece : customVehiclePartsListToDestroy) {
            if (!piece->vehiclePartSceneObject) continue;
            piece->mainRigidbody = piece->vehiclePartSceneObject->get<rigidBody>();
            piece->mainCollider = piece->vehiclePartSceneObject->get<collider>();
        }
}

void vehicleHUDManager::setVehicleInput() {
    if (IKDrivingManager && IKDrivingManager->actionManager) IKDrivingManager->actionManager->setInputManagerOnEditor();
}

void vehicleHUDManager::setVehicleWeaponsComponents() {
    if (weaponsManager) weaponsManager->setVehicleWeaponsComponents();
}

void vehicleHUDManager::getAllDamageReceivers() {
    // Starts the weak spots over from the receivers, so events, own health and other settings made
    // on the old spots are lost. The multiplier goes from receiver to spot here, the reverse of
    // dataLoaded.
    advancedSettings.damageReceiverList.clear();
    for (const auto& receiver : object().allBelow<vehicleDamageReceiver>(true)) {
        const auto spot = std::make_shared<damageReceiverInfo>();
        // Counted before the spot is added, so the first is "Spot 1".
        spot->name = "Spot " + toText(static_cast<int>(advancedSettings.damageReceiverList.size()) + 1);
        spot->spotTransform = &receiver->object().transform;
        spot->damageMultiplier = receiver->damageMultiplier;
        spot->vehicleDamageReceiverManager = receiver;
        advancedSettings.damageReceiverList.push_back(spot);
    }
}

void vehicleHUDManager::getImpactListInfo() {
    // Can create the decal manager if none of that name exists.
    impactDecalList = decalManager::impactNames(MVX_Utils::findOrCreateManager<decalManager>(mainDecalManagerName));
}

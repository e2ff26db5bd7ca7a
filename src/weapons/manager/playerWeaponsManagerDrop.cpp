// Thrown away, or lost in death. What lies on the ground then is a thing of its own; the rig stays, for the next one.
#include "blocks/reach.h"
#include "character/ik/IKSystem.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/chestSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "weapons/thrown/launchedObjects.h"

void playerWeaponsManager::inputPressDownOrReleaseDropWeapon(bool holdingButton) {
    if (!holdingButton) {
        const bool wasHeld = std::exchange(holdingDropButtonToIncreaseForce, false);
        if (!wasHeld || !generalWeaponsInputActive || !canUseCarriedWeaponsInput()) return;
        holdingDropButtonToIncreaseForce = inner->dropButtonHeldSince.hasElapsed(0.2);  // a tap throws as ever
        dropWeapon();
        holdingDropButtonToIncreaseForce = false;
        return;
    }
    if (!generalWeaponsInputActive || !canUseCarriedWeaponsInput()) return;
    if (!holdDropButtonToIncreaseForce) return dropWeapon();
    holdingDropButtonToIncreaseForce = true;
    inner->dropButtonHeldSince.setToNow();
    currentDropForce = 0;
}

void playerWeaponsManager::inputHoldDropWeapon() {
    if (holdingDropButtonToIncreaseForce && generalWeaponsInputActive && canUseCarriedWeaponsInput())
        currentDropForce = clamp(currentDropForce + dropIncreaseForceSpeed * frameTime(), 0, maxDropForce);
}

void playerWeaponsManager::dropWeaponByBebugButton() {
    if (canUseCarriedWeaponsInput()) dropWeapon();
}

void playerWeaponsManager::dropWeapon() {
    const ref<IKWeaponSystem> mainHandWeapon = inner->mainHandWeapon();
    if (!mainHandWeapon || !mainHandWeapon->weaponEnabled || !canDropWeapons) return;  // it may be the one that has been thrown last
    bool areDroppable = true;
    inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) { areDroppable = areDroppable && inner->isDroppable(weapon); });
    if (!areDroppable
            || !(usingDualWeapon ? dropCurrentDualWeapon(mainHandWeapon, false, true) : dropCurrentWeapon(mainHandWeapon, false, true)))
        showObjectMessage(mainHandWeapon->getWeaponSystemName() + " " + cantDropCurrentWeaponMessage, weaponMessageDuration,
                weaponsMessageWindow);
}

bool playerWeaponsManager::dropCurrentWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision, bool checkChangeToNextWeapon) {
    if (!weaponToDrop || !weaponToDrop->canBeDropped) return false;
    inner->dropWeapons({weaponToDrop}, ignoreRagdollCollision, checkChangeToNextWeapon);
    return true;
}

bool playerWeaponsManager::dropCurrentDualWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision,
        bool checkChangeToNextWeapon) {
    const ref<IKWeaponSystem> partner = weaponToDrop == currentRightIKWeapon ? currentLeftIkWeapon : currentRightIKWeapon;
    if (!weaponToDrop || !partner || !weaponToDrop->canBeDropped || !partner->canBeDropped) return false;
    inner->dropWeapons({weaponToDrop, partner}, ignoreRagdollCollision, checkChangeToNextWeapon);
    return true;
}

void playerWeaponsManager::internals::dropWeapons(const std::vector<ref<IKWeaponSystem>>& weapons, bool ignoreRagdollCollision,
        bool drawsNext) {
    manager.lockCursorAgain();
    const bool wereCurrent = std::any_of(weapons.begin(), weapons.end(),
            [&](const auto& weapon) { return weapon == manager.currentIKWeapon || isInCurrentPair(weapon); });
    for (const auto& weapon : weapons) {
        cancelReload(*weapon);
        manager.launchWeaponRigidbodyWhenDropWeapon(weapon, ignoreRagdollCollision);
    }
    for (const auto& weapon : weapons) removeFromHands(weapon);
    for (const auto& weapon : weapons) {
        const std::string weaponName = weapon->getWeaponSystemName();
        removeFromOwned(*weapon);
        if (manager.storePickedWeaponsOnInventory && manager.playerInventoryManager)
            manager.playerInventoryManager->dropEquipByName(weaponName, 1, false);
    }
    if (wereCurrent && !manager.changingWeapon)
        replaceLostWeapon(manager.getWeaponIndexByName(weapons.front()->getWeaponSystemName()),
                drawsNext && manager.changeToNextWeaponWhenDrop && manager.canMove);
}

ref<sceneObject> playerWeaponsManager::internals::templateToDrop(const IKWeaponSystem& weapon) {
    const ref<sceneObject> ownTemplate = manager.dropWeaponInventoryObjectsPickups ? nullptr
            : manager.storePickedWeaponsOnInventory                                ? weapon.inventoryWeaponTemplateObject
                                                                                   : weapon.weaponTemplateModel;
    if (ownTemplate) return ownTemplate;
    if (!manager.mainInventoryListManager) manager.mainInventoryListManager = world().first<inventoryListManager>();
    return manager.mainInventoryListManager
            ? manager.mainInventoryListManager->getInventoryTemplateByName(weapon.weaponSystemManager->getWeaponSystemName())
            : nullptr;
}

bool playerWeaponsManager::internals::isDroppable(const IKWeaponSystem& weapon) { return weapon.canBeDropped && templateToDrop(weapon); }

void playerWeaponsManager::launchWeaponRigidbodyWhenDropWeapon(ref<IKWeaponSystem> weaponToDrop, bool ignoreRagdollCollision) {
    const ref<sceneObject> dropTemplate = inner->templateToDrop(*weaponToDrop);
    if (!dropTemplate) {
        logWarning("WARNING: the character called " + object().name + " is trying to drop the weapon " + weaponToDrop->getWeaponSystemName()
                + " but the template wasn't found");
        return;
    }
    const transform& from = *weaponToDrop->weaponTransform;
    const bool isDying = ignoreRagdollCollision;  // he may lie there: down is through the floor
    const ref<sceneObject> droppedObject =
            world().copy(dropTemplate, from.position(), isDying ? from.rotation() : dropRotation(object().transform));
    droppedObject->setActive(true);
    if (const auto droppedItem = droppedObject->getBelow<inventoryObject>(true)) {
        droppedItem->inventoryObjectInfo = std::make_shared<inventoryInfo>();
        droppedItem->inventoryObjectInfo->Name = weaponToDrop->getWeaponSystemName();
        weaponToDrop->writeWeaponState(*droppedItem->completeInfo());
    }
    const ref<collider> droppedCollider = droppedObject->getBelow<collider>();
    if (droppedCollider && mainCollider) droppedCollider->ignore(mainCollider);
    if (droppedCollider && ignoreRagdollCollision && ragdollManager)
        for (const auto& part : ragdollManager->colliderBodyParts) droppedCollider->ignore(part);

    const bool isChargedThrow = holdingDropButtonToIncreaseForce;
    vector3 force = object().transform.forward() * (isChargedThrow ? currentDropForce : dropWeaponForceThirdPerson);
    if (ignoreRagdollCollision) force = normalized(from.position() - object().transform.position());
    if (!isThirdPersonView && mainCameraTransform)
        force = mainCameraTransform->forward() * (isChargedThrow ? currentDropForce : dropWeaponForceFirstPerson);
    if (const auto body = droppedObject->get<rigidBody>()) body->addForce(force);
    if (isChargedThrow) droppedObject->add<launchedObjects>()->setCurrentPlayer(&object());
    chestSystem::putBack(droppedObject);
    if (storePickedWeaponsOnInventory && playerInventoryManager) playerInventoryManager->checkObjectDroppedEvent(droppedObject);
}

void playerWeaponsManager::dropWeaponWhenPlayerDies() {
    if (!dropCurrentWeaponWhenDie && !dropAllWeaponsWhenDie) return;
    if (!weaponsModeActive || (dropWeaponsOnlyIfUsing && !isUsingWeapons())) return;
    std::vector<ref<IKWeaponSystem>> weaponsToDrop;  // what is bound to him stays, and what can't lie there
    inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) {
        if (weapon.weaponEnabled && inner->isDroppable(weapon)) weaponsToDrop.emplace_back(&weapon);
    });
    if (dropAllWeaponsWhenDie)
        for (const auto& weapon : weaponsList)
            if (weapon->weaponEnabled && inner->isDroppable(*weapon) && !std::count(weaponsToDrop.begin(), weaponsToDrop.end(), weapon))
                weaponsToDrop.push_back(weapon);
    if (!weaponsToDrop.empty()) inner->dropWeapons(weaponsToDrop, true, false);
}

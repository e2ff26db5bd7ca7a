/*
 * Keeps the list of melee weapons a character owns and moves them between hand and body. Drawing
 * goes through checkWeaponByNumber: the current weapon is put away, the new one is marked, spawned
 * from its template if needed, and grabbed. Sheathing goes through putAway, which drops the weapon
 * from the hands, switches it off and shows a copy of its mesh on the body. The isCurrentWeapon
 * flag tells what is drawn; currentWeaponIndex outlasts sheathing, so the same weapon can be drawn
 * again. While weapons change hands, ownershipGuard keeps them in the list.
 */
#include "melee/meleeWeaponsGrabbedManager.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "blocks/reparent.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/physics/rigidBody.h"
#include "weapons/manager/playerWeaponsManager.h"

// Drawing what he owns, and sheathing: `checkWeaponByNumber` and `putAway`.

void meleeWeaponsGrabbedManager::created() { assignMissing(object(), playerInput, mainGrabObjects, mainGrabbedObjectMeleeAttackSystem); }

void meleeWeaponsGrabbedManager::start() { currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size()); }

void meleeWeaponsGrabbedManager::frame() {
    // The starting weapon and shield below wait for this as well, so they come on the first frame
    // in which the manager is active and grabbing is enabled.
    if (!meleeWeaponsGrabbedManagerActive || !isGrabObjectsEnabled()) return;
    const bool isWeaponFlying = mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->objectThrownTravellingToTarget;
    const bool usesNumberKeys = !storePickedWeaponsOnInventory && numberKeysToChangeBetweenMeleeWeaponsEnabled && !isWeaponFlying
            && currentNumberOfWeaponsAvailable > 0;
    // Digit 1 draws entry 0, digit 2 entry 1, and digit 0 entry 9. The limit passed on is one more
    // than the count but at most 10: three weapons give 4, twelve give 10. A negative digit means
    // no key.
    if (usesNumberKeys && playerInput && mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->canUseWeaponsInput())
        if (const int digit = playerInput->checkNumberInput(std::min(currentNumberOfWeaponsAvailable + 1, 10)); digit >= 0)
            checkWeaponByNumber(digit == 0 ? 9 : digit - 1);
    // The exchange uses up the one chance, even if he already holds a weapon and nothing is drawn.
    if (startGameWithWeapon && !std::exchange(startWithWeaponChecked, true) && !isHoldingWeapon())
        checkMeleeWeaponToUse(weaponNameToStartGame, startWithWeaponOnlyIfAlreadyAvailable);
    if (startGameWithShield && !std::exchange(startWithShieldChecked, true)) setShieldActiveState(true, shieldNameToStartGame);
}

bool meleeWeaponsGrabbedManager::isHoldingWeapon() const {
    return mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->carryingObject;
}

// Null for an entry without a stored object, and for an object without the melee component, so
// callers test the result.
ref<grabPhysicalObjectMeleeAttackSystem> meleeWeaponsGrabbedManager::weaponOf(const ownedWeapon& entry) const {
    return entry && entry->weaponStored ? entry->weaponStored->get<grabPhysicalObjectMeleeAttackSystem>() : nullptr;
}

// Drawing

void meleeWeaponsGrabbedManager::checkWeaponByNumber(int currentNumberInput) {
    if (currentNumberInput < 0 || currentNumberInput >= static_cast<int>(meleeWeaponGrabbedInfoList.size()) || !mainGrabObjects) return;
    // A shared copy, so the entry stays alive if dropping a weapon changes the list.
    const ownedWeapon entry = meleeWeaponGrabbedInfoList[currentNumberInput];
    // For the weapon already drawn, only the shield is drawn.
    if (!entry->isCurrentWeapon) {
        const bool hadOtherWeapon = putAwayCurrent();
        makeCurrent(entry);
        // Nothing from the list was current, yet the hands are full: what he holds isn't marked as
        // his, so it is dropped for good, unless each grabbed weapon is to be stored.
        if (!hadOtherWeapon && !storeEachGrabbedWeapon && isHoldingWeapon()) {
            mainGrabObjects->checkIfDropObject(mainGrabObjects->getGrabbedObject());
            mainGrabObjects->clearPhysicalObjectToGrabFoundList();
        }
        // There is nothing to hold, so the mark set by makeCurrent is taken back. The former
        // weapon stays sheathed.
        if (!tryPrepareToDraw(entry)) return void(entry->isCurrentWeapon = false);
        // No event here, since the weapon was not really drawn; putAway still switches it off and
        // shows its mesh again.
        if (!tryTakeInHand(entry->weaponStored)) return putAway(entry, false);  // too heavy, or not in this view
    }
    if (mainGrabbedObjectMeleeAttackSystem) mainGrabbedObjectMeleeAttackSystem->drawOrSheatheShield(true);
}

// Sets both flags on every entry, so a former current weapon loses them in the same pass.
void meleeWeaponsGrabbedManager::makeCurrent(const ownedWeapon& entry) {
    for (const ownedWeapon& other : meleeWeaponGrabbedInfoList) other->isCurrentWeapon = other->carryingWeapon = other == entry;
    currentMeleeWeaponSheathedOrCarried = true;
    // Kept after sheathing; checkIfDrawWeapon and the enabling of the manager draw by it.
    currentWeaponIndex = indexNamed(meleeWeaponGrabbedInfoList, entry->Name);
}

// Makes sure the entry has an object to hold. A stored one is used again and only its mesh on the
// body is hidden; otherwise a new one is copied from the template of the same name.
bool meleeWeaponsGrabbedManager::tryPrepareToDraw(const ownedWeapon& entry) {
    if (entry->weaponStored) return setSheathedMeshShown(entry, false), true;
    // It was spawned once and its object is gone. A second copy is made only if this weapon, or
    // the manager as a whole, allows it without limit.
    if (entry->weaponInstantiated && !entry->canBeSpawnedInfiniteTimes && !canSpawnAnyWeaponStoredInfiniteTimes) return false;
    const auto templateInfo = getWeaponTemplateByName(entry->Name);
    if (!templateInfo) return warnOfMissingTemplate(entry->Name), false;
    entry->weaponStored = spawn(templateInfo->weaponTemplate);
    entry->weaponInstantiated = true;
    entry->weaponTemplateIndex = templateInfo->weaponTemplateIndex;
    // A template without an object gives false here, although the entry now counts as
    // instantiated.
    return bool(entry->weaponStored);
}

// The copy appears at a fixed place away from the character; it is up to the caller to have it
// grabbed or destroyed.
ref<sceneObject> meleeWeaponsGrabbedManager::spawn(const ref<sceneObject>& original) const {
    return original ? world().copy(original, vector3{0, 1000, 0}) : nullptr;
}

void meleeWeaponsGrabbedManager::warnOfMissingTemplate(const std::string& weaponName) const {
    logInformation("WARNING: there is no melee weapon template named " + weaponName, this);
}

/// While it lives, weapons that leave the hands stay his.
struct ownershipGuard {
    // Stops the melee system from removing weapons from the manager as they are dropped or
    // swapped. Without a melee system the guard does nothing.
    explicit ownershipGuard(ref<grabbedObjectMeleeAttackSystem> owner) : meleeSystem(std::move(owner)) {
        if (meleeSystem) meleeSystem->setRemoveWeaponsFromManagerState(false);
    }

    // Runs on every way out of the scope. It sets true and not the former value, so an inner guard
    // would end the protection of an outer one.
    ~ownershipGuard() {
        if (meleeSystem) meleeSystem->setRemoveWeaponsFromManagerState(true);
    }

    ref<grabbedObjectMeleeAttackSystem> meleeSystem;
};

// Puts the object into the hands and reports whether it got there. The object and mainGrabObjects
// must exist; both callers see to that.
bool meleeWeaponsGrabbedManager::tryTakeInHand(const ref<sceneObject>& objectToHold) {
    const ownershipGuard guard(mainGrabbedObjectMeleeAttackSystem);
    // The argument may be the entry's own weaponStored, which can change while grabbing; this copy
    // can't.
    const ref<sceneObject> weaponObject = objectToHold;
    // A sheathed weapon was switched off by putAway, so it has to be on again before it is
    // grabbed.
    weaponObject->setActive(true);
    if (const auto grabbable = weaponObject->get<grabPhysicalObjectSystem>()) grabbable->setCurrentPlayer(&object());
    mainGrabObjects->grabPhysicalObjectExternally(weaponObject);
    // Grabbing may refuse, so success is judged by what the hands hold afterwards.
    return weaponObject && mainGrabObjects->getGrabbedObject() == weaponObject;
}

// Draws a weapon by name, spawning it if it has no instance yet. With checkIfWeaponNotFound a name
// missing from the list ends in false instead. True means that a weapon was tried, not that it is
// now in his hands.
bool meleeWeaponsGrabbedManager::checkMeleeWeaponToUse(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound) {
    const auto logDebug = [&](const std::string& what) {
        if (showDebugPrint) logInformation(what, this);
    };
    logDebug(weaponNameToSearch);
    const int index = indexNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    // Listed and spawned before: the usual way by index. A listed weapon not yet spawned goes on
    // to the template below.
    if (index >= 0 && meleeWeaponGrabbedInfoList[index]->weaponInstantiated) {
        logDebug("check weapon by number");
        checkWeaponByNumber(index);
        return true;
    }
    if (index < 0 && checkIfWeaponNotFound) return false;
    logDebug("instantiate new weapon");
    const auto templateInfo = getWeaponTemplateByName(weaponNameToSearch);
    const ref<sceneObject> spawned = templateInfo && mainGrabObjects ? spawn(templateInfo->weaponTemplate) : nullptr;
    if (!spawned) return false;
    // Only once the new weapon exists, so an unknown name or empty template leaves the present one
    // in his hand.
    putAwayCurrent();
    // This copy is not in any entry here, so if the hands refuse it, it would be left lying in the
    // world.
    if (!tryTakeInHand(spawned)) world().destroy(spawned);
    return true;
}

void meleeWeaponsGrabbedManager::checkIfDrawWeapon() {
    if (currentWeaponIndex < 0 || currentWeaponIndex >= static_cast<int>(meleeWeaponGrabbedInfoList.size())) return;
    const ownedWeapon entry = meleeWeaponGrabbedInfoList[currentWeaponIndex];
    checkWeaponByNumber(currentWeaponIndex);
    // A failed draw has cleared isCurrentWeapon by now, so the event comes only for a weapon that
    // is really out.
    if (const auto weapon = weaponOf(entry); weapon && entry->isCurrentWeapon) weapon->checkEventWhenKeepingOrDrawingMeleeWeapon(false);
}

// Sheathing

void meleeWeaponsGrabbedManager::keepWeapon(int weaponIndex) {
    // Needs something in the hands and a valid index; otherwise nothing is sheathed and no event
    // comes.
    if (isHoldingWeapon() && weaponIndex >= 0 && weaponIndex < static_cast<int>(meleeWeaponGrabbedInfoList.size()))
        putAway(meleeWeaponGrabbedInfoList[weaponIndex], true);
}

// Takes a weapon out of use: mark, event, drop, switch off, mesh, shield. An entry without an
// object only loses its mark. With callsEvent false the weapon isn't told, as after a failed draw.
void meleeWeaponsGrabbedManager::putAway(const ownedWeapon& entry, bool callsEvent) {
    const ownedWeapon owned = entry;
    owned->isCurrentWeapon = false;
    // Called while the weapon is still active and in place; below it is dropped and switched off.
    if (const auto weapon = weaponOf(owned); weapon && callsEvent) weapon->checkEventWhenKeepingOrDrawingMeleeWeapon(true);
    if (!owned->weaponStored) return;
    // Caught before it landed, it no longer counts as thrown and its mesh goes to the body. One
    // that has landed keeps the state, and its mesh is shown where it lies.
    if (const auto weapon = weaponOf(owned); weapon && !hasLanded(owned)) weapon->setObjectThrownState(false);
    {
        // The guard covers just the dropping, so that the weapon leaves the hands but not the
        // list.
        const ownershipGuard guard(mainGrabbedObjectMeleeAttackSystem);
        mainGrabObjects->checkIfDropObject(owned->weaponStored);
        mainGrabObjects->removeCurrentPhysicalObjectToGrabFound(owned->weaponStored);
        // Tested again, because dropping may have taken the object away.
        if (owned->weaponStored) owned->weaponStored->setActive(false);
    }
    setSheathedMeshShown(owned, true);
    if (mainGrabbedObjectMeleeAttackSystem) mainGrabbedObjectMeleeAttackSystem->drawOrSheatheShield(false);
}

// The entry must have a stored object with the melee component, as putAway has checked. Once the
// weapon is out of his hands, its own thrown flag decides; until then the melee system's findings
// do.
bool meleeWeaponsGrabbedManager::hasLanded(const ownedWeapon& entry) const {
    const auto meleeSystem = mainGrabbedObjectMeleeAttackSystem;
    // it has left his hands
    if (!meleeSystem || mainGrabObjects->getGrabbedObject() != entry->weaponStored) return weaponOf(entry)->objectThrown;
    const auto body = entry->weaponStored->get<rigidBody>();
    // It has met a surface, or has found none and has all but stopped: a speed of 0.1 counts as
    // landed, 0.3 doesn't.
    return meleeSystem->surfaceDetected || (meleeSystem->surfaceNotFound && body && length(body->velocity()) < 0.2f);
}

// Tells whether a listed weapon was current. checkWeaponByNumber needs that to know if something
// still in the hands comes from outside the list.
bool meleeWeaponsGrabbedManager::putAwayCurrent() {
    const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, getCurrentWeaponName());
    if (entry) putAway(entry, true);
    return bool(entry);
}

// Refuses while a thrown weapon is on its way to a target. The check of input applies only to
// calls that come from keys. True also promises that the melee system exists, which
// drawOrKeepMeleeWeapon relies on.
bool meleeWeaponsGrabbedManager::canChangeWeapon(bool checkIfInputActive) const {
    const auto meleeSystem = mainGrabbedObjectMeleeAttackSystem;
    if (!meleeWeaponsGrabbedManagerActive || !isGrabObjectsEnabled() || !meleeSystem) return false;
    return !meleeSystem->objectThrownTravellingToTarget && (!checkIfInputActive || meleeSystem->canUseWeaponsInput());
}

void meleeWeaponsGrabbedManager::drawOrKeepMeleeWeapon(bool checkIfInputActive) {
    const auto firearms = object().get<playerWeaponsManager>();
    // the key can mean nothing else
    if (checkIfInputActive && !meleeWeaponsGrabbedManagerActive && firearms && !firearms->checkIfWeaponsAvailable()) {
        // Comes before the enabling, which uses up the pause and so draws nothing itself.
        // Otherwise the weapon would be drawn there and sheathed again by the last line.
        setDrawMeleeWeaponsPausedState(true);
        enableOrDisableMeleeWeaponsGrabbedManager(true);
    }
    if (!canChangeWeapon(checkIfInputActive) || mainGrabbedObjectMeleeAttackSystem->attackInProcess) return;
    // One key for both: something in the hands is put away, empty hands draw the weapon at the
    // remembered index.
    isHoldingWeapon() ? keepWeapon(currentWeaponIndex) : checkIfDrawWeapon();
}

// Unlike the method above, this doesn't wait for a blow to end.
void meleeWeaponsGrabbedManager::keepWeaponExternally(bool checkIfInputActive) {
    if (canChangeWeapon(checkIfInputActive)) keepWeapon(currentWeaponIndex);
}

/// For the invisible weapon of who has only a shield, once that is gone.
void meleeWeaponsGrabbedManager::disableCurrentMeleeWeapon(const std::string& weaponName) {
    if (const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, weaponName); entry && entry->isCurrentWeapon)
        unEquipMeleeWeapon(weaponName, false);
}

// Only the marks go; objects, meshes and the remembered index stay as they are.
void meleeWeaponsGrabbedManager::disableIsCurrentWeaponStateOnAllWeapons() {
    for (const ownedWeapon& entry : meleeWeaponGrabbedInfoList) entry->isCurrentWeapon = false;
}

void meleeWeaponsGrabbedManager::enableOrDisableMeleeWeaponsGrabbedManager(bool state) {
    // Nothing happens when the manager isn't enabled or already has this state, so the events
    // below come once per change.
    if (!meleeWeaponsGrabbedManagerEnabled || std::exchange(meleeWeaponsGrabbedManagerActive, state) == state) return;
    // A starting weapon that is still due is left to frame, or two weapons would be drawn one
    // after the other. The pause is used up here whichever way the state changes.
    const bool startsWithWeapon = startGameWithWeapon && !startWithWeaponChecked,
               mayDraw = !std::exchange(drawMeleeWeaponsPaused, false) && !startsWithWeapon;
    if (!state) {
        putAwayCurrent();
        currentMeleeWeaponSheathedOrCarried = false;
    } else if (mayDraw && mainGrabObjects && !mainGrabObjects->isGrabbedObject()) {
        // Draws the weapon used last, but only into empty hands. An index outside the list draws
        // nothing.
        checkWeaponByNumber(currentWeaponIndex);
        if (isHoldingWeapon()) updateQuickAccesSlotOnInventory(getCurrentWeaponName());
    }
    if (useEventsOnStateChange) (state ? eventOnStateActive : eventOnStateDeactivate)();
    if (usesInventory()) mainInventoryManager->checkToEnableOrDisableWeaponSlotsParentOutOfInventory(state);
}

// Its mesh on the body

void meleeWeaponsGrabbedManager::setSheathedMeshShown(const ownedWeapon& entry, bool state) {
    // Weapons that hide their mesh when unused are skipped both when showing and when hiding, so
    // no copy is made for them here.
    if (!entry->hideWeaponMeshWhenNotUsed) checkObjectMeshToEnableOrDisable(state, entry);
}

// Shows or hides the copy of the weapon's mesh that stands for it while it is sheathed. A thrown
// weapon gets the copy where it landed; any other gets it on a bone of the bearer.
void meleeWeaponsGrabbedManager::checkObjectMeshToEnableOrDisable(bool enableWeaponMesh,
        shared<meleeWeaponGrabbedInfo> currentMeleeWeaponGrabbedInfo) {
    meleeWeaponGrabbedInfo& entry = *currentMeleeWeaponGrabbedInfo;
    const auto weapon = weaponOf(currentMeleeWeaponGrabbedInfo);
    if (!enableWeaponMesh && entry.weaponMesh) entry.weaponMesh->setActive(false);
    if (!enableWeaponMesh || !weapon || !weapon->weaponMesh) return;
    const transform& original = weapon->weaponMesh->transform;
    // The copy is made on first need and then kept, so later calls only move and show it. A custom
    // mesh is preferred if the weapon has one and uses it.
    if (!entry.weaponMesh) {
        entry.weaponMesh = world().copy(weapon->useCustomWeaponMeshToInstantiate && weapon->customWeaponMeshToInstantiate
                        ? weapon->customWeaponMeshToInstantiate
                        : weapon->weaponMesh,
                vector3{});
        // Taken from the weapon's own mesh, also when the copy came from a custom one.
        entry.weaponMesh->transform.setLocalScale(original.localScale());
    }
    entry.weaponMesh->setActive(true);
    entry.objectThrown = weapon->objectThrown;
    transform& meshCopy = entry.weaponMesh->transform;
    const auto grabbable = weapon->mainGrabPhysicalObjectSystem;
    if (entry.objectThrown) {  // it lies where the weapon does
        const ref<transform> stuckIn = grabbable ? grabbable->getLastParentAssigned() : nullptr;
        // The switched-off weapon follows what it is stuck in as well, so that it stays together
        // with its visible copy.
        if (stuckIn) attachToCarrier(&entry.weaponStored->transform, stuckIn);
        meshCopy.setPose(original.position(), original.rotation());
        attachToCarrier(&meshCopy, stuckIn);
        return meshCopy.setOutlivesParent(false);  // or it would hang in the air
    }
    const auto bearer = object().get<playerController>();
    const auto bodyMesh = bearer ? bearer->getCharacterMeshSceneObject() : nullptr;
    // With a hidden body the weapon stays hidden too, or it would float in the air.
    entry.weaponMesh->setActive(!bodyMesh || bodyMesh->isActive());
    const auto bone = bearer && grabbable ? bearer->getCharacterHumanBone(static_cast<int>(grabbable->boneToKeepObject)) : nullptr;
    const auto mountPoint = weapon->useCustomReferencePositionToKeepObjectMesh ? weapon->customReferencePositionToKeepObjectMesh
                                                                               : weapon->referencePositionToKeepObjectMesh;
    // Without a bearer, a grabbable part or such a bone, it hangs on the character's own object.
    meshCopy.setParent(bone ? bone : ref<transform>(&object().transform));
    // Only the mount point's local offset is used, now relative to the new parent. Without a mount
    // point the mesh sits exactly on the bone.
    mountPoint ? meshCopy.setLocalPose(mountPoint->localPosition(), mountPoint->localRotation()) : meshCopy.setLocalPose({}, {});
}

// Thrown weapons are passed over because their mesh lies in the world, and the current one because
// it is in his hand.
void meleeWeaponsGrabbedManager::enableOrDisableMeleeWeaponMeshesOnCharacterBody(bool state) {
    for (const ownedWeapon& entry : meleeWeaponGrabbedInfoList)
        if (entry->weaponMesh && !entry->objectThrown && !entry->isCurrentWeapon) entry->weaponMesh->setActive(state);
}

// Asked

bool meleeWeaponsGrabbedManager::isGrabObjectsEnabled() const { return mainGrabObjects && mainGrabObjects->grabObjectsEnabled; }

// Null when no template has that name; both callers here test for it.
shared<meleeWeaponTemplateInfo> meleeWeaponsGrabbedManager::getWeaponTemplateByName(const std::string& weaponName) const {
    return firstNamed(meleeWeaponTemplateInfoList, weaponName);
}

// Entries without a stored object are passed over, so a weapon that is owned but not yet spawned
// gives null.
ref<weaponObjectInfo> meleeWeaponsGrabbedManager::getWeaponGrabbedByName(const std::string& weaponName) {
    for (const ownedWeapon& entry : meleeWeaponGrabbedInfoList)
        if (entry->Name == weaponName && entry->weaponStored) return weaponOf(entry);
    return {};
}

bool meleeWeaponsGrabbedManager::characterIsCarryingWeapon() { return meleeWeaponsGrabbedManagerActive && isHoldingWeapon(); }

// Goes by the mark, so it is empty once the weapon is sheathed.
std::string meleeWeaponsGrabbedManager::getCurrentWeaponName() {
    for (const ownedWeapon& entry : meleeWeaponGrabbedInfoList)
        if (entry->isCurrentWeapon) return entry->Name;
    return {};
}

// Goes by the remembered index instead and still names the weapon after sheathing; empty only when
// the index is outside the list or the entry has no name.
std::string meleeWeaponsGrabbedManager::getCurrentWeaponActiveName() const {
    const bool isInList = currentWeaponIndex >= 0 && currentWeaponIndex < static_cast<int>(meleeWeaponGrabbedInfoList.size());
    return isInList ? meleeWeaponGrabbedInfoList[currentWeaponIndex]->Name : std::string();
}

// Null for an unknown name, and also for a weapon whose mesh has not been copied yet.
ref<sceneObject> meleeWeaponsGrabbedManager::getCurrentWeaponMeshByName(const std::string& weaponName) const {
    const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, weaponName);
    return entry ? entry->weaponMesh : nullptr;
}

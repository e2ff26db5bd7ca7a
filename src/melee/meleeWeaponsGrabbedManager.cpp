#include "melee/meleeWeaponsGrabbedManager.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "blocks/riding.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/physics/rigidBody.h"
#include "weapons/manager/playerWeaponsManager.h"

// Drawing and sheathing: all ways end in `checkWeaponByNumber` and `putAway`.

void meleeWeaponsGrabbedManager::created() { fillFrom(object(), playerInput, mainGrabObjects, mainGrabbedObjectMeleeAttackSystem); }
void meleeWeaponsGrabbedManager::start() { currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size()); }
void meleeWeaponsGrabbedManager::frame() {
    if (!meleeWeaponsGrabbedManagerActive || !isGrabObjectsEnabled()) return;
    const bool isFlying = mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->objectThrownTravellingToTarget;
    const bool hasDigits = !storePickedWeaponsOnInventory && numberKeysToChangeBetweenMeleeWeaponsEnabled && !isFlying && currentNumberOfWeaponsAvailable > 0;
    if (hasDigits && playerInput && mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->canUseWeaponsInput())
        if (const int digit = playerInput->checkNumberInput(std::min(currentNumberOfWeaponsAvailable + 1, 10)); digit >= 0) checkWeaponByNumber(digit == 0 ? 9 : digit - 1);
    if (startGameWithWeapon && !std::exchange(startWithWeaponChecked, true) && !isHolding()) checkMeleeWeaponToUse(weaponNameToStartGame, startWithWeaponOnlyIfAlreadyAvailable);
    if (startGameWithShield && !std::exchange(startWithShieldChecked, true)) setShieldActiveState(true, shieldNameToStartGame);
}
bool meleeWeaponsGrabbedManager::isHolding() const { return mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->carryingObject; }
ref<grabPhysicalObjectMeleeAttackSystem> meleeWeaponsGrabbedManager::dataOf(const weapon& its) const {
    return its && its->weaponStored ? its->weaponStored->get<grabPhysicalObjectMeleeAttackSystem>() : nullptr;
}

// Drawing

void meleeWeaponsGrabbedManager::checkWeaponByNumber(int currentNumberInput) {
    if (currentNumberInput < 0 || currentNumberInput >= static_cast<int>(meleeWeaponGrabbedInfoList.size()) || !mainGrabObjects) return;
    const weapon its = meleeWeaponGrabbedInfoList[currentNumberInput];
    if (!its->isCurrentWeapon) {
        const bool wasOther = putAwayCurrent();
        makeCurrent(its);
        if (!wasOther && !storeEachGrabbedWeapon && isHolding()) {
            mainGrabObjects->checkIfDropObject(mainGrabObjects->getGrabbedObject());
            mainGrabObjects->clearPhysicalObjectToGrabFoundList();
        }
        if (!provide(its)) return void(its->isCurrentWeapon = false);
        if (!takeInHand(its->weaponStored)) return putAway(its, false);        // too heavy, or not in this view
    }
    if (mainGrabbedObjectMeleeAttackSystem) mainGrabbedObjectMeleeAttackSystem->drawOrSheatheShield(true);
}
void meleeWeaponsGrabbedManager::makeCurrent(const weapon& its) {
    for (const weapon& other : meleeWeaponGrabbedInfoList) other->isCurrentWeapon = other->carryingWeapon = other == its;
    currentMeleeWeaponSheathedOrCarried = true;
    currentWeaponIndex = indexNamed(meleeWeaponGrabbedInfoList, its->Name);
}
bool meleeWeaponsGrabbedManager::provide(const weapon& its) {
    if (its->weaponStored) return showMesh(its, false), true;
    if (its->weaponInstantiated && !its->canBeSpawnedInfiniteTimes && !canSpawnAnyWeaponStoredInfiniteTimes) return false;
    const auto original = getWeaponTemplateByName(its->Name);
    if (!original) return warnOfMissingTemplate(its->Name), false;
    its->weaponStored = make(original->weaponTemplate);
    its->weaponInstantiated = true;
    its->weaponTemplateIndex = original->weaponTemplateIndex;
    return bool(its->weaponStored);
}
ref<sceneObject> meleeWeaponsGrabbedManager::make(const ref<sceneObject>& original) const { return original ? world().copy(original, vector3{0, 1000, 0}) : nullptr; }
void meleeWeaponsGrabbedManager::warnOfMissingTemplate(const std::string& weaponName) const { logInformation("WARNING: there is no melee weapon template named " + weaponName, this); }

/// While it lives, weapons that leave the hands stay his.
struct changeOfWeapons {
    explicit changeOfWeapons(ref<grabbedObjectMeleeAttackSystem> his) : fighter(std::move(his)) { if (fighter) fighter->setRemoveWeaponsFromManagerState(false); }
    ~changeOfWeapons() { if (fighter) fighter->setRemoveWeaponsFromManagerState(true); }
    ref<grabbedObjectMeleeAttackSystem> fighter;
};
bool meleeWeaponsGrabbedManager::takeInHand(const ref<sceneObject>& thing) {
    const changeOfWeapons change(mainGrabbedObjectMeleeAttackSystem);
    const ref<sceneObject> it = thing;
    it->setActive(true);
    if (const auto forHands = it->get<grabPhysicalObjectSystem>()) forHands->setCurrentPlayer(&object());
    mainGrabObjects->grabPhysicalObjectExternally(it);
    return it && mainGrabObjects->getGrabbedObject() == it;
}
bool meleeWeaponsGrabbedManager::checkMeleeWeaponToUse(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound) {
    const auto trace = [&](const std::string& what) { if (showDebugPrint) logInformation(what, this); };
    trace(weaponNameToSearch);
    const int index = indexNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    if (index >= 0 && meleeWeaponGrabbedInfoList[index]->weaponInstantiated) {
        trace("check weapon by number");
        checkWeaponByNumber(index);
        return true;
    }
    if (index < 0 && checkIfWeaponNotFound) return false;
    trace("instantiate new weapon");
    const auto original = getWeaponTemplateByName(weaponNameToSearch);
    const ref<sceneObject> made = original && mainGrabObjects ? make(original->weaponTemplate) : nullptr;
    if (!made) return false;
    putAwayCurrent();
    if (!takeInHand(made)) world().destroy(made);
    return true;
}
void meleeWeaponsGrabbedManager::checkIfDrawWeapon() {
    if (currentWeaponIndex < 0 || currentWeaponIndex >= static_cast<int>(meleeWeaponGrabbedInfoList.size())) return;
    const weapon its = meleeWeaponGrabbedInfoList[currentWeaponIndex];
    checkWeaponByNumber(currentWeaponIndex);
    if (const auto data = dataOf(its); data && its->isCurrentWeapon) data->checkEventWhenKeepingOrDrawingMeleeWeapon(false);
}

// Sheathing

void meleeWeaponsGrabbedManager::keepWeapon(int weaponIndex) {
    if (isHolding() && weaponIndex >= 0 && weaponIndex < static_cast<int>(meleeWeaponGrabbedInfoList.size())) putAway(meleeWeaponGrabbedInfoList[weaponIndex], true);
}
void meleeWeaponsGrabbedManager::putAway(const weapon& entry, bool tells) {
    const weapon its = entry;
    its->isCurrentWeapon = false;
    if (const auto data = dataOf(its); data && tells) data->checkEventWhenKeepingOrDrawingMeleeWeapon(true);
    if (!its->weaponStored) return;
    if (const auto data = dataOf(its); data && !liesSomewhere(its)) data->setObjectThrownState(false);
    {
        const changeOfWeapons change(mainGrabbedObjectMeleeAttackSystem);
        mainGrabObjects->checkIfDropObject(its->weaponStored);
        mainGrabObjects->removeCurrentPhysicalObjectToGrabFound(its->weaponStored);
        if (its->weaponStored) its->weaponStored->setActive(false);
    }
    showMesh(its, true);
    if (mainGrabbedObjectMeleeAttackSystem) mainGrabbedObjectMeleeAttackSystem->drawOrSheatheShield(false);
}
/// What is still in the hand or in the air can't stay there.
bool meleeWeaponsGrabbedManager::liesSomewhere(const weapon& its) const {
    const auto fighter = mainGrabbedObjectMeleeAttackSystem;
    if (!fighter || mainGrabObjects->getGrabbedObject() != its->weaponStored) return dataOf(its)->objectThrown;       // since it was put away
    const auto body = its->weaponStored->get<rigidBody>();
    return fighter->surfaceDetected || (fighter->surfaceNotFound && body && length(body->velocity()) < 0.2f);
}
bool meleeWeaponsGrabbedManager::putAwayCurrent() {
    const weapon its = firstNamed(meleeWeaponGrabbedInfoList, getCurrentWeaponName());
    if (its) putAway(its, true);
    return bool(its);
}
bool meleeWeaponsGrabbedManager::mayChange(bool checkIfInputActive) const {
    const auto fighter = mainGrabbedObjectMeleeAttackSystem;
    if (!meleeWeaponsGrabbedManagerActive || !isGrabObjectsEnabled() || !fighter) return false;
    return !fighter->objectThrownTravellingToTarget && (!checkIfInputActive || fighter->canUseWeaponsInput());
}
void meleeWeaponsGrabbedManager::drawOrKeepMeleeWeapon(bool checkIfInputActive) {
    const auto firearms = object().get<playerWeaponsManager>();
    if (checkIfInputActive && !meleeWeaponsGrabbedManagerActive && firearms && !firearms->checkIfWeaponsAvailable()) {      // the key can mean nothing else
        setDrawMeleeWeaponsPausedState(true);
        enableOrDisableMeleeWeaponsGrabbedManager(true);
    }
    if (!mayChange(checkIfInputActive) || mainGrabbedObjectMeleeAttackSystem->attackInProcess) return;
    isHolding() ? keepWeapon(currentWeaponIndex) : checkIfDrawWeapon();
}
void meleeWeaponsGrabbedManager::keepWeaponExternally(bool checkIfInputActive) { if (mayChange(checkIfInputActive)) keepWeapon(currentWeaponIndex); }
/// The empty hand of who has only a shield; without that it is nothing.
void meleeWeaponsGrabbedManager::disableCurrentMeleeWeapon(const std::string& weaponName) {
    if (const weapon its = firstNamed(meleeWeaponGrabbedInfoList, weaponName); its && its->isCurrentWeapon) unEquipMeleeWeapon(weaponName, false);
}
void meleeWeaponsGrabbedManager::disableIsCurrentWeaponStateOnAllWeapons() { for (const weapon& its : meleeWeaponGrabbedInfoList) its->isCurrentWeapon = false; }
void meleeWeaponsGrabbedManager::enableOrDisableMeleeWeaponsGrabbedManager(bool state) {
    if (!meleeWeaponsGrabbedManagerEnabled || std::exchange(meleeWeaponsGrabbedManagerActive, state) == state) return;
    const bool startsWithWeapon = startGameWithWeapon && !startWithWeaponChecked, mayDraw = !std::exchange(drawMeleeWeaponsPaused, false) && !startsWithWeapon;
    if (!state) {
        putAwayCurrent();
        currentMeleeWeaponSheathedOrCarried = false;
    } else if (mayDraw && mainGrabObjects && !mainGrabObjects->isGrabbedObject()) {
        checkWeaponByNumber(currentWeaponIndex);
        if (isHolding()) updateQuickAccesSlotOnInventory(getCurrentWeaponName());
    }
    if (useEventsOnStateChange) (state ? eventOnStateActive : eventOnStateDeactivate)();
    if (usesPockets()) mainInventoryManager->checkToEnableOrDisableWeaponSlotsParentOutOfInventory(state);
}

// What is seen of it meanwhile

void meleeWeaponsGrabbedManager::showMesh(const weapon& its, bool state) { if (!its->hideWeaponMeshWhenNotUsed) checkObjectMeshToEnableOrDisable(state, its); }
void meleeWeaponsGrabbedManager::checkObjectMeshToEnableOrDisable(bool enableWeaponMesh, shared<meleeWeaponGrabbedInfo> currentMeleeWeaponGrabbedInfo) {
    meleeWeaponGrabbedInfo& its = *currentMeleeWeaponGrabbedInfo;
    const auto data = dataOf(currentMeleeWeaponGrabbedInfo);
    if (!enableWeaponMesh && its.weaponMesh) its.weaponMesh->setActive(false);
    if (!enableWeaponMesh || !data || !data->weaponMesh) return;
    const transform& original = data->weaponMesh->transform;
    if (!its.weaponMesh) {
        its.weaponMesh = world().copy(data->useCustomWeaponMeshToInstantiate && data->customWeaponMeshToInstantiate ? data->customWeaponMeshToInstantiate : data->weaponMesh, vector3{});
        its.weaponMesh->transform.setLocalScale(original.localScale());
    }
    its.weaponMesh->setActive(true);
    its.objectThrown = data->objectThrown;
    transform& likeness = its.weaponMesh->transform;
    const auto forHands = data->mainGrabPhysicalObjectSystem;
    if (its.objectThrown) {                             // it lies where the weapon does
        const ref<transform> stuckIn = forHands ? forHands->getLastParentAssigned() : nullptr;
        if (stuckIn) ride(&its.weaponStored->transform, stuckIn);
        likeness.setPose(original.position(), original.rotation());
        return ride(&likeness, stuckIn);
    }
    const auto bearer = object().get<playerController>();
    const auto flesh = bearer ? bearer->getCharacterMeshSceneObject() : nullptr;
    its.weaponMesh->setActive(!flesh || flesh->isActive());
    const auto bone = bearer && forHands ? bearer->getCharacterHumanBone(static_cast<int>(forHands->boneToKeepObject)) : nullptr;
    const auto pose = data->useCustomReferencePositionToKeepObjectMesh ? data->customReferencePositionToKeepObjectMesh : data->referencePositionToKeepObjectMesh;
    likeness.setParent(bone ? bone : ref<transform>(&object().transform));
    pose ? likeness.setLocalPose(pose->localPosition(), pose->localRotation()) : likeness.setLocalPose({}, {});
}
void meleeWeaponsGrabbedManager::enableOrDisableMeleeWeaponMeshesOnCharacterBody(bool state) {
    for (const weapon& its : meleeWeaponGrabbedInfoList) if (its->weaponMesh && !its->objectThrown && !its->isCurrentWeapon) its->weaponMesh->setActive(state);
}

// Asked

bool meleeWeaponsGrabbedManager::isGrabObjectsEnabled() const { return mainGrabObjects && mainGrabObjects->grabObjectsEnabled; }
shared<meleeWeaponTemplateInfo> meleeWeaponsGrabbedManager::getWeaponTemplateByName(const std::string& weaponName) const { return firstNamed(meleeWeaponTemplateInfoList, weaponName); }
ref<weaponObjectInfo> meleeWeaponsGrabbedManager::getWeaponGrabbedByName(const std::string& weaponName) {
    for (const weapon& its : meleeWeaponGrabbedInfoList) if (its->Name == weaponName && its->weaponStored) return dataOf(its);
    return {};
}
bool meleeWeaponsGrabbedManager::characterIsCarryingWeapon() { return meleeWeaponsGrabbedManagerActive && isHolding(); }
std::string meleeWeaponsGrabbedManager::getCurrentWeaponName() {
    for (const weapon& its : meleeWeaponGrabbedInfoList) if (its->isCurrentWeapon) return its->Name;
    return {};
}
std::string meleeWeaponsGrabbedManager::getCurrentWeaponActiveName() const {
    const bool isInList = currentWeaponIndex >= 0 && currentWeaponIndex < static_cast<int>(meleeWeaponGrabbedInfoList.size());
    return isInList ? meleeWeaponGrabbedInfoList[currentWeaponIndex]->Name : std::string();
}
ref<sceneObject> meleeWeaponsGrabbedManager::getCurrentWeaponMeshByName(const std::string& weaponName) const {
    const weapon its = firstNamed(meleeWeaponGrabbedInfoList, weaponName);
    return its ? its->weaponMesh : nullptr;
}

#include "melee/grab/grabObjects.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/fill.h"
#include "blocks/on.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/movableDoor.h"
#include "devices/world/railMechanism.h"
#include "devices/world/rotatoryGear.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/physics/hingeJoint.h"
#include "platform/ui/uiSlider.h"
#include "weapons/manager/playerWeaponsManager.h"

// Taking and letting go: one thing at a time.

void grabObjects::created() {
    fillFrom(object(), playerControllerManager, powersManager, playerInput, usingDevicesManager, weaponsManager, gravityManager, IKManager, mainCollider, mainGrabbedObjectMeleeAttackSystem);
    if (!playerCameraManager && playerControllerManager) playerCameraManager = playerControllerManager->playerCameraManager;
    if (playerCameraManager && !mainCameraTransform) mainCameraTransform = playerCameraManager->mainCameraTransform;
    if (playerCameraManager && !mainCamera) mainCamera = playerCameraManager->mainCamera;
    orignalHoldDistance = holdDistance;
}
void grabObjects::start() {
    if (powerSlider) powerSlider->setMaxValue(maxThrowForce), powerSlider->setValue(maxThrowForce);
    if (cursor && !useCursor) cursor->setActive(false);
    increaseStrengthAmountAndUpdateStat(0);
}
void grabObjects::frame() {
    forgetDestroyed();
    grabObjectsInputPaused = isInputPaused();
    if (holding != holdings::nothing) {
        timer += frameTime();
        const bool hasArrived = carryingPhysicalObject ? timer > 0.2f : !regularObject || grabInFixedPosition || (timer > 0.5f && !isFarBehind());
        if (hasArrived) grabbed = true;
    }
    if (carryingPhysicalObject) keepHands();
    if (usedByAI) return;
    if (holding != holdings::nothing && !carryingPhysicalObject) isArmed() ? letGo() : holdBeforeView();
    scan();
    if (holdingLaunchInputActive) addForceToLaunchObject();
}
/// What floats falls; what is in the hands goes along, in his arms even if he held it before his eyes.
void grabObjects::switchedOff() {
    if (world().isClosing()) return;
    carryingPhysicalObject ? checkPhysicalObjectGrabbedPosition(false) : letGo();
    setAimingState(alwaysAims());                       // as he will wake up
    physicalObjectToGrabFoundList.clear();
    offerNothing();
}
void grabObjects::switchedOn() {
    if (carryingPhysicalObject) checkPhysicalObjectGrabbedPosition(isFirstPersonActive());
    else if (carryingWeaponsPreviously) run(dropObjectRoutine({}, {}));        // he fell asleep before he had them again
}
void grabObjects::setUsedByAIState(bool state) {
    if (std::exchange(usedByAI, state) == state) return;
    setAimingState(!state && alwaysAims());
    if (!state) return;
    if (!carryingPhysicalObject) letGo();
    offerNothing();
}
void grabObjects::setGrabObjectsEnabledState(bool state) {
    grabObjectsEnabled = state;
    if (!state) offerNothing();
}

// Keys

static bool mayLift(const ref<sceneObject>& met, const grabObjects&);
void grabObjects::inputGrabObject() {
    pressIsSpent = isLeftToDevice();
    if (const ref<sceneObject> wanted = currentPhysicalObjectToGrabFound; wanted && isGrabbedObject() && !pressIsSpent && !pausedByOthers) {
        if (!mayLift(wanted, *this)) return;
        freeHandOfBlade();
        choosePhysicalObject(wanted);
    }
    if (pressIsSpent || isInputPaused() || !grabObjectsEnabled) return;
    if (isGrabbedObject() || !(aiming || currentPhysicalObjectToGrabFound)) return;
    if (playerControllerManager && playerControllerManager->isUsingDevice()) return;
    holdingLaunchInputActive = false;
    pressIsSpent = true;
    grabObject();
    lastTimeGrabbedObjectInput.set();
}
/// He wants something else in it. Who has no place for the blade lays it down.
void grabObjects::freeHandOfBlade() {
    const auto blades = object().get<meleeWeaponsGrabbedManager>();
    if (blades && blades->meleeWeaponsGrabbedManagerActive && !blades->getCurrentWeaponName().empty()) {
        blades->noteDrawnWeapon();
        blades->keepWeaponExternally(true);
    } else if (holdsOnlyShield()) mainGrabbedObjectMeleeAttackSystem->dropEmptyWeapon();
    else if (!isInputPaused()) letGo();
}
void grabObjects::inputSetAimingState(bool state) {
    if (!state && playerCameraManager && playerCameraManager->isUsingZoom()) playerCameraManager->setZoom(false);
    const auto fists = object().get<closeCombatSystem>();   // raised, they block with that key
    const bool handsAreFree = !isGrabbedObject() && !isArmed() && !(fists && fists->currentPlayerMode);
    const bool drives = playerControllerManager && playerControllerManager->isPlayerDriving();
    const bool mayAim = !isInputPaused() && grabObjectsEnabled && handsAreFree && !drives;
    if (state ? !mayAim : !aiming) return;
    setAimingState(state || alwaysAims());
    aimsPastHands = state;
}
void grabObjects::inputSetRotateObjectState(bool rotationEnabled) {
    const bool mayTurn = !isInputPaused() && objectCanBeRotated && regularObject && !carryingPhysicalObject;
    if (rotationEnabled ? !mayTurn : !rotatingObject) return;
    rotatingObject = rotationEnabled;
    turnedByHand = {};
    if (playerControllerManager) playerControllerManager->hold({playerController::held::look}, this, rotationEnabled);
}
void grabObjects::inputZoomObject(bool zoomIn) { if (!isInputPaused() && regularObject && canUseZoomWhileGrabbed) changeGrabbedZoom(zoomIn ? 1 : -1); }
void grabObjects::inputResetFixedGrabedTransformPosition() { if (!isInputPaused() && regularObject && canUseZoomWhileGrabbed) resetFixedGrabedTransformPosition(); }

// Taking

/// A part of a character, of a vehicle or of another whole stands for that.
struct takenThing {
    takenThing(const ref<sceneObject>& met, bool canBeVehicle) : thing(met) {
        isVehicle = canBeVehicle && applyDamage::isVehicle(met);
        whole = isVehicle ? applyDamage::getVehicle(met) : applyDamage::getCharacter(met);
        const auto standIn = met->getBelow<grabObjectParent>(true);
        if (standIn) marker = &standIn->object();
        if (isVehicle) thing = whole;
        else if (whole) isLimp = takeHips();
        else {
            if (standIn && standIn->objectToGrab) thing = standIn->objectToGrab;
            whole = thing;
        }
    }
    bool takeHips() {
        const auto figure = whole->getBelow<animator>();
        const auto hips = figure ? figure->bone(bodyBone::hips) : nullptr;
        if (hips) thing = &hips->object();
        return bool(hips);
    }
    /// How hands hold it. Somebody's sword, which lies in his, says that only of itself.
    ref<grabPhysicalObjectSystem> forHands() const {
        for (const auto& how : thing->allBelow<grabPhysicalObjectSystem>(true)) if (how->objectIsCharacter == isLimp) return how;
        return {};
    }
    /// Something that can be moved.
    bool isLoose() const {
        const auto wheel = thing->get<rotatoryGear>();
        if (!isVehicle) return thing->get<rigidBody>() || thing->get<railMechanism>() || (wheel && wheel->rotationEnabled);
        const auto pushed = applyDamage::applyForce(thing);
        return pushed && !pushed->isKinematic;
    }
    ref<sceneObject> thing, whole, marker;
    bool isVehicle = false, isLimp = false;
};
static bool isLiftable(const takenThing& it, const grabObjects& hands) {
    const auto settings = on<grabObjectProperties>(it.whole);
    return it.isLoose() && (!settings || hands.useInfiniteStrength || settings->getObjectWeight() <= hands.strengthAmount);
}
static bool mayLift(const ref<sceneObject>& met, const grabObjects& hands) { return isLiftable(takenThing(met, hands.canGrabVehicles), hands); }

bool grabObjects::checkTypeObject(ref<sceneObject> objectToCheck) {
    const auto isNamed = [&](const ref<sceneObject>& o) { return o && contains(ableToGrabTags, o->tag()); };
    if (!objectToCheck) return false;
    if (isNamed(objectToCheck) || objectToCheck->get<grabObjectParent>()) return true;
    return (canGrabVehicles && applyDamage::isVehicle(objectToCheck)) || isNamed(applyDamage::getCharacter(objectToCheck));
}
void grabObjects::grabObject() {
    if (currentPhysicalObjectToGrabFound && grabObjectsPhysicallyEnabled) return take(currentPhysicalObjectToGrabFound, false);
    scan();
    if (objectFocus) take(currentObjectToGrabFound, true);
}
void grabObjects::grabPhysicalObjectExternally(ref<sceneObject> objectToGrab) {
    currentPhysicalObjectToGrabFound = objectToGrab;
    take(objectToGrab, false);
}
void grabObjects::grabCurrenObject(ref<sceneObject> objectToGrab) { take(objectToGrab, false); }

void grabObjects::take(const ref<sceneObject>& met, bool fromAfar) {
    if (!checkTypeObject(met)) return;
    takenThing it(met, canGrabVehicles);
    const auto forHands = it.forHands();
    const bool goesToHands = !fromAfar && grabObjectsPhysicallyEnabled && forHands && forHands->grabObjectPhysically;
    if (goesToHands && forHands->objectToGrabParent) it.thing = forHands->objectToGrabParent;
    const auto settings = on<grabObjectProperties>(it.whole);
    const float weight = settings && !useInfiniteStrength ? settings->getObjectWeight() : 0;
    if (!isLiftable(it, *this) || (goesToHands ? !mayCarryNow(*forHands) : usedByAI)) return;     // the game leads hands only

    const ref<sceneObject> thing = it.thing;
    MVX_Utils::checkDropObject(thing);                  // somebody else may have it
    letGo();
    if (isGrabbedObject() || !thing) return;            // who heard of that has had another one taken
    loseFocus();
    currentGrabExtraDistance = settings ? settings->getExtraGrabDistance() : 0;
    holdDistance = orignalHoldDistance + currentGrabExtraDistance;
    currentObjectWeight = weight;
    holdTimer = 0;
    objectHeld = thing;
    heldRadius = radiusOf(*thing);
    currentGrabPhysicalObjectSystem = forHands;
    currentRailMechanism = thing->get<railMechanism>();
    currentConfigurableJoint = thing->get<hingeJoint>();
    currentMovableDoor = thing->get<movableDoor>();
    hold(goesToHands ? holdings::hands : howToHold(*thing));
    if (goesToHands) forHands->setRigidbodyList();      // as they are without a holder
    else beginBeforeView();
    if (it.isLimp && !applyDamage::isCharacterInRagdollState(it.whole)) applyDamage::pushCharacterWithoutForceAndPauseGetUp(it.whole);
    held.take(thing, termsFor(it));
    if (objectHeld != thing) return;                    // who heard of it has asked for it
    showHold(true);
    if (rail) currentRailMechanism->setUsingRailState(true);
    if (!goesToHands) return;
    if (const auto state = thing->get<grabbedObjectState>()) state->setCarryingObjectPhysicallyState(true);
    forHands->grabObject(&object());
    if (objectHeld == thing) arm();
}
bool grabObjects::mayCarryNow(const grabPhysicalObjectSystem& thing) const {
    if (playerControllerManager && !playerControllerManager->canPlayerRagdollMove() && !thing.useMeleeAttackSystem) return false;      // it would push his limbs about
    return !thing.checkViewToGrabObject || (isFirstPersonActive() ? thing.canBeGrabbedOnFirstPerson : thing.canBeGrabbedOnThirdPerson);
}
grabObjects::holdings grabObjects::howToHold(const sceneObject& thing) const {
    if (currentConfigurableJoint) return holdings::door;
    const auto wheel = currentGrabMode == grabMode::powers ? thing.get<rotatoryGear>() : nullptr;
    if (currentGrabMode == grabMode::powers && currentRailMechanism) return holdings::rail;
    return wheel && wheel->rotationEnabled ? holdings::gear : holdings::floats;
}
heldObject::terms grabObjects::termsFor(const takenThing& it) {
    heldObject::terms terms;
    terms.holder = &object();
    if (!grabbedObjectTag.empty()) terms.tag = grabbedObjectTag;
    if (!grabbedObjectLayer.empty()) terms.layer = grabbedObjectLayer;
    if (rail) terms.layer = layerName(it.thing->layer());       // looking at it brings it to rest
    terms.whole = it.whole;
    terms.isLimp = it.isLimp;
    terms.isVehicle = it.isVehicle;
    terms.marker = it.marker;
    if (!carryingPhysicalObject) terms.passes = mainCollider;
    terms.freezesRotation = usingDoor || (regularObject && !carryingPhysicalObject && !it.isVehicle);
    if (useRemoteEventOnObjectsFound) terms.remoteEventsOnGrab = remoteEventNameListOnGrabObject, terms.remoteEventsOnDrop = remoteEventNameListOnDropObject;
    return terms;
}
void grabObjects::hold(holdings next) {
    holding = next;
    regularObject = next == holdings::floats || next == holdings::hands;
    carryingPhysicalObject = next == holdings::hands;
    rail = next == holdings::rail;
    gear = next == holdings::gear;
    usingDoor = next == holdings::door;
    grabbed = rotatingObject = holdingLaunchInputActive = false;
    timer = 0;
}

// Letting go

void grabObjects::letGo() {
    if (holding == holdings::nothing) return;
    if (objectHeld) findThrowDirection();
    showHold(false);
    const bool wasInHands = carryingPhysicalObject;
    const ref<sceneObject> thing = std::exchange(objectHeld, nullptr);
    const auto forHands = std::exchange(currentGrabPhysicalObjectSystem, nullptr);
    const auto mechanism = std::exchange(currentRailMechanism, nullptr);
    const bool wasOnRail = rail;
    currentMovableDoor = nullptr;
    currentConfigurableJoint = nullptr;
    carryingPhysicalObjectPreviously = wasInHands;
    setFixedGrabbedTransformRoutine.stop();
    hold(holdings::nothing);
    if (playerControllerManager) playerControllerManager->letGo(playerController::held::look, this);
    if (wasOnRail && mechanism) mechanism->setUsingRailState(false);
    if (const auto state = on<grabbedObjectState>(thing); state && wasInHands) {
        state->setCarryingObjectPhysicallyState(false);
        if (gravityManager && gravityManager->isPlayerInsiderGravityRoom()) {
            state->setInsideZeroGravityRoomState(true);
            state->setCurrentZeroGravityRoom(gravityManager->getCurrentZeroGravityRoom());
        }
    }
    if (wasInHands) thing && forHands ? forHands->dropObject() : dropPhysicalObject();      // the hands are free without the thing, too
    if (holding == holdings::nothing) held.giveBack();  // else it was given back when the next one was taken
    if (holding == holdings::nothing) disarm();
}
void grabObjects::forgetDestroyed() { if (holding != holdings::nothing && (!(objectHeld && objectHeld->isActiveInScene()) || held.hasLostWhole())) letGo(); }
void grabObjects::dropObject() {
    if (carryingPhysicalObject && !grabbed) return;
    letGo();
}
void grabObjects::checkIfDropObject(ref<sceneObject> objectToCheck) {
    if (objectToCheck && objectHeld == objectToCheck) letGo();
    if (useEventOnCheckIfDropObject) eventOnCheckIfDropObject(objectToCheck);
}
void grabObjects::checkIfDropObject() { dropObject(); }
void grabObjects::checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon() {
    if (isCarryingMeleeWeapon()) mainGrabbedObjectMeleeAttackSystem->checkToKeepWeaponWithoutCheckingInputActive();       // in mid-blow, too
    else letGo();
}
void grabObjects::checkIfDropObjectIfNotPhysical(bool disableAimState) {
    if (disableAimState) setAimingState(false);
    if (!carryingPhysicalObject) letGo();
}
void grabObjects::checkIfDropObjectIfPhysical() { if (carryingPhysicalObject) dropObject(); }

// Asked and told by others

bool grabObjects::isFirstPersonActive() const { return playerCameraManager && playerCameraManager->isFirstPersonActive(); }
bool grabObjects::isArmed() const { return weaponsManager && weaponsManager->isUsingWeapons() && !weaponsManager->canGrabObjectsCarryingWeapons; }
bool grabObjects::isCarryingMeleeWeapon() const { return mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->carryingObject; }
bool grabObjects::isInputPaused() const { return pausedByOthers || (mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->needsHands()); }
bool grabObjects::canTakeInHand() const { return !isGrabbedObject() || (isCarryingMeleeWeapon() && !mainGrabbedObjectMeleeAttackSystem->objectThrown); }
bool grabObjects::holdsOnlyShield() const { return isCarryingMeleeWeapon() && mainGrabbedObjectMeleeAttackSystem->holdsEmptyWeapon(); }
void grabObjects::increaseStrengthAmountAndUpdateStat(float newValue) {
    increaseStrengthAmount(newValue);
    if (playerStatsManager) playerStatsManager->updateStatValue(strengthAmountStatName, strengthAmount);
}

/*
 * Takes one thing at a time, into the hands, floating before the eyes, or by its rail, gear or
 * hinge, and lets it go again. Input chooses a target, grabTarget turns it into the object really
 * taken, and tryGrab() checks it, frees what was held and sets up the new hold. setHoldState()
 * derives the flags that steer frame(), and releaseObject() undoes them. Events of a hold or drop
 * can take or drop things in turn, so both paths look again at the state before they go on.
 */
#include "melee/grab/grabObjects.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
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
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/physics/hingeJoint.h"
#include "platform/ui/uiSlider.h"
#include "weapons/manager/playerWeaponsManager.h"

// Taking and letting go: one thing at a time.

void grabObjects::created() {
    assignMissing(object(), playerControllerManager, powersManager, playerInput, usingDevicesManager, weaponsManager, gravityManager,
            IKManager, mainCollider, mainGrabbedObjectMeleeAttackSystem);
    // The camera manager comes from the controller found just above, and the camera and its
    // transform come from that manager, so the order matters.
    if (!playerCameraManager && playerControllerManager) playerCameraManager = playerControllerManager->playerCameraManager;
    if (playerCameraManager && !mainCameraTransform) mainCameraTransform = playerCameraManager->mainCameraTransform;
    if (playerCameraManager && !mainCamera) mainCamera = playerCameraManager->mainCamera;
    // Kept because tryGrab() adds each thing's extra distance to this one; added to holdDistance
    // itself, the extras would pile up.
    orignalHoldDistance = holdDistance;
}

void grabObjects::start() {
    if (powerSlider) powerSlider->setMaxValue(maxThrowForce), powerSlider->setValue(maxThrowForce);
    if (cursor && !useCursor) cursor->setActive(false);
    // Called with zero for its second half, which hands the starting strength to the stats.
    increaseStrengthAmountAndUpdateStat(0);
}

void grabObjects::frame() {
    // Comes first, so that the rest of the frame does not work with a thing that is gone.
    releaseIfLost();
    grabObjectsInputPaused = isInputPaused();
    if (currentHoldState != holdState::nothing) {
        timer += frameTime();
        // In the hands a thing counts as arrived after 0.2 s; on a rail, gear or hinge, or with a
        // fixed position, at once; a floating one after 0.5 s and only when near enough. Once set,
        // grabbed stays until the next change of hold state.
        const bool hasArrived =
                carryingPhysicalObject ? timer > 0.2f : !regularObject || grabInFixedPosition || (timer > 0.5f && !isTooFarAway());
        if (hasArrived) grabbed = true;
    }
    // Stands before the test for AI, as a character run by AI carries things in its hands as well.
    if (carryingPhysicalObject) updateCarriedObject();
    if (usedByAI) return;
    // A floating thing gives way to a drawn firearm, unless weapons may be carried along with it.
    if (currentHoldState != holdState::nothing && !carryingPhysicalObject) firearmBlocksGrab() ? releaseObject() : updateHoldWithoutHands();
    updateFocus();
    if (holdingLaunchInputActive) addForceToLaunchObject();
}

/// What floats falls; what is in the hands goes along, in his arms even if he held it before his eyes.
void grabObjects::switchedOff() {
    if (world().isClearing()) return;
    carryingPhysicalObject ? checkPhysicalObjectGrabbedPosition(false) : releaseObject();
    setAimingState(aimsWithoutKey());  // as he will wake up
    physicalObjectToGrabFoundList.clear();
    resetTargeting();
}

void grabObjects::switchedOn() {
    if (carryingPhysicalObject) checkPhysicalObjectGrabbedPosition(isFirstPersonActive());
    else if (carryingWeaponsPreviously) run(dropObjectRoutine({}, {}));  // switched off before he drew them again
}

void grabObjects::setUsedByAIState(bool state) {
    // Setting the same state again changes nothing, so aim and target are left alone.
    if (std::exchange(usedByAI, state) == state) return;
    setAimingState(!state && aimsWithoutKey());
    if (!state) return;
    // What is in the hands stays there, since AI can carry; it cannot hold things afloat.
    if (!carryingPhysicalObject) releaseObject();
    resetTargeting();
}

void grabObjects::setGrabObjectsEnabledState(bool state) {
    grabObjectsEnabled = state;
    if (!state) resetTargeting();
}

// Keys

static bool canLift(const ref<sceneObject>& target, const grabObjects&);

void grabObjects::inputGrabObject() {
    isPressConsumed = keyUsesDevice();
    if (const ref<sceneObject> target = currentPhysicalObjectToGrabFound; target && !isPressConsumed && !pausedByOthers) {
        const auto meleeWeapons = object().get<meleeWeaponsGrabbedManager>();
        // Without a place for the new weapon the press ends here, before anything is put away.
        if (meleeWeapons && !meleeWeapons->hasPlaceFor(*target)) return;
        if (isGrabbedObject()) {
            // Asked before the hand is freed, or he would lose what he has for something he cannot
            // lift.
            if (!canLift(target, *this)) return;
            freeHand();
            // Named again after the hand was freed, as grabObject() below takes its target from
            // the field.
            setPhysicalTarget(target);
        }
    }
    if (isPressConsumed || isInputPaused() || !grabObjectsEnabled) return;
    // If the hand could not be freed, the thing in it is still held, and the press takes nothing.
    if (isGrabbedObject() || !(aiming || currentPhysicalObjectToGrabFound)) return;
    if (playerControllerManager && playerControllerManager->isUsingDevice()) return;
    holdingLaunchInputActive = false;
    isPressConsumed = true;
    grabObject();
    lastTimeGrabbedObjectInput.setToNow();
}

/// He wants something else in it. Who has no place for the blade lays it down.
void grabObjects::freeHand() {
    const auto meleeWeapons = object().get<meleeWeaponsGrabbedManager>();
    if (meleeWeapons && meleeWeapons->meleeWeaponsGrabbedManagerActive && !meleeWeapons->getCurrentWeaponName().empty()) {
        // Noted while it is still the drawn weapon, before it is put away.
        meleeWeapons->noteDrawnWeapon();
        meleeWeapons->keepWeaponExternally(true);
    } else if (holdsOnlyShield()) mainGrabbedObjectMeleeAttackSystem->dropEmptyWeapon();
    else if (!isInputPaused()) releaseObject();
}

void grabObjects::inputSetAimingState(bool state) {
    if (!state && playerCameraManager && playerCameraManager->isUsingZoom()) playerCameraManager->setZoom(false);
    const auto closeCombat = object().get<closeCombatSystem>();  // raised fists block with that key
    const bool handsAreFree = !isGrabbedObject() && !firearmBlocksGrab() && !(closeCombat && closeCombat->currentPlayerMode);
    const bool drives = playerControllerManager && playerControllerManager->isPlayerDriving();
    const bool mayAim = !isInputPaused() && grabObjectsEnabled && handsAreFree && !drives;
    // Raising the aim needs all the conditions, lowering it only that he aims. So a key let go
    // during a pause still ends the aim.
    if (state ? !mayAim : !aiming) return;
    // Letting go of the key falls back to the aim he has without it, which may still be on.
    setAimingState(state || aimsWithoutKey());
    isAimingByKey = state;
}

void grabObjects::inputSetRotateObjectState(bool rotationEnabled) {
    const bool mayTurn = !isInputPaused() && objectCanBeRotated && regularObject && !carryingPhysicalObject;
    // As with the aim, turning can be ended even when it could not be begun now.
    if (rotationEnabled ? !mayTurn : !rotatingObject) return;
    rotatingObject = rotationEnabled;
    pendingRotation = {};
    // His look is held in the name of this component while the thing turns; releaseObject() gives
    // it back if the thing goes first.
    if (playerControllerManager) playerControllerManager->hold({playerController::held::look}, this, rotationEnabled);
}

void grabObjects::inputZoomObject(bool zoomIn) {
    if (!isInputPaused() && regularObject && canUseZoomWhileGrabbed) changeGrabbedZoom(zoomIn ? 1 : -1);
}

void grabObjects::inputResetFixedGrabedTransformPosition() {
    if (!isInputPaused() && regularObject && canUseZoomWhileGrabbed) resetFixedGrabedTransformPosition();
}

// Taking

/// What a grab takes: of a part of a character or vehicle the whole.
struct grabTarget {
    // There are three cases: a vehicle is taken as a whole, a character by its hips as a ragdoll,
    // and anything else as itself or as what its grabObjectParent names. partOwner is the vehicle,
    // the character or the thing itself, and it is where weight and distance are read from.
    grabTarget(const ref<sceneObject>& target, bool canBeVehicle) : object(target) {
        isVehicle = canBeVehicle && applyDamage::isVehicle(target);
        partOwner = isVehicle ? applyDamage::getVehicle(target) : applyDamage::getCharacter(target);
        const auto grabParent = target->getBelow<grabObjectParent>(true);
        if (grabParent) grabHandle = &grabParent->object();
        if (isVehicle) object = partOwner;
        else if (partOwner) becomesRagdoll = trySelectHips();
        else {
            if (grabParent && grabParent->objectToGrab) object = grabParent->objectToGrab;
            partOwner = object;
        }
    }

    bool trySelectHips() {
        const auto bodyAnimator = partOwner->getBelow<animator>();
        const auto hips = bodyAnimator ? bodyAnimator->bone(bodyBone::hips) : nullptr;
        // Without hips the object stays the part that was aimed at, and the character is not made
        // limp.
        if (hips) object = &hips->object();
        return bool(hips);
    }

    /// How hands hold it: for a limp body not what the sword in its hand says.
    ref<grabPhysicalObjectSystem> grabSystem() const {
        for (const auto& system : object->allBelow<grabPhysicalObjectSystem>(true))
            if (system->objectIsCharacter == becomesRagdoll) return system;
        return {};
    }

    bool isMovable() const {
        const auto gear = object->get<rotatoryGear>();
        if (!isVehicle) return object->get<rigidBody>() || object->get<railMechanism>() || (gear && gear->rotationEnabled);
        // A vehicle needs a body that physics moves; for other things a body, a rail or a gear
        // free to turn is enough.
        const auto body = applyDamage::applyForce(object);
        return body && !body->isKinematic;
    }

    ref<sceneObject> object, partOwner, grabHandle;
    bool isVehicle = false, becomesRagdoll = false;
};

static bool canLift(const grabTarget& target, const grabObjects& grabber) {
    const auto settings = getFrom<grabObjectProperties>(target.partOwner);
    // Things without settings have no weight limit, and a weight equal to the strength can still
    // be lifted. Infinite strength lifts any weight, but does not move what is not movable.
    return target.isMovable() && (!settings || grabber.useInfiniteStrength || settings->getObjectWeight() <= grabber.strengthAmount);
}

static bool canLift(const ref<sceneObject>& target, const grabObjects& grabber) {
    return canLift(grabTarget(target, grabber.canGrabVehicles), grabber);
}

bool grabObjects::checkTypeObject(ref<sceneObject> objectToCheck) {
    const auto hasGrabTag = [&](const ref<sceneObject>& o) { return o && contains(ableToGrabTags, o->tag()); };
    if (!objectToCheck) return false;
    if (hasGrabTag(objectToCheck) || objectToCheck->get<grabObjectParent>()) return true;
    // A part of a character needs no tag of its own: the one on the whole character counts.
    return (canGrabVehicles && applyDamage::isVehicle(objectToCheck)) || hasGrabTag(applyDamage::getCharacter(objectToCheck));
}

void grabObjects::grabObject() {
    // A thing within reach goes before one in focus, and just this way can lead into the hands, as
    // the other is taken from afar.
    if (currentPhysicalObjectToGrabFound && grabObjectsPhysicallyEnabled) return tryGrab(currentPhysicalObjectToGrabFound, false);
    updateFocus();
    if (objectFocus) tryGrab(currentObjectToGrabFound, true);
}

void grabObjects::grabPhysicalObjectExternally(ref<sceneObject> objectToGrab) {
    currentPhysicalObjectToGrabFound = objectToGrab;
    tryGrab(objectToGrab, false);
}

void grabObjects::grabCurrenObject(ref<sceneObject> objectToGrab) { tryGrab(objectToGrab, false); }

void grabObjects::tryGrab(const ref<sceneObject>& objectToGrab, bool fromAfar) {
    if (!checkTypeObject(objectToGrab)) return;
    grabTarget target(objectToGrab, canGrabVehicles);
    const auto grabbable = target.grabSystem();
    const bool goesToHands = !fromAfar && grabObjectsPhysicallyEnabled && grabbable && grabbable->grabObjectPhysically;
    // The hands may take a parent in its place; the weight is still read from partOwner, which was
    // settled before.
    if (goesToHands && grabbable->objectToGrabParent) target.object = grabbable->objectToGrabParent;
    const auto settings = getFrom<grabObjectProperties>(target.partOwner);
    const float weight = settings && !useInfiniteStrength ? settings->getObjectWeight() : 0;
    // Nothing has been changed up to here, so a refused grab leaves him with what he holds.
    if (!canLift(target, *this) || (goesToHands ? !isCarryAllowed(*grabbable) : usedByAI)) return;  // AI grabs with its hands only

    const ref<sceneObject> thing = target.object;
    MVX_Utils::checkDropObject(thing);  // somebody else may have it
    releaseObject();
    if (isGrabbedObject() || !thing) return;  // an event of that drop has had another one taken
    loseFocus();
    currentGrabExtraDistance = settings ? settings->getExtraGrabDistance() : 0;
    holdDistance = orignalHoldDistance + currentGrabExtraDistance;
    currentObjectWeight = weight;
    holdTimer = 0;
    objectHeld = thing;
    heldRadius = smallestHalfSizeOf(*thing);
    currentGrabPhysicalObjectSystem = grabbable;
    // Rail and hinge are looked up before the hold state, because holdStateFor() chooses by them.
    currentRailMechanism = thing->get<railMechanism>();
    currentConfigurableJoint = thing->get<hingeJoint>();
    currentMovableDoor = thing->get<movableDoor>();
    // Has to come before holdSettingsFor(), which reads the flags set here for layer, collider and
    // rotation.
    setHoldState(goesToHands ? holdState::hands : holdStateFor(*thing));
    if (goesToHands) grabbable->setRigidbodyList();  // as they are without a holder
    else beginHoldWithoutHands();
    // The body goes limp before it is held, so that the hold starts on a ragdoll. One that already
    // lies there is not pushed again.
    if (target.becomesRagdoll && !applyDamage::isCharacterInRagdollState(target.partOwner))
        applyDamage::pushCharacterWithoutForceAndPauseGetUp(target.partOwner);
    held.hold(thing, holdSettingsFor(target));
    if (objectHeld != thing) return;  // an event has had it dropped
    setHoldEffects(true);
    if (rail) currentRailMechanism->setUsingRailState(true);
    if (!goesToHands) return;
    if (const auto state = thing->get<grabbedObjectState>()) state->setCarryingObjectPhysicallyState(true);
    grabbable->grabObject(&object());
    // Taking it into the hands can have it dropped as well, and then there is no weapon to equip.
    if (objectHeld == thing) equipMeleeWeapon();
}

bool grabObjects::isCarryAllowed(const grabPhysicalObjectSystem& grabbable) const {
    // it would push his limbs about
    if (playerControllerManager && !playerControllerManager->canPlayerRagdollMove() && !grabbable.useMeleeAttackSystem) return false;
    // If the thing asks for it, the present view must allow it too: one flag for first person, one
    // for third.
    return !grabbable.checkViewToGrabObject
            || (isFirstPersonActive() ? grabbable.canBeGrabbedOnFirstPerson : grabbable.canBeGrabbedOnThirdPerson);
}

grabObjects::holdState grabObjects::holdStateFor(const sceneObject& object) const {
    // A hinge counts in every mode, a rail or turning gear only with powers. In other modes a
    // thing on a rail is held like a floating one.
    if (currentConfigurableJoint) return holdState::door;
    const auto heldGear = currentGrabMode == grabMode::powers ? object.get<rotatoryGear>() : nullptr;
    if (currentGrabMode == grabMode::powers && currentRailMechanism) return holdState::rail;
    return heldGear && heldGear->rotationEnabled ? holdState::gear : holdState::floating;
}

heldObject::holdSettings grabObjects::holdSettingsFor(const grabTarget& target) {
    heldObject::holdSettings settings;
    settings.holder = &object();
    if (!grabbedObjectTag.empty()) settings.tag = grabbedObjectTag;
    if (!grabbedObjectLayer.empty()) settings.layer = grabbedObjectLayer;
    if (rail) settings.layer = layerName(target.object->layer());  // or the ray from the eyes would miss it
    settings.owner = target.partOwner;
    settings.isRagdoll = target.becomesRagdoll;
    settings.isVehicle = target.isVehicle;
    settings.grabHandle = target.grabHandle;
    // A thing that floats passes through him, or it would push him about as he moves.
    if (!carryingPhysicalObject) settings.ignoredCollider = mainCollider;
    // Hinged things and floating ones are kept from spinning. What is in the hands, on a rail or a
    // gear is not, nor is a floating vehicle.
    settings.freezesRotation = usingDoor || (regularObject && !carryingPhysicalObject && !target.isVehicle);
    if (useRemoteEventOnObjectsFound)
        settings.remoteEventsOnGrab = remoteEventNameListOnGrabObject, settings.remoteEventsOnDrop = remoteEventNameListOnDropObject;
    return settings;
}

// The one place where the flags follow from the state, so that they cannot disagree. It also
// clears grabbed and the timer, so each hold has to arrive anew.
void grabObjects::setHoldState(holdState next) {
    currentHoldState = next;
    regularObject = next == holdState::floating || next == holdState::hands;
    carryingPhysicalObject = next == holdState::hands;
    rail = next == holdState::rail;
    gear = next == holdState::gear;
    usingDoor = next == holdState::door;
    grabbed = rotatingObject = holdingLaunchInputActive = false;
    timer = 0;
}

// Letting go

void grabObjects::releaseObject() {
    if (currentHoldState == holdState::nothing) return;
    // The direction depends on the thing held, so it is taken before that is forgotten.
    if (objectHeld) updateThrowDirection();
    setHoldEffects(false);
    const bool wasInHands = carryingPhysicalObject;
    // The fields are emptied into locals before anyone else is told. A release asked for from
    // within then finds no hold and returns, while this one can still finish with what it took.
    const ref<sceneObject> object = std::exchange(objectHeld, nullptr);
    const auto grabbable = std::exchange(currentGrabPhysicalObjectSystem, nullptr);
    const auto mechanism = std::exchange(currentRailMechanism, nullptr);
    const bool wasOnRail = rail;
    currentMovableDoor = nullptr;
    currentConfigurableJoint = nullptr;
    carryingPhysicalObjectPreviously = wasInHands;
    setFixedGrabbedTransformRoutine.stop();
    setHoldState(holdState::nothing);
    if (playerControllerManager) playerControllerManager->letGo(playerController::held::look, this);
    if (wasOnRail && mechanism) mechanism->setUsingRailState(false);
    if (const auto state = getFrom<grabbedObjectState>(object); state && wasInHands) {
        state->setCarryingObjectPhysicallyState(false);
        // A thing let go inside a room without gravity is told of that room, so that it belongs
        // there once it is out of his hands.
        if (gravityManager && gravityManager->isPlayerInsiderGravityRoom()) {
            state->setInsideZeroGravityRoomState(true);
            state->setCurrentZeroGravityRoom(gravityManager->getCurrentZeroGravityRoom());
        }
    }
    if (wasInHands) object&& grabbable ? grabbable->dropObject() : dropPhysicalObject();  // the hands are free without the thing, too
    if (currentHoldState == holdState::nothing) held.release();  // else it was given back when the next one was taken
    if (currentHoldState == holdState::nothing) unequipMeleeWeapon();
}

void grabObjects::releaseIfLost() {
    // Lost means gone, switched off in the scene, or left without its owner.
    if (currentHoldState != holdState::nothing && (!(objectHeld && objectHeld->isActiveInScene()) || held.hasLostOwner())) releaseObject();
}

void grabObjects::dropObject() {
    // In the hands it cannot be dropped before it has arrived, for about the first 0.2 s.
    // releaseObject() knows no such wait, and what has to end a hold at once calls that.
    if (carryingPhysicalObject && !grabbed) return;
    releaseObject();
}

void grabObjects::checkIfDropObject(ref<sceneObject> objectToCheck) {
    if (objectToCheck && objectHeld == objectToCheck) releaseObject();
    // Told on each call, whether or not the thing was held.
    if (useEventOnCheckIfDropObject) eventOnCheckIfDropObject(objectToCheck);
}

void grabObjects::checkIfDropObject() { dropObject(); }

void grabObjects::checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon() {
    // A melee weapon is put away instead of dropped; all else is let go.
    if (isCarryingMeleeWeapon()) mainGrabbedObjectMeleeAttackSystem->checkToKeepWeaponWithoutCheckingInputActive();  // in mid-blow, too
    else releaseObject();
}

void grabObjects::checkIfDropObjectIfNotPhysical(bool disableAimState) {
    if (disableAimState) setAimingState(false);
    // Whatever he holds without his hands goes, while a carried thing stays.
    if (!carryingPhysicalObject) releaseObject();
}

void grabObjects::checkIfDropObjectIfPhysical() {
    if (carryingPhysicalObject) dropObject();
}

// Asked and told by others

bool grabObjects::isFirstPersonActive() const { return playerCameraManager && playerCameraManager->isFirstPersonActive(); }

bool grabObjects::firearmBlocksGrab() const {
    return weaponsManager && weaponsManager->isUsingWeapons() && !weaponsManager->canGrabObjectsCarryingWeapons;
}

bool grabObjects::isCarryingMeleeWeapon() const {
    return mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->carryingObject;
}

bool grabObjects::isInputPaused() const {
    return pausedByOthers || (mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->pausesGrabbing());
}

bool grabObjects::canFreeHand() const {
    // Full hands can be freed if they hold a melee weapon that is not already thrown.
    return !isGrabbedObject() || (isCarryingMeleeWeapon() && !mainGrabbedObjectMeleeAttackSystem->objectThrown);
}

bool grabObjects::holdsOnlyShield() const { return isCarryingMeleeWeapon() && mainGrabbedObjectMeleeAttackSystem->holdsEmptyWeapon(); }

void grabObjects::increaseStrengthAmountAndUpdateStat(float newValue) {
    // The strength is changed first, so that the stat receives the new value.
    increaseStrengthAmount(newValue);
    if (playerStatsManager) playerStatsManager->updateStatValue(strengthAmountStatName, strengthAmount);
}

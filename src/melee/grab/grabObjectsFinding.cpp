/*
 * Settles what the grab key would take and shows it to the player. The physics step picks the
 * cheapest reachable thing from the list of those near the hands, while a ray along the view finds
 * something to aim at when there is no such target. A target for the hands wins: setting one drops
 * the focus, and no ray is cast while it lasts. Both ways share one outline, one weight and one
 * panel, so the old target has to be cleared before the new one is shown. Icon and centre cursor
 * are worked out afresh before each drawing.
 */
#include "blocks/aimRay.h"
#include "blocks/getFrom.h"
#include "blocks/reach.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiText.h"

// What could be taken: the nearest thing for the hands, or else what one aims at.

// Aimed at

void grabObjects::updateFocus() {
    const bool isOnFixedView = playerCameraManager && !playerCameraManager->isCameraTypeFree();
    if (aiming && cursorRectTransform && isOnFixedView && playerCameraManager->currentLockedCameraCursor)
        cursorRectTransform->setPosition(playerCameraManager->currentLockedCameraCursor->position());
    // Returns without touching the focus: setAimingState and setPhysicalTarget clear it themselves
    // when aiming ends or a thing for the hands turns up.
    if (!aiming || isGrabbedObject() || currentPhysicalObjectToGrabFound) return;
    if (!grabObjectsEnabled || !mainCameraTransform) return;
    if (firearmBlocksGrab()) return loseFocus();
    const ray view = aimRay(*mainCameraTransform, bearerCenter());
    // The first blocking hit ends the search even if it can't be taken, so a wall goes to tryFocus
    // and nothing listed after it is offered.
    for (const rayHit& hit : castRayAll(view.origin, view.direction, maxDistanceGrab, layer))
        if (hit.distance > 0 && isBlockingHit(hit)) return tryFocus(hit.object);
    loseFocus();
}

void grabObjects::tryFocus(const ref<sceneObject>& hitObject) {
    // The last hit is remembered even if it was only a wall, so type, outline and weight are
    // worked out once per thing and not on each call.
    if (hitObject == currentObjectToGrabFound) return;
    // Must come before the assignment, because it empties currentObjectToGrabFound.
    loseFocus();
    currentObjectToGrabFound = hitObject;
    if (!checkTypeObject(hitObject)) return;
    objectFocus = true;
    // Only the display uses this target: a character or vehicle first, then the parent named by
    // the part that was hit, then the part itself. currentObjectToGrabFound stays the part that
    // was hit.
    ref<sceneObject> target = applyDamage::getCharacterOrVehicle(hitObject);
    const auto grabParent = hitObject->get<grabObjectParent>();
    if (!target) target = grabParent && grabParent->objectToGrab ? grabParent->objectToGrab : hitObject;
    checkIfSetNewShaderToObjectToGrabFound(target);
    if (!useInfiniteStrength) checkObjectWeight(target);
    enableOrDisableFoundObjectToGrabCursor(true);
}

void grabObjects::loseFocus() {
    currentObjectToGrabFound = nullptr;
    // A remembered wall is forgotten above, but the rest runs only if something really had the
    // focus. Otherwise this would put out the outline of a target for the hands, which uses the
    // same field.
    if (!std::exchange(objectFocus, false)) return;
    enableOrDisableFoundObjectToGrabCursor(false);
    checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    checkDisableWeightPanel();
}

/// Asleep, led by the game or without permission: there is nothing to take, and nothing to be seen of it.
void grabObjects::resetTargeting() {
    setPhysicalTarget(nullptr);
    // Not covered by the call before, which returns at once if there was no target for the hands.
    loseFocus();
    enableOrDisableIconButton(false);
    if (grabbedObjectCursor) grabbedObjectCursor->setActive(false);
    stopCharging();
}

void grabObjects::setAimingState(bool state) {
    aiming = state;
    // Reset on both true and false, so whoever aims by key has to set it after this call.
    isAimingByKey = false;
    enableOrDisableGrabObjectCursor(state);
    if (!state) loseFocus();
}

// Near enough for the hands

/// Without his capsule no thing hears him leave; once he has it again, those around him find him anew.
static bool isWithoutCapsule(const ref<playerController>& controller) {
    return controller && controller->mainCollider && !controller->isMainColliderEnabled();
}

void grabObjects::step() {
    if (usedByAI) return;
    if (rotatingObject && held.body()) applyManualRotation();
    if (isWithoutCapsule(playerControllerManager)) return clearPhysicalObjectToGrabFoundList();
    // Only the target goes and the list stays, so things still near are offered again as soon as
    // the hands are free.
    if (!canFreeHand() || isAimingByKey || !grabObjectsEnabled || !grabObjectsPhysicallyEnabled) setPhysicalTarget(nullptr);
    else getClosestPhysicalObjectToGrab();
    // Asked on every step, since whether the key would use a device can change while the target
    // stays the same.
    updateOutline();
}

/// The key is the same as for devices: while that would use one, nothing is offered to the hands.
void grabObjects::updateOutline() {
    // While something is aimed at, the outline belongs to it.
    if (objectFocus) return;
    const auto target = keyUsesDevice() ? nullptr : currentPhysicalObjectToGrabFound;
    if (target == outlinedObject) return;
    // This also empties outlinedObject, so the new value is written last.
    checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    checkIfSetNewShaderToObjectToGrabFound(target);
    outlinedObject = target;
}

bool grabObjects::keyUsesDevice() const { return usingDevicesManager && usingDevicesManager->hasDeviceToUse(); }

// Returns an index into the list as it stands after the dead and inactive entries are erased, or
// -1. It is good only until the list changes again.
int grabObjects::getClosestPhysicalObjectToGrab() {
    std::erase_if(physicalObjectToGrabFoundList, [](const ref<sceneObject>& o) { return !o || !o->isActiveInScene(); });
    if (carryingPhysicalObject && !canFreeHand()) return setPhysicalTarget(nullptr), -1;
    int nearest = -1;
    float lowestCost = endless;
    for (int i = 0; i < static_cast<int>(physicalObjectToGrabFoundList.size()); ++i) {
        sceneObject& object = *physicalObjectToGrabFoundList[i];
        // An endless cost can't pass the strict comparison below, which is how things he already
        // holds or can't take are ruled out.
        const float cost = isHeldByBearer(object) || !checkTypeObject(&object) ? endless : grabCostOf(object);
        // Reach is tested only for a thing that would take the lead, and a blocked one leaves the
        // lowest cost alone. With costs 30, 20 (blocked) and 25, the first leads, the second is
        // passed over and the third wins, so 2 is returned. On a tie the earlier entry stays.
        if (cost < lowestCost && !isReachBlocked(bearer().transform, {object.transform.position(), {}}, object.transform))
            lowestCost = cost, nearest = i;
    }
    setPhysicalTarget(nearest < 0 ? nullptr : physicalObjectToGrabFoundList[nearest]);
    return nearest;
}

/// A magnet in the same hands has it already.
bool grabObjects::isHeldByBearer(const sceneObject& object) const {
    const auto state = object.get<grabbedObjectState>();
    return state && state->grabbed && state->currentHolder && state->currentHolder->transform.isSameOrBelow(&bearer().transform);
}

/// Changing one weapon for another costs as much as lifting a crate.
float grabObjects::grabCostOf(const sceneObject& object) const {
    const auto view = playerCameraManager && playerCameraManager->isCameraTypeFree() ? mainCamera : nullptr;
    // With empty hands or just a shield, a weapon gets the weapon's terms; with a blade already in
    // hand it is rated like any other thing.
    const bool isTakenAsWeapon = object.get<grabPhysicalObjectMeleeAttackSystem>() && (!isGrabbedObject() || holdsOnlyShield());
    return interactionCost(object.transform.position(), bearer().transform, view, !isTakenAsWeapon);
}

float grabObjects::grabCost() const {
    constexpr float defaultCost = 55;  // he puts down what he carries, or his own eyes aim at something far away
    if (!forgivesHands) return endless;
    // Aiming by key returns the lowest possible cost, so no device can undercut it. Otherwise a
    // device at 40 goes before the default of 55, and one at 70 does not.
    if (objectFocus) return isAimingByKey ? -endless : defaultCost;
    if (currentPhysicalObjectToGrabFound && canFreeHand()) return grabCostOf(*currentPhysicalObjectToGrabFound);
    // A melee weapon in hand with nothing else to take costs endless, so any device with a finite
    // cost comes before it.
    return isGrabbedObject() && !isCarryingMeleeWeapon() ? defaultCost : endless;
}

/// An item's, a device's, or his own.
static std::string nameOf(const ref<sceneObject>& object) {
    // An item without its info falls through to the next kinds, whereas a device's name is
    // returned even if it is empty.
    if (const auto item = getFrom<inventoryObject>(object); item && item->inventoryObjectInfo) return item->inventoryObjectInfo->Name;
    if (const auto device = getFrom<deviceStringAction>(object)) return device->getDeviceName();
    const auto characterHealth = getFrom<health>(applyDamage::getCharacter(object));
    return !characterHealth                               ? ""
            : characterHealth->settings.enemyName.empty() ? characterHealth->settings.allyName
                                                          : characterHealth->settings.enemyName;
}

/// On its sign, with what it weighs.
void grabObjects::showNameAndWeight(const ref<sceneObject>& object) {
    if (!objectNameText) return;
    // Reads what checkObjectWeight has just written, so that must run first. Name and weight are
    // joined by a comma only if both are there.
    const std::string name = nameOf(object), weight = weigthPanelActive ? toText(currentObjectWeight) + " kg" : "";
    objectNameText->setText(name + (name.empty() || weight.empty() ? "" : ", ") + weight);
    objectNameText->object().setActive(!objectNameText->text().empty());
    // The sign now tells the weight, so the separate panel goes. Without a sign the early return
    // above leaves the panel showing.
    checkDisableWeightPanel();
}

void grabObjects::setPhysicalTarget(const ref<sceneObject>& nearest) {
    if (nearest == currentPhysicalObjectToGrabFound) return;
    // The focus has to go first, as updateOutline does nothing while objectFocus is set.
    loseFocus();
    currentPhysicalObjectToGrabFound = nearest;
    updateOutline();
    if (objectNameText) objectNameText->object().setActive(false);
    if (!nearest) return checkDisableWeightPanel();
    checkObjectWeight(nearest);
    showNameAndWeight(nearest);
}

bool grabObjects::isCurrentObjectToGrabFound(ref<sceneObject> objectToCheck) const {
    // Without the null check, null would match whenever either target is empty.
    return objectToCheck && (objectToCheck == currentObjectToGrabFound || objectToCheck == currentPhysicalObjectToGrabFound);
}

bool grabObjects::objectInphysicalObjectToGrabFoundList(ref<sceneObject> objectToCheck) const {
    return contains(physicalObjectToGrabFoundList, objectToCheck);
}

void grabObjects::addCurrentPhysicalObjectToGrabFound(ref<sceneObject> objectToGrab) {
    // Entries are not counted: a thing added twice is listed once, and a single removal takes it
    // out.
    if (!objectInphysicalObjectToGrabFoundList(objectToGrab)) physicalObjectToGrabFoundList.push_back(objectToGrab);
}

void grabObjects::removeCurrentPhysicalObjectToGrabFound(ref<sceneObject> objectToGrab) {
    std::erase(physicalObjectToGrabFoundList, objectToGrab);
    // Drops the target at once, so that it isn't offered until the next step.
    if (objectToGrab == currentPhysicalObjectToGrabFound) setPhysicalTarget(nullptr);
}

void grabObjects::clearPhysicalObjectToGrabFoundList() {
    physicalObjectToGrabFoundList.clear();
    setPhysicalTarget(nullptr);
    loseFocus();
}

// Line, weight, cursors, icon

void grabObjects::checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck) {
    if (!useObjectToGrabFoundShader || !objectToCheck) return;
    // Overwrites the only reference to the lit outline, so the previous one must be put out before
    // this call.
    currentOutlineObjectSystem = objectToCheck->getBelow<outlineObjectSystem>();
    if (currentOutlineObjectSystem)
        currentOutlineObjectSystem->setOutlineState(true, objectToGrabFoundShader, shaderOutlineWidth, shaderOutlineColor,
                playerControllerManager);
}

void grabObjects::checkIfSetOriginalShaderToPreviousObjectToGrabFound() {
    // Forgotten here so that updateOutline sees a difference and lights the hands' target again
    // once a focus has ended.
    outlinedObject = nullptr;
    const auto outline = std::exchange(currentOutlineObjectSystem, nullptr);
    // A device about to be used keeps its outline lit; this class merely lets go of its reference.
    const bool isDeviceToUse = outline && usingDevicesManager  // the thing itself, or a place on it
            && (usingDevicesManager->isCurrentDeviceToUseFound(outline->getMeshParent())
                    || usingDevicesManager->isCurrentDeviceToUseFound(&outline->object()));
    if (outline && !isDeviceToUse) outline->setOutlineState(false, nullptr, 0, color::white, playerControllerManager);
}

void grabObjects::checkObjectWeight(ref<sceneObject> objectToCheck) {
    if (!showCurrentObjectWeight) return;
    const auto settings = getFrom<grabObjectProperties>(objectToCheck);
    // Things without these properties weigh 0, which hides the panel.
    currentObjectWeight = settings ? settings->getObjectWeight() : 0;
    weigthPanelActive = currentObjectWeight > 0;
    if (weightPanel) weightPanel->setActive(weigthPanelActive);
    if (!weigthPanelActive || !currentObjectWeightText) return;
    currentObjectWeightText->setText(toText(currentObjectWeight) + "Kg");
    // Strength equal to the weight is enough: with a strength of 50, a weight of 50 keeps the
    // regular colour and 51 gets the other.
    currentObjectWeightText->setColor(strengthAmount < currentObjectWeight ? tooHeavyWeightTextColor : regularWeightTextColor);
}

void grabObjects::checkDisableWeightPanel() {
    if (!std::exchange(weigthPanelActive, false)) return;
    if (weightPanel) weightPanel->setActive(false);
}

void grabObjects::enableOrDisableGrabObjectCursor(bool value) {
    // Acts only on false: it takes the cursor back to its local origin, after updateFocus may have
    // moved it to the locked camera's cursor.
    if (!value && cursorRectTransform) cursorRectTransform->object().transform.setLocalPosition({});
}

void grabObjects::enableOrDisableGeneralCursor(bool state) {
    if (useCursor && cursor) cursor->setActive(state);
}

void grabObjects::enableOrDisableFoundObjectToGrabCursor(bool state) {
    if (foundObjectToGrabCursor) foundObjectToGrabCursor->setActive(state);
}

void grabObjects::enableOrDisableIconButton(bool state) {
    // Called before each drawing, so it passes on changes only.
    if (!grabObjectIcon || grabObjectIconActive == state) return;
    grabObjectIconActive = state;
    grabObjectIcon->setActive(state);
}

void grabObjects::setKeyText(bool state) {
    if (!keyText || !playerInput) return;
    const bool byTouch = playerInput->isUsingTouchControls();
    if (touchButtonIcon) touchButtonIcon->setActive(byTouch);
    keyText->object().setActive(!byTouch);
    if (!byTouch)
        keyText->setText(state ? extraTextStartActionKey + playerInput->keyLabel(grabObjectActionName) + extraTextEndActionKey : "");
}

void grabObjects::beforeDrawing() {
    // Stands before the AI check because characters led by the AI carry things too; the rest is
    // display for the player.
    if (carryObjectOutOfPlayerBody) followCarryPoint();
    if (usedByAI) return;
    updateGrabIcon();
    updateCenterCursor();
    updateChargeDisplay();
}

/// Marks the middle of the view for who aims, holds something before it, or throws from his own eyes.
void grabObjects::updateCenterCursor() {
    // What is carried in the hands counts only in first person; what floats before the view counts
    // in either.
    const bool holdsInView = isGrabbedObject() && (!carryingPhysicalObject || isFirstPersonActive());
    if (grabbedObjectCursor) grabbedObjectCursor->setActive(!usedByAI && (isAimingByKey || holdsInView));
}

void grabObjects::updateGrabIcon() {
    const bool isOffered = currentPhysicalObjectToGrabFound && canFreeHand();
    const bool isHidden =
            !showGrabObjectIconEnabled || (playerControllerManager && playerControllerManager->isHeld(playerController::held::useIcon));
    // Uses the same device test as the outline, so icon and outline offer the same thing.
    const bool isWanted = isOffered && !keyUsesDevice() && !isHidden && iconRectTransform;
    screenPoint point;
    if (isWanted) {
        point = screenPoint(currentPhysicalObjectToGrabFound->transform.position(), mainCamera, iconRectTransform->canvas());
        point.clampForLabel(*iconRectTransform);
    }
    const bool isSeen = point.placeOrHideIcon(iconRectTransform);
    if (isSeen) setKeyText(true);  // the player may have taken up a gamepad
    enableOrDisableIconButton(isSeen);
}

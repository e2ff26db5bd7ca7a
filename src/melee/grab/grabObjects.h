#pragma once
#include "blocks/easedMove.h"
#include "blocks/timestamp.h"
#include "melee/grab/grabObjectsSettings.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grab/heldObject.h"
#include "platform/reflection/liveFlag.h"

class boxCollider;
class hingeJoint;
class movableDoor;
class outlineObjectSystem;
class railMechanism;
struct rayHit;
struct grabTarget;

/// A character's hands and will: takes one thing at a time, holds it before the view or carries it in the hands, and drops or
/// throws it. What the thing was before lies in `held`; `releaseObject` is the one way out, and never refuses.
class grabObjects : public component, public grabObjectsSettings {
public:
    ref<sceneObject> objectHeld;                                                ///< Of a character its hips.
    bool grabbed = false;                                                       ///< It has settled.
    bool regularObject = false, rail = false, gear = false, usingDoor = false;  ///< How it is held.
    bool carryingPhysicalObject = false;                                        ///< In the hands.
    bool aiming = false, objectFocus = false;                                   ///< At something far away; at something that can be taken.
    bool rotatingObject = false, holdingLaunchInputActive = false;
    liveFlag grabObjectsInputPaused;  ///< By others, or while he fights: his keys do nothing.
    bool IKSystemEnabledOnCurrentGrabbedObject = false, carryObjectOutOfPlayerBody = false;
    float holdTimer = 0;  ///< The charge of a throw.
    float currentObjectWeight = 0;
    ref<sceneObject> currentObjectToGrabFound, currentPhysicalObjectToGrabFound, currentPhysicalObjectGrabbed;
    std::vector<ref<sceneObject>> physicalObjectToGrabFoundList;  ///< Near enough for the hands.

    // Keys
    void inputGrabObject();
    void inputSetAimingState(bool state);  ///< At far things, with empty hands.
    void inputHoldToLaunchObject();

    /// By the key that strikes with a blade.
    void inputHoldToThrowObject() {
        if (!isCarryingMeleeWeapon()) inputHoldToLaunchObject();
    }

    void inputReleaseToLaunchObject();
    void inputSetRotateObjectState(bool rotationEnabled);
    void inputZoomObject(bool zoomIn);
    void inputResetFixedGrabedTransformPosition();

    // Taken and let go
    void grabObject();
    void grabPhysicalObjectExternally(ref<sceneObject> objectToGrab);
    void grabCurrenObject(ref<sceneObject> objectToGrab);
    bool checkTypeObject(ref<sceneObject> objectToCheck);
    void dropObject();  ///< Not in the first moment in the hands.
    void checkIfDropObject(ref<sceneObject> objectToCheck);
    void checkIfDropObject();
    void checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    void checkIfDropObjectIfNotPhysical(bool disableAimState);
    void checkIfDropObjectIfPhysical();
    void setAimingState(bool state);

    ref<sceneObject> getGrabbedObject() const { return objectHeld; }

    bool isGrabbedObject() const { return objectHeld.operator bool(); }

    bool isFirstPersonActive() const;
    bool isCarryingMeleeWeapon() const;

    // What could be taken
    bool isCurrentObjectToGrabFound(ref<sceneObject> objectToCheck) const;
    /// Of taking or putting something down by the key, as `interactionCost`; a device that costs less is used instead.
    float grabCost() const;
    bool objectInphysicalObjectToGrabFoundList(ref<sceneObject> objectToCheck) const;
    void addCurrentPhysicalObjectToGrabFound(ref<sceneObject> objectToGrab);
    void removeCurrentPhysicalObjectToGrabFound(ref<sceneObject> objectToGrab);
    void clearPhysicalObjectToGrabFoundList();

    bool physicalObjectToGrabFound() const { return !physicalObjectToGrabFoundList.empty(); }

    int getClosestPhysicalObjectToGrab();
    void checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck);
    void checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    void checkObjectWeight(ref<sceneObject> objectToCheck);
    void checkDisableWeightPanel();
    void enableOrDisableGrabObjectCursor(bool value);
    void enableOrDisableGeneralCursor(bool state);

    void enableOrDisableGeneralCursorFromExternalComponent(bool state) { enableOrDisableGeneralCursor(state); }

    void enableOrDisableFoundObjectToGrabCursor(bool state);
    void enableOrDisableIconButton(bool state);
    void setKeyText(bool state);

    // Nearer and farther
    void changeGrabbedZoom(int zoomType);
    void resetFixedGrabedTransformPosition();

    void stopResetFixedGrabedTransformPositionRoutine() { setFixedGrabbedTransformRoutine.stop(); }

    // Thrown
    void addForceToLaunchObject();  ///< The charge grows, each frame.
    void launchObject();
    void checkJointsInObject(ref<sceneObject> objectToThrow, float force);
    void addForceToThrownRigidbody(ref<sceneObject> objectToThrow, float force);
    void checkIfEnableNoiseOnCollision(ref<sceneObject> objectToCheck, float launchSpeed);
    void checkGrabbedObjectAction();
    void throwRealisticGrabbedObject();

    // In the hands
    void grabPhysicalObject(const grabPhysicalObjectSystem::grabPhysicalObjectInfo& newGrabPhysicalObjectInfo);
    void dropPhysicalObject();
    void setGrabbedObjectClonnedColliderEnabledState(bool state);

    void stopSetGrabbedObjectClonnedColliderEnabledStateRoutine() {
        if (clonnedColliderDelay > 0) setGrabbedObjectClonnedColliderEnabledState(false);
    }

    void translatePhysicalObject(vector3 worldPosition);

    void stopTranslatePhysicalObject() { poseEase.reset(); }

    void checkPhysicalObjectGrabbedPosition(bool firstPersonActive);
    void keepOrCarryGrabbebObject(bool keepGrabbedObject);

    bool isCarryingPhysicalObject() const { return carryingPhysicalObject; }

    ref<sceneObject> getCurrentPhysicalObjectGrabbed() const { return currentPhysicalObjectGrabbed; }

    ref<transform> getCurrentReferencePosition() const { return currentReferencePosition; }  ///< Its pose in the hand.

    bool isIKSystemEnabledOnCurrentGrabbedObject() const { return IKSystemEnabledOnCurrentGrabbedObject; }

    // Told by others
    void setGrabObjectsEnabledState(bool state);

    bool isGrabObjectsEnabled() const { return grabObjectsEnabled; }

    void setGrabObjectsPhysicallyEnabledState(bool state) { grabObjectsPhysicallyEnabled = state; }

    bool isGrabObjectsPhysicallyEnabled() const { return grabObjectsPhysicallyEnabled; }

    void setGrabObjectsInputPausedState(bool state) { pausedByOthers = state; }

    void setUseInfiniteStrengthState(bool state) { useInfiniteStrength = state; }

    void setUsedByAIState(bool state);

    bool isPauseCameraMouseWheelWhileObjectGrabbedActive() const { return pauseCameraMouseWheelWhileObjectGrabbed; }

    void initializeStrengthAmount(float newValue) { strengthAmount = newValue; }

    void increaseStrengthAmount(float newValue) { strengthAmount += newValue; }

    void increaseStrengthAmountAndUpdateStat(float newValue);

protected:
    void created() override;
    void start() override;
    void frame() override;
    void step() override;
    void beforeDrawing() override;
    void switchedOn() override;
    void switchedOff() override;

    void releaseObject();  ///< Whatever is held, at once; called from every way out.

    virtual sceneObject& bearer() const { return object(); }  ///< Before whose view it is held.

    virtual bool aimsWithoutKey() const { return isFirstPersonActive(); }  ///< His view aims by itself.

    virtual bool alwaysShowsPowerSlider() const { return false; }  ///< Otherwise while a throw is charged.

    void setGravityAlongView(const ref<sceneObject>& object);

    bool isThrowCharged() const { return currentGrabMode == grabMode::powers && holdTimer > minTimeToIncreaseThrowForce; }

private:
    void releaseIfLost();
    bool firearmBlocksGrab() const;  // a firearm has the keys
    bool isInputPaused() const;
    bool pausedByOthers = false;
    void tryGrab(const ref<sceneObject>& objectToGrab, bool fromAfar);
    void equipMeleeWeapon();  // what is in the hands may be a weapon
    void unequipMeleeWeapon();
    bool holdsOnlyShield() const;     // the hand for weapons is free
    bool canFreeHand() const;         // also with a blade in it
    void setHoldEffects(bool state);  // look, cursors, smoke

    // What is held, and how
    enum class holdState { nothing, floating, rail, gear, door, hands };
    void setHoldState(holdState next);                        // writes the flags
    holdState holdStateFor(const sceneObject& object) const;  // when not in the hands
    bool isCarryAllowed(const grabPhysicalObjectSystem& grabbable) const;
    heldObject::holdSettings holdSettingsFor(const grabTarget&);
    holdState currentHoldState = holdState::nothing;
    heldObject held;
    ref<grabPhysicalObjectSystem> currentGrabPhysicalObjectSystem;
    ref<railMechanism> currentRailMechanism;
    ref<movableDoor> currentMovableDoor;
    ref<hingeJoint> currentConfigurableJoint;

    // Before the view
    void beginHoldWithoutHands();
    void beginFloating();
    void updateHoldWithoutHands();
    void updateFloating();
    bool isTooFarAway() const;
    vector3 holdPoint() const;
    vector3 nearestReachable(vector3 target) const;
    vector3 bearerCenter() const;
    void updateHeldRotation();
    vector2 lookDelta() const;
    ref<transform> fixedViewAim() const;      // on a view from the side or from above
    bool isBlockingHit(const rayHit&) const;  // something solid that is neither his own nor what he holds
    void slideOnRail();
    void swingDoor();
    void applyManualRotation();
    vector2 pendingRotation;  // since the last step
    routine resetFixedGrabedTransformPositionRoutine();
    routineSlot setFixedGrabbedTransformRoutine;
    vector3 fixedHoldOffset;  // as the camera sees it
    static float smallestHalfSizeOf(const sceneObject& object);
    float heldRadius = 0;
    float orignalHoldDistance = 0, currentGrabExtraDistance = 0, currentMaxDistanceHeld = 0, railAngle = 0;
    float timer = 0;  ///< Since the grab.

    // What could be taken
    void updateFocus();
    void tryFocus(const ref<sceneObject>& hitObject);
    void loseFocus();
    void resetTargeting();
    void setPhysicalTarget(const ref<sceneObject>& nearest);
    void showNameAndWeight(const ref<sceneObject>& object);
    bool isHeldByBearer(const sceneObject& object) const;
    float grabCostOf(const sceneObject& object) const;
    void updateGrabIcon();
    void updateCenterCursor();
    bool isAimingByKey = false;  // then what is near floats, too
    ref<outlineObjectSystem> currentOutlineObjectSystem;
    ref<sceneObject> outlinedObject;
    void updateOutline();
    bool keyUsesDevice() const;
    bool weigthPanelActive = false, grabObjectIconActive = false;
    ref<sceneObject> smoke;

    // Thrown
    void updateThrowDirection();
    vector3 throwDirection() const;
    void stopCharging();  // nobody will let go of the key
    void updateChargeDisplay();
    void drawArc();
    bool isPowerSliderShown = false;
    vector3 gravityAt(vector3 position) const;  // on what is held, once it flies
    bool isPressConsumed = false;               // it took the thing, or used a device: letting go throws nothing
    vector3 throwObjectDirection;
    bool aimsAtOwnPlatform = false;  // at what the same train takes along
    float inheritedSpeed() const;
    ref<sceneObject> currentObjectToThrow;
    bool carryingPhysicalObjectPreviously = false;
    timestamp lastTimeGrabbedObjectInput;

    // In the hands
    void updateCarriedObject();  // each frame, also for characters led by the AI
    void removedFromScene() override;
    ref<transform> findCarryPoint(bool firstPerson) const;
    ref<transform> referencePoseOf(const grabPhysicalObjectSystem& grabbable, bool firstPerson) const;
    void attachCarriedObject(bool firstPerson);
    void followCarryPoint();
    void turnToThrow();
    vector3 platformVelocity() const;  // of what takes him along: a thing that he lets go goes on with it
    void freeHand();
    ref<transform> transformParentToCarryObjectOutOfPlayerBody;  // goes where his hands are, and is no part of him
    void setHandsOnObject(bool state);
    void setCarryingGait(bool state);
    void ignoreCollisions(const std::vector<ref<collider>>& objectColliders, bool ignored, bool includesBody = true) const;
    bool isCarriedAgain(const std::vector<ref<collider>>& objectColliders) const;
    void moveIntoFreeSpace(sceneObject& thing) const;
    float freeDistance(vector3 from, vector3 movement) const;
    bool wouldLiftBearer(const boxCollider& box) const;
    routine dropObjectRoutine(ref<sceneObject> thing, std::vector<ref<collider>> objectColliders);
    ref<boxCollider> grabbedObjectClonnedCollider() const;
    grabPhysicalObjectSystem::grabPhysicalObjectInfo carryInfo;  // outlives the thing
    std::vector<ref<collider>> grabeObjectColliderList;
    ref<transform> currentReferencePosition;
    std::optional<easedMove> poseEase;       // in first person
    float clonnedColliderDelay = 0;          // seconds until it is enabled
    bool carryingWeaponsPreviously = false;  // until they are drawn again
};

#pragma once
#include "blocks/glide.h"
#include "blocks/moment.h"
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
struct takenThing;

/// A character's hands and will: takes one thing at a time, holds it before the view or carries it in the hands, and drops or
/// throws it. What the thing was before lies in `held`; `letGo` is the one way out, and never refuses.
class grabObjects : public component, public grabObjectsSettings {
public:
    ref<sceneObject> objectHeld;                        ///< Of a character its hips.
    bool grabbed = false;                               ///< It has settled.
    bool regularObject = false, rail = false, gear = false, usingDoor = false;         ///< How it is held.
    bool carryingPhysicalObject = false;                ///< In the hands.
    bool aiming = false, objectFocus = false;           ///< At something far away; at something that can be taken.
    bool rotatingObject = false, holdingLaunchInputActive = false;
    liveFlag grabObjectsInputPaused;                    ///< By others, or while he fights: his keys do nothing.
    bool IKSystemEnabledOnCurrentGrabbedObject = false, carryObjectOutOfPlayerBody = false;
    float holdTimer = 0;                                ///< The charge of a throw.
    float currentObjectWeight = 0;
    ref<sceneObject> currentObjectToGrabFound, currentPhysicalObjectToGrabFound, currentPhysicalObjectGrabbed;
    std::vector<ref<sceneObject>> physicalObjectToGrabFoundList;    ///< Near enough for the hands.

    // Keys
    void inputGrabObject();
    void inputSetAimingState(bool state);               ///< At far things, with empty hands.
    void inputHoldToLaunchObject();
    void inputHoldToThrowObject() { if (!isCarryingMeleeWeapon()) inputHoldToLaunchObject(); }    ///< By the key that strikes with a blade.
    void inputReleaseToLaunchObject();
    void inputSetRotateObjectState(bool rotationEnabled);
    void inputZoomObject(bool zoomIn);
    void inputResetFixedGrabedTransformPosition();

    // Taken and let go
    void grabObject();
    void grabPhysicalObjectExternally(ref<sceneObject> objectToGrab);
    void grabCurrenObject(ref<sceneObject> objectToGrab);
    bool checkTypeObject(ref<sceneObject> objectToCheck);
    void dropObject();                                  ///< Not in the first moment in the hands.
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
    float doubt() const;                                ///< About what the hands would do; a thing to use is meant if there is less about that.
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
    void addForceToLaunchObject();                      ///< The charge grows, each frame.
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
    void stopSetGrabbedObjectClonnedColliderEnabledStateRoutine() { if (clonnedColliderComesIn > 0) setGrabbedObjectClonnedColliderEnabledState(false); }
    void translatePhysicalObject(vector3 worldPosition);
    void stopTranslatePhysicalObject() { slideIntoPose.reset(); }
    void checkPhysicalObjectGrabbedPosition(bool firstPersonActive);
    void keepOrCarryGrabbebObject(bool keepGrabbedObject);
    bool isCarryingPhysicalObject() const { return carryingPhysicalObject; }
    ref<sceneObject> getCurrentPhysicalObjectGrabbed() const { return currentPhysicalObjectGrabbed; }
    ref<transform> getCurrentReferencePosition() const { return currentReferencePosition; }        ///< Its pose in the hand.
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

    void letGo();                                       ///< Whatever is held, at once; called from every way out.
    virtual sceneObject& bearer() const { return object(); }      ///< Before whose view it is held.
    virtual bool alwaysAims() const { return isFirstPersonActive(); }    ///< Without a key: his own eyes do.
    virtual bool hasBarAlways() const { return false; }           ///< For the charge; otherwise while a throw is charged.
    void pullWhereOneLooks(const ref<sceneObject>& thing);
    bool isCharged() const { return currentGrabMode == grabMode::powers && holdTimer > minTimeToIncreaseThrowForce; }

private:
    void forgetDestroyed();
    bool isArmed() const;                               // a firearm has the keys
    bool isInputPaused() const;
    bool pausedByOthers = false;
    void take(const ref<sceneObject>& met, bool fromAfar);
    void arm();                                         // what is in the hands may be a weapon
    void disarm();
    bool holdsOnlyShield() const;                       // the hand for weapons is free
    bool canTakeInHand() const;                         // also with a blade in it
    void showHold(bool state);                          // look, cursors, smoke

    // What is held, and how
    enum class holdings { nothing, floats, rail, gear, door, hands };
    void hold(holdings next);                           // writes the flags
    holdings howToHold(const sceneObject& thing) const;             // when not in the hands
    bool mayCarryNow(const grabPhysicalObjectSystem& thing) const;
    heldObject::terms termsFor(const takenThing&);
    holdings holding = holdings::nothing;
    heldObject held;
    ref<grabPhysicalObjectSystem> currentGrabPhysicalObjectSystem;
    ref<railMechanism> currentRailMechanism;
    ref<movableDoor> currentMovableDoor;
    ref<hingeJoint> currentConfigurableJoint;

    // Before the view
    void beginBeforeView();
    void beginFloating();
    void holdBeforeView();
    void floatBeforeView();
    bool isFarBehind() const;
    vector3 placeAhead() const;
    vector3 reachable(vector3 target) const;
    vector3 middle() const;
    void turnBeforeView();
    vector2 look() const;
    ref<transform> aimPoint() const;                    // on a view from the side or from above
    bool meets(const rayHit&) const;                    // something solid that is neither his own nor what he holds
    void slideOnRail();
    void swingDoor();
    void turnByHand();
    vector2 turnedByHand;                               // since the last step
    routine resetFixedGrabedTransformPositionRoutine();
    routineSlot setFixedGrabbedTransformRoutine;
    vector3 fixedGrabedPosition;                        // as the camera sees it
    static float radiusOf(const sceneObject& thing);
    float heldRadius = 0;
    float orignalHoldDistance = 0, currentGrabExtraDistance = 0, currentMaxDistanceHeld = 0, railAngle = 0;
    float timer = 0;                                    // since it was taken

    // What could be taken
    void scan();
    void focusOn(const ref<sceneObject>& met);
    void loseFocus();
    void offerNothing();
    void choosePhysicalObject(const ref<sceneObject>& nearest);
    void showName(const ref<sceneObject>& thing);
    bool isInOwnTool(const sceneObject& thing) const;
    float doubtAboutTaking(const sceneObject& thing) const;
    void placeIcon();
    void showDot();
    bool aimsPastHands = false;                         // by the key: what is near floats, too
    ref<outlineObjectSystem> currentOutlineObjectSystem;
    ref<sceneObject> outlinedForHands;
    void settleOutline();
    bool isLeftToDevice() const;
    bool weigthPanelActive = false, grabObjectIconActive = false;
    ref<sceneObject> smoke;

    // Thrown
    void findThrowDirection();
    vector3 throwDirection() const;
    void endCharge();                                   // nobody will let go of the key
    void showCharge();
    void drawArc();
    bool barIsShown = false;
    vector3 pullOn(vector3 place) const;                // on what is held, once it flies
    bool pressIsSpent = false;                          // it took the thing, or used a device: letting go throws nothing
    vector3 throwObjectDirection;
    bool aimsAboard = false;                            // at what the same train takes along
    float headStart() const;
    ref<sceneObject> currentObjectToThrow;
    bool carryingPhysicalObjectPreviously = false;
    moment lastTimeGrabbedObjectInput;

    // In the hands
    void keepHands();                                   // each frame, also for characters led by the AI
    void removedFromScene() override;
    ref<transform> placeToCarry(bool firstPerson) const;
    ref<transform> referenceOf(const grabPhysicalObjectSystem& thing, bool firstPerson) const;
    void hangInHands(bool firstPerson);
    void followHands();
    void faceThrow();
    vector3 carriersVelocity() const;                   // of what takes him along: a thing that he lets go goes on with it
    void freeHandOfBlade();
    ref<transform> transformParentToCarryObjectOutOfPlayerBody;         // goes where his hands are, and is no part of him
    void setHandsOnObject(bool state);
    void setMovementWhileCarrying(bool state);
    void passThrough(const std::vector<ref<collider>>& parts, bool state, bool hisBodyToo = true) const;
    bool hasAgain(const std::vector<ref<collider>>& parts) const;
    void bringWithinReach(sceneObject& thing) const;
    float freeWay(vector3 from, vector3 way) const;
    bool wouldRestOnBox(const boxCollider& box) const;
    routine dropObjectRoutine(ref<sceneObject> thing, std::vector<ref<collider>> parts);
    ref<boxCollider> grabbedObjectClonnedCollider() const;
    grabPhysicalObjectSystem::grabPhysicalObjectInfo carriedHow;        // outlives the thing
    std::vector<ref<collider>> grabeObjectColliderList;
    ref<transform> currentReferencePosition;
    std::optional<glide> slideIntoPose;                 // in first person
    float clonnedColliderComesIn = 0;                   // in so many seconds
    bool carryingWeaponsPreviously = false;             // until they are drawn again
};

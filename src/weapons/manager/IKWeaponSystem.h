#pragma once
#include "blocks/timestamp.h"
#include "weapons/manager/IKWeaponSystemSettings.h"
#include "weapons/manager/weaponObjectInfo.h"

/// The rig of one firearm that a character carries: it moves the weapon between its places and says what hands and elbows
/// should hold. The weapons manager decides what happens, `playerWeaponSystem` fires, and the body's `IKSystem` moves the hands.
///
/// One motion moves the weapon at a time. `startMotion` ends the one that runs, and `endMotion` settles what that one stood
/// for, however it ended: a weapon on its way into the hand is in the hand then.
class IKWeaponSystem : public weaponObjectInfo, public IKWeaponSystemSettings {
public:
    // How it is
    bool weaponEnabled = false;   ///< The character has it.
    bool wasRemoved = false;      ///< He had one. What was in it and on it has gone with it.
    bool currentWeapon = false;   ///< It is the chosen one.
    bool carrying = false;        ///< It should be in hand …
    bool carryingWeapon = false;  ///< … and is.
    bool moving = false;          ///< It does not fire.
    bool aiming = false, aimingWeaponInProcess = false;

    bool isBeingDrawnOrKept() const { return moving && !aimingWeaponInProcess; }  ///< Or reloaded or regripped; raising it doesn't count.

    bool surfaceDetected = false;                             ///< Lowered before a wall.
    bool weaponInRunPosition = false, playerRunning = false;  ///< The second: with its own field of view.
    bool playerOnJumpStart = false, playerOnJumpEnd = false;  ///< What the character has reported.
    bool jumpingOnProcess = false, weaponInJumpStart = false, weaponInJumpEnd = false;
    bool crouchingActive = false;
    bool weaponOnRecoil = false, shootAnimatorActive = false;
    bool reloadingWeapon = false, reloadAnimatorActive = false;
    bool actionActive = false, IKPausedOnHandsActive = false;  ///< The hands have let go: for an act, or in a crouch.
    bool cursorHidden = false;
    bool meleeAtacking = false, editingAttachments = false;
    bool weaponUpdateActive = false;
    ref<transform> weaponTransform, mainWeaponMeshTransform;
    ref<transform> currentHeadLookTarget;

    // In one hand, or one of a pair
    bool usingDualWeapon = false, disablingDualWeapon = false, usingRightHandDualWeapon = false, usingWeaponAsOneHandWield = false;
    bool weaponConfiguredAsDualWeapon = false;
    std::string linkedDualWeaponName;

    const shared<IKWeaponInfo>& viewInfo(bool firstPerson) const { return firstPerson ? firstPersonWeaponInfo : thirdPersonWeaponInfo; }

    std::vector<shared<IKWeaponsPosition>> activeHands() const;  ///< Of the body.

    // What it is
    std::string getWeaponName() override { return getWeaponSystemName(); }

    bool isFireWeapon() override { return true; }

    std::string getAmmoText() override;

    int getProjectilesInWeaponMagazine() override { return getProjectilesInMagazine(); }

    std::string getWeaponAmmoName() override { return getWeaponSystemAmmoName(); }

    void setWeaponRemainAmmoAmount(int newRemainAmmoAmount) override { setRemainAmmoAmount(newRemainAmmoAmount); }

    bool isWeaponUseRemainAmmoFromInventoryActive() override { return isUseRemainAmmoFromInventoryActive(); }

    void writeWeaponState(inventoryInfo& item) override;
    void readWeaponState(const inventoryInfo& item) override;
    std::string getWeaponSystemName();
    std::string getWeaponSystemAmmoName();
    int getWeaponSystemKeyNumber();
    int getProjectilesInMagazine();
    bool isCurrentMagazineEmpty();
    bool isRemainAmmoEmpty();
    bool isUseRemainAmmoFromInventoryActive();
    void setRemainAmmoAmount(int newRemainAmmoAmount);
    void setInitialProjectilesInMagazine(int newProjectilesInMagazine);

    // Set-up
    void initializeComponents();  ///< Once.
    void setWeaponSystemManager();
    void checkWeaponBuilder();  ///< Tells one beside it who the manager is.
    void setHandTransform(ref<transform> rightHand, ref<transform> leftHand);

    void setFirstPersonState(bool state) { inFirstPerson = state; }  ///< The manager has hung it up for that view.

    void setPlayer(ref<sceneObject> newPlayer) { player = newPlayer; }

    void attachHolsterPositions(ref<transform> parent);  ///< The places where it hangs move with the body from now on.

    // Had, chosen, seen
    void setWeaponEnabledState(bool state);

    bool isWeaponEnabled() const { return weaponEnabled; }

    void setCurrentWeaponState(bool state);

    bool isCurrentWeapon() const { return currentWeapon; }

    void enableOrDisableWeaponMesh(bool state);
    void setInitialWeaponState();
    void enableOrDisableFirstPersonArms(bool state);
    void enableOrDisableFirstPersonArmsDualWeapons(bool state);

    void enableOrDisableFirstPersonArmsFromEditor(bool state) { enableOrDisableFirstPersonArms(state); }

    void setNewFirstPersonArms(ref<sceneObject> newArms) { firstPersonArms = newArms; }

    // Asked by manager and firearm
    bool weaponCanFire();  ///< Not while it is lowered before a wall in third person.

    bool isUsingDualWeapon() const { return usingDualWeapon || disablingDualWeapon; }

    bool isWeaponMoving() const { return moving; }

    bool isAimingWeaponInProcess() const { return aimingWeaponInProcess; }

    bool isWeaponSurfaceDetected() const { return surfaceDetected; }

    bool isWeaponInRunPosition() const { return weaponInRunPosition; }

    bool isPlayerRunning() const { return playerRunning; }

    void setPlayerRunningState(bool state) { playerRunning = state; }

    bool useRunPositionOnFirstPerson() const { return firstPersonWeaponInfo->useRunPosition; }

    bool useRunPositionOnThirdPerson() const { return thirdPersonWeaponInfo->useRunPosition; }

    bool useNewFovOnRunOnFirstPerson() const { return firstPersonWeaponInfo->useNewFovOnRun; }

    bool useNewFovOnRunOnThirdPerson() const { return thirdPersonWeaponInfo->useNewFovOnRun; }

    bool isWeaponItJumpStart() const { return weaponInJumpStart; }

    bool isWeaponItJumpEnd() const { return weaponInJumpEnd; }

    bool isjumpingOnProcess() const { return jumpingOnProcess; }

    bool weaponUseJumpPositions();

    void setPlayerOnJumpStartState(bool state) { playerOnJumpStart = state; }

    void setPlayerOnJumpEndState(bool state) { playerOnJumpEnd = state; }

    bool isCursorHidden() const { return cursorHidden; }

    void setCursorHiddenState(bool state) { cursorHidden = state; }

    bool isPlayerCarringWeapon() const { return carryingWeapon; }

    bool isWeaponUpdateActive() const { return weaponUpdateActive; }

    bool isUseReticleEnabled();
    bool isUseReticleOnAimingEnabled();

    ref<playerWeaponSystem> getWeaponSystemManager() const { return weaponSystemManager; }

    ref<playerWeaponsManager> getPlayerWeaponsManager() const { return weaponsManager; }

    void setLastTimeMoved() { lastTimeMoved.setToNow(); }

    // What it does by itself while it is the current one: lowered before walls, swung on the run, in jumps, in a crouch
    void activateWeaponUpdate();
    void stopActivateWeaponUpdate();
    void updateWeaponState();  ///< One step of it.
    void walkOrSurfaceCollision(bool surfaceFound);
    void walkOrRunWeaponPosition(bool inRunPosition);
    void setJumpStatetWeaponPosition(bool isJumpStart, bool isJumpEnd);
    void setCrouchStatetWeaponPosition(bool state);
    void resetOtherWeaponsStates();
    void disableOtherWeaponsStates();
    void stopWeaponMovement();  ///< The motion counts as done.
    void snapToTarget();        ///< The weapon is where it was going: nobody moves it for a while.
    void setPlayerControllerMovementValues();
    void setPlayerControllerMovementOriginalValues();
    void setWeaponRegularCursorState(bool firstPersonActive);
    void checkCursorState(bool firstPersonActive);

    // Taken out, aimed and put away by the hands
    void drawOrKeepWeaponThirdPerson(bool draws);
    void placeWeaponDirectlyOnDrawHand(bool draws);
    void aimOrDrawWeaponThirdPerson(bool aims);
    void checkWeaponSidePosition();
    void setWeaponParent(bool isInUse);           ///< With the body while it is in use.
    bool isDeactivateIKIfNotAimingActive();       ///< It rides in the hand that drew it until it is aimed …
    bool checkIfDeactivateIKIfNotAimingActive();  ///< … as all do in a crouch.

    // Before the camera
    void drawOrKeepWeaponFirstPerson(bool state);
    void aimOrDrawWeaponFirstPerson(bool state);
    void resetWeaponPositionInFirstPerson();

    // At once
    void quickDrawWeaponThirdPerson();

    void quickDrawWeaponThirdPersonAction() { quickDrawWeaponThirdPerson(); }

    void quickKeepWeaponThirdPerson();
    void quickKeepWeaponThirdPersonAction();
    void quickKeepWeaponFirstPerson();

    // Hands and elbows
    void setHandsIKTargetValue(float leftValue, float rightValue);
    void setElbowsIKTargetValue(float leftValue, float rightValue);
    void setIKWeight(float leftValue, float rightValue);  ///< At once.
    void resetElbowIKPositions();
    bool isWeaponHandsOnPositionToAim();
    bool isRightWeaponHandOnPositionToAim();
    bool isLeftWeaponHandOnPositionToAim();
    void checkDeactivateIKIfNotAiming();
    void adjustWeaponPositionToDeactivateIKOnHands();
    void releaseHandsForAction();  ///< Hands that have just taken it let go again if an act needs them.

    // Let go of and taken back while the character acts or crouches
    void enableOrDisableIKOnWeaponsDuringAction(bool state);

    void stopEnableOrDisableIKOnWeaponsDuringActionRoutine() {
        if (motion == motionType::regrip) endMotion();
    }

    void enableOrDisableIKOnHands(bool state);
    void setActionActiveState(bool state);
    void setReloadingWithAnimationActiveState(bool state);
    void setDeactivateIKIfNotAimingState(bool state);

    void setIKPausedOnHandsActiveState(bool state) { IKPausedOnHandsActive = state; }

    void setWeaponMovingState(bool state) { moving = state; }

    void activateCustomAction(const std::string& actionName);

    // Reloading
    void reloadWeaponFirstPerson();
    bool isReloadingWeapon();
    void checkIdleAnimatorState(bool state);
    void checkWalkAnimatorState(bool state);
    void checkRunAnimatorState(bool state);
    void checkReloadAnimatorState(bool state);
    void reloadAnimatorStateComplete();
    void setNewReloadTimeFirstPerson(float newValue);
    void reloadSingleProjectile();
    void pauseOrResumePlaySoundOnWeapon(bool state);
    void placeMagazineInPlayerHand(ref<transform> magazineTransform, ref<transform> magazineInHandTransform);

    // Recoil and shakes
    void startRecoil(bool isThirdPersonView);
    void startRecoilFromExternalFunction();
    void endRecoil(bool isThirdPersonView);  ///< Back to where it was.

    void setWeaponHasRecoilState(bool state) { thirdPersonWeaponInfo->weaponHasRecoil = firstPersonWeaponInfo->weaponHasRecoil = state; }

    bool isWeaponOnRecoil() const { return weaponOnRecoil; }

    void checkShootAnimatorState(bool state);
    void shootAnimatorStateComplete();
    void setShotCameraNoise();
    void checkWeaponCameraShake();

    // A blow with it
    void walkOrMeleeAttackWeaponPosition();
    void checkMeleeAttackExternally();  ///< The clip of the act has come to the blow.
    void checkMeleeAttackDamage();
    void checkMeleeAttackShakeInfo();

    bool isMeleeAtacking() const { return meleeAtacking; }

    void setUseShotShakeState(bool state) { useShotShakeInFirstPerson = useShotShakeInThirdPerson = state; }

    void setCameraPositionMouseWheelEnabledState(bool state);

    void setAimFovValue(float newValue) { aimFovValue = newValue; }  ///< For scopes.

    // Its attachments, and how it is held up while they are changed
    void setWeaponAttachmentSystem(ref<weaponAttachmentSystem> attachmentSystem);

    void removeAttachmentSystem() { setWeaponAttachmentSystem(nullptr); }

    ref<weaponAttachmentSystem> getWeaponAttachmentSystem() const { return mainWeaponAttachmentSystem; }

    void checkIfWeaponAttachmentAssigned();  ///< Finds those below it.

    void selectAttachmentSystemOnEditor() {}

    bool pickupAttachment(const std::string& attachmentName);
    void enableAllAttachments();
    bool checkAttachmentsHUD();
    void checkSniperSightUsedOnWeapon(bool state);
    void enableOrDisableEditAttachment(bool state);
    void quickEnableOrDisableEditAttachment(bool state);
    void stopEditAttachment();  ///< At once; all is as before.
    void moveHandForAttachment();
    bool checkIfIKHandsIsActive();
    ref<transform> getThirdPersonAttachmentCameraPosition() const;
    void setUsingSecondPositionHandState(bool state);
    void setNewSecondPositionHandTransformFirstPerson(ref<transform> newTransform);
    void setNewSecondPositionHandTransformThirdPerson(ref<transform> newTransform);
    void checkHandsPosition();  ///< The free hand rests where it should.

    // Sway: where to, once a step; the way there, each frame
    void setWeaponSway(float mouseX, float mouseY, float vertical, float horizontal, bool running, bool shooting, bool onGround,
            bool externalShakingActive, bool usingDevice, bool isThirdPersonView, bool canMove);
    void applySway();
    void setCurrentSwayInfo(bool isWalking);  ///< True: of walking.
    vector3 getSwayPosition(vector3 speed, vector3 amount, float multiplier);
    void resetSwayValue();
    void stopResetSwayValue();
    void checkIfResetWeaponSway();

    void setWeaponSwayPausedState(bool state) { weaponSwayPaused = state; }

    void setWeaponMeshPositionRotation(ref<transform> referenceTransform);
    void stopSetWeaponMeshPositionRotation();
    void resetWeaponMeshTransform();

    // In one hand
    bool drawsWithRightHand() const;

    bool canBeHeldIn(bool right) const {
        return !(right ? thirdPersonWeaponInfo->rightHandDualWeaopnInfo : thirdPersonWeaponInfo->leftHandDualWeaponInfo).handsInfo.empty();
    }

    void setUsingDualWeaponState(bool state);

    void disableUsingDualWeaponState() { disablingDualWeapon = true; }

    void setDisablingDualWeaponState(bool state) { disablingDualWeapon = state; }

    void setUsingRightHandDualWeaponState(bool state);

    bool isQuickDrawKeepDualWeaponActive() const { return dualInfoOf(*thirdPersonWeaponInfo).useQuickDrawKeepWeapon; }

    void setWeaponConfiguredAsDualWepaonState(bool state, const std::string& newWeaponName);

    bool isWeaponConfiguredAsDualWepaon() const { return weaponConfiguredAsDualWeapon; }

    std::string getLinkedDualWeaponName() const { return linkedDualWeaponName; }

    void setCurrentWeaponAsOneHandWield();
    void setCurrentWeaponAsTwoHandsWield();

    bool getUsingWeaponAsOneHandWieldState() const { return usingWeaponAsOneHandWield; }

    // For tools: things made of it, and places carried from one weapon to another
    void createWeaponTemplate();

    void removeWeaponRegularPickup() { weaponTemplateModel = nullptr; }

    void assignWeaponTemplate();
    void createInventoryWeapon();
    void createInventoryWeaponExternally(const std::string& newWeaponName, ref<texture> newWeaponIconTexture);
    void createInventoryWeaponAmmo();
    void createInventoryWeaponAmmoExternally(const std::string& newWeaponAmmoName);
    void copyTransformValuesToBuffer(ref<transform> transformToCopyValues);
    void pasteTransformValuesToBuffer(ref<transform> transformToPasteValues);

    void selectWeaponAnimator() {}

private:
    void created() override;
    void switchedOff() override;

    // What moves the weapon
    enum class motionType {
        none,
        drawOrKeep,  // out of the holster or back
        aim,         // up or down
        stance,      // walk, run, lowered, crouch
        jump,
        recoil,
        reload,
        changeHands,  // one hand or two
        meleeAttack,
        edit,   // held up for its attachments
        regrip  // the hands after an act
    };
    void startMotion(motionType next, routine newRoutine);  // in place of the one that runs
    void endMotion();                                       // by itself or cut off: it counts as done
    void finishDrawOrKeep();                                // in hand, or on its holster
    void updateGrip();                                      // for how it is held
    void releaseElbows();
    bool isAttachedToHand() const;  // on its bone, and needs no IK
    motionType motion = motionType::none;
    bool motionEndsInHand = false;  // else on its holster
    routineSlot weaponMovement;

    // Ways to a pose, to be awaited. Without speed they are there at once
    void setTargetPose(const ref<transform>& target);    // where the weapon goes; without a target it stays
    void placeAt(const ref<transform>& target);          // at once, if any
    routine moveWeaponToPositionRoutine(float rate);     // evenly, at a rate
    routine easeTo(ref<transform> target, float speed);  // metres a second
    routine followSpline(ref<BezierSpline> spline, float duration, float rotationSpeed, bool backward);
    vector3 weaponPositionTarget;
    rotation weaponRotationTarget;

    bool inFirstPerson = false;  // where it hangs; the camera is ahead of it while the view changes

    // Where its places and its hands stand. Held in one hand it has the places of that hand, but hands only as one of a pair
    dualWeaponInfo& dualInfoOf(IKWeaponInfo& info) const {
        return usingRightHandDualWeapon ? info.rightHandDualWeaopnInfo : info.leftHandDualWeaponInfo;
    }

    weaponPoses& poses(bool firstPerson) const;
    std::vector<shared<IKWeaponsPosition>> drawingHands() const;

    bool isOneOfPair() const { return isUsingDualWeapon() && !usingWeaponAsOneHandWield; }

    ref<transform> carryPosition(bool firstPerson) const;  // not aimed

    // By itself
    routine updateWeaponRoutine();
    routine weaponEndJumpRoutine(float movementSpeed, float delayAtJumpEnd);
    void updateThirdPersonStance();
    void updateFirstPersonStance();
    bool isSurfaceAhead(bool firstPerson) const;
    bool hasNotFiredFor(float time) const;
    routineSlot updateRoutine;
    timestamp lastTimeWeaponActive, lastTimeMoved;
    bool startInitialized = false, componentsInitialized = false;
    shared<inventoryInfo> defaultWeaponState;  // what is in it when nobody has had it

    // By the hands
    routine drawOrKeepWeaponThirdPersonRoutine();
    routine placeWeaponDirectlyOnDrawHandRoutine();
    routine aimOrDrawWeaponThirdPersonRoutine();
    bool beginDrawOrKeep(bool draws);   // false: it hangs there already
    void clearRunWallAndMeleeStates();  // of run, wall and blow; cursor and speeds fit how it is held now
    void returnToCarryPosition();
    void takeFromHolster();
    bool isHandIKActive() const;
    routine waitForHandRelease();
    void placeOnHolster();  // and the hands let go
    void attachToHand();    // on the bone of the hand that drew it, which needs no IK for that
    void finishDrawThirdPerson();
    void attachTo(const ref<transform>& parent);
    void holdWithDrawingHand();  // the other one joins it later
    void switchToHandIK();       // the hand holds what has ridden on it
    routine setWeaponParentRoutine(bool isInUse);
    routineSlot setParentRoutine;

    // Before the camera
    routine drawOrKeepWeaponFirstPersonRoutine();
    routine aimOrDrawWeaponFirstPersonRoutine();
    void finishDrawOrKeepFirstPerson();
    void completeReload();

    // One hand or two
    routine setCurrentWeaponAsOneHandWieldRoutine();
    routine setCurrentWeaponAsTwoHandsWieldRoutine();

    // The hands during acts
    void setHandIKActive(bool state);
    void alignGripToPalm();
    routine regripRoutine();
    bool handsBusyWithAct = false;

    // A blow
    routine weaponStartMeleeAttack(float movementSpeed, float delayEndMeleeAttack);

    // Held up for its attachments
    routine editPoseRoutine(bool state);
    routine moveHandForAttachmentRoutine();
    vector3 retargetLeftHand(bool firstPerson);
    void snapLeftHand(bool firstPerson);
    ref<transform> currentMeleeAttackPositionTransform, currentEditAttachmentPositionTransform;
    routineSlot handAttachmentRoutine;

    routine reloadRoutine();
    routine recoilMovementBack(bool isThirdPersonView);  // and forward again
    routine recoilMovementForward(bool isThirdPersonView);
    ref<transform> recoilTarget(bool isThirdPersonView, bool isKickedBack) const;

    // Sway
    routine resetSwayValueRoutine();
    routine setWeaponMeshPositionRotationRoutine(vector3 targetPosition, rotation targetRotation);
    routineSlot swayValueRoutine;
    bool resetingWeaponSwayValue = false, weaponSwayPaused = false, currentlyUsingSway = false, idleActive = false, playerMoving = false;
    bool movementNotActive = false, cameraRotationNotActive = false;
    const weaponSwayInfo* currentSwayInfo = nullptr;
    timestamp lastTimePlayerMoving;
    vector3 mainSwayTargetPosition, swayTilt;  // where the mesh is going
    rotation swayTargetRotation;
    float currentSwayPositionSmooth = 0, currentSwayRotationSmooth = 0;  // and how fast; 0: it stays
};

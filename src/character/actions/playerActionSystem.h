#pragma once
#include "blocks/timestamp.h"
#include "character/actions/actionSystem.h"
#include "platform/reflection/liveFlag.h"
#include "platform/time/routine.h"

class AINavMesh;
class headBob;
class headTrack;
class health;
class handsOnSurfaceIKSystem;
class IKFootSystem;
class menuPause;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerNavMeshSystem;
class playerWeaponsManager;
class remoteEventSystem;
class usingDevicesSystem;

/// Plays the actions of a character: those that places around it offer, and its own by name. One action at a time; whatever cuts
/// it short, `resumePlayer` alone gives the character back, whole.
///
/// An action is offered (…Offers.cpp), perhaps walked to (…Walk.cpp), prepared and played step by step (…Playback.cpp,
/// …Events.cpp). Meanwhile the body is held (…Pause.cpp), and what cannot be held is saved (…SavedState.cpp).
class playerActionSystem : public component {
public:
    struct customActionStateInfo {
        std::string Name, categoryName;
        bool stateEnabled = true;
        ref<actionSystem> mainActionSystem;
        bool useRandomActionSystemList = false;
        std::vector<ref<actionSystem>> randomActionSystemList;
        bool followActionsOrder = false;  ///< One after the other, not by chance.
        int currentActionIndex = 0;
        bool useActionOnAir = false;
        ref<actionSystem> mainActionSystemOnAir;
        bool canInterruptOtherActionActive = false;
        std::vector<std::string> actionListToInterrupt;
        bool useCategoryToCheckInterrupt = false;
        std::vector<std::string> actionCategoryListToInterrupt;
        event<> eventOnInterrupOtherActionActive;
        bool canForceInterruptOtherActionActive = false;
        bool useEventOnInterruptedAction = false;
        event<> eventOnInterruptedAction;
        bool useProbabilityToActivateAction = false;
        float probablityToActivateAction = 0;  ///< 0 to 1.
        bool checkLockedCameraState = false, lockedCameraState = false;
        bool checkAimingState = false, aimingState = false;
    };

    struct customActionStateCategoryInfo {
        std::string Name;
        std::vector<shared<customActionStateInfo>> actionStateInfoList;
    };

    struct customActionStateInfoDictionary {
        std::string Name;
        int categoryIndex = 0, actionIndex = 0;
    };

    struct actionStateInfo {
        std::string Name;
        bool stateActive = false;
        event<> eventToActivateState, eventToDeactivateState;
    };

    // How the animator calls things
    std::string actionActiveAnimatorName = "Action Active", actionIDAnimatorName = "Action ID";
    std::string actionActiveUpperBodyAnimatorName = "Action Active Upper Body";
    std::string horizontalAnimatorName = "Horizontal Action", verticalAnimatorName = "Vertical Action";
    std::string rawHorizontalAnimatorName = "Raw Horizontal Action", rawVerticalAnimatorName = "Raw Vertical Action";
    std::string lastHorizontalDirectionAnimatorName = "Last Horizontal Direction",
                lastVerticalDirectionAnimatorName = "Last Vertical Direction";
    std::string disableHasExitTimeAnimatorName = "Disable Has Exit Time State";
    float inputLerpSpeed = 0.1f;
    int actionsLayerIndex = 0;

    // The actions of this character
    bool customActionStatesEnabled = true;
    bool setCurrentActionSystemManually = false;
    ref<actionSystem> currentActionSystemToSetManually;  ///< Offered at the start.
    bool changeCameraViewToThirdPersonOnActionOnAnyAction = false;
    std::vector<shared<actionStateInfo>> actionStateInfoList;
    std::vector<shared<customActionStateInfo>> customActionStateInfoList;  ///< Where there are no categories.
    std::vector<shared<customActionStateCategoryInfo>> customActionStateCategoryInfoList;
    std::vector<customActionStateInfoDictionary> customActionStateInfoDictionaryList;
    bool pauseInputListDuringActionActiveAlways = true;
    std::vector<shared<inputToPauseOnActionIfo>> inputToPauseOnActionIfoList;
    event<> eventOnStartAction, eventOnEndAction;
    bool useEventOnActionDetected = false;
    event<> eventOnActionDetected;
    bool showDebugPrint = false;

    // Its parts; some may be missing
    ref<transform> playerTransform;
    ref<animator> mainAnimator;
    ref<playerController> mainPlayerController;
    ref<playerCamera> mainPlayerCamera;
    ref<collider> mainCollider;
    ref<headBob> mainHeadbob;
    ref<headTrack> mainHeadTrack;
    ref<playerInputManager> mainPlayerInputManager;
    ref<IKFootSystem> mainIKFootSystem;
    ref<handsOnSurfaceIKSystem> mainHandsOnSurfaceIKSystem;
    ref<remoteEventSystem> mainRemoteEventSystem;
    ref<menuPause> pauseManager;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<otherPowers> mainOtherPowers;
    ref<usingDevicesSystem> mainUsingDevicesSystem;
    ref<playerNavMeshSystem> mainPlayerNavMeshSystem;
    ref<AINavMesh> mainAINavmesh;  ///< Only NPCs have one.
    ref<health> mainHealth;

    // What it does now. Only `setState` writes the flags up to `waitingForNextPlayerInput`
    bool actionFound = false;            ///< An action is offered or under way.
    liveFlag actionActive;               ///< It has the character.
    bool checkConditionsActive = false;  ///< It waits for its condition.
    bool walkingToDirectionActive = false, rotatingTowardFacingDirection = false;
    bool playingAnimation = false, startAction = false;  ///< The animation runs; its time is counted.
    bool currentAnimationChecked = false;                ///< The step is over.
    bool waitingForNextPlayerInput = false;
    bool pausePlayerActivated = false;  ///< `savedState` is set.
    bool customActionActive = false;
    std::string currentCustomActionName, currentActionName, currentActionCategoryActive;
    ref<actionSystem> currentActionSystem;
    ref<sceneObject> currentActionSystemSceneObject;
    ref<transform> currentActionSystemTransform;
    shared<actionInfo> currentActionInfo;
    int currentActionInfoIndex = 0;
    bool actionFoundWaitingToPlayerResume = false;
    ref<actionSystem> actionFoundWaitingResume;  ///< Offered meanwhile.
    std::vector<ref<actionSystem>> actionSystemListStoredToPlay;
    bool activateCustomActionsPaused = false;  ///< By the scene, until it says otherwise.
    float currentAngleWithTarget = 0, currentDistanceToTarget = 0;
    vector3 currentWalkDirection;
    bool navmeshUsedOnAction = false, navmeshPreviouslyActive = false;
    bool usingAINavmesh = false;  ///< It is an NPC.

    // The stick in the animation
    bool actionMovementInputActive = false, readInputValuesForActionSystemActiveState = false;
    float horizontalInput = 0, verticalInput = 0;
    int rawHorizontalInput = 0, rawVerticalInput = 0;
    vector2 axisValues, rawAxisValues;
    int lastHorizontalDirection = 0, lastVerticalDirection = 0;  ///< -1 or 1 from the first push on.

    // By name
    void activateCustomAction(const std::string& actionName);
    void forceActivateCustomAction(const std::string& actionName);
    void stopCustomAction(const std::string& actionName);
    bool isCustomActionWaiting(const std::string& actionName) const;  ///< For the end of the action that is on.
    void checkCustomActionToActivate(int categoryIndex, int actionIndex);

    void setActivateCustomActionsPausedState(bool state) { activateCustomActionsPaused = state; }

    void enableCustomActionByName(const std::string& actionName) { enableOrDisableCustomActionByName(actionName, true); }

    void disableCustomActionByName(const std::string& actionName) { enableOrDisableCustomActionByName(actionName, false); }

    void enableOrDisableCustomActionByName(const std::string& actionName, bool state);
    void setCustomActionTransform(const std::string& actionName, ref<transform> newTransform);

    // Offered by places
    void setPlayerActionActive(ref<actionSystem> newActionSystem);
    void setPlayerActionDeactivate(ref<actionSystem> newActionSystem);
    void setPlayerActionDeactivate();
    void removeActionFoundWaitingToPlayerResume();
    bool canPlayAnimation();
    bool checkConditionsToPlayAnimation() const;
    void playCurrentAnimation();
    void forcePlayCurrentAnimation(int newCurrentActionInfoIndex);
    void inputPlayCurrentAnimation();
    void checkDestroyAction();
    void checkRemoveAction();

    // Playing
    void playAnimation();
    void activateAnimation();
    void stopPlayAnimationRoutine();
    void updateActionRootMotion();  ///< Once in each animation pass, after the controller has moved the body.
    void matchTarget(vector3 matchPosition, rotation matchRotation, matchedPart avatarTarget, vector3 positionWeightMask,
            float rotationWeightMask, float normalizedStartTime, float normalizedEndTime);
    void checkActionEventInfoList();
    void stopCheckActionEventInfoList();
    void checkSetObjectParent();
    void stopCheckSetObjectParent();
    void checkSetActionState();
    void checkDisableHasExitTimeAnimator();
    void getInputValuesForActionSystem();
    void updateAnimatorParemeters();

    void setReadInputValuesForActionSystemActiveState(bool state) { readInputValuesForActionSystemActiveState = state; }

    void setActionMovementInputActiveState(bool state) { actionMovementInputActive = state; }

    void setLastHorizontalDirectionValue(int newValue) { lastHorizontalDirection = newValue; }

    void setLastVerticalDirectionValue(int newValue) { lastVerticalDirection = newValue; }

    void updateLastDirectionValues();
    void setNewActionIDExternally(int newValue);

    // Walking to a place
    void setPlayerWalkState(bool playAnimationAtEnd);  ///< True: afterwards, when the animation is over.
    void stopSetPlayerWalkState();

    // Taking the character, and giving it back
    void pausePlayer();
    void resumePlayer();
    void stopAllActions();
    void checkIfEventOnStopAction();
    void checkIfPauseInputListDuringActionActive(bool state);
    void checkInputListToPauseDuringAction(const std::vector<shared<inputToPauseOnActionIfo>>& inputList, bool state);
    void updateCurrentInputList();
    void inputCheckIfResumePlayerOnJump();
    void resetAllActionStates();

    std::string getCurrentActionName() const { return currentActionName; }

    std::string getCurrentActionCategoryActive() const { return currentActionCategoryActive; }

    ref<actionSystem> getCurrentActionSystem() const { return currentActionSystem; }

    bool isActionActive() const { return actionActive; }

    bool isPlayerWalkingToDirectionActive() const { return walkingToDirectionActive; }

    bool isRotatingTowardFacingDirection() const { return rotatingTowardFacingDirection; }

    void setActionFoundState(bool newState);

    // For tools.
    void updateActionList(bool updatingListIngame);
    void checkActions();

protected:
    void created() override;
    void start() override;
    void step() override;
    void lateFrame() override;
    void switchedOff() override;

private:
    /// From `walkingAway` on the character is the action's; at `stepEnded` the step is over, but he is not free.
    enum class phase { none, offered, awaitingCondition, walkingThere, walkingAway, turning, preparing, playing, stepEnded, awaitingInput };
    void setState(phase);
    phase currentState = phase::none;

    // Choosing
    bool isBusy() const { return currentState >= phase::walkingThere; }

    shared<customActionStateInfo> findCustomAction(const std::string& name) const;
    shared<customActionStateInfo> customActionOf(const ref<actionSystem>&) const;
    bool fitsCameraAndAim(const customActionStateInfo&) const;
    void tryCustomAction(const std::string& name, bool forced);
    ref<actionSystem> chooseCustomAction(shared<customActionStateInfo>);
    void offerOrStart(ref<actionSystem>, bool forced);  // starts, queues or refuses
    void setWaitingAction(ref<actionSystem>);           // until the running action is over
    void offerWaitingAction();
    void offerNearbyAction();  // when nothing else is on
    void withdrawOffer();
    void refreshNearbyActions();
    void setCurrentAction(ref<actionSystem>);
    void loadCurrentStep();
    void playWhenReady();
    void playStep(int index);  // of the action that is on
    void stopStepRoutines();   // the character stays held for the next one
    void forgetCurrentAction();
    void leaveAndPlayNext(actionSystem& removed, const actionInfo& lastStep);
    bool canPlayStep(const actionSystem&, const actionInfo&);
    bool conditionHolds(const actionInfo&) const;
    bool playsInThisView(const actionSystem&) const;
    bool canInterrupt(const actionSystem& newAction) const;
    bool needsInterruptEvents(actionSystem& newAction) const;
    void callInterruptEvents(ref<actionSystem> newAction, ref<actionSystem> interrupted);
    void logDebug(const std::string& text) const;

    struct {
        ref<actionSystem> system;
        shared<actionInfo> step;
    } lastEndedAction;  // what is over, and what to do with it; an event may have begun the next action by now

    std::vector<ref<actionSystem>> nearbyActions;  // the newest is on offer
    bool nearbyActionsStale = false;               // areas miss a capsule that was off, so these must be found anew
    bool currentStepBlocksOthers = false;
    shared<customActionStateInfo> lastCustomAction;  // several names may play one action

    // Playing
    routine playAnimationRoutine();
    routine turnToFacingDirection();
    routine moveToTarget(ref<transform> movedTransform, ref<transform> target, float speed, bool inLocalSpace);
    routine checkActionEventInfoListRoutine();
    routine checkSetObjectParentRoutine();
    routine pulseDisableExitTime();
    routine offerInitialAction();
    void callEvents(const actionInfo::eventInfo&);
    void startStepAnimation();
    void applyRootMotion();
    vector3 collideAndSlide(vector3 movement) const;
    void alignWithTarget();
    void endStepIfOver();
    void endStep();
    void stopStepAnimation();
    void endAction();  // it has played to its end
    void rewindEndedAction();
    float stepDuration() const;  // seconds at the animation's own speed
    routineSlot animationRoutine, eventInfoListRoutine, objectParentRoutine, disableHasExitTimeRoutine, initialOfferRoutine;
    double lastTimeAnimationPlayed = 0;

    // Walking
    routine setPlayerWalkStateRoutine(bool playAnimationAtEnd);
    void startNavigation();
    void stopNavigation();
    void restoreNavigation();  // as it was before the first walk, however the action ended
    void finishWalk(bool walkedAway);

    struct {
        shared<actionInfo> actionStep;
        bool strafingWasFree = false;
    } walk;  // under way while it has a step

    routineSlot playerWalkRoutine;

    // The body, held for a step; and what cannot be held, kept from before the first walk or turn until the end
    void holdForStep();
    void holdMovement();
    void releaseController();
    void releaseCharacter(const actionInfo& lastStep, bool alive);
    void interruptAction();
    void cleanUpInterruptedStep();
    void callStopEvents(shared<actionInfo>);
    void resumeAI(const actionInfo& lastStep);
    void stopIfInAir();
    void saveCrouchAndAI();
    void prepareCharacter();
    void restoreCharacterState(const actionInfo& lastStep, bool alive);
    void leaveFirstPersonView();
    void applyCameraState();
    void restoreCamera(const actionInfo& lastStep);
    void dropOrKeepGrabbedObject();
    void suspendWeaponsAndPowers();
    void restoreWeaponsAndPowers();
    void forgetSuspendedWeapons();
    routine callEventAfterResume(ref<actionSystem>);

    struct {
        ref<actionSystem> heldForSystem;  // for which the body is held
        bool isLaterStep = false;         // it follows another one of its action by itself
        bool playerCrouchingPreviously = false, restoresCrouch = false;
        bool firstPersonViewPreviouslyActive = false;
        std::string previousCameraStateName, actionCameraStateName;  // once it is over; during it
        bool holdsCameraState = false;                               // else the action leaves one behind
        bool colliderStaysOff = false, hasPausedAI = false, resumesAI = false;
        bool dropGrabbedObjectsOnActionActivatedPreviously = false;
        std::vector<shared<inputToPauseOnActionIfo>> pausedInput;
    } savedState;

    struct {
        bool carryingWeaponsPreviously = false, drawsWeapons = false, drawsMeleeWeapon = false, weaponIKDisabled = false,
             usingPowersPreviosly = false;
    } suspendedWeapons;

    timestamp lastTimePlayerOnGround;

    struct {
        int active, id, activeUpperBody, horizontal, vertical, rawHorizontal, rawVertical, lastHorizontal, lastVertical, disableExitTime;
    } animatorParameters{};
};

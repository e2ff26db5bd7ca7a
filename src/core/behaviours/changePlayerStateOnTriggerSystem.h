#pragma once
#include "core/eventParameters.h"
#include "core/replaceParentByBody.h"
#include "platform/scene/component.h"

class grabObjects;
class gravitySystem;
class otherPowers;
class playerAbilitiesSystem;
class playerCamera;
class playerComponentsManager;
class playerController;
class playerInputManager;
class playerStatesManager;
class playerWeaponsManager;
class remoteEventSystem;
class setGravity;

/// Changes whatever is flagged about one character, all at once: how it moves, looks, is armed and pulled. A trigger names the
/// character first, then calls `changePlayerState`. What stands below a flag belongs to it.
class changePlayerStateOnTriggerSystem : public component {
public:
    bool changePlayerStatesEnabled = true;
    bool disableTriggerAfterEnter = false;

    bool changePlayerMode = false;
    std::string playerModeName;
    bool setJumpEnabledState = false;
    bool jumpEnabledState = false;
    bool setDoubleJumpState = false;
    bool doubleJumpState = false;

    bool setCameraViewState = false;
    bool setCameraToFirstPerson = false;
    bool setActionToChangeBetweenViewsState = false;
    bool actionToChangeBetweenViewsState = false;
    bool setCameraStateName = false;  ///< In third person only.
    std::string cameraStateName;
    bool resetCameraRotationState = false;

    bool drawWeapon = false;
    bool drawCurrentWeapon = false, drawCertainWeapon = false;
    std::string weaponNameToDraw;
    bool keepWeapon = false;
    bool setCarryWeaponOnLowerPositionState = false;
    bool carryWeaponOnLowerPositionState = false;
    bool setCanFireWeaponsState = false;
    bool canFireWeaponsState = false;

    bool setGravityPowerState = false;
    bool gravityPowerState = false;
    bool setZeroGravityModeState = false;
    bool zeroGravityModeState = false;
    bool setFreeFloatingModeState = false;
    bool freeFloatingModeState = false;
    bool setGravityDirection = false;  ///< As if it had entered that zone.
    ref<setGravity> setGravityManager;

    bool setPlayerInputActionState = false;
    bool playerInputActionState = false;
    std::string multiAxesInputName, axesInputName;

    bool setUseLookTargetIconState = false;
    bool useLookTargetIconState = false;
    bool setLookAtPointState = false;
    bool lookAtPointState = false;
    ref<transform> pointToLook;
    bool setMaxDistanceToFindTarget = false;
    float maxDistanceToFindTarget = 0;
    bool setLookAtPointSpeed = false;
    float lookAtPointSpeed = 0;
    bool useDurationToLookAtPoint = false;  ///< So long the player cannot look elsewhere.
    float durationToLookAtPoint = 0;
    bool enableLookAtPointStateAfterDuration = false;
    bool setOriginalUseLookTargetIconState = false;
    bool setCameraZoomState = false;
    bool cameraZoomState = false;
    bool useCameraZoomDuration = false;
    float cameraZoomDuration = 0;
    bool enableCameraZoonInputAfterDuration = false;
    bool setTransparentSurfaceDetectionState = false;
    bool transparentSurfaceDetectionState = false;

    bool setSprintEnabledState = false;
    bool sprintEnabledState = false, setOriginalSprintEnabledState = false;
    bool setWalkSpeedValue = false;
    float walkSpeedValue = 0;
    bool setOriginalWalkSpeedValue = false;
    bool setIncreaseWalkSpeedEnabled = false;
    bool increaseWalkSpeedEnabled = false, setOriginalIncreaseWalkSpeedEnabledValue = false;
    bool setIncreaseWalkSpeedValue = false;
    float increaseWalkSpeedValue = 0;
    bool setStairsAdherenceValue = false;
    float stairsMaxValue = 0.25f, stairsMinValue = 0.2f, stairsGroundAdherence = 8;
    bool changeRootMotionActive = false;
    bool useRootMotionActive = true;

    bool setAbility = false;
    std::string abilityNameToSet;
    bool setCurrentPower = false;
    std::string currentPowerName;

    bool useRemoteEventOnObjectsFound = false;  ///< On the character.
    std::vector<std::string> removeEventNameList;
    bool useEventOnTrigger = false;
    event<> eventOnTrigger;
    bool sendPlayerOnEvent = false;
    eventParameters::eventToCallWithSceneObject playerSendEvent;
    bool setPlayerManually = false;
    ref<sceneObject> playerToConfigure;
    ref<sceneObject> currentPlayer;

    void setCurrentPlayer(ref<sceneObject> player) { replaceParentByBody(currentPlayer = player); }

    void changePlayerState();

private:
    void dataLoaded() override {
        if (setPlayerManually) setCurrentPlayer(playerToConfigure);
    }

    bool findComponents();
    void changeJumps() const;
    void changeView() const;
    void changeWeapons() const;
    void changeGravity() const;
    void changeLookAndZoom() const;
    void applyLookAtPoint() const;
    void applyZoom() const;
    void changeLocomotion() const;
    void changePowers() const;
    void callEvents();

    ref<playerComponentsManager> mainPlayerComponentsManager;  // this and the rest belong to the character; some may be missing
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<gravitySystem> gravityManager;
    ref<playerInputManager> playerInput;
    ref<grabObjects> grabObjectsManager;
    ref<playerAbilitiesSystem> mainPlayerAbilitySystem;
    ref<remoteEventSystem> currentRemoteEventSystem;
    ref<otherPowers> mainOtherPowers;
    ref<playerStatesManager> mainPlayerStatesManager;
};

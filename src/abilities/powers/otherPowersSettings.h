#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/aimedShotSettings.h"
#include "weapons/manager/IKWeaponInfo.h"
#include "weapons/manager/weaponShotShakeInfo.h"

class camera;
class collider;
class grabObjects;
class gravitySystem;
class headBob;
class headTrack;
class IKSystem;
class launchTrayectory;
class material;
class playerCamera;
class playerController;
class playerInputManager;
class playerScreenObjectivesSystem;
class playerStatsSystem;
class playerWeaponsManager;
class powersListManager;
class renderer;
class soundSource;
class texture;
class trailDrawer;
class uiRawImage;
class uiRect;
class uiSlider;
class uiText;
class upperBodyRotationSystem;

/// What designers set on a character's powers. Times in seconds.
struct otherPowersSettings {
    /// One power. What it fires is a shot like any other; or it raises events, by which it does something else.
    struct Powers : aimedShotSettings {
        Powers() { canDamageProjectileOwner = false; }

        ref<sceneObject> projectile;  ///< The template.
        int numberKey = 0;            ///< Its place on the wheel, and its digit; -1: none.
        bool useCustomReticle = false;
        ref<::texture> customReticle, texture;           ///< The second one is its icon.
        bool powerEnabled = true, powerAssigned = true;  ///< There at all; on the wheel.
        float amountPowerNeeded = 0;                     ///< Energy, for each shot.
        bool useRecoil = true;
        float recoilSpeed = 10, recoilAmount = 0.1f;
        bool powerWithAbility = false;  ///< It fires nothing: press and release raise its events.
        bool useSecondaryAction = false;
        event<> secondaryAction;
        bool useFireRate = false;  ///< Otherwise, if not automatic either, a default interval counts.
        float spreadAmount = 0;    ///< Degrees.
        bool useEventToCall = false;
        event<> eventToCall;                 ///< In place of a shot.
        int homingProjectilesMaxAmount = 0;  ///< So many can be marked.
        int impactDecalIndex = 0;
        std::string impactDecalName;  ///< For tools.
        bool useShake = false, useShakeInFirstPerson = false, useShakeInThirdPerson = false, sameValueBothViews = false;
        weaponShotShakeInfo thirdPersonShakeInfo, firstPersonShakeInfo;
        bool useRemoteEventOnObjectsFound = false;
        std::vector<std::string> remoteEventNameList;
        bool useRemoteEventOnObjectsFoundOnExplosion = false;
        std::string remoteEventNameOnExplosion;
    };

    struct powersSettings {
        bool runOnCrouchEnabled = false;
        bool aimModeEnabled = false, shootEnabled = false, changePowersEnabled = false;
        ref<sceneObject> cursor, regularReticle, customReticle;
        ref<uiRawImage> customReticleImage;
        ref<material> runMat;  ///< Of the body in a run that may lead up walls.
        layerMask layer{1};    ///< On which one can walk then.
        bool trailsActive = true, changePlayerMaterialsOnWallRun = false;
        ref<uiSlider> powerBar;
        ref<uiText> powerBarText;
    };

    struct aimSettings {
        ref<sceneObject> leftHand, rightHand;
        ref<sceneObject> handActive;  ///< The one that aims.
    };

    struct shootSettings {
        std::vector<shared<Powers>> powersList;  ///< Their order stays.
        layerMask targetToDamageLayer = layersCalled("Can Be Hit");
        bool useCustomIgnoreTags = false;
        std::vector<std::string> customTagsToIgnoreList;
        float powerAmount = 0, maxPowerAmount = 0;            ///< The energy; without a maximum it begins full.
        int powersSlotsAmount = 0;                            ///< Digits that choose a power, and places that "next" goes through.
        ref<uiRawImage> selectedPowerIcon, selectedPowerHud;  ///< Of the present one: for a moment after each change, and always.
        ref<transform> shootZone;                             ///< Where shots leave; it hangs on the hand, or before the own eyes
        ref<transform> firstPersonShootPosition;              ///< … as far from them as this.
        float minSwipeDist = 20;                              ///< Pixels that a finger goes to the side for another power.
    };

    powersSettings settings;
    aimSettings aimsettings;
    shootSettings shootsettings;
    layerMask layerToDamage = layersCalled("Can Be Hit");  ///< What one can aim at.
    layerMask targetForScorchLayer{1};
    bool projectilesPoolEnabled = true;
    int maxAmountOfPoolElementsOnWeapon = 30;
    std::string mainDecalManagerName = "Decal Manager";

    // Energy
    bool infinitePower = false;
    bool regeneratePower = false, constantRegenerate = false;  ///< Bit by bit, otherwise in portions.
    /// A second; seconds after a use and between portions; each portion.
    float regenerateSpeed = 0, regenerateTime = 0, regenerateAmount = 0;
    std::string energyStatName = "Current Energy";

    // Choosing
    bool changePowersWithNumberKeysActive = true, changePowersWithMouseWheelActive = true, changePowersWithKeysActive = true;
    ref<sceneObject> powersInfoPanel;  ///< Shown in the powers mode.
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;  ///< Of that mode.

    // Aiming
    bool canFirePowersWithoutAiming = false, useAimCameraOnFreeFireMode = false;
    float timeToStopAimAfterStopFiring = 0.85f;
    bool useAimAssistInThirdPerson = false, useAimAssistInLockedCamera = true;
    bool useMaxDistanceToCameraCenterAimAssist = false;
    float maxDistanceToCameraCenterAimAssist = 0;
    bool headLookWhenAiming = false;
    float headLookSpeed = 0;
    ref<transform> headLookTarget;
    weaponRotationPointInfo rotationPointInfo;  ///< How the chest bends …
    bool usePowerRotationPoint = false;
    ref<transform> powerRotationPoint;  ///< … about this.
    bool useLowerRotationSpeedAimedThirdPerson = false;
    float verticalRotationSpeedAimedInThirdPerson = 4, horizontalRotationSpeedAimedInThirdPerson = 4;
    bool runWhenAimingPowerInThirdPerson = false, stopRunIfPreviouslyNotRunning = false;
    ref<soundSource> shootZoneAudioSource;
    ref<uiRect> cursorRectTransform;
    ref<launchTrayectory> parable;  ///< Draws the arc of what is thrown.

    // The fast run
    bool wallWalkEnabled = false;                 ///< Held on, it leads up walls.
    float wallWalkRotationSpeed = 10;             ///< Turns a second.
    bool stopGravityAdherenceWhenStopRun = true;  ///< Down is where it was when the run ends.
    ref<renderer> playerRenderer;
    std::vector<ref<trailDrawer>> trails;
};

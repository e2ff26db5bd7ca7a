#pragma once
#include "platform/scene/component.h"

class outlineObjectSystem;
class shader;

/// What a camera looks for when it locks on to a target, what it has found, and the marks it shows in the picture.
struct playerCameraLockOn {
    /// A mark that some weapon has in place of the camera's own.
    struct customReticleInfo {
        std::string Name;
        ref<sceneObject> customReticleObject;
        bool isCurrentReticle = false;
    };

    bool lookAtTargetEnabled = false;
    bool canActivateLookAtTargetEnabled = true;  ///< By its key, which ends a lock at any time.
    bool lookingAtTarget = false, lookintAtTargetByInput = false;
    /// On a fixed view: a place under the cursor; a target that holds the cursor.
    bool lookingAtPoint = false, lookingAtFixedTarget = false;

    // The target
    ref<transform> targetToLook;                             ///< Itself, its aim point or a weak spot.
    ref<transform> previousTargetToLook;                     ///< Who was told that somebody locked on.
    std::vector<ref<transform>> targetsListToLookTransform;  ///< All that the last search found.
    int currentTargetToLookIndex = 0;
    vector3 pointTargetPosition;  ///< What the character aims at on a fixed view.

    // The search
    float maxDistanceToFindTarget = 0;
    bool useLayerToSearchTargets = false;  ///< By layer; otherwise by tag.
    std::vector<std::string> tagToLookList;
    layerMask layerToLook{1};  ///< Whoever is looked for, and what hides them.
    bool lookOnlyIfTargetOnScreen = false, checkObstaclesToTarget = false;
    /// Its key also finds who is near or fights him, in the picture or not, and after a death the next one.
    bool findsTargetAtHand = false;
    bool getClosestToCameraCenter = false;  ///< Otherwise the one closest to the player.
    bool useMaxDistanceToCameraCenter = false;
    float maxDistanceToCameraCenter = 0;  ///< Pixels.
    bool searchPointToLookComponents = false;
    layerMask pointToLookComponentsLayer{1};
    bool lookAtBodyPartsOnCharacters = false;
    std::vector<std::string> bodyPartsToLook;

    // Turning toward it
    float lookAtTargetSpeed = 5, lookCloserAtTargetSpeed = 3, lookAtTargetSpeed2_5dView = 5, lookAtTargetSpeedOthersLockedViews = 5;
    float lookAtTargetSpeedOnAim = 0;  ///< While a weapon aims, at least so fast at any sensitivity, or shots come behind who runs.

    // A lock that a weapon began ends after this time; on a fixed view only its target goes
    bool useTimeToStopAimAssist = false, useTimeToStopAimAssistLockedCamera = false;
    float timeToStopAimAssist = 0, timeToStopAimAssistLockedCamera = 0;

    // From one target to the next by a drag
    bool canChangeTargetToLookWithCameraAxis = false;
    float minimumCameraDragToChangeTargetToLook = 1, waitTimeToNextChangeTargetToLook = 0.5f;
    bool useOnlyHorizontalCameraDragValue = false, selectingTargetToLookWithMouseActive = false;

    // On a fixed view
    bool searchingToTargetOnLockedCamera = false, activeLookAtTargetOnLockedCamera = false;  ///< What the next lock is to do.
    bool canActiveLookAtTargetOnLockedCamera = true;
    bool settingShowCameraCursorWhenNotAimingBackToActive = false, activateIconWhenNotAiming = false;

    // The mark on the target, and the line around it
    bool useLookTargetIcon = false;
    ref<sceneObject> lookAtTargetIcon, lookAtTargetRegularIconSceneObject, lookAtTargetIconWhenNotAiming;
    bool useObjectToGrabFoundShader = false;
    ref<shader> objectToGrabFoundShader;
    float shaderOutlineWidth = 0.05f;
    color shaderOutlineColor;
    ref<outlineObjectSystem> currentOutlineObjectSystem;

    bool useRemoteEventsOnLockOn = false;  ///< For the target.
    std::vector<std::string> remoteEventOnLockOnStart, remoteEventOnLockOnEnd;
    bool useEventsOnLockOn = false;
    event<> eventOnLockOnStart, eventOnLockOnEnd;

    bool activateStrafeModeIfNoTargetsToLookFound = false, strafeModeActivateFromNoTargetsFoundActive = false;

    // Marks in the middle of the picture: the camera's own, until a weapon or a power shows another
    bool updateReticleActiveState = false;
    bool externalReticleCurrentlyActive = false, cameraReticleCurrentlyActive = true;
    bool useCameraReticleThirdPerson = false, useCameraReticleFirstPerson = false;
    ref<sceneObject> cameraReticleSceneObject, mainCameraReticleSceneObject;
    std::vector<shared<customReticleInfo>> customReticleInfoList;
};

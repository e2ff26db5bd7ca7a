#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class menuPause;
class overrideCameraController;
class overrideController;
class overrideInputManager;
class playerCamera;
class playerController;
class playerStatesManager;
class usingDevicesSystem;
class vehicleHUDManager;

/// Lets a player steer another thing from afar: a drone, a creature, any loose thing, which then rolls and jumps. Meanwhile
/// the character rests, and the main camera hangs with the thing. All comes back however it ends.
class overrideElementControlSystem : public component {
public:
    layerMask layer;
    float raycastDistance = 0, raycastRadius = 0.3f;
    bool useTagsToCheck = false;
    std::vector<std::string> allowedTagsToControl;
    bool hidePlayerWhileControlling = false;
    bool reapearCloseToControllerObject = false;       ///< Beside the thing, not where it stood.
    bool addForceOnReapear = false;
    float forceOnReapear = 0;
    bool disableMapOnOverride = false;
    bool useSmoothTransition = false;                  ///< The camera flies; its speeds are metres a second, 0 is at once.
    float launchCameraSpeed = 0, backCameraSpeed = 0, cameraRotationSpeed = 2, reapearCloseCameraSpeed = 0;
    std::string stopOverrideTouchButtonName = "Activate Devices";
    bool startControllingCharacter = false, useSmoothTransitionAtStart = false;
    ref<sceneObject> characterToControlAtStart;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;

    ref<transform> raycastPosition;
    ref<sceneObject> defaultOverrideController;        ///< What carries a loose thing: a template.
    ref<transform> playerCameraTransform, mainCamera;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerCamera> playerCameraManager;
    ref<playerStatesManager> statesManager;

    bool usingOverride = false, launchingCamera = false, controllingVehicle = false, playerComponentsPaused = false;
    ref<sceneObject> currentCharacter;                 ///< The thing, or what carries it.

    bool overrideElementControl(ref<sceneObject> objectToControl);     ///< False: refused, and nothing has changed.
    void checkElementToControl() { checkElementToControl(raycastPosition); }
    void checkElementToControl(ref<transform> newRaycastPosition);
    void stopCurrentOverrideControl();
    void inputStopOverrideControl() { if (usingOverride) stopCurrentOverrideControl(); }
    void stopOverride();
    void setCurrentOverrideActivatedByAbilityState(bool state) { currentOverrideActivatedByAbility = state; }
    void setCurrentAbilityNameUsedToActivateOverride(const std::string& abilityName) { abilityNameUsedToActivateOverride = abilityName; }
    void addNewTemporalObject(ref<sceneObject> newObject);
    void removeNewTemporalObject(ref<sceneObject> newObject);
    bool checkIfTemporalObjectOnList(ref<sceneObject> objectToCheck) const;
    void setDeadState() {}
    void resetValues();

private:
    std::vector<ref<sceneObject>> temporalObjectList;
    bool currentOverrideActivatedByAbility = false;
    std::string abilityNameUsedToActivateOverride;
};

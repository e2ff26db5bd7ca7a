#pragma once
#include "core/borrowedPlayer.h"
#include "platform/scene/sceneObject.h"

class overrideCameraController;
class overrideController;
class overrideInputManager;
class playerStatesManager;
class rigidBody;
class usingDevicesSystem;
class vehicleHUDManager;

/// Lets a player steer another thing from afar: a drone, a creature, any loose thing, which then rolls and jumps. Meanwhile
/// the character rests, and the main camera hangs with the thing. All comes back however it ends.
class overrideElementControlSystem : public component {
public:
    layerMask layer{1};
    float raycastDistance = 0, raycastRadius = 0.3f;
    bool useTagsToCheck = false;
    std::vector<std::string> allowedTagsToControl;
    bool hidePlayerWhileControlling = false;
    bool reapearCloseToControllerObject = false;  ///< Beside the thing, not where it stood.
    bool addForceOnReapear = false;
    float forceOnReapear = 0;
    bool disableMapOnOverride = false;
    bool useSmoothTransition = false;  ///< The camera flies; its speeds are metres a second, 0 is at once.
    float launchCameraSpeed = 0, backCameraSpeed = 0, cameraRotationSpeed = 2, reapearCloseCameraSpeed = 0;
    std::string stopOverrideTouchButtonName = "Activate Devices";
    bool startControllingCharacter = false, useSmoothTransitionAtStart = false;
    ref<sceneObject> characterToControlAtStart;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;

    ref<transform> raycastPosition;
    ref<sceneObject> defaultOverrideController;  ///< What carries a loose thing: a template.
    ref<transform> mainCamera;                   ///< The player's; found by its rig when empty.
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerCamera> playerCameraManager;
    ref<playerStatesManager> statesManager;

    bool usingOverride = false, launchingCamera = false, playerComponentsPaused = false;
    bool controllingVehicle = false;                                  ///< As its driver, from afar.
    bool isDefaultController = false, controllerFoundOnMesh = false;  ///< It is a loose thing; what carries it came along with it.
    ref<sceneObject> currentCharacter;                                ///< The thing, or what carries it.

    bool overrideElementControl(ref<sceneObject> objectToControl);  ///< False: refused, and nothing has changed.

    void checkElementToControl() { checkElementToControl(raycastPosition); }

    void checkElementToControl(ref<transform> newRaycastPosition);
    void stopCurrentOverrideControl();
    void inputStopOverrideControl();

    void stopOverride() { currentOverrideActivatedByAbility = false, endOverride(true); }

    /// Without a flight of the camera; harmless when it steers nothing.
    void letGo() { currentOverrideActivatedByAbility = false, endOverride(false); }

    void setUsedByAIState(bool state) {
        if (state) letGo();
    }

    void setCurrentOverrideActivatedByAbilityState(bool state) { currentOverrideActivatedByAbility = state; }

    void setCurrentAbilityNameUsedToActivateOverride(const std::string& abilityName) { abilityNameUsedToActivateOverride = abilityName; }

    void addNewTemporalObject(ref<sceneObject> newObject);

    void removeNewTemporalObject(ref<sceneObject> newObject) { std::erase(temporalObjectList, newObject); }

    bool checkIfTemporalObjectOnList(ref<sceneObject> objectToCheck) const;

    void setDeadState() {}

    void resetValues() { isDefaultController = controllerFoundOnMesh = false; }

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    enum class phase { idle, cameraLeaving, steering, cameraReturning };
    void setPhase(phase);
    phase currentPhase = phase::idle;
    bool canTakeControl() const;
    bool driveRemotely(const ref<vehicleHUDManager>& vehicle);
    void leaveVehicle();
    ref<vehicleHUDManager> controlledVehicle;

    bool isElementTaken() const { return currentPhase == phase::cameraLeaving || currentPhase == phase::steering; }

    // Taking and giving back
    ref<sceneObject> findTakeableElement(const ref<sceneObject>& aimedAt) const;
    ref<overrideController> findCarrierOrTemplate(const ref<sceneObject>& element) const;
    bool hasFreeCameraPlace(const ref<overrideInputManager>& input) const;
    bool isControlLost() const;
    void mountOnCarrier(const ref<sceneObject>& element, const ref<overrideController>& carrierOrTemplate);
    void detachFromCarrier();
    void startOverride();
    void endOverride(bool withCameraFlight);

    struct {
        ref<sceneObject> element;
        ref<rigidBody> body;
        ref<transform> previousParent;
        ref<overrideController> carrier;
    } carried;

    ref<sceneObject> currentOverrideControllerSceneObject;  // made once, for all loose things
    ref<overrideInputManager> currentOverrideInputManager;
    ref<overrideCameraController> currentOverrideCameraController;
    std::vector<ref<sceneObject>> temporalObjectList;
    bool currentOverrideActivatedByAbility = false;
    std::string abilityNameUsedToActivateOverride;
    bool startFunctionCalled = false;

    // The character meanwhile
    void pauseOrPlayPlayerComponents(bool pauses);
    void checkCharacterMesh(bool steers);
    void reapearCharacter();
    void movePlayerToElement();
    void enableOrDisableStopOverridButton(bool state);
    void showElementHealthBar(bool state);
    borrowedPlayer borrowed;
    bool hidesPlayer = false, reappearsAtElement = false;  // as set when it began

    // The camera
    void attachCamera();
    bool returnCamera();

    bool usesCameraFlight() const { return useSmoothTransition || (useSmoothTransitionAtStart && !startFunctionCalled); }

    routine launchCameraToTarget(ref<transform> target);
    routine launchCameraToPlayer();
    void restorePlayer();
    routineSlot launchCameraRoutine;
};

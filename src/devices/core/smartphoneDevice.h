#pragma once
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class camera;
class cameraCaptureSystem;
class cameraPerspectiveSystem;
class eventObjectFoundOnRaycastSystem;
class overrideElementControlSystem;
class playerWeaponsManager;
class playerWeaponSystem;
class soundClip;
class soundSource;
class texture;

/// A phone, drawn like a weapon. Its screen shows what its own camera sees, and the trigger takes a photograph of that.
class smartphoneDevice : public component {
public:
    bool canMakePhotos = false;
    bool usePhotoSound = false;
    ref<soundClip> photoSound;
    bool canUseFlash = false;
    float flashDuration = 0.1f;
    bool storeCapturesEnabled = true;  ///< In the player's gallery.
    bool canUseZoom = false;
    float maxZoomAmout = 0, minZoomAmount = 0, zoomSpeed = 0;  ///< Degrees of its view, and degrees a second.
    bool checkObjectFoundOnCapture = false;                    ///< Tells what it was pointed at.
    layerMask layerToCheckObjectFound{1};
    float rayDistanceToCheckObjectFound = 0;
    ref<transform> raycastTransform;          ///< Where the player looks.
    bool useOverrideSystemOnCapture = false;  ///< Takes control of what it was pointed at.
    bool useEventOnCapture = false;
    event<> eventOnCapture;
    bool useEventsOnCameraViewChange = false;
    event<> eventOnCameraViewChangeToThirdPerson, eventOnCameraViewChangeToFirstPerson;
    bool useEventsOnSmartphoneTurnOnOff = false;
    event<> eventOnSmartphoneTurnedOn, eventOnSmartphoneTurnedOff;
    bool firstPersonActive = false;
    bool isActivated = false;
    bool perspectiveSystemLocated = false;
    ref<sceneObject> smartphoneCamera, smartphoneScreenCanvas, smartphoneScreenCenter, cameraFlash;
    ref<transform> mainScreenCenter, screenCenter;  ///< Turned when it is held the other way round.
    ref<soundSource> mainAudioSource;
    ref<camera> smartphoneMainCamera;
    ref<transform> playerCameraTransform;
    ref<playerWeaponSystem> weaponManager;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<cameraCaptureSystem> cameraCaptureManager;
    ref<overrideElementControlSystem> mainOverrideElementControlSystem;
    ref<eventObjectFoundOnRaycastSystem> mainEventObjectFoundOnRaycastSystem;
    bool changingZoom = false;
    float zoomDirection = -1;
    ref<cameraPerspectiveSystem> currentPerspectiveSystem;

    void turnOn() { setSmartphoneState(true); }

    void turnOff() { setSmartphoneState(false); }

    void changeSmartphoneState() { setSmartphoneState(!isActivated); }

    void setSmartphoneState(bool state);
    void takePhoto();

    void changeZoom() { changingZoom = !changingZoom; }  ///< It swings between its limits.

    void checkFlash();
    void playSound();
    void setCurrentPerspectiveSystem(ref<cameraPerspectiveSystem> perspective);

    void removeCurrentPerspectiveSystem() { setCurrentPerspectiveSystem(nullptr); }

    ref<camera> getSmarthphoneMainCamera() const { return smartphoneMainCamera; }

    void setUseEventOnCaptureState(bool state) { useEventOnCapture = state; }

    void setStoreCapturesEnabledState(bool state) { storeCapturesEnabled = state; }

    void rotateScreenToRight() { setScreenAngle(0); }

    void rotateScreenToLeft() { setScreenAngle(180); }

    void setFirstOrThirdPersonViewState(bool state);
    void initializeComponents();

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    void ensureRenderTexture();
    ref<texture> renderTexture;
    void setScreenAngle(float degrees);
    void updatePartsVisibility();
    routine flash();
    routineSlot flashRoutine;
    bool componentsInitialized = false;
};

#pragma once
#include "devices/core/weakSpotInfo.h"
#include "platform/time/routine.h"

class camera;
class canvas;
class clipPlayer;
class health;
class playerCamera;
class playerController;
class scanElementInfo;
class uiSlider;
class vehicleHUDManager;

/// The visor through which a character learns about things: it finds them along the view, scans them, and then tells what
/// they are. Of what can be hurt it shows the weak spots. One wears it in first person.
class scannerSystem : public component {
public:
    bool scannerSystemEnabled = false;
    bool infiniteScanDistance = false;
    float scanDistance = 0;
    bool scanDistanceAffectedByZoom = false;
    float scanDistanceExtraWithZoom = 0;
    float initialCameraFov = 0, zoomCameraFov = 0, fovChangeSpeed = 0;  ///< Degrees, and degrees a second.
    float scanSpeed = 0;                                                ///< Of the bar, a second.
    float scaneIconMovementSpeed = 0;                                   ///< Units of its canvas a second.
    layerMask layer{1};                                                 ///< What the ray meets.
    bool useMaxDistanceToCameraCenter = false;
    float maxDistanceToCameraCenter = 0;  ///< In pixels of a picture 720 high, so that it means the same on each screen.
    bool useAutoScanner = false;          ///< Without the key.
    std::string scanCompleteString = "SCAN COMPLETED", scanVisorActiveString = "SCAN VISOR ACTIVE", scanningString = "SCANNING...",
                emptyScannerInfoString = "...";
    bool useWeakSpotScanner = false;
    std::string scannerAnimationName = "scannerTarget";
    bool holdScannerInputActive = false;
    ref<sceneObject> scannedObject;
    event<> eventOnScannerEnabled, eventOnScannerDisabled;
    ref<sceneObject> scannerHUD, scanIcon;
    ref<uiRect> scanIconRect;
    ref<clipPlayer> iconAnimation;
    ref<sceneObject> scannerCamera, scannerCameraUI;
    ref<uiSlider> slider;
    ref<uiText> objectName, objectInfo, scanStatus;
    ref<transform> healthInfoParent;
    ref<sceneObject> healthElement;  ///< The template of the marks.
    ref<uiText> objectScannedHealthNameText, objectScannedHealthAmountText;
    ref<camera> scannerMainCamera;
    ref<playerCamera> mainPlayerCamera;
    ref<playerController> playerControllerManager;
    ref<transform> mainCameraTransform;
    ref<camera> mainCamera;
    bool zoomActive = false;
    bool scannerModeIsActivated = false;
    bool isFirstPersonView = false;  ///< Before the visor came on.
    bool lookingObject = false;      ///< At something that can be scanned: the visor stays on.
    ref<scanElementInfo> currentObjectToScan;
    std::vector<shared<healthElementInfo>> healtWeakSpotList;
    ref<health> currentScannedObjectHealth;
    ref<vehicleHUDManager> currentScannedVehicle;
    ref<sceneObject> currentSceneObjectInScanner;
    float distanceToScan = 0;
    bool objectToScanLocated = false;
    bool pauseEnableOrDisableScannerCameraElement = false;

    void inputHoldScanner();
    void inputReleaseScanner();
    void activateScanner();
    void enableScanner();   ///< On or off; refused in some situations.
    void disableScanner();  ///< At once, always allowed.
    void executeScanner();
    void reset();
    void setScannedObjectInfo();
    void objectChecked();
    void addHealthWeakSpotList();
    void disableHealtWeakSpotList();

    void checkEventsOnEnableDisableScanner() { (scannerModeIsActivated ? eventOnScannerEnabled : eventOnScannerDisabled)(); }

    /// It would go on drawing over another one's view.
    void setUsedByAIState(bool state) {
        if (state) disableScanner();
    }

    bool isScannerActivated() const { return scannerModeIsActivated; }

    bool playerIsBusy() const;

    void setScannerSystemEnabledState(bool state) { scannerSystemEnabled = state; }

    // Its camera
    void checkScannerCameraFov();
    void enableOrDisableScannerZoom(bool state);
    void checkScanDistance(bool state);
    void checkFovRoutine(float targetValue);
    void enableOrDisableScannerCamera(bool state);
    void toggleScannerCameraElement();

    void setPauseEnableOrDisableScannerCameraElementState(bool state) { pauseEnableOrDisableScannerCameraElement = state; }

    void togglePauseEnableOrDisableScannerCameraElementState() {
        pauseEnableOrDisableScannerCameraElement = !pauseEnableOrDisableScannerCameraElement;
    }

    void enableOrDisableScannerCameraComponents(bool state);

protected:
    void start() override;
    void step() override;
    void beforeDrawing() override;
    void switchedOff() override;

private:
    void setVisorOn(bool state);
    void leaveVisorMode();
    void restoreViewIfPending();
    bool isViewRestorePending = false;
    void updateTarget();
    bool isTargetOnScreen() const;
    void hideIcon();
    void placeIcon();
    void matchPlayerFov();
    void setWeakSpotMark(std::size_t index, const ref<transform>& target, bool isLethal, float damageMultiplier);
    routine changeFov(float targetFov);
    routineSlot changeFovRoutine;
    float originalScannerCameraFov = 0, originalScanDistance = 0;
    ref<canvas> iconCanvas;  // of icon and marks
};

#pragma once
#include "platform/reflection/liveFlag.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class IKDrivingSystem;
class overrideElementControlSystem;
class playerController;
class vehicleHUDManager;

/// Turns a character into a rolling sphere, or another small thing, and back. He drives it as a vehicle, or steers it from afar.
class playerSphereModeSystem : public component {
public:
    struct vehicleInfo {
        std::string Name;
        bool isCurrentVehicle = false;
        bool playerVisibleInVehicle = false;  ///< He stays where he stood.
        bool ejectPlayerWhenDestroyed = true;
        bool controlWithOverrideSystem = false;  ///< Steered from afar; otherwise it is a vehicle.
        bool resetCameraRotationWhenGetOn = false;
        ref<sceneObject> vehicleTemplate;
        ref<sceneObject> currentVehicleObject;  ///< Made once, kept for the next time.
        bool useEventOnVehicleInfoState = false;
        event<> eventOnVehicleInfoState;  ///< It was chosen.
    };

    bool sphereModeEnabled = false;
    std::string defaultVehicleStateName = "Sphere";
    std::vector<shared<vehicleInfo>> vehicleInfoList;
    shared<vehicleInfo> currentVehicleInfo;
    liveFlag usingSphereMode;
    ref<playerController> playerManager;
    ref<overrideElementControlSystem> mainOverrideElementControlSystem;
    // Of the current vehicle
    ref<IKDrivingSystem> mainIKDrivingSystem;
    ref<vehicleHUDManager> vehicleManager;

    void setSphereModeActiveState(bool state);  ///< Refused while it changes.

    void toggleSphereModeActiveState() { setSphereModeActiveState(!usingSphereMode); }

    void setCurrentVehicleInfo(const std::string& newVehicleInfoName);

    void checkCurrentVehicleInfo() {
        if (!currentVehicleInfo) setCurrentVehicleInfo(std::string(defaultVehicleStateName));
    }

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    void placeVehicle();
    void placeRemoteVehicle();
    void placeDrivenVehicle();
    void getCurrentVehicleComponents();
    void takeControl();
    bool controlsVehicle() const;
    void exitSphereMode();
    void applyModeToController(bool state);
    routine becomeVehicle();
    routineSlot transition;
};

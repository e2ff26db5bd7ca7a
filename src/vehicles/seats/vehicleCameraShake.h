#pragma once
#include "camera/externalShakeInfo.h"
#include "platform/scene/transform.h"
#include "platform/time/routine.h"

/// Rocks the driver's picture: in a named way while the vehicle boosts or falls, and for a moment when it is hit or fires.
class vehicleCameraShake : public component {
public:
    struct bobStates {
        std::string Name;
        vector3 eulAmount;    ///< Degrees.
        vector3 eulSpeed;     ///< Radians a second.
        float eulSmooth = 0;  ///< How closely the picture follows the wave.
        bool stateEnabled = false, isCurrentState = false;
    };

    std::vector<shared<bobStates>> bobStatesList;
    bool headBobEnabled = false;
    float ResetSpeed = 0;                ///< 1 ÷ the seconds that it takes back to rest.
    std::string externalForceStateName;  ///< The state played for hits.

    bool shakingActive = false, externalShake = false, vehicleActive = false;
    shared<bobStates> playerBobState;
    std::string currentBobStateName;
    ref<transform> mainCamera;

    void startShake(const std::string& shakeName);
    void stopShake();
    void setExternalShakeState(shared<externalShakeInfo> shakeInfo);

    void getCurrentCameraTransform(ref<transform> currentCameraTransform) { mainCamera = currentCameraTransform; }

    void setVehicleActiveState(bool state) { vehicleActive = state; }

protected:
    void lateFrame() override;

private:
    void movementBob(const bobStates&);
    routine resetCameraTransform();
    routine setExternalShakeDurationRoutine(float duration);
    std::string pendingShake;
    routineSlot routineToStop, externalForceRoutine;
};

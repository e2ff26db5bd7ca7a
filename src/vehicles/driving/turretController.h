#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/time/routine.h"
#include "vehicles/hub/vehicleController.h"

class inputActionManager;
class vehicleCameraController;
class vehicleHUDManager;

/// A gun that somebody sits at. It turns, and swings back when he has left.
class turretController : public vehicleController {
public:
    struct otherVehicleParts {
        ref<sceneObject> chassis;  ///< What turns.
    };

    struct vehicleSettings {
        bool turretCanRotate = false, rotationLimited = false;
        float rotationSpeed = 0;        ///< Degrees in 0.02 seconds.
        float smoothRotationSpeed = 5;  ///< How closely it follows its aim, a second.
        vector2 clampTiltXTurret;       ///< Degrees to the right and the left of its rest.
    };

    otherVehicleParts vehicleParts;
    vehicleSettings settings;
    ref<vehicleHUDManager> hudManager;
    ref<inputActionManager> actionManager;
    ref<vehicleCameraController> vCamera;
    bool useHorizontalInputLerp = true;  ///< Off: keys turn at once.

    // State
    bool driving = false;
    float horizontalAxis = 0, lookAngle = 0;  ///< Its aim, degrees to the left.

    void changeVehicleState();

    void disableVehicle() { setEnabled(false); }

protected:
    void created() override;
    void frame() override;
    void step() override;

private:
    routine resetTurretRotation();
    routineSlot resetRoutine;
};

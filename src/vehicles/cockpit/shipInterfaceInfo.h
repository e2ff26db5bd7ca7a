#pragma once
#include "platform/scene/sceneObject.h"

class rigidBody;
class uiRect;
class uiSlider;
class uiText;
class vehicleGravityControl;
class vehicleHUDManager;
class vehicleWeaponSystem;

/// The instruments in a cockpit: compass, horizon, height, speed, what is left of everything, and whether one can land.
/// Each of them may be missing.
class shipInterfaceInfo : public component {
public:
    ref<sceneObject> vehicle;
    ref<sceneObject> interfaceCanvas;
    bool compassEnabled = false;
    ref<uiRect> compassBase, north, south, east, west;
    ref<uiRect> altitudeMarks, level;  ///< A scale that moves with the pitch; a small aircraft that rolls with the ship.
    float altitudeMarkSpeed = 0;       ///< Units a second.
    ref<uiText> pitchValue, yawValue, rollValue, altitudeValue, velocityValue;
    ref<uiText> coordinateXValue, coordinateYValue, coordinateZValue;
    ref<uiSlider> healthBar, energyBar, fuelBar;
    ref<uiText> weaponName, weaponAmmo, canLand, enginesState;
    ref<sceneObject> healthContent, energyContet, fuelContent, weaponContent;  ///< Rows; those that say nothing are hidden.
    ref<vehicleHUDManager> HUDManager;
    ref<vehicleGravityControl> gravityManager;
    ref<vehicleWeaponSystem> weaponManager;
    ref<rigidBody> mainRigidbody;

    // State
    bool interfaceEnabled = false;
    int compassDirection = 0, compassDirectionAux = 0;  ///< Degrees: 0 to 360, and -179 to 180.
    bool showHealth = false, showEnergy = false, showFuel = false, hasWeapons = false;

    void enableOrDisableInterface(bool state);
    void shipCanLand(bool state);
    void shipEnginesState(bool state);

protected:
    void start() override;
    void beforeDrawing() override;

private:
    void showCompassAndPitch();
    void showFlightData() const;
    void showSupplies() const;
};

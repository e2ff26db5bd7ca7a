#pragma once
#include "platform/scene/sceneObject.h"

class texture;
class uiSlider;
class uiText;

/// What shows a driver how the vehicle is doing. The vehicle's hub fills it, its weapons use the cursor.
struct vehicleHUDElements {
    ref<uiSlider> vehicleHealth, vehicleBoost, vehicleFuel, vehicleAmmo;
    ref<uiText> weaponName, ammoInfo;
    ref<sceneObject> healthContent, energyContent, ammoContent, fuelContent;
    ref<sceneObject> vehicleCursor;
    ref<uiText> currentSpeed;
    ref<sceneObject> speedContent;
    ref<texture> defaultVehicleCursor;
    color defaultVehicleCursorColor;
    vector2 defaultVehicleCursorSize;
};

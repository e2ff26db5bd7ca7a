#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "blocks/screenParts.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiSlider.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

static void writeRounded(const ref<uiText>& where, float value, const char* unit = "") {
    writeText(where, std::to_string(roundToInt(value)) + unit);
}

void shipInterfaceInfo::start() {
    const vehicleHUDManager& hub = *HUDManager;
    hasWeapons = weaponManager && weaponManager->weaponsEnabled;
    showHealth = !hub.invincible;
    showEnergy = !hub.infiniteBoost;
    showFuel = hub.vehicleUseFuel && !hub.infiniteFuel;
    for (const auto& [row, state] :
            {std::pair{weaponContent, hasWeapons}, {healthContent, showHealth}, {energyContet, showEnergy}, {fuelContent, showFuel}})
        setActiveIfPresent(row, state);
    const auto setBarMax = [](const auto& bar, float maxAmount, float amount) {
        if (bar) bar->setMaxValue(std::max(maxAmount, amount));  // the hub may not have started yet
    };
    setBarMax(healthBar, hub.maxhealthAmount, hub.healthAmount);
    setBarMax(energyBar, hub.maxBoostAmount, hub.boostAmount);
    setBarMax(fuelBar, hub.maxFuelAmount, hub.fuelAmount);
    enableOrDisableInterface(hub.isBeingDriven);
}

void shipInterfaceInfo::enableOrDisableInterface(bool state) {
    interfaceEnabled = state;
    setActiveIfPresent(interfaceCanvas, state);
}

void shipInterfaceInfo::shipCanLand(bool state) { writeText(canLand, state ? "YES" : "NO"); }

void shipInterfaceInfo::shipEnginesState(bool state) { writeText(enginesState, state ? "ON" : "OFF"); }

void shipInterfaceInfo::beforeDrawing() {
    if (!interfaceEnabled || !vehicle) return;
    if (compassEnabled) showCompassAndPitch();
    showFlightData();
    showSupplies();
}

void shipInterfaceInfo::showCompassAndPitch() {
    const transform& ship = vehicle->transform;
    compassDirection = toInt(std::fabs(ship.eulerAngles().y)) % 360;
    compassDirectionAux = compassDirection <= 180 ? compassDirection : compassDirection - 360;
    const float halfWidth = compassBase ? compassBase->size().x / 2 : endless;
    const auto place = [halfWidth](const ref<uiRect>& letter, int offset) {
        if (!letter) return;
        const float x = static_cast<float>(offset);
        letter->setAnchoredPosition({x, letter->anchoredPosition().y});
        letter->object().setActive(std::fabs(x) <= halfWidth);  // not beside the display
    };
    place(north, -2 * compassDirectionAux);
    place(south, 360 - 2 * compassDirection);
    place(east, 180 - 2 * compassDirectionAux);
    place(west, 540 - 2 * compassDirection);
    if (!altitudeMarks) return;
    const vector3 normal = gravityManager ? gravityManager->getCurrentNormal() : vector3::up;
    const float angle = std::asin(clamp(ship.directionToLocal(cross(normal, ship.up())).x, -1, 1)) * radiansToDegrees;
    const vector2 markPosition = altitudeMarks->anchoredPosition();
    altitudeMarks->setAnchoredPosition({markPosition.x, moveToward(markPosition.y, angle, altitudeMarkSpeed * frameTime())});
}

void shipInterfaceInfo::showFlightData() const {
    const transform& ship = vehicle->transform;
    const vector3 angles = ship.eulerAngles(), position = ship.position();
    writeRounded(pitchValue, angles.x, " º");
    writeRounded(yawValue, angles.y, " º");
    writeRounded(rollValue, angles.z, " º");
    writeRounded(altitudeValue, position.y, " m");
    if (mainRigidbody) writeRounded(velocityValue, length(mainRigidbody->velocity()), " km/h");
    writeRounded(coordinateXValue, position.x);
    writeRounded(coordinateYValue, position.y);
    writeRounded(coordinateZValue, position.z);
    if (level) level->object().transform.setLocalEulerAngles({0, 0, angles.z});
}

void shipInterfaceInfo::showSupplies() const {
    const vehicleHUDManager& hub = *HUDManager;
    if (hasWeapons) {
        writeText(weaponName, weaponManager->getCurrentWeaponName());
        writeText(weaponAmmo,
                std::to_string(weaponManager->getCurrentWeaponClipSize()) + "/"
                        + std::to_string(weaponManager->getCurrentWeaponRemainAmmo()));
    }
    if (showHealth && healthBar) healthBar->setValue(hub.getCurrentHealthAmount());
    if (showEnergy && energyBar) energyBar->setValue(hub.getCurrentEnergyAmount());
    if (showFuel && fuelBar) fuelBar->setValue(hub.getCurrentFuelAmount());
}

/*
 * Keeps a vehicle's health, boost energy and fuel, and passes what drives the vehicle and what its
 * driver sees between the parts beside it. The created step finds those parts and binds the
 * controller to the events, start turns the amounts from data into maxima, and frame then
 * regenerates while the vehicle is driven. Every gain goes through getHealth, getEnergy or
 * getFuel, which cap the amount, bring the promised amount into line and refresh the driver's bar.
 * The bars are reached through currentHUDElements, which getHUDBars sets when driving begins and
 * clears when it ends, so the display methods must cope with it being null.
 */
#include "vehicles/hub/vehicleHUDManager.h"
#include "blocks/assignMissing.h"
#include "blocks/cappedAmount.h"
#include "blocks/screenParts.h"
#include "core/playerComponentsManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/useInventoryObject.h"
#include "npc/brain/friendListManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiSlider.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/targets/damageInScreen.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleController.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "world/map/mapObjectInformation.h"

// What a vehicle has, what it does for what drives it, and what its driver sees of it.

void vehicleHUDManager::created() {
    // The lookup has to come first, because the event binding below needs both the controller and
    // the gravity control.
    assignMissing(object(), mainRigidbody, mainVehicleController, vehicleGravitymanager, damageInScreenManager, mapInformationManager);
    if (gasTankSceneObject && !gasTankManager) gasTankManager = gasTankSceneObject->get<useInventoryObject>();
    if (mainVehicleController) bindControllerEvents();
}

/// Binds the vehicle's own controller to these events, ahead of all listeners from data.
void vehicleHUDManager::bindControllerEvents() {
    // Builds a second event with the controller's listener at the front and copies the existing
    // ones behind it, so listeners A and B become controller, A, B. The target is replaced only at
    // the very end, so each early return leaves it as it was.
    const auto bind = [this]<class E>(E& target, const char* operation) {
        E reordered;
        // An operation that cannot be bound leaves the event with its listeners from data.
        if (!reordered.bind(mainVehicleController, operation)) return;
        const binding own = reordered.listeners().front();
        for (const binding& b : target.listeners()) {
            // Data may already name the same target and operation. Adding it again would call the
            // controller twice for one event, so the list then keeps its own order.
            if (b.target == own.target && b.operation == own.operation) return;
            reordered.add(b);
        }
        target = reordered;
    };
    bind(changeVehicleStateEvent, "changeVehicleState");
    bind(passengerGettingOnOffEvent, "passengerGettingOnOff");
    bind(jumpPlatformEvent, "useVehicleJumpPlatform");
    bind(jumpPlatformParableEvent, "useJumpPlatformParable");
    bind(setNewJumpPowerEvent, "setNewJumpPower");
    bind(setOriginalJumpPowerEvent, "setOriginalJumpPower");
    // The last two events belong to the gravity control, so without one there is nothing to bind
    // them to.
    if (!vehicleGravitymanager) return;
    bind(vehicleGravitymanager->setGravityNormalEvent, "setNormal");
    bind(vehicleGravitymanager->setGravityControlEnabledEvent, "changeGravityControlUse");
}

void vehicleHUDManager::start() {
    // The starting amounts double as the maxima, so they must be read before the tank is emptied.
    // With a fuel amount of 50 and startWithGasTankEmpty set, the maximum is 50 and the fuel 0.
    maxhealthAmount = auxHealthAmount = healthAmount;
    maxBoostAmount = auxPowerAmount = boostAmount;
    maxFuelAmount = fuelAmount;
    if (startWithGasTankEmpty) fuelAmount = 0;
    auxFuelAmount = fuelAmount;
    // The tank accepts fuel from the start only if it begins empty; otherwise removeFuel opens it
    // once some has been used.
    if (gasTankSceneObject) setGasTankState(startWithGasTankEmpty);
    for (const auto& fire : fireParticles)
        if (fire) fire->object().setActive(false);
    startFunctionCalled = true;
    updateOccupancy();
}

void vehicleHUDManager::frame() {
    if (isBeingDriven) {
        regenerateAll();
        if (IKDrivingManager) IKDrivingManager->applySeatsForces();
    }
    // The wreck is updated whether or not anyone drives, until vehicleDisabled ends it.
    if (destroyed && !vehicleDisabled) updateWreck();
}

// Health, energy and fuel

void vehicleHUDManager::regenerateAll() {
    regenerate({regenerateHealth, constantHealthRegenerate, regenerateHealthSpeed, regenerateHealthTime, regenerateHealthAmount,
                       healthAmount, maxhealthAmount},
            lastDamageTime, &vehicleHUDManager::getHealth);
    regenerate({regenerateBoost, constantBoostRegenerate, regenerateBoostSpeed, regenerateBoostTime, regenerateBoostAmount, boostAmount,
                       maxBoostAmount},
            lastBoostTime, &vehicleHUDManager::getEnergy);
    regenerate({regenerateFuel, constantFuelRegenerate, regenerateFuelSpeed, regenerateFuelTime, regenerateFuelAmount, fuelAmount,
                       maxFuelAmount},
            lastFuelTime, &vehicleHUDManager::getFuel);
}

// Waits until the delay has passed since the last change, then adds either a share per frame or
// one fixed portion. The settings are a copy of the current values; the change itself goes through
// the refill method, so capping and display stay in one place.
void vehicleHUDManager::regenerate(const regeneration& settings, timestamp& lastChange, void (vehicleHUDManager::*refill)(float)) {
    if (!settings.enabled || destroyed || settings.current >= settings.max || !lastChange.hasElapsed(settings.delay)) return;
    if (settings.isContinuous) {
        // The timestamp is left alone here, so once the delay is over the amount grows frame after
        // frame. At speed 5 and a frame of 0.02 seconds that is 0.1 per frame.
        if (settings.speed > 0) (this->*refill)(frameTime() * settings.speed);
    } else {
        // Without moving the timestamp on, the delay would count as elapsed in the next frame too
        // and a whole portion would be added every frame.
        lastChange.advanceToDueTime(settings.delay);
        (this->*refill)(settings.amount);
    }
}

// The panel is shared between vehicles, so one that nobody drives must not write to it.
void vehicleHUDManager::showAmount(const ref<uiSlider>& bar, float value) const {
    if (bar && isBeingDriven) bar->setValue(value);
}

void vehicleHUDManager::showFuel() {
    if (currentHUDElements) showAmount(currentHUDElements->vehicleFuel, fuelAmount);
}

void vehicleHUDManager::getHealth(float amount) {
    if (destroyed) return;
    healthAmount = auxHealthAmount = std::min(maxhealthAmount, healthAmount + amount);
    if (currentHUDElements) showAmount(currentHUDElements->vehicleHealth, healthAmount);
    changeDamageParticlesValue(false, amount);
    if (damageInScreenManager) damageInScreenManager->showScreenInfo(amount, false, {}, healthAmount, 0);
}

float vehicleHUDManager::getHealthAmountToPick(float amount) {
    return cappedAmount(healthAmount, maxhealthAmount, auxHealthAmount).reserve(amount);
}

void vehicleHUDManager::getEnergy(float amount) {
    if (destroyed) return;
    boostAmount = auxPowerAmount = std::min(maxBoostAmount, boostAmount + amount);
    if (currentHUDElements) showAmount(currentHUDElements->vehicleBoost, boostAmount);
}

// Leaves lastBoostTime untouched, so energy taken this way does not restart the wait for
// regeneration as useBoost does.
void vehicleHUDManager::removeEnergy(float amount) {
    boostAmount = auxPowerAmount = std::max(boostAmount - amount, 0.f);
    if (currentHUDElements) showAmount(currentHUDElements->vehicleBoost, boostAmount);
}

void vehicleHUDManager::getFuel(float amount) {
    if (destroyed) return;
    fuelAmount += amount;
    // Going past the maximum cuts the amount back and closes the tank's trigger: 45 plus 10 with a
    // maximum of 50 gives 50.
    if (fuelAmount > maxFuelAmount) {
        fuelAmount = maxFuelAmount;
        setGasTankState(false);
    }
    auxFuelAmount = fuelAmount;
    showFuel();
}

void vehicleHUDManager::removeFuel(float amount) {
    if (!vehicleUseFuel) return;
    // Infinite fuel is kept by refilling to the maximum at each use, so a tank that was part empty
    // jumps to full.
    if (infiniteFuel) fuelAmount = maxFuelAmount;
    else if (fuelAmount > 0) {
        fuelAmount = auxFuelAmount = std::max(fuelAmount - amount, 0.f);
        if (fuelAmount < maxFuelAmount) setGasTankState(true);
    }
    showFuel();
}

void vehicleHUDManager::refillFuelTank() {
    if (gasTankManager) getFuel(static_cast<float>(gasTankManager->getCurrentAmountUsed()));
}

void vehicleHUDManager::setGasTankState(bool state) {
    if (gasTankManager) gasTankManager->enableOrDisableTrigger(state);
}

// For what drives it

bool vehicleHUDManager::useBoost(bool moving) {
    // Checked before draining, so the frame that uses up the rest still boosts. With 0.3 left and
    // 0.6 due, the amount becomes 0 and the result is true; the next frame returns false.
    if (!moving || (!infiniteBoost && boostAmount <= 0)) return false;
    if (infiniteBoost) boostAmount = maxBoostAmount;
    else boostAmount = auxPowerAmount = std::max(boostAmount - frameTime() * boostUseRate, 0.f);
    if (currentHUDElements) showAmount(currentHUDElements->vehicleBoost, boostAmount);
    // Set on each boosting frame, so the regeneration delay counts from the last one.
    lastBoostTime.setToNow();
    return true;
}

bool vehicleHUDManager::useFuel() {
    // A vehicle that needs no fuel may always drive, whatever its fuel amount says.
    if (!vehicleUseFuel) return true;
    if (!infiniteFuel && fuelAmount <= 0) return false;
    removeFuel(frameTime() * fuelUseRate);
    lastFuelTime.setToNow();
    return true;
}

void vehicleHUDManager::tellThatTankIsEmpty() const {
    // Asks the seats for the real driver, since getCurrentDriver gives none when the vehicle hides
    // him and the message would then be lost.
    const auto messages = IKDrivingManager ? partOf(IKDrivingManager->driver(), &playerComponentsManager::mainPickUpsScreenInfo) : nullptr;
    if (messages && !messageOnEmptyTank.empty()) messages->recieveInfo(messageOnEmptyTank);
}

void vehicleHUDManager::activateHorn() {
    if (useHornEvent) hornEvent();
    const auto friendList = useHornToCallFriends && IKDrivingManager
            ? partOf(IKDrivingManager->driver(), &playerComponentsManager::mainFriendListManager)
            : nullptr;
    if (!friendList) return;
    if (callOnlyFoundFriends) friendList->callToFriends();
    else friendList->findFriendsInRadius(radiusToCallFriends);
}

void vehicleHUDManager::startBrakeVehicleToStopCompletely() {
    if (mainVehicleController) mainVehicleController->startBrakeVehicleToStopCompletely();
}

void vehicleHUDManager::endBrakeVehicleToStopCompletely() {
    if (mainVehicleController) mainVehicleController->endBrakeVehicleToStopCompletely();
}

float vehicleHUDManager::getCurrentSpeed() const { return mainVehicleController ? mainVehicleController->getCurrentSpeed() : 0; }

vector3 vehicleHUDManager::currentVehicleVelocity() const { return mainRigidbody ? mainRigidbody->velocity() : vector3(); }

vector3 vehicleHUDManager::up() const { return vehicleGravitymanager ? vehicleGravitymanager->getCurrentNormal() : vector3::up; }

// Stepping off restores the original power. Both events reach the controller through the bindings
// made at creation.
void vehicleHUDManager::useJumpPlatformWithKeyButton(bool isOnPlatform, float newJumpPower) {
    if (!useJumpPlatformEvents) return;
    if (isOnPlatform) setNewJumpPowerEvent(newJumpPower);
    else setOriginalJumpPowerEvent();
}

// What its driver sees

void vehicleHUDManager::getSpeed(float speed, float maxSpeed) {
    if (currentHUDElements) writeText(currentHUDElements->currentSpeed, toText(roundToInt(speed)) + " / " + toText(maxSpeed));
}

/// One panel serves all vehicles: it learns this one's limits.
void vehicleHUDManager::getHUDBars(ref<playerHUDManager> newVehicleHUDInfo, shared<vehicleHUDElements> hudElements, bool drivingState) {
    // Set before anything else, because setWeaponName and useAmmo return at once while
    // currentHUDElements is null. On leaving, both references are cleared, yet the panel passed in
    // is still updated below.
    currentVehicleHUDInfo = drivingState ? newVehicleHUDInfo : nullptr;
    currentHUDElements = drivingState ? hudElements : nullptr;
    if (!hudElements) return;
    const vehicleHUDElements& panel = *hudElements;
    const auto initBar = [](const ref<uiSlider>& bar, float maxAmount, float currentAmount) {
        if (!bar) return;
        // The bar may still carry another vehicle's range, so the maximum goes first. The lower
        // bound keeps a vehicle without any boost, whose maximum is 0, from giving the bar an
        // empty range.
        bar->setMaxValue(std::max(maxAmount, 0.001f));
        bar->setValue(currentAmount);
    };
    initBar(panel.vehicleHealth, maxhealthAmount, healthAmount);
    initBar(panel.vehicleBoost, maxBoostAmount, boostAmount);
    const bool armed = weaponsManager && weaponsManager->isEnabled();
    if (armed) weaponsManager->changeWeaponState(drivingState);
    setActiveIfPresent(panel.ammoContent, armed);
    if (!armed && panel.weaponName) writeText(panel.weaponName, "");  // that of the vehicle before
    setActiveIfPresent(panel.vehicleCursor, armed && drivingState);   // it lies outside the panel
    setActiveIfPresent(panel.healthContent, !invincible);
    setActiveIfPresent(panel.energyContent, !infiniteBoost);
    setActiveIfPresent(panel.fuelContent, vehicleUseFuel && !infiniteFuel);
    if (vehicleUseFuel) initBar(panel.vehicleFuel, maxFuelAmount, fuelAmount);
    if (showVehicleSpeed) setActiveIfPresent(panel.speedContent, drivingState);
}

void vehicleHUDManager::setFuelInfo() {
    const auto bar = currentHUDElements ? currentHUDElements->vehicleFuel : nullptr;
    if (!bar) return;
    bar->setMaxValue(maxFuelAmount);
    bar->setValue(fuelAmount);
}

// Here clipSize is the bar's current value and ammoPerClip its maximum: 30 and 12 show a bar at 12
// of 30. Without a name text the bar is not touched either.
void vehicleHUDManager::setWeaponName(const std::string& name, int ammoPerClip, int clipSize) {
    if (!currentHUDElements || !currentHUDElements->weaponName) return;
    writeText(currentHUDElements->weaponName, name);
    if (const auto& bar = currentHUDElements->vehicleAmmo)
        bar->setMaxValue(static_cast<float>(ammoPerClip)), bar->setValue(static_cast<float>(clipSize));
}

void vehicleHUDManager::useAmmo(int clipSize, const std::string& remainAmmo) {
    if (!currentHUDElements || !currentHUDElements->ammoInfo) return;
    // A clip of 12 with "90" remaining reads 12/90, and with "-1" it reads 12/Inf.
    writeText(currentHUDElements->ammoInfo, toText(clipSize) + "/" + (remainAmmo == "-1" ? "Inf" : remainAmmo));
    if (const auto& bar = currentHUDElements->vehicleAmmo) bar->setValue(static_cast<float>(clipSize));
}

// The weapons are switched even when no panel is shown; the ammo display and the cursor follow
// only if there is one.
void vehicleHUDManager::setWeaponState(bool state) {
    if (!weaponsManager || !weaponsManager->isEnabled()) return;
    weaponsManager->changeWeaponState(state);
    if (!currentHUDElements || !currentHUDElements->ammoContent) return;
    setActiveIfPresent(currentHUDElements->ammoContent, state);
    setActiveIfPresent(currentHUDElements->vehicleCursor, state);
}

void vehicleHUDManager::getAmmo(const std::string& ammoName, int amount) {
    if (weaponsManager && weaponsManager->isEnabled()) weaponsManager->getAmmo(ammoName, amount);
}

// Asked by others

ref<sceneObject> vehicleHUDManager::getCurrentDriver() { return IKDrivingManager ? IKDrivingManager->getcurrentDriver() : nullptr; }

ref<sceneObject> vehicleHUDManager::driver() {
    const auto seatedDriver = IKDrivingManager ? IKDrivingManager->driver() : nullptr;
    return seatedDriver ? seatedDriver : getCurrentDriver();
}

bool vehicleHUDManager::isVehicleFull() { return IKDrivingManager && IKDrivingManager->isVehicleFull(); }

bool vehicleHUDManager::checkIfDetectSurfaceBelongToVehicle(ref<collider> surfaceFound) const {
    // The null check matters because colliderParts can hold empty entries, which a null surface
    // might otherwise match.
    return surfaceFound && contains(colliderParts, surfaceFound);
}

// Returns the first collider whose own object carries a damage receiver, or null if there is none.
ref<collider> vehicleHUDManager::getVehicleCollider() {
    for (const auto& part : colliderParts)
        if (part && part->object().get<vehicleDamageReceiver>()) return part;
    return {};
}

// Names must match exactly. With duplicates the first entry wins, and an unknown name gives null,
// so callers have to check.
ref<soundSource> vehicleHUDManager::getAudioSourceElement(const std::string& name) {
    for (const auto& entry : audioSourceList)
        if (entry.audioSourceName == name) return entry.audioSource;
    return {};
}

/*
 * Keeps the state of a vehicle's guns: which one is chosen, its rounds and reloads, its cursor and
 * its arc. changeWeaponState opens and closes a driver's session, and between the two frame reads
 * the selection input and then updates the current gun. Both a new session and a new choice pass
 * through weaponChanged, which brings the display in line with currentWeapon. That pointer stays
 * null when no gun can be chosen at the start, so most work waits for hasActiveWeapon.
 */
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "blocks/pointerTouches.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "input/inputActionManager.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"
#include "ui/hud/playerHUDManager.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "weapons/thrown/launchTrayectory.h"
#include "world/map/playerScreenObjectivesSystem.h"

// Disabled guns and lasers are left out, so they may have a projectilesPerShoot of 0.
static bool firesNothing(const shared<vehicleWeaponSystem::vehicleWeapons>& gun) {
    return gun->enabled && !gun->isLaser && gun->projectilesPerShoot <= 0;
}

static const faults guns[] = {{[](const vehicleWeaponSystem& owner) { return std::ranges::any_of(owner.weapons, firesNothing); },
        "one of its weapons fires nothing: say its projectilesPerShoot"}};

void vehicleWeaponSystem::initializeComponents() {
    // weaponsEnabled is tested first, so a disabled system does not use up its single
    // initialization; setWeaponsEnabledState can still run it later.
    if (!weaponsEnabled || std::exchange(componentsInitialized, true)) return;
    if (!vehicle) vehicle = &object();
    // Happens once only, thanks to the flag above: 3 becomes 4, 9 becomes 10, and 10 stays.
    if (weaponsSlotsAmount <= 9) ++weaponsSlotsAmount;
    if (weaponIndexToStart >= 0 && weaponIndexToStart < std::ssize(weapons)) {
        const auto isOn = [](const auto& w) { return w->enabled; };
        // If the configured gun is disabled, the first enabled one takes its place; if there is
        // none, currentWeapon stays null.
        const auto wanted = weapons.begin() + weaponIndexToStart,
                   startWeapon = isOn(*wanted) ? wanted : std::ranges::find_if(weapons, isOn);
        if (startWeapon != weapons.end()) {
            choosedWeapon = static_cast<int>(startWeapon - weapons.begin());
            currentWeapon = *startWeapon;
            currentWeaponName = currentWeapon->Name;
        }
    } else
        logWarning(
                "WARNING: The weapon index configured is higher than the current amount of weapons in the vehicle, check that the index is lower than the current amount of weapons.",
                this);
    if (weaponsActivate) changeWeaponState(true);  // activated before its components were known
}

/// May be called twice: by itself and by the vehicle.
void vehicleWeaponSystem::setVehicleWeaponsComponents() {
    for (const auto& w : weapons) {
        // The clip's capacity is taken from clipSize before that is emptied. With clipSize 30 and
        // ammoPerClip 0 the first call gives 30 and an empty clip, and a second call keeps the 30,
        // as max(0, 30).
        w->ammoPerClip = std::max(w->clipSize, w->ammoPerClip);
        if (w->startWithEmptyClip) w->clipSize = 0;
        w->auxRemainAmmo = w->remainAmmo;
    }
}

void vehicleWeaponSystem::setWeaponsEnabledState(bool state) {
    // Has to come before weaponsEnabled turns false, because changeWeaponState does nothing once
    // it is.
    if (!state && weaponsActivate) changeWeaponState(false);
    weaponsEnabled = state;
    if (!state) return;
    initializeComponents();
    activateIfDriven();
}

void vehicleWeaponSystem::activateIfDriven() {
    if (componentsInitialized && !weaponsActivate && hudManager && hudManager->isBeingDriven) changeWeaponState(true);
}

void vehicleWeaponSystem::switchedOff() {
    if (world().isClearing()) return;
    if (weaponsActivate) changeWeaponState(false);
    reloading = false;
    shells.removeAll();
}

// Who drives

void vehicleWeaponSystem::changeWeaponState(bool state) {
    if (!weaponsEnabled) return;
    // Stored even before initialization, so that initializeComponents can catch up on a driver who
    // came early.
    weaponsActivate = state;
    if (!componentsInitialized || !currentWeapon) return;
    if (state) {
        // A base still on its way back to rest from the last session must not work against the new
        // driver's aim.
        baseResetRoutine.stop();
        currentDriver = hudManager ? hudManager->driver() : nullptr;
        const auto parts = currentDriver ? currentDriver->get<playerComponentsManager>() : nullptr;
        playerCameraManager = parts ? parts->getPlayerCamera() : nullptr;
        mainCamera = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr;
        playerInput = parts ? parts->getPlayerInputManager() : nullptr;
        playerScreenObjectivesManager = parts ? parts->getPlayerScreenObjectivesSystem() : nullptr;
        vehicleHUDInfoManager = hudManager ? hudManager->getCurrentVehicleHUDInfo() : nullptr;
        const auto cursor = vehicleHUDInfoManager ? vehicleHUDInfoManager->getVehicleCursor() : nullptr;
        weaponCursor = cursor ? cursor->get<uiRect>() : nullptr;
        weaponCursorImage = cursor ? cursor->get<uiRawImage>() : nullptr;
        if (vehicleCameraManager) vehicleCameraManager->sendViewToWeapons();
        weaponChanged();
        return;
    }
    // The session is closed while currentWeapon and the cursor are still set; the cursor and
    // display references are dropped last.
    endLaunch();
    changeWeaponLaserState(false);
    clearTargets();
    aimingHomingProjectile = touching = false;
    checkParableTrayectory(false);
    centerCursor();
    rotationX = rotationY = 0;
    if (hasBaseRotation) baseResetRoutine = resetWeaponRotation();
    weaponCursor = nullptr;
    weaponCursorImage = nullptr;
    vehicleHUDInfoManager = nullptr;
}

void vehicleWeaponSystem::getCameraInfo(ref<transform> newCamera, bool useRotationInput) {
    vehicleCameraTransform = newCamera;
    currentCameraUseRotationInput = useRotationInput;
    if (parable && weaponsActivate) parable->setMainCameraTransform(newCamera);
    centerCursor();
}

// Each frame

void vehicleWeaponSystem::frame() {
    // Stands before the test for an active gun, so shells on the ground are still cleared away
    // after the driver has left.
    shells.updateRemoval(frameTime());
    if (!hasActiveWeapon() || frameTime() <= 0) return;
    // Selection comes first, so that the steps below already work with the new gun.
    selectByInput();
    checkAutoShootOnTag();
    if (aimingHomingProjectile) markAimedTarget();
    if (usingLaser) updateLaser();
    if (launchingProjectile) updateLaunch();
    // A gun that hides its cursor shows it until the delay since lastTimeFired has passed.
    // Choosing a gun and clicking on an empty one also set that time.
    showCursor(!currentWeapon->disableWeaponCursorWhileNotShooting || !lastTimeFired.hasElapsed(currentWeapon->delayToDisableWeaponCursor));
}

// Which one

void vehicleWeaponSystem::selectByInput() {
    if (actionManager && actionManager->isUsingTouchControls) return selectBySwipe();
    const int key = playerInput && actionManager && !actionManager->inputPaused
            ? playerInput->checkNumberInput(std::min(weaponsSlotsAmount, 10))
            : -1;
    if (key < 0) return;
    // The current gun is passed over, so when two guns share a key, pressing it again switches
    // between them.
    for (std::size_t i = weapons.size(); i-- > 0;)  // the last one of that key
        if (weapons[i]->enabled && weapons[i]->numberKey == key && weapons[i] != currentWeapon) return selectWeapon(i);
}

void vehicleWeaponSystem::selectBySwipe() {
    for (const touchRecord& finger : pointerTouches()) {
        // A swipe begins only on the touch panel; swipeStartPos means nothing while touching is
        // false.
        if (!touching && vehicleHUDInfoManager && vehicleHUDInfoManager->isFingerPressingTouchPanel()) {
            swipeStartPos = finger.position;
            touching = true;
        }
        if (finger.phase != touchPhase::Ended) continue;
        if (vehicleHUDInfoManager) vehicleHUDInfoManager->setTouchingMenuPanelState(false);
        const float swipeDistance = finger.position.x - swipeStartPos.x;
        // touching is reset even when the swipe is too short. From x = 300 to 250 the distance is
        // -50, which chooses the next gun; from 300 to 290 nothing happens with a minSwipeDist of
        // 20.
        if (std::exchange(touching, false) && std::fabs(swipeDistance) > minSwipeDist) return inputNextOrPreviousWeapon(swipeDistance < 0);
    }
}

void vehicleWeaponSystem::inputNextOrPreviousWeapon(bool setNextWeapon) {
    if (!hasActiveWeapon()) return;
    int key = currentWeapon->numberKey;
    // Walks the keys in a ring from 0 to weaponsSlotsAmount, and the last try is the current key
    // again. With 4 slots, guns on keys 1 and 3, and 3 in use, going on tries 4, 0 and then finds
    // 1.
    for (int tries = 0; tries <= weaponsSlotsAmount; ++tries) {
        key += setNextWeapon ? 1 : -1;
        if (key > weaponsSlotsAmount) key = 0;
        if (key < 0) key = weaponsSlotsAmount;
        const auto fits = [&](const auto& w) { return w->enabled && w->numberKey == key; };
        // Among guns that share a key, going back takes the first in the list and going on takes
        // the last.
        if (!setNextWeapon) {
            if (const auto found = std::ranges::find_if(weapons, fits); found != weapons.end())
                return selectWeapon(static_cast<std::size_t>(found - weapons.begin()));
            continue;
        }
        for (std::size_t i = weapons.size(); i-- > 0;)
            if (fits(weapons[i])) return selectWeapon(i);
    }
}

void vehicleWeaponSystem::selectWeapon(std::size_t index) {
    endLaunch();
    changeWeaponLaserState(false);
    // waitToReload fills whatever currentWeapon is when its wait ends, so a reload left running
    // would fill the new gun.
    reloadRoutine.stop();
    // This asks about the gun being put away, as currentWeapon changes only below.
    if (!isAimedByPlayer()) centerCursor();
    choosedWeapon = static_cast<int>(index);
    currentWeapon = weapons[index];
    weaponChanged();
}

void vehicleWeaponSystem::weaponChanged() {
    currentWeaponName = currentWeapon->Name;
    if (hudManager) hudManager->setWeaponName(currentWeaponName, currentWeapon->ammoPerClip, currentWeapon->clipSize);
    showRounds();
    checkParableTrayectory(weaponsActivate);
    clearTargets();
    styleCursor();
    lastTimeFired.setToNow();
    // Claims that the cursor is hidden, so that showCursor does not return early but really
    // switches it on.
    weaponCursorDisabled = true;
    showCursor(true);
}

void vehicleWeaponSystem::styleCursor() {
    if (!weaponCursorImage || !weaponCursor || !vehicleHUDInfoManager) return;
    const auto defaults = vehicleHUDInfoManager->getHudElements();
    const vehicleWeapons& w = *currentWeapon;
    weaponCursorImage->setTexture(w.useCustomReticle ? w.customReticle : defaults->defaultVehicleCursor);
    // Colour and size count only together with useCustomReticle; otherwise the display's defaults
    // apply.
    weaponCursorImage->setColor(w.useCustomReticle && w.useCustomReticleColor ? w.customReticleColor : defaults->defaultVehicleCursorColor);
    const vector2 size = w.useCustomReticle && w.useCustomReticleSize ? w.customReticleSize : defaults->defaultVehicleCursorSize;
    // A size of zero leaves the cursor as large as it is.
    if (!(size == vector2())) weaponCursor->setSize(size);
}

void vehicleWeaponSystem::showCursor(bool state) {
    // frame calls this each time, so the object is touched only when the state changes.
    if (weaponCursorDisabled == !state) return;
    weaponCursorDisabled = !state;
    if (weaponCursor) weaponCursor->object().setActive(state);
}

void vehicleWeaponSystem::checkParableTrayectory(bool state) {
    if (!parable) return;
    // currentWeapon must be set even to switch the arc off.
    const vehicleWeapons& w = *currentWeapon;
    const bool isWanted = state && w.activateLaunchParable && w.launchProjectile;
    if (isWanted) {
        if (w.parableTrayectoryPosition)
            parable->object().transform.setPose(w.parableTrayectoryPosition->position(), w.parableTrayectoryPosition->rotation());
        if (!w.projectilePosition.empty()) parable->shootPosition = w.projectilePosition.front();
        parable->setMainCameraTransform(vehicleCameraTransform);
        if (!parable->character) parable->character = &vehicle->transform;  // an arc needs to know what is up
    }
    parable->changeParableState(isWanted);
}

// Rounds

shared<vehicleWeaponSystem::vehicleWeapons> vehicleWeaponSystem::findWeapon(const std::string& name) const {
    // Finds enabled guns only, unlike getAmmo, which also fills the reserve of a disabled one.
    const auto found = std::ranges::find_if(weapons, [&](const auto& w) { return w->enabled && w->Name == name; });
    return found == weapons.end() ? nullptr : *found;
}

void vehicleWeaponSystem::showRounds() const {
    if (hudManager)
        hudManager->useAmmo(currentWeapon->clipSize, currentWeapon->infiniteAmmo ? "-1" : std::to_string(currentWeapon->remainAmmo));
}

/// With more muzzles than rounds all of them fire: the next reload makes up for it.
void vehicleWeaponSystem::useAmmo(int amount) {
    // May go below zero: 2 rounds and 3 muzzles leave -1.
    currentWeapon->clipSize -= amount;
    showRounds();
}

void vehicleWeaponSystem::getAmmo(const std::string& ammoName, int amount) {
    const auto found = std::ranges::find_if(weapons, [&](const auto& w) { return w->Name == ammoName; });
    if (found == weapons.end()) return;
    vehicleWeapons& w = **found;
    // Has to be read before the rounds are added. Only a gun that had run out reloads by itself
    // here; one with rounds left in its clip is not interrupted.
    const bool wasDry = w.remainAmmo <= 0 && w.isMagazineEmpty();
    // Brings the count that includes promised pickups level with the real reserve.
    w.auxRemainAmmo = w.remainAmmo += amount;
    if (*found != currentWeapon) return;
    showRounds();
    if (wasDry && w.autoReloadWhenClipEmpty) autoReload();
}

void vehicleWeaponSystem::playOnce(const ref<soundClip>& clip) const {
    if (weaponsEffectsSource && clip) weaponsEffectsSource->playOnce(clip);
}

void vehicleWeaponSystem::autoReload() {
    changeWeaponLaserState(false);
    // A reload under way is left to finish, or repeated calls would keep starting it over.
    if (reloading) return;
    if (currentWeapon->hasReserve()) {
        reloadRoutine = waitToReload();
        return;
    }
    // Without a reserve there is only the empty click, held to the gun's fireRate so that a held
    // key does not repeat it in each frame.
    if (!lastShoot.hasElapsed(currentWeapon->fireRate)) return;
    lastShoot.advanceToDueTime(currentWeapon->fireRate);
    lastTimeFired.setToNow();
    playOnce(outOfAmmo);
}

routine vehicleWeaponSystem::waitToReload() {
    const scopedFlag loads(reloading, reloadRoutine);
    playOnce(currentWeapon->reloadSoundEffect);
    co_await seconds(currentWeapon->reloadTime);
    // Rounds move only after the wait, so a reload stopped halfway changes neither clip nor
    // reserve.
    currentWeapon->refill(currentWeapon->ammoPerClip);
    currentWeapon->auxRemainAmmo = currentWeapon->remainAmmo;
    showRounds();
}

// What the player's screen shows of the weapon in hand: its panel, the reticles, and the cursor of weapons that point with it.
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "core/remoteEventSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiSlider.h"
#include "ui/menuPause.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

// Decides what the screen shows for the weapon in hand. The panel is switched on for weapons that
// use it, filled with name and ammo, and can hide itself after a delay. The reticle is chosen from
// view and aim, may give way to the weapon's custom image, and the camera is then told whether a
// reticle is left on screen. The last part frees or locks the pointer for weapons that allow it
// and keeps menus and reticle in step. These stages share flags and scene objects of the manager,
// so later steps read what earlier ones left active.
static bool isShown(const ref<sceneObject>& part) { return part && part->isActive(); }

// The panel

void playerWeaponsManager::enableOrDisableWeaponsHUD(bool state) {
    // Switching on needs a current weapon with useCanvasHUD, but switching off needs only the
    // panel itself, so it can still be closed once no weapon is current.
    if (!weaponsHUD || (state && !(currentWeaponSystem && currentWeaponSystem->weaponSettings.useCanvasHUD))) return;
    setActiveIfPresent(dualWeaponHUD, state && usingDualWeapon);
    setActiveIfPresent(singleWeaponHUD, state && !usingDualWeapon);
    // the next weapon renames the buttons
    if (std::exchange(weaponsHUDActive, state) && !state && !changingWeapon) inner->labelTouchButtonsForBareHands();
    // The request is already stored in weaponsHUDActive at this point, so enableOrDisableHUD(true)
    // can bring the panel up later.
    if (!weaponsHUDCanBeActive) return;
    weaponsHUD->setActive(state && weaponsHUDEnabled);
    checkDisableWeaponsHUDAfterDelay(state);
}

void playerWeaponsManager::internals::labelTouchButtons(const char* eventName) {
    remoteEventSystem::callEvents(manager.object().get<remoteEventSystem>(), {eventName});
}

void playerWeaponsManager::nameButtonsForNextShot() {
    if (inner->nextShotDrawsWeapon) inner->labelTouchButtons("Buttons For Next Shot");
}

// Grants or withdraws permission for the whole panel. It leaves weaponsHUDActive alone, so hiding
// and then allowing the HUD restores only a panel that a weapon still wants.
void playerWeaponsManager::enableOrDisableHUD(bool state) {
    weaponsHUDCanBeActive = state;
    if (!weaponsHUDActive) return;
    setActiveIfPresent(weaponsHUD, state && weaponsHUDEnabled);
    checkDisableWeaponsHUDAfterDelay(state);
}

void playerWeaponsManager::checkDisableWeaponsHUDAfterDelay(bool state) {
    // Stopping first means a repeated call starts the delay afresh, and a call with false leaves
    // no countdown running.
    inner->disableWeaponHUDRoutine.stop();
    if (state && disableWeaponsHUDAfterDelayEnabled) inner->disableWeaponHUDRoutine = internals::disableWeaponHUDAfterDelayRoutine(*this);
}

routine playerWeaponsManager::internals::disableWeaponHUDAfterDelayRoutine(playerWeaponsManager& manager) {
    co_await seconds(manager.delayToDisableWeaponsHUD);
    // Only the scene object goes off. weaponsHUDActive stays true, so a later
    // enableOrDisableHUD(true) shows the panel again and restarts the delay.
    setActiveIfPresent(manager.weaponsHUD, false);
}

void playerWeaponsManager::updateWeaponHUDInfo() {
    if (!currentWeaponNameText) return;
    // Ammo is written before the return below because it covers a pair as well, while name, slider
    // range and icon are filled for a single weapon only.
    updateAmmo();
    if (inner->isPairSelected() || !currentWeaponSystem) return;
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    currentWeaponNameText->setText(s.Name);
    if (ammoSlider) ammoSlider->setMaxValue(static_cast<float>(s.ammoPerClip)), ammoSlider->setValue(static_cast<float>(s.clipSize));
    updateElementsEnabledOnHUD();
}

void playerWeaponsManager::updateAmmo() {
    const auto write = [](const ref<uiText>& text, const ref<playerWeaponSystem>& gun) {
        if (!text || !gun) return;
        const weaponInfo& s = gun->weaponSettings;
        // With clipSize 12 and remainAmmo 90 this reads "12/90", and with infiniteAmmo it reads
        // "12/Inf".
        text->setText(std::to_string(s.clipSize) + "/" + (s.infiniteAmmo ? "Inf" : std::to_string(s.remainAmmo)));
    };
    if (inner->isPairSelected()) {
        write(currentRightWeaponAmmoText, currentRightWeaponSystem);
        write(currentLeftWeaponAmmoText, currentLeftWeaponSystem);
        return;
    }
    write(currentWeaponAmmoText, currentWeaponSystem);
    if (ammoSlider && currentWeaponSystem) ammoSlider->setValue(static_cast<float>(currentWeaponSystem->weaponSettings.clipSize));
}

// The caller must make sure that currentWeaponSystem is set, as updateWeaponHUDInfo does before
// coming here.
void playerWeaponsManager::updateElementsEnabledOnHUD() {
    const weaponInfo& s = currentWeaponSystem->weaponSettings;
    if (currentWeaponNameText) currentWeaponNameText->object().setActive(s.showWeaponNameInHUD);
    if (currentWeaponIcon) {
        currentWeaponIcon->object().setActive(s.showWeaponIconInHUD && s.weaponIConHUD);
        currentWeaponIcon->setTexture(s.weaponIConHUD);
    }
    if (ammoSlider) ammoSlider->object().setActive(s.showWeaponAmmoSliderInHUD);
    if (currentWeaponAmmoText) currentWeaponAmmoText->object().setActive(s.showWeaponAmmoTextInHUD);
}

// The reticles

void playerWeaponsManager::enableOrDisableGeneralWeaponCursor(bool state) { setActiveIfPresent(weaponCursor, state && weaponCursorActive); }

void playerWeaponsManager::enableOrDisableRegularWeaponCursor(bool state) { setActiveIfPresent(weaponCursorRegular, state); }

// Sets a starting state for both reticles, corrects it for the present view and aim, and finally
// reports the result to the camera. With weaponCursorActive off, no reticle is touched and the
// camera is told that none is shown.
void playerWeaponsManager::enableOrDisableWeaponCursor(bool value) {
    if (!weaponCursorActive) return checkUpdateReticleActiveState(false);
    if (!weaponCursorRegular) return;
    const bool showsWhileAiming = inner->mainHandWeapon() && inner->mainHandWeapon()->isUseReticleOnAimingEnabled(),
               showsWhileCarried = inner->mainHandWeapon() && inner->mainHandWeapon()->isUseReticleEnabled();
    // it has a cross of its own
    const bool seesThroughScope = mainSimpleSniperSightSystem && mainSimpleSniperSightSystem->sniperSightActive;
    // A scope hides the reticle in both views. The sights of the held weapons count only in the
    // first person aiming case further down.
    bool usesAnySight = seesThroughScope;
    inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) { usesAnySight = usesAnySight || weapon.weaponSystemManager->isUsingSight(); });
    // These two lines settle the matter for bare hands, because checkRegularCustomWeaponReticle
    // returns at once when there is no main hand weapon.
    setActiveIfPresent(weaponCursorRegular, value);
    setActiveIfPresent(weaponCursorAimingInFirstPerson, value && !isUsingWeapons());
    if (aimingInThirdPerson)
        checkRegularCustomWeaponReticle(weaponCursorRegular, showsWhileAiming && value && !seesThroughScope, showsWhileAiming);
    else if (carryingWeaponInThirdPerson || (carryingWeaponInFirstPerson && !aimingInFirstPerson))
        checkRegularCustomWeaponReticle(weaponCursorRegular, showsWhileCarried, showsWhileCarried);
    else if (!carryingWeaponInFirstPerson) checkRegularCustomWeaponReticle(weaponCursorRegular, value, false);
    else {
        // Aiming in first person has its own reticle object, so the regular one must go before
        // that one is considered.
        setActiveIfPresent(weaponCursorRegular, false);
        checkRegularCustomWeaponReticle(weaponCursorAimingInFirstPerson, showsWhileAiming && value && !usesAnySight, showsWhileAiming);
    }
    // The mark goes when neither plain reticle is lit. A custom reticle in their place does not
    // keep it, since only these two are asked.
    if (!isShown(weaponCursorRegular) && !isShown(weaponCursorAimingInFirstPerson)) setActiveIfPresent(weaponCursorUnableToShoot, false);
    // Must come last, as it reads the active states set above.
    checkIfAnyReticleActive();
}

// Shows either the custom image or the given cursor, going by the main hand weapon even when two
// are held. state says whether to show something now, and weaponReticleActive whether the weapon
// has a reticle for this stance. A pair may use the custom image even when the latter is false.
void playerWeaponsManager::checkRegularCustomWeaponReticle(ref<sceneObject> cursorToCheck, bool state, bool weaponReticleActive) {
    if (!inner->mainHandWeapon()) return;
    const playerWeaponSystem& gun = *inner->mainHandWeapon()->weaponSystemManager;
    const bool isCustom = gun.useCustomReticleEnabled() && (weaponReticleActive || usingDualWeapon);
    setActiveIfPresent(weaponCustomReticle, isCustom && state);
    if (!isCustom) return setActiveIfPresent(cursorToCheck, state);
    if (!state) return;
    setActiveIfPresent(cursorToCheck, false);
    if (const auto image = weaponCustomReticle ? weaponCustomReticle->get<uiRawImage>() : nullptr)
        image->setTexture(gun.useAimCustomReticleEnabled() && isAimingWeapons() ? gun.getAimCustomReticle()
                                                                                : gun.getRegularCustomReticle());
}

void playerWeaponsManager::checkIfAnyReticleActive() {
    if (!weaponCursor) return;
    const bool isAnyShown = isShown(weaponCursorRegular) || isShown(weaponCursorAimingInFirstPerson) || isShown(weaponCustomReticle);
    // The three reticles count only while their general object weaponCursor is active too, but the
    // unable to shoot mark counts by itself.
    checkUpdateReticleActiveState((isShown(weaponCursor) && isAnyShown) || isShown(weaponCursorUnableToShoot));
}

void playerWeaponsManager::checkUpdateReticleActiveState(bool state) {
    if (playerCameraManager) playerCameraManager->checkUpdateReticleActiveState(state);
}

void playerWeaponsManager::enableOrDisableWeaponCursorUnableToShoot(bool state) {
    if (!weaponCursorRegular) return;
    // With a pair, both weapons must have detected a surface. If only the right one has, the call
    // ends here and the reticles stay as they are.
    if (state && usingDualWeapon && !(currentRightIKWeapon->surfaceDetected && currentLeftIkWeapon->surfaceDetected)) return;
    const bool isWanted = carryingWeaponInThirdPerson ? useWeaponCursorUnableToShootThirdPerson
                                                      : carryingWeaponInFirstPerson && useWeaponCursorUnableToShootFirstPerson;
    setActiveIfPresent(weaponCursorUnableToShoot, state && isWanted);
    if (state) {
        // Both states are read before the loop below switches the reticles off, since afterwards
        // they would always be false.
        weaponCursorRegularPreviouslyEnabled = isShown(weaponCursorRegular);
        weaponCursorAimingInFirstPersonPreviouslyEnabled = isShown(weaponCursorAimingInFirstPerson);
        for (const auto& reticle : {weaponCursorRegular, weaponCursorAimingInFirstPerson, weaponCustomReticle})
            setActiveIfPresent(reticle, false);
    } else {
        setActiveIfPresent(weaponCursorRegular, weaponCursorRegularPreviouslyEnabled);
        setActiveIfPresent(weaponCursorAimingInFirstPerson, weaponCursorAimingInFirstPersonPreviouslyEnabled);
        // Works the choice out again from the present view and aim, so it can overrule the
        // remembered states. The custom reticle has no remembered state and returns through this
        // call.
        enableOrDisableWeaponCursor(true);
    }
}

// Some weapons let the player point at the screen

void playerWeaponsManager::inputLockOrUnLockCursor() {
    if (!generalWeaponsInputActive || !canMove || !weaponsModeActive || !anyWeaponAvailable) return;
    if (!inner->isWeaponSelected() || !isUsingWeapons() || editingWeaponAttachments) return;
    // Being busy blocks only the freeing of the pointer. Checked in both directions, it would keep
    // the player from locking it again.
    if (cursorLocked && playerIsBusy()) return;  // a free cursor counts as a menu
    // With a pair, one weapon that permits it in the current view is enough.
    bool isAllowed = false;
    inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) {
        isAllowed = isAllowed || (isThirdPersonView ? weapon.canUnlockCursorOnThirdPerson : weapon.canUnlockCursor);
    });
    if (isAllowed) lockOrUnlockCursor(!cursorLocked);
}

// Here true means locked, so calls that show the pointer or open a menu take !state, and those
// that give back camera and screen elements take state.
void playerWeaponsManager::lockOrUnlockCursor(bool state) {
    cursorLocked = state;
    setLastTimeFired();
    setLastTimeMoved();
    if (pauseManager) {
        menuPause& menus = *pauseManager;
        menus.showOrHideCursor(!state);
        menus.changeCameraState(state);
        menus.setHeadBobPausedState(!state);
        menus.openOrClosePlayerMenu(!state, nullptr, false);
        menus.usingDeviceState(!state);
        menus.enableOrDisableDynamicElementsOnScreen(state);
        // The HUD is left alone unless a held weapon asks for it to be hidden, and the same test
        // runs again when the pointer is locked.
        bool hidesHUD = false;
        inner->forEachCurrentWeapon([&](const IKWeaponSystem& weapon) { hidesHUD = hidesHUD || weapon.disableHUDWhenCursorUnlocked; });
        if (hidesHUD) menus.enableOrDisablePlayerHUD(state);
        menus.checkEnableOrDisableTouchZoneList(state);
    }
    enableOrDisableGeneralWeaponCursor(state);
    if (grabObjectsManager) grabObjectsManager->enableOrDisableGeneralCursorFromExternalComponent(state);
}

// Cancels the countdown without touching the panel, which keeps its present state.
void playerWeaponsManager::stopDisableWeaponsHUDAfterDelay() { inner->disableWeaponHUDRoutine.stop(); }

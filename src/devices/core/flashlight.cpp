#include "devices/core/flashlight.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lightSource.h"
#include "platform/ui/uiSlider.h"
#include "weapons/manager/playerWeaponsManager.h"

void flashlight::created() {
    assignMissing(object(), mainAudioSource, weaponManager);
    if (!mainFlashlight && mainLight) mainFlashlight = mainLight->get<lightSource>();
    if (mainFlashlight) originalIntensity = mainFlashlight->intensity;
}

void flashlight::start() {
    if (!flashlightEnabled) enableOrDisableFlashlightMeshes(false);
}

void flashlight::initializeComponents() {
    if (!weaponsManager && weaponManager) weaponsManager = weaponManager->getPlayerWeaponsManger();
}

bool flashlight::checkIfEnoughBattery() const { return infiniteEnergy || (weaponManager && weaponManager->remainAmmoInClip()); }

void flashlight::setFlashlightState(bool state) {
    if (state && !(checkIfEnoughBattery() && flashlightEnabled)) return;
    initializeComponents();
    isActivated = state;
    if (state) reloading = false;
    playSound(state);
    setActiveIfPresent(mainLight, state);
}

void flashlight::turnOn() {
    if (!checkIfEnoughBattery() || !flashlightEnabled) return;
    isActivated = true;
    reloading = false;
    playSound(true);
}

void flashlight::turnOff() {
    isActivated = false;
    playSound(false);
}

void flashlight::changeLightIntensity(bool isHigh) {
    if (!useHighIntentity || !mainFlashlight) return;
    highIntensityActivated = isHigh;
    mainFlashlight->intensity = isHigh ? highIntensityAmount : originalIntensity;
}

void flashlight::enableOrDisableFlashlightIndicator(bool state) {
    usingFlashlight = state;
    if (!useFlashlightIndicatorPanel) return;
    setActiveIfPresent(flahslightIndicatorPanel, state);
    if (mainSlider && weaponManager) mainSlider->setMaxValue(static_cast<float>(weaponManager->getMagazineSize()));
}

void flashlight::enableOrDisableFlashlightMeshes(bool state) {
    if (!state || flashlightEnabled) setActiveIfPresent(flashlightMeshes, state);
}

void flashlight::playSound(bool turnsOn) {
    if (!useSound || !mainAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->playOnce(turnsOn ? turnOnSound : turnOffSound);
}

void flashlight::frame() {
    if (!usedThroughWeaponSystem || !weaponManager) return;
    if (isActivated && !infiniteEnergy && !ammoUse.keepDraining(*weaponManager, useEnergyRate, amountEnergyUsed)) {
        setFlashlightState(false);
        reloading = true;
    } else if (!isActivated && reloading && continuousAmmoUse::isUsableAgain(*weaponManager)) setFlashlightState(true);
    showCharge();
}

void flashlight::showCharge() {
    if (usingFlashlight && !infiniteEnergy && useFlashlightIndicatorPanel && mainSlider)
        mainSlider->setValue(static_cast<float>(weaponManager->getWeaponClipSize()));
}

void flashlight::beforeDrawing() {
    if (usedThroughWeaponSystem && weaponManager && isActivated) rotateLight();
}

/// Toward the view while it is raised, else back to how it lies in the hand.
void flashlight::rotateLight() {
    if (!mainCameraTransform) mainCameraTransform = weaponManager->getMainCameraTransform();
    if (!mainCameraTransform || !mainLight) return;
    transform& light = mainLight->transform;
    const float turnFraction = 1 - std::exp(-lightRotationSpeed * frameTime());
    const bool isRaised = weaponManager->aimingInThirdPerson || weaponManager->carryingWeaponInFirstPerson;
    const bool followsWeapon =
            weaponManager->weaponIsMoving() || !isRaised || (weaponsManager && weaponsManager->isEditinWeaponAttachments());
    if (followsWeapon) light.setLocalRotation(slerp(light.localRotation(), {}, turnFraction));
    else
        light.setRotation(slerp(light.rotation(), rotation::looking(mainCameraTransform->forward(), mainCameraTransform->up()),
                turnFraction));
}

#pragma once
#include "weapons/firing/continuousAmmoUse.h"

class lightSource;
class uiSlider;

/// A light carried like a weapon, whose magazine is its battery. Raised, it shines where one looks.
class flashlight : public component {
public:
    bool flashlightEnabled = true;
    bool infiniteEnergy = false;
    float useEnergyRate = 0;   ///< Seconds between spends …
    int amountEnergyUsed = 0;  ///< … of so many rounds.
    bool useHighIntentity = false;
    float highIntensityAmount = 0;
    float lightRotationSpeed = 10;
    bool usedThroughWeaponSystem = true;
    bool useSound = false;
    ref<soundClip> turnOnSound, turnOffSound;
    bool useFlashlightIndicatorPanel = false;
    ref<uiSlider> mainSlider;
    ref<sceneObject> flahslightIndicatorPanel;
    bool isActivated = false;
    bool reloading = false;        ///< It went out, and comes back with new rounds.
    bool usingFlashlight = false;  ///< Its bar is shown.
    ref<playerWeaponsManager> weaponsManager;
    ref<playerWeaponSystem> weaponManager;
    ref<sceneObject> mainLight;
    ref<lightSource> mainFlashlight;
    ref<soundSource> mainAudioSource;
    ref<sceneObject> flashlightMeshes;
    bool highIntensityActivated = false;
    ref<transform> mainCameraTransform;

    void setFlashlightState(bool state);

    void changeFlashLightState() { setFlashlightState(!isActivated); }

    void turnOn();  ///< The light itself is left to whoever calls it.
    void turnOff();
    bool checkIfEnoughBattery() const;
    void changeLightIntensity(bool isHigh);

    void setHighIntensity() { changeLightIntensity(true); }

    void setOriginalIntensity() { changeLightIntensity(false); }

    void enableOrDisableFlashlightIndicator(bool state);
    void enableOrDisableFlashlightMeshes(bool state);
    void playSound(bool turnsOn);
    void initializeComponents();

protected:
    void created() override;
    void start() override;
    void frame() override;
    void beforeDrawing() override;

private:
    void showCharge();
    void rotateLight();
    continuousAmmoUse ammoUse;
    float originalIntensity = 0;
};

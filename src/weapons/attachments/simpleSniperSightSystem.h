#pragma once
#include "platform/scene/component.h"

class camera;
class playerCamera;

/// Looks through the scope of the weapon that its character aims.
class simpleSniperSightSystem : public component {
public:
    bool sniperSightThirdPersonEnabled = true, sniperSightFirstPersonEnabled = true;
    std::string sniperCameraThirdPersonStateName = "Sniper Camera View Third Person",
                sniperCameraFirstPersonStateName = "Sniper Camera View First Person";
    float newCameraFovValue = 10;
    bool changeFovSmoothly = false;
    float changeFovSpeed = 0;  ///< Degrees a second.
    ref<sceneObject> sniperSightPanelSceneObject;
    ref<playerCamera> mainPlayerCamera;
    ref<camera> weaponsCamera;

    bool sniperSightActive = false;
    std::string previuousCameraState;  ///< Without it.

    void enableOrDisableSniperSight(bool state);
    void disableSniperSight();
    void setCameraStateValues();

protected:
    void frame() override;
    void switchedOff() override;

private:
    bool isFirstPerson() const;
    void applyScopeView();
    routine applyScopeViewLater();
    routineSlot sniperSightRoutine;
    std::string scopeStateName;  // empty until one looks through it
    void hideWeapon();
    std::vector<ref<component>> hiddenParts;  // to switch on again
};

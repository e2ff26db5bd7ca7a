#pragma once
#include "blocks/timestamp.h"
#include "character/traversal/airborneBehavior.h"
#include "platform/physics/forceMode.h"

class clipPlayer;
class IKSystem;
class particles;
class uiSlider;
class uiText;

/// A jetpack on the back: while its key is held it pushes up, follows the stick and burns fuel, which comes back after a
/// pause. Worn, it waits for its turn whenever no other way of moving is under way.
class jetpackSystem : public airborneBehavior {
public:
    bool jetpackEnabled = false;  ///< The character owns one.
    float jetpackForce = 0;       ///< Times the character's weight.
    float jetpackAirSpeed = 0, jetpackAirControl = 0;
    bool turboEnabled = true;
    float jetpackTurboHorizontalSpeed = 5, jetpackTurboVerticalSpeed = 5;  ///< Times the usual.
    bool useForceMode = false;
    ::forceMode forceMode = ::forceMode::force;
    bool disableJetpackMeshWhenNotEquipped = true;
    float jetpackHorizontalSpeedOnAimMultiplier = 0.5f, jetpackVerticalSpeedOnAimMultiplier = 0.5f;
    std::string shakeCameraStateName = "Use Jetpack Turbo";
    bool usedByAI = false;                              ///< Then it is only carried.
    float jetpackFuelAmount = 0;                        ///< At the start also how much it holds; at 0 its key does nothing.
    float jetpackFuelRate = 0;                          ///< A second of use.
    float regenerativeSpeed = 0, timeToRegenerate = 0;  ///< Fuel a second, so many seconds after the last use.
    std::string jetpackModeName = "Jetpack Mode";       ///< How the body floats.
    bool useIKJetpack = false;
    int jetpackID = 2;          ///< The controller's `currentAirID` while it pushes.
    std::string animationName;  ///< Opens its nozzles.
    std::vector<ref<particles>> thrustsParticles;
    event<> eventOnStartUsingJetpack, eventOnStopUsingJetpack;

    ref<sceneObject> jetpack, jetpackHUDInfo;
    ref<uiSlider> jetpackSlider;
    ref<uiText> fuelAmountText;
    ref<clipPlayer> jetPackAnimation;
    ref<IKSystem> IKManager;

    bool jetPackEquiped = false, usingJetpack = false, turboActive = false;
    bool hudEnabled = false;                                     ///< Its fuel is limited.
    bool playerIsAiming = false, turboActivePreviously = false;  ///< Aiming suspends the turbo.
    vector3 airMove, totalForce;
    float currentHorizontalAimSpeedMultipler = 1, currentVerticalAimSpeedMultipler = 1;

    void enableOrDisableJetpack(bool state);
    void startOrStopJetpack(bool state);
    void inputStartOrStopJetpack(bool state);
    void inputChangeTurboState(bool state);
    void enableOrDisableTurbo(bool state);
    void getJetpackFuel(float amount);

    float getJetpackFuelAmountToPick() const { return fuelCapacity() - jetpackFuelAmount; }

    bool canUseJetpack() const { return jetpackFuelAmount > 0; }

    void changeThrustsParticlesState(bool state);
    void enableOrDisableJetPackMesh(bool state);
    void removeJetpackMesh();
    void setUsedByAIState(bool state);

    void updateControllerBehavior() override;

    bool isBehaviorActive() override { return usingJetpack; }

    void disableExternalControllerState() override;  ///< It stays on the back.

protected:
    void start() override;
    void step() override;

private:
    void updateMeshAndHUD();
    float fuelCapacity() const;
    void setFuel(float amount);
    void applyThrust();
    void suspendTurboWhileAiming();
    void burnFuel();
    void regenerateFuel();

    float fuelAtStart = 0;
    bool needsRegeneration = false, returnsAfterFloating = false;
    timestamp lastTimeUsed;
};

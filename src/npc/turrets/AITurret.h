#pragma once
#include "blocks/timestamp.h"
#include "damage/breaking/breakableObject.h"
#include "platform/math/math.h"
#include "platform/scene/layers.h"
#include "weapons/firing/droppedShells.h"

class clipPlayer;
class manageAITarget;
class overrideInputManager;
class soundSource;

/// An automatic gun: it sweeps, turns to the target of its `manageAITarget`, deploys its weapon and fires. A player can
/// control it, powers can carry it, and destroyed it breaks into pieces.
class AITurret : public breakableObject {
public:
    enum class weaponType { cannon, laser, machineGun };

    layerMask layer = layersCalled("Can Be Hit"), layerToDamage = layersCalled("Can Be Hit"), layerForGravity{1};
    ref<sceneObject> regularProjectile, hommingMissile, bulletShell;  ///< Templates.
    weaponType currentWeapon = weaponType::cannon;
    float rotationSpeed = 10;
    ref<shader> transparent;
    ref<soundClip> locatedEnemy, machineGunSound, laserSound, cannonSound;
    bool randomWeaponAtStart = false, dead = false, controlOverriden = false;
    float inputRotationSpeed = 5;  ///< Degrees for each 0.02 seconds of a full stick.
    vector2 rangeAngleX;           ///< Pitch limits under a player's control.
    float overrideRotationSpeed = 10, raycastPositionRotationSpeed = 10;
    ref<transform> overridePositionToLook;  ///< In front of `rayCastPosition`.
    std::string machineGunAnimationName = "activateMachineGun", cannonAnimationName = "activateCannon";
    bool projectilesPoolEnabled = true;
    int maxAmountOfPoolElementsOnWeapon = 30;
    bool removeDroppedShellsAfterTime = true;
    int maxAmountOfShellsBeforeRemoveThem = 30;
    float shellEjectionForce = 100;
    std::vector<ref<soundClip>> shellDropSoundList;

    ref<sceneObject> rotatingBase, head, rayCastPosition, laserShootPosition, laserBeam;
    ref<sceneObject> cannon, cannonShootPosition, cannonShellPosition, aimCannon;
    ref<sceneObject> machineGun, machineGunShootPosition, machineGunShellPosition, aimMachineGun, rotor;
    ref<manageAITarget> targetManager;
    ref<clipPlayer> machineGunAnim, cannonAnim;
    ref<soundSource> audioSource;
    ref<overrideInputManager> overrideInput;
    ref<sceneObject> turretAttacker;  ///< The attacker of its shots; empty: the turret.

    bool kinematicActive = false;  ///< Dropped, until it has landed.
    bool cannonDeployed = false, machineGunDeployed = false, weaponsActive = false, shootingWeapons = false;
    ref<sceneObject> currentEnemyToShoot;

    // Called by `manageAITarget`
    void setOnSpottedState(bool state);

    void cancelCheckSuspectTurret() { setOnSpottedState(false); }

    void lootAtTurretTarget(ref<transform> objective);
    void shootWeapon(ref<sceneObject> enemyToShoot, ref<transform> placeToShoot, bool checkTargetOnRaycast);

    // Its weapons
    void setWeapon();
    void setWeapon(int weaponNumber);
    void setRandomWeapon();

    void chooseNextWeapon() { cycleWeapon(1); }

    void choosePreviousWeapon() { cycleWeapon(-1); }

    void enableOrDisableWeapons(bool state);
    void activateWeapon();
    void deactivateWeapon();
    void checkDroppedShellsRemoval();
    void setNewTurretAttacker(ref<sceneObject> newAttacker);

    // A player's control
    void startOverride() { overrideTurretControlState(true); }

    void stopOverride() { overrideTurretControlState(false); }

    void overrideTurretControlState(bool state);
    void inputSetShootState(bool state);
    void inputSetWeaponsState();
    void inputSetNextOrPreviousWeapon(bool state);

    void setReducedVelocity(float speedMultiplierValue) { speedMultiplier = speedMultiplierValue; }

    void setNormalVelocity() { speedMultiplier = 1; }

    void dropCharacter(bool state) { kinematicActive = state; }

    void setDeathState();

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void updateAutomatic();
    void updateManual();
    void updateCarriedState();
    void tryLanding();

    void resetHead() { headRoutine = rotateElement(head); }

    routine rotateElement(ref<sceneObject> element);
    routine rotateToSurface(vector3 point, vector3 normal);

    float currentRotationSpeed() const;
    bool isWeaponDeployed() const;
    bool isDeployAnimationPlaying() const;
    bool isAimedAt(const ref<sceneObject>& enemy) const;
    void cycleWeapon(int step);
    void setCannonDeployed(bool state);
    void setMachineGunDeployed(bool state);

    void setBeamActive(bool state) {
        if (laserBeam) laserBeam->setActive(state);
    }

    void fire(const ref<sceneObject>& enemy);
    void ejectShell();
    void updateBeamOwner();

    weaponType typeWeaponChoosed = weaponType::cannon;
    ref<transform> shootPosition, shellPosition;
    float timer = 0, shootTimerLimit = 0;
    droppedShells shells;
    float speedMultiplier = 1;  // below 1 in slow motion
    bool isCarried = false;
    vector2 currentLookAngle;  // yaw, pitch
    timestamp lastTimeWeaponsActivated;
    routineSlot headRoutine, uprightRoutine, landingRoutine;
};

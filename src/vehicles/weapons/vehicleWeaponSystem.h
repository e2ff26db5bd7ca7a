#pragma once
#include "blocks/timestamp.h"
#include "platform/math/shapes.h"
#include "platform/scene/layers.h"
#include "vehicles/seats/vehicleCameraStateInfo.h"
#include "weapons/firing/droppedShells.h"
#include "weapons/firing/magazine.h"
#include "weapons/projectiles/projectileInfo.h"

class camera;
class clipPlayer;
class inputActionManager;
class launchTrayectory;
class lightSource;
class playerCamera;
class playerHUDManager;
class playerInputManager;
class playerScreenObjectivesSystem;
class rigidBody;
class soundSource;
class texture;
class uiRawImage;
class uiRect;
class vehicleCameraController;
class vehicleGravityControl;
class vehicleHUDManager;
class vehicleLaser;

/// The guns of a vehicle, in use while somebody drives it. They aim where he looks; in a view that does not turn with him he
/// moves a cursor instead.
///
/// Which gun, and its rounds (vehicleWeaponSystem.cpp); aiming (…Aim.cpp); shots (…Shoot.cpp).
class vehicleWeaponSystem : public component {
public:
    struct vehicleWeapons : shotSettings, magazine {
        std::string Name;   ///< Also that of its ammunition.
        int numberKey = 0;  ///< Its key, and its place in the order.
        bool enabled = false;
        bool fireWeaponForward = false;  ///< Where it points, not where one looks.
        bool automatic = false;
        float fireRate = 0, reloadTime = 0;  ///< Seconds.
        int projectilesPerShoot = 0;         ///< From each muzzle.
        bool useProjectileSpread = false;
        float spreadAmount = 0;                          ///< Degrees.
        std::vector<ref<transform>> projectilePosition;  ///< The muzzles: each shot fires all, a round each.
        ref<sceneObject> projectileToShoot;              ///< The template.
        ref<sceneObject> weapon;                         ///< Its model, with its clip, and its beam below.
        std::string animation;

        // Its cursor
        bool useCustomReticle = false, useCustomReticleColor = false, useCustomReticleSize = false;
        ref<texture> customReticle;
        color customReticleColor;
        vector2 customReticleSize{60, 60};
        bool disableWeaponCursorWhileNotShooting = false;
        float delayToDisableWeaponCursor = 0;

        // To see, hear and feel
        bool ejectShellOnShot = false;
        ref<sceneObject> shell;
        std::vector<ref<transform>> shellPosition;
        float shellEjectionForce = 200;
        std::vector<ref<soundClip>> shellDropSoundList;
        ref<sceneObject> muzzleParticles;
        bool useMuzzleFlash = false;
        ref<lightSource> muzzleFlahsLight;
        float muzzleFlahsDuration = 0;
        ref<soundClip> reloadSoundEffect, shootSoundEffect;
        shakeSettingsInfo shootShakeInfo;
        bool applyForceAtShoot = false;  ///< It pushes the vehicle:
        vector3 forceDirection;          ///< to the right, up, forward as the camera looks,
        float forceAmount = 0;           ///< metres a second.

        // It fires by itself at what one looks at
        bool autoShootOnTag = false;
        layerMask layerToAutoShoot = layersCalled("Can Be Hit");
        std::vector<std::string> autoShootTagList;
        float maxDistanceToRaycast = 0;
        bool shootAtLayerToo = false;

        // Marked targets, found ones
        std::string locatedEnemyIconName = "Homing Located Enemy";
        std::vector<std::string> tagToLocate;

        // What is thrown, after its clip
        bool activateLaunchParable = false;  ///< Its arc is shown.
        bool useParableSpeed = false;        ///< It lands where one looks.
        ref<transform> parableTrayectoryPosition, parableDirectionTransform;
        bool useMaxDistanceWhenNoSurfaceFound = false;
        float maxDistanceWhenNoSurfaceFound = 0;
        ref<sceneObject> projectileModel;  ///< Lies on the launcher in between.

        bool isLaser = false;  ///< A press switches its beam on.
        int impactDecalIndex = 0;
        bool useRemoteEventOnObjectsFound = false, useRemoteEventOnObjectsFoundOnExplosion = false;
        std::vector<std::string> remoteEventNameList;
        std::string remoteEventNameOnExplosion;
    };

    bool weaponsEnabled = true;
    std::vector<shared<vehicleWeapons>> weapons;
    int weaponIndexToStart = 0;
    int weaponsSlotsAmount = 0;  ///< Keys 0 to this one choose.
    float minSwipeDist = 20;     ///< Pixels.
    ref<soundSource> weaponsEffectsSource;
    ref<soundClip> outOfAmmo;
    layerMask layer = layersCalled("Can Be Hit"), targetForScorchLayer{1};
    bool useCustomIgnoreTags = false;
    std::vector<std::string> customTagsToIgnoreList;
    bool projectilesPoolEnabled = true;
    int maxAmountOfPoolElementsOnWeapon = 30;

    // The base that turns
    bool hasBaseRotation = true;
    ref<sceneObject> baseX, baseY;       ///< Up and down, on what turns to the side.
    ref<transform> weaponLookDirection;  ///< Where it is to point.
    /// Degrees it turns down, up, right, left; up and left count down from 360.
    float minimumX = 25, maximumX = 315, minimumY = 360, maximumY = 360;
    float baseXRotationSpeed = 10, baseYRotationSpeed = 10;
    // The cursor
    ref<transform> noInputWeaponDirection;
    bool canRotateWeaponsWithNoCameraInput = false;
    float noCameraInputWeaponRotationSpeed = 0, weaponCursorMovementSpeed = 0;
    bool useWeaponCursorScreenLimit = false;
    float weaponCursorHorizontalLimit = 0, weaponCursorVerticalLimit = 0;
    layerMask weaponCursorRaycastLayer{1};

    ref<sceneObject> vehicle;
    ref<vehicleCameraController> vehicleCameraManager;
    ref<rigidBody> mainRigidbody;
    ref<inputActionManager> actionManager;
    ref<vehicleHUDManager> hudManager;
    ref<launchTrayectory> parable;
    ref<vehicleGravityControl> gravityControlManager;

    // State
    bool weaponsActivate = false;  ///< Somebody drives.
    bool weaponsPaused = false, reloading = false;
    bool aimingCorrectly = false;  ///< The base can turn so far.
    bool aimingHomingProjectile = false, usingLaser = false, launchingProjectile = false;
    bool usingCameraWithNoInput = false, weaponCursorDisabled = false;
    int choosedWeapon = 0;
    shared<vehicleWeapons> currentWeapon;
    std::string currentWeaponName;
    std::vector<ref<sceneObject>> locatedEnemies;
    float rotationX = 0, rotationY = 0;  ///< Of the base, as it last could.
    ref<sceneObject> currentDriver;

    // Told by the vehicle
    void changeWeaponState(bool state);
    void getCameraInfo(ref<transform> newCamera, bool useRotationInput);
    void setVehicleWeaponsComponents();

    void setWeaponsPausedState(bool state) { weaponsPaused = state; }

    void setWeaponsEnabledState(bool state);

    // Rounds
    void getAmmo(const std::string& ammoName, int amount);

    bool checkIfWeaponIsAvailable(const std::string& weaponName) { return !!findWeapon(weaponName); }

    bool hasAmmoLimit(const std::string& weaponName) { return findWeapon(weaponName) && findWeapon(weaponName)->useAmmoLimit; }

    bool hasMaximumAmmoAmount(const std::string& weaponName) { return findWeapon(weaponName) && findWeapon(weaponName)->isReserveFull(); }

    bool canIncreaseRemainAmmo(shared<vehicleWeapons> weaponToCheck) { return weaponToCheck->auxRemainAmmo < weaponToCheck->ammoLimit; }

    /// Room that no pickup on its way has been promised.
    int ammoAmountToMaximumLimit(shared<vehicleWeapons> weaponToCheck) { return weaponToCheck->ammoLimit - weaponToCheck->auxRemainAmmo; }

    void addAuxRemainAmmo(shared<vehicleWeapons> weaponToCheck, int amount) { weaponToCheck->auxRemainAmmo += amount; }

    std::string getCurrentWeaponName() const { return currentWeaponName; }

    int getCurrentWeaponClipSize() const { return currentWeapon ? currentWeapon->clipSize : 0; }

    int getCurrentWeaponRemainAmmo() const { return currentWeapon ? currentWeapon->remainAmmo : 0; }

    // Keys of the driver
    void inputNextOrPreviousWeapon(bool setNextWeapon);
    void inputShootWeapon();  ///< In each frame of a held key.
    void inputHoldOrReleaseShootWeapon(bool holdingButton);
    void shootWeapon(bool shootAtKeyDown);
    void changeWeaponLaserState(bool state);
    void enableMuzzleFlashLight();
    void testWeaponShake(int weaponIndex);  ///< For tools.

protected:
    void created() override { setVehicleWeaponsComponents(); }

    void start() override { initializeComponents(); }

    void frame() override;
    void step() override;
    void beforeDrawing() override;

    void switchedOn() override { activateIfDriven(); }

    void switchedOff() override;

private:
    void initializeComponents();
    void activateIfDriven();  ///< Somebody may sit there already.

    bool hasActiveWeapon() const { return weaponsEnabled && weaponsActivate && currentWeapon; }

    shared<vehicleWeapons> findWeapon(const std::string& name) const;

    // Which one
    void weaponChanged();
    void selectWeapon(std::size_t index);
    void selectByInput();
    void selectBySwipe();
    void styleCursor();
    void showRounds() const;
    void showCursor(bool state);
    void checkParableTrayectory(bool state);
    void useAmmo(int amount);
    void autoReload();
    routine waitToReload();
    void playOnce(const ref<soundClip>&) const;

    // Aiming
    /// Beams and what is thrown go where one looks, whatever they stand on.
    bool isAimedByPlayer() const {
        return currentWeapon->isLaser || currentWeapon->launchProjectile || currentWeapon->isHommingProjectile
                || (hasBaseRotation && !currentWeapon->fireWeaponForward);
    }

    void updateAim();
    void aimByCursor();
    void moveCursor();
    void centerCursor();
    void updateBaseAngles(vector3 direction);
    routine resetWeaponRotation();

    // Shots
    void fireWeapon();
    void fireProjectiles();
    void updateLaunch();
    void endLaunch();
    void markAimedTarget();
    void clearTargets();
    void checkAutoShootOnTag();
    void updateLaser();
    void createMuzzleFlash();
    void ejectShells();
    void shakeCamera(const vehicleWeapons&) const;
    const projectileInfo& setProjectileInfo();
    routine showMuzzleLight();
    ref<clipPlayer> weaponClipPlayer() const;

    ref<transform> vehicleCameraTransform;
    bool currentCameraUseRotationInput = false;
    ray aimLine, rayWhenFired;  // where a shot would go now, and as the last was fired
    vector3 pointTargetPosition;
    ref<playerCamera> playerCameraManager;
    ref<camera> mainCamera;
    ref<playerHUDManager> vehicleHUDInfoManager;
    ref<playerInputManager> playerInput;
    ref<playerScreenObjectivesSystem> playerScreenObjectivesManager;
    ref<uiRect> weaponCursor;
    ref<uiRawImage> weaponCursorImage;
    ref<vehicleLaser> currentVehicleLaser;
    projectileInfo newProjectileInfo;  // used again, so that a shot allocates nothing
    droppedShells shells;
    timestamp lastShoot, lastTimeFired;
    bool componentsInitialized = false, touching = false, isShotPending = false;
    vector2 swipeStartPos;
    routineSlot reloadRoutine, baseResetRoutine, muzzleFlashRoutine;
};

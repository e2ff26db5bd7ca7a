#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/sceneObject.h"

class collider;
class particles;
class renderer;
class rigidBody;
class shader;
class soundClip;
class soundSource;
class vehicleDamageReceiver;

/// What designers set on a vehicle's hub.
struct vehicleHUDManagerSettings {
    struct audioSourceInfo {
        std::string audioSourceName;
        ref<soundSource> audioSource;
    };

    /// A weak spot.
    struct damageReceiverInfo {
        std::string name;
        ref<transform> spotTransform;
        float damageMultiplier = 1;  ///< That of the receiver there.
        bool killedWithOneShoot = false, needMinValueToBeKilled = false;
        float minValueToBeKilled = 0;
        bool sendFunctionWhenDamage = false, sendFunctionWhenDie = false;
        event<> damageFunction;
        bool useHealthAmountOnSpot = false;
        float healhtAmountOnSpot = 0;
        bool killCharacterOnEmtpyHealthAmountOnSpot = false;
        event<> eventOnEmtpyHealthAmountOnSpot;
        bool healthAmountOnSpotEmtpy = false;
        ref<vehicleDamageReceiver> vehicleDamageReceiverManager;
    };

    struct advancedSettingsClass {
        std::vector<shared<damageReceiverInfo>> damageReceiverList;
    };

    /// A part that flies off when the vehicle blows up.
    struct vehiclePartInfo {
        ref<sceneObject> vehiclePartSceneObject;
        ref<renderer> mainRenderer;
        ref<rigidBody> mainRigidbody;
        ref<collider> mainCollider;
        bool addCollider = false;  ///< For custom parts: the piece is solid.
    };

    std::string vehicleName;  ///< Also that of its template: the next scene makes the driver's vehicle anew.
    float vehicleRadius = 0;  ///< How far others keep off its middle.
    ref<transform> placeToShoot;
    std::vector<audioSourceInfo> audioSourceList;
    bool usedByAI = false;  ///< It drives by itself, from the start.
    std::string mainDecalManagerName = "Decal Manager";
    std::vector<std::string> impactDecalList;  ///< For tools.
    int impactDecalIndex = 0;                  ///< The kind of its surface.

    // Health, energy and fuel: what is there at the start is the most
    float healthAmount = 0, boostAmount = 0, fuelAmount = 0;
    bool invincible = false, infiniteBoost = false, infiniteFuel = false;
    bool vehicleUseFuel = false, startWithGasTankEmpty = false;
    ref<sceneObject> gasTankSceneObject;
    std::string messageOnEmptyTank;           ///< For its driver.
    float boostUseRate = 0, fuelUseRate = 0;  ///< A second.
    // They come back while somebody drives: all the time, or a bit after each wait.
    bool regenerateHealth = false, constantHealthRegenerate = false;
    float regenerateHealthSpeed = 0, regenerateHealthTime = 0, regenerateHealthAmount = 0;
    bool regenerateBoost = false, constantBoostRegenerate = false;
    float regenerateBoostSpeed = 0, regenerateBoostTime = 0, regenerateBoostAmount = 0;
    bool regenerateFuel = false, constantFuelRegenerate = false;
    float regenerateFuelSpeed = 0, regenerateFuelTime = 0, regenerateFuelAmount = 0;

    // The driver
    bool showVehicleHUD = true, showVehicleSpeed = true;
    bool canSetTurnOnState = false, autoTurnOnWhenGetOn = false;  ///< The engine.
    bool canUnlockCursor = false;
    bool useHornToCallFriends = false, callOnlyFoundFriends = false;
    float radiusToCallFriends = 0;
    bool useHornEvent = false;
    event<> hornEvent;

    // Who gets in and out
    layerMask layer{1};  ///< What may stand in the way of who gets out.
    layerMask layerForPassengers = layerMask::all;
    ref<transform> passengersParent;
    bool canEjectFromVehicle = false;
    bool canUseSelfDestruct = false, canStopSelfDestruction = false;
    float selfDestructDelay = 0;
    bool ejectPassengerOnSelfDestruct = false, getOffPassengersOnSelfDestruct = false;
    float ejectPassengerFoce = 0;
    bool useEventsOnStateChanged = false;
    event<> eventOnGetOn, eventOnGetOff, eventOnDestroyed;
    event<> passengerGettingOnOffEvent;
    event<> changeVehicleStateEvent;  ///< Whenever somebody begins or ends to drive it. Like the four below, its model hears it by itself.

    // Jump platforms, passed on to what drives it
    bool useJumpPlatformEvents = true;
    event<vector3> jumpPlatformEvent, jumpPlatformParableEvent;
    event<float> setNewJumpPowerEvent;
    event<> setOriginalJumpPowerEvent;

    // Hits
    float timeToBeHurtAgain = 3;  ///< Seconds for which the same bullet, blow or crash counts as one hit.
    bool useWeakSpots = false;
    advancedSettingsClass advancedSettings;
    ref<sceneObject> damageParticles;           ///< Fire and smoke, while little health is left …
    float healthPercentageDamageParticles = 0;  ///< … so much or less.

    // Crashes; speeds are metres a second
    bool damageObjectsOnCollision = true;
    float damageMultiplierOnCollision = 1, minVehicleVelocityToDamage = 20, minCollisionVelocityToDamage = 20;
    bool ignoreShieldOnCollision = true;
    int damageTypeID = -1;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameList;
    bool receiveDamageFromCollision = false;
    float minVelocityToDamageCollision = 0;
    bool useCurrentVelocityAsDamage = false;
    float defaultDamageCollision = 0, collisionDamageMultiplier = 0;
    bool launchDriverOnCollision = false;  ///< And everybody else.
    float minCollisionVelocityToLaunch = 0;
    vector3 launchDirectionOffset;  ///< In its own axes.
    float extraCollisionForce = 1.2f;
    bool ignoreRagdollCollider = false;
    bool applyDamageToDriver = false, useCollisionVelocityAsDamage = false;
    float collisionDamageAmount = 0;
    bool ignoreShieldOnLaunch = true;
    bool showDebugLogCollisions = false;

    // The end
    ref<soundClip> destroyedSound;
    ref<soundSource> destroyedSource;
    ref<sceneObject> destroyedParticles;  ///< A template.
    bool removePiecesWhenDestroyed = true, fadeVehiclePiecesOnDestroyed = true;
    float timeToFadePieces = 3;       ///< Seconds.
    ref<shader> destroyedMeshShader;  ///< That the pieces fade with; none: the usual one.
    float vehicleExplosionForce = 500, vehicleExplosionRadius = 50;
    forceMode vehicleExplosionForceMode = forceMode::impulse;
    bool useCustomVehiclePartsToDestroy = false;  ///< Only these fly off.
    std::vector<shared<vehiclePartInfo>> customVehiclePartsListToDestroy;
    bool useEventOnCustomVehicleParts = false;
    event<> eventOnCustomVehicleParts;
    float customVehiclePartsExplosionForce = 500, customVehiclePartsExplosionRadius = 50;
    forceMode customVehiclePartsExplosionForceMode = forceMode::impulse;
    std::vector<ref<sceneObject>> vehiclePartsToIgnore;  ///< No pieces.

    // What it consists of, gathered from its data
    std::vector<ref<vehicleDamageReceiver>> vehicleDamageReceiverList;
    std::vector<ref<collider>> colliderParts;  ///< All that is solid …
    std::vector<int> colliderLayerIndexParts;  ///< … and the layer of each.
    std::vector<ref<collider>> colliderWithoutMeshesParts, colliderWithMeshesParts;
    std::vector<ref<renderer>> vehicleRendererList;
    std::vector<shared<vehiclePartInfo>> vehiclePartInfoList;
    std::vector<ref<particles>> fireParticles;
};

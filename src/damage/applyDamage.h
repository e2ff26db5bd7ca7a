#pragma once
#include "blocks/hitInfo.h"
#include "platform/math/math.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/ref.h"
#include <string>
#include <vector>

class camera;
class collider;
class healthManagement;
class playerController;
class playerWeaponsManager;
class rigidBody;
class sceneObject;
class soundSource;
class transform;
class vehicleHUDManager;
class vehicleWeaponSystem;
struct weakSpot;

/// One call of `checkHealth`, for whoever wants to write it down.
struct damageInfo {
    ref<sceneObject> projectile, objectToDamage;
    float damageAmount = 0;
    vector3 direction, position;
    ref<sceneObject> projectileOwner;
    bool damageConstant = false, searchClosestWeakSpot = false, ignoreShield = false, ignoreDamageInScreen = false;
};

/// Through here passes all damage, healing, pushing and killing, and every question about who can take it. Callers hand
/// in what they have met, often one collider of many. What cannot answer says false, 0 or nothing.
class applyDamage {
public:
    // Damage, killing
    static void checkHealth(ref<sceneObject> objectToDamage, hitInfo hit);  ///< Deals the hit, always as one that can be blocked.
    static bool checkCanBeDamaged(ref<sceneObject> objectToDamage, const hitInfo& hit);  ///< True when something with health took it.
    static void checkToDamageMVXCharacterExternally(float damageAmount, ref<sceneObject> characterToDamage, ref<sceneObject> attacker);
    static void killCharacter(ref<sceneObject> objectToDamage, const hitInfo& hit);  ///< By that hit; vehicles ignore it.
    static void killCharacter(ref<sceneObject> objectToDamage);
    static void setDamageTargetOverTimeState(ref<sceneObject> objectToDamage, float damageOverTimeDelay, float damageOverTimeDuration,
            float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID);
    static void removeDamagetTargetOverTimeState(ref<sceneObject> objectToDamage);
    static void sedateCharacter(ref<sceneObject> objectToDamage, vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
            bool sedateUntilReceiveDamage, float sedateDuration);

    struct explosion {
        vector3 explosionPosition;
        float explosionRadius = 0;
        bool userLayerMask = false;
        layerMask layerToSearch;
        ref<sceneObject> explosionOwner;
        bool canDamageProjectileOwner = false;
        ref<sceneObject> projectileSceneObject;
        bool killObjectsInRadius = false;
        bool isExplosive = true, isImplosive = false;
        float explosionDamage = 0;  ///< The same for all in the radius.
        bool pushCharacters = false;
        bool applyExplosionForceToVehicles = false;
        float explosionForceToVehiclesMultiplier = 1, explosionForce = 0;
        ::forceMode forceMode = ::forceMode::impulse;
        bool checkObjectsInsideExplosionOwner = false;
        ref<transform> explosionOwnerTransform;
        bool ignoreShield = false;
        bool checkForRemoteEventsOnObject = false;
        std::string remoteEventNameToActivate;
        int damageTypeID = -1;
    };

    static void setExplosion(const explosion&);

    // Questions
    static ref<healthManagement> getHealthManagement(ref<sceneObject> objectToCheck);
    static bool objectCanBeDamaged(ref<sceneObject> objectToCheck);
    static bool checkIfDead(ref<sceneObject> objectToCheck);
    static bool checkIfMaxHealth(ref<sceneObject> objectToCheck);
    static float getCurrentHealthAmount(ref<sceneObject> character);
    static float getMaxHealthAmount(ref<sceneObject> character);
    static float getAuxHealthAmount(ref<sceneObject> character);
    static void addAuxHealthAmount(ref<sceneObject> character, float amount);
    static ref<transform> getPlaceToShoot(ref<sceneObject> objectToCheck);
    static ref<sceneObject> getPlaceToShootSceneObject(ref<sceneObject> objectToCheck);
    static bool checkIfWeakSpotListContainsTransform(ref<sceneObject> objectToCheck, ref<transform> transformToCheck);
    static bool isCharacter(ref<sceneObject> objectToCheck);
    static bool isVehicle(ref<sceneObject> objectToCheck);
    static const std::vector<shared<weakSpot>>* getCharacterWeakSpotList(ref<sceneObject> objectToCheck);
    static bool isCharacterInRagdollState(ref<sceneObject> objectToCheck);
    static ref<transform> getCharacterRootMotionTransform(ref<sceneObject> objectToCheck);
    static ref<sceneObject> getCharacterOrVehicle(ref<sceneObject> objectToCheck);  ///< That a part belongs to.
    static ref<sceneObject> ownerOrSelf(ref<sceneObject> object);                   ///< That one, else `object`.
    static bool belongsTo(ref<sceneObject> object, ref<sceneObject> owner);         ///< A limb, a wheel, what he wears; himself, too.
    static ref<sceneObject> getCharacter(ref<sceneObject> objectToCheck);
    static ref<sceneObject> getVehicle(ref<sceneObject> objectToCheck);
    static ref<vehicleHUDManager> getVehicleHUDManager(ref<sceneObject> objectToCheck);
    static ref<sceneObject> getVehicleDriver(ref<sceneObject> objectToCheck);
    static float getCharacterHeight(ref<sceneObject> objectToCheck);  ///< -1: it is none.
    static ref<playerController> getPlayerControllerComponent(ref<sceneObject> objectToCheck);
    static ref<soundSource> getAudioSource(ref<sceneObject> objectToCheck, const std::string& audioSourceName);

    // What pickups and stations give
    static void setHeal(float healAmount, ref<sceneObject> objectToHeal);
    static void setShield(float shieldAmount, ref<sceneObject> objectToAddAmount);
    static void setEnergy(float energyAmount, ref<sceneObject> objectToRecharge);
    static void removeEnergy(float energyAmount, ref<sceneObject> objectToRecharge);
    static void setFuel(float fuelAmount, ref<sceneObject> vehicle);
    static void removeFuel(float fuelAmount, ref<sceneObject> vehicle);
    static void setStamina(float staminaAmount, ref<sceneObject> objectToAddAmount);
    static void setOxygen(float oxygenAmount, ref<sceneObject> objectToAddAmount);
    static void refillFullOxygen(ref<sceneObject> character);
    static void setMoney(float moneyAmount, ref<sceneObject> objectToAddAmount, bool useMoneyRandomRange, vector2 moneyRandomRange);
    static void setExperience(float experienceAmount, ref<sceneObject> objectToAddAmount, ref<transform> objectTransform,
            bool useExperienceRandomRange, vector2 experienceRandomRange);
    static void setExperienceMultiplier(float experienceMultiplierAmount, ref<sceneObject> objectToAddAmount,
            float experienceMultiplierDuration);
    static void setSkillPoints(float skillPointsAmount, ref<sceneObject> objectToAddAmount);
    static void increaseInventoryBagWeight(float weightToIncrease, ref<sceneObject> objectToAddAmount);
    static void increaseStrengthAmountAndUpdateStat(float strengthToIncrease, ref<sceneObject> objectToAddAmount);
    static bool addInventoryExtraSpace(ref<sceneObject> character, int extraInventorySlotsAmount);
    /// False: nothing of it fitted. What does not fit lies where pickups shall appear.
    static bool giveInventoryObjectToCharacter(ref<sceneObject> character, const std::string& inventoryObjectName,
            int inventoryObjectAmount, ref<transform> positionToInstantiateInventoryObjectPickup, float forceAmount,
            float maxRadiusToInstantiate, forceMode inventoryObjectForceMode, float forceRadius);

    // How much of it fits; that much is reserved from then on
    static float getHealthAmountToPick(ref<sceneObject> character, float amount);
    static float getShieldAmountToPick(ref<sceneObject> character, float amount);
    static float getStaminaAmountToPick(ref<sceneObject> character, float amount);
    static float getOxygenAmountToPick(ref<sceneObject> character, float amount);
    static float getEnergyAmountToPick(ref<sceneObject> character, float amount);
    static float getFuelAmountToPick(ref<sceneObject> vehicleObject, float amount);
    static int getPlayerWeaponAmmoAmountToPick(ref<playerWeaponsManager> weaponsManager, const std::string& weaponName, int ammoAmuntToAdd);
    static int getVehicleWeaponAmmoAmountToPick(ref<vehicleWeaponSystem> weaponsManager, const std::string& weaponName, int ammoAmuntToAdd);
    static float getCurrentEnergyAmount(ref<sceneObject> character);
    static float getMaxEnergyAmount(ref<sceneObject> character);
    static float getAuxEnergyAmount(ref<sceneObject> character);
    static void addAuxEnergyAmount(ref<sceneObject> character, float amount);
    static bool checkIfMaxEnergy(ref<sceneObject> character);
    static float getCurrentFuelAmount(ref<sceneObject> vehicle);
    static float getMaxFuelAmount(ref<sceneObject> vehicleObject);
    static float getAuxFuelAmount(ref<sceneObject> vehicleObject);
    static void addAuxFuelAmount(ref<sceneObject> vehicleObject, float amount);
    static bool checkIfMaxFuel(ref<sceneObject> vehicle);

    // Pushing, falling, hanging on
    static bool canApplyForce(ref<sceneObject> objectToCheck);
    static ref<rigidBody> applyForce(ref<sceneObject> objectToCheck);  ///< The body that a blow may push; none: leave it alone.
    static bool isRagdollActive(ref<sceneObject> objectToCheck);
    static void pushCharacter(ref<sceneObject> character, vector3 direction);
    static void pushCharacterWithoutForce(ref<sceneObject> character);
    static void pushCharacterWithoutForceAndPauseGetUp(ref<sceneObject> character);
    static bool checkIfCharacterCanBePushedOnExplosions(ref<sceneObject> character);
    static void pushRagdoll(ref<sceneObject> character, vector3 direction);
    static void pushAnyCharacter(ref<sceneObject> character, float pushCharacterForce, float pushCharacterRagdollForce, vector3 direction);
    static std::vector<int> getBodyColliderLayerList(ref<sceneObject> character);
    static void setBodyColliderLayerList(ref<sceneObject> character, const std::vector<int>& newLayerList);
    static void setBodyColliderLayerList(ref<sceneObject> character, int newLayer);
    static bool attachObjectToSurfaceFound(ref<transform> surfaceFound, ref<transform> objectToAttach, vector3 positionToCheck,
            bool checkRagdoll);
    static void checkParentToAssign(ref<transform> objectToCheck, ref<transform> newParent);
    static void checkGravityRoomForGrabbedObject(ref<sceneObject> grabbedObject, ref<sceneObject> player);

    // Who hears, sees and hunts
    static void sendNoiseSignal(float noiseRadius, vector3 noisePosition, layerMask noiseLayer, float noiseDecibels,
            bool showNoiseDetectionGizmo);
    static void checkIfPlayerIsLookingAtDeadTarget(ref<transform> currentPlayer, ref<transform> deadTarget, ref<transform> placeToShoot);
    static void sendCharacterAroundToAdd(ref<sceneObject> currentPlayer, ref<transform> characterToAdd, const std::string& eventName);
    static void sendCharacterAroundToRemove(ref<sceneObject> currentPlayer, ref<transform> characterToRemove, const std::string& eventName);
    static ref<sceneObject> setSeekerProjectileInfo(vector3 shootPosition, const std::vector<std::string>& tagToLocate,
            bool usingScreenSpaceCamera, bool targetOnScreenForSeeker, ref<camera> mainCamera, layerMask targetToDamageLayer,
            vector3 attackerPosition, bool checkIfAttackerLocatedOnRaycast, ref<collider> attackerCollider);
};

#pragma once
#include "damage/areas/hitSettings.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class otherPowers;
class playerWeaponSystem;
class rigidBody;

/// Pushes, damages and notifies all within a sphere.
class pushObjectsPower : public component, public hitSettings {
public:
    bool powerEnabled = true;
    /// From the centre, or as he faces; else as the camera looks.
    bool pushObjectsFromCenterPosition = false, pushObjectsFromPlayerForwardDirection = false;
    layerMask layer{1};  ///< By default loose things; with "Can Be Hit" people, too.
    std::vector<std::string> ignoreTagList;
    bool useMessageToPushCharactersFound = true;
    std::string messageNameToSend = "pushCharacter";
    bool applyDamageOnFoundObjects = false;
    float damageToApply = 0;
    float forceToApply = 4000;  ///< For each kilogram.
    ::forceMode forceMode = ::forceMode::force;
    bool canApplyForceToVehicles = true;
    float applyForceToVehiclesMultiplier = 0.2f;
    bool applyForceToFoundObjectsOnlyOnce = false;  ///< Until the list is cleared.
    bool checkRagdollsDetected = false;
    float ragdollMultiplierForce = 1;
    bool useCustomPushCenterDistance = false;
    float pushCenterDistance = 0;           ///< The radius; by default the distance from the player to `pushObjectsCenter`.
    bool searchForObjectsOnUpdate = false;  ///< All the time.
    bool checkIfObjectInFrontOfPlayer = false;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameList;
    bool callRemoteEventsBeforeApplyingForce = false;
    bool useOfPowerPaused = false;

    std::vector<ref<rigidBody>> vehiclesRigidbodyFoundList;
    std::vector<ref<sceneObject>> sceneObjectsFoundList;
    ref<playerWeaponSystem> mainPlayerWeaponSystem;  ///< The weapon that it belongs to, if any; its owner's powers count then.
    ref<sceneObject> playerSceneObject;
    ref<transform> centerPosition;  ///< Its own place when empty.
    ref<otherPowers> powersManager;
    ref<transform> pushObjectsCenter, mainCameraTransform;

    void activatePower();
    void checkObjectToApplyForce(ref<sceneObject> currentObject);
    void checkRemoteEvent(ref<sceneObject> objectToCheck);
    void initializeComponents();
    void setPowerEnabledState(bool state);

    void cleanSceneObjectFoundList() { sceneObjectsFoundList.clear(); }

    void setUseOfPowerPausedState(bool state) { useOfPowerPaused = state; }

protected:
    void start() override;

    void step() override {
        if (searchForObjectsOnUpdate) activatePower();
    }

private:
    vector3 pushDirectionAt(vector3 position) const;
    void dealDamage(const ref<sceneObject>& target);
    void push(const ref<sceneObject>& target, const ref<rigidBody>& body, float force);
    void updatePushCenterDistance();
    ref<sceneObject> lastWeaponOwner;  ///< Who had the weapon when it was last used.
};

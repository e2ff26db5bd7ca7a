/*
 * A striking part that finds whom it touches, decides whether and how hard they are hurt, and
 * tells somebody about it. Most fields at the top are settings; the one-line setters overwrite
 * them in place and keep no former value, so a caller who wants the old one back must remember it.
 * The private part serves the search: the pose and the overlaps of the last step are kept beside
 * those of the current one, because a fast blade may pass through somebody between two steps.
 * Reports are addressed through messageTarget().
 */
#pragma once
#include "damage/areas/hitSettings.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class boxCollider;
class rigidBody;
class sphereCollider;

/// The part of a fist, a foot or a blade that hurts. Its owner says when, how much, and whom not; it hits each of them once, and reports.
class hitCombat : public component, public hitSettings {
public:
    float hitDamage = 5, damageMultiplier = 1;
    bool configureDamageAsConstant = false, damageCanBeBlocked = true;
    ::layerMask layerMask = layersCalled("Can Be Hit");
    bool useIgnoreTags = false;
    std::vector<std::string> tagsToIgnoreList{"enemy"};
    bool checkTriggerSurfaces = false;
    bool sendMessageOnDamageDetected = true;
    std::string messageOnDamageDetectedName = "setDamageDetectedOnTriggerById";
    bool useCustomObjectToSendMessage = false;
    ref<sceneObject> customObjectToSendMessage;
    bool sendMessageOnSurfaceWithNoDamageDetected = false;
    std::string messageOnSurfaceWithNoDamageDetectedName = "setNoDamageDetectedOnTriggerById";
    bool storeDetectedObjectOnList = false, ignoreDetectedObjectsOnList = false;  ///< Hits many; each repeatedly.
    bool checkSurfacesForDecals = false;
    float raycastDistance = 0;
    float addForceMultiplier = 0;
    ::forceMode forceMode = ::forceMode::impulse;
    bool applyImpactForceToVehicles = true;
    float impactForceToVehiclesMultiplier = 0.2f;
    bool usePushCharacter = false;
    std::string pushCharacterFunctionName = "pushCharacter";
    bool showDebugPrint = false;
    bool detectSurfaceStateActive = false;
    event<> eventOnDetectSurfaceStateActive;
    ref<collider> mainCollider;
    ref<boxCollider> mainBoxCollider;
    ref<sphereCollider> mainSphereCollider;

    bool currentlyEnabled = false, damageAppliedInLastAttack = false, useCastAllDamageDetection = false, pushCharacterOnce = false;
    int currentCombatTypeIndex = 0, currentAttackIndex = 0, triggerId = 0;
    std::vector<ref<sceneObject>> detectedObjectList;
    ref<sceneObject> currentPlayer, lastSurfaceDetected, currentObjectToSendMessage;
    ref<rigidBody> objectToDamageRigidbody;
    vector3 customForceDirection;
    float customForceAmount = 0, customForceToVehiclesMultiplier = 0;  ///< 0: as set above.

    void checkTriggerInfo(ref<collider> col, bool isEnter);
    bool checkObjectDetection(ref<sceneObject> objectDetected, bool isTrigger);
    void checkObjectDetected(ref<sceneObject> objectDetected, bool isTrigger);
    void checkDamageToApplyOnObject(ref<sceneObject> objectToDamage);
    void checkPushCharactersOnObject(ref<sceneObject> objectToDamage);
    void checkForceToApplyOnObject(ref<sceneObject> objectToDamage);

    void checkDecalsToApplyOnObject(ref<sceneObject>) {}

    bool activateDamage(ref<sceneObject> objectToDamage);

    void setCurrentState(bool value);
    void getOwner(ref<sceneObject> ownerObject);  ///< That one is spared from now on.
    void assignMainCollider();
    ref<collider> getMainCollider();
    void setMainColliderEnabledState(bool state);

    void setIgnoreDetectedObjectsOnListState(bool state) { ignoreDetectedObjectsOnList = state; }

    void setUseCastAllDamageDetectionState(bool state);

    void setNewHitDamage(float newValue) { hitDamage = newValue; }

    // Zero and negative values fall back to 1, so this can weaken a blow but not cancel it: 0.5
    // halves the multiplier, 0 leaves it neutral.
    void setCurrentExtraDamageValue(float extraDamageValue) { damageMultiplier = extraDamageValue > 0 ? extraDamageValue : 1; }

    // Despite its name it only raises a flag, which stays up until something lowers it.
    void activePushCharacterOnce() { pushCharacterOnce = true; }

    void deactivatePushCHaracterOnce() { pushCharacterOnce = false; }

    void setCurrentAttackInfoIndex(int combatTypeIndex, int attackIndex) {
        currentCombatTypeIndex = combatTypeIndex, currentAttackIndex = attackIndex;
    }

    bool getDamageAppliedInLastAttackState() const { return damageAppliedInLastAttack; }

    void setDetectSurfaceStateActive(bool state) { detectSurfaceStateActive = state; }

    bool isDetectSurfaceStateActive() const { return detectSurfaceStateActive; }

    void setCustomDamageCanBeBlockedState(bool state);

    void setTriggerId(int newValue) { triggerId = newValue; }

    void setSendMessageOnDamageDetectedState(bool state) { sendMessageOnDamageDetected = state; }

    // The field is inherited, not declared here, as are damageReactionID and damageTypeID, which
    // the next two setters write.
    void setCanActivateReactionSystemTemporallyState(bool state) { canActivateReactionSystemTemporally = state; }

    void setNewDamageReactionID(int newValue) { damageReactionID = newValue; }

    void setNewDamageTypeID(int newValue) { damageTypeID = newValue; }

    void setNewSphereColliderTriggerRadius(float newValue);
    void setNewBoxColliderTriggerSize(vector3 newValue);

    void setCustomForceDirection(vector3 newValue) { customForceDirection = newValue; }

    // As noted at the field, 0 stands for the configured force, so a caller ends an override by
    // passing 0.
    void setCustomForceAmount(float newValue) { customForceAmount = newValue; }

    void setCustomForceToVehiclesMultiplier(float newValue) { customForceToVehiclesMultiplier = newValue; }

    ref<sceneObject> getLastSurfaceDetected() const { return lastSurfaceDetected; }

    void setLastSurfaceDetected(ref<sceneObject> newSurface) { lastSurfaceDetected = newSurface; }

    // Does not switch useCustomObjectToSendMessage on; until that is set, messageTarget() goes on
    // returning the owner.
    void setCustomObjectToSendMessage(ref<sceneObject> newObject) { customObjectToSendMessage = newObject; }

    // The leading colons are needed: within the class, the plain name means the field, not the
    // type.
    void setCustomLayerMask(::layerMask newLayerMask) { layerMask = newLayerMask; }

    // The list is replaced, not extended, so the default "enemy" goes unless it is passed again.
    // An empty list also turns the check off.
    void setCustomTagsToIgnore(const std::vector<std::string>& tags) { useIgnoreTags = !tags.empty(), tagsToIgnoreList = tags; }

protected:
    void created() override;
    void step() override;
    void switchedOff() override;

private:
    // Blades are faster than steps: it looks through all that it has swept
    // since the last one. Somebody who already stands inside counts, too.
    struct shape {
        // Half sizes reach from the center to the faces: a box 2 long and 1 wide has 1 and 0.5
        // here.
        vector3 center, halfSize;  // in its own frame, scaled
        float radius = 0;          // 0: a box
    };

    struct pose {
        vector3 position;
        rotation orientation;
    };

    shape ownShape() const;
    bool hitOverlapsAt(const shape&, const pose&);  // false: that was the end of it

    // a thrown blade flies by itself
    bool isOnOwner() const { return currentPlayer && object().transform.isSameOrBelow(&currentPlayer->transform); }

    // With the custom flag on there is no falling back to the owner: if no custom object is set,
    // the result is null.
    ref<sceneObject> messageTarget() const { return useCustomObjectToSendMessage ? customObjectToSendMessage : currentPlayer; }

    void startOrStopSweep();
    // While hasLastPose is false, lastPose holds no real place, and a sweep from it would start
    // anywhere.
    bool hitboxEnabled = true, hasLastPose = false;
    pose lastPose;                  // where the last step has left it
    std::optional<pose> poseAtHit;  // where it was when it met what is being hit
    ref<transform> lastParent;
    ref<rigidBody> ownBody;
    // Two lists, so that an overlap which lasts can be told from one that has just begun.
    std::vector<ref<collider>> lastOverlaps, overlaps;  // in the last step, and so far in this one
};

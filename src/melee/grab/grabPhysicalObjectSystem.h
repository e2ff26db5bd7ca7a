#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/scene/component.h"

class collider;
class grabObjects;
class grabPhysicalObjectMeleeAttackSystem;
class rigidBody;

/// How hands hold a thing, and how its bearer walks.
struct carryingSettings {
    bool changeAnimationSpeed = false;  ///< He walks otherwise with it.
    float animationSpeed = 1;
    bool setNewMovementTreeID = false;
    int newMovementTreeID = 0;
    bool applyAnimatorVelocityWithoutMoving = false;

    bool IKSystemEnabled = true, useRightHand = true, useLeftHand = true;
    ref<transform> rightHandPosition, lefHandPosition;
    bool useRightElbow = false, useLeftElbow = false;
    ref<transform> rightElbowPosition, lefElbowPosition;
    bool useAnimationGrabbingHand = false;
    int rightGrabbingHandID = 0, leftGrabbingHandID = 0;
    bool useRightHandForObjectParent = true;
};

/// A thing that is carried in the hands: a box, a torch, every melee weapon, the body of somebody. It offers itself to the
/// hands of whoever comes near, and is what it was when they let go.
class grabPhysicalObjectSystem : public component, public carryingSettings {
public:
    /// What hands are told.
    struct grabPhysicalObjectInfo : carryingSettings {
        ref<sceneObject> objectToGrab;
    };

    bool grabObjectPhysically = true;  ///< Off: it floats before who takes it, as other things.
    layerMask layerForUsers{1};
    vector3 colliderScale, colliderOffset;  ///< The box that its carrier bumps with instead.
    bool setRigidbodyMassValue = false;
    float rigidbodyMassValue = 1;                                  ///< All its parts weigh so much meanwhile.
    std::string tagForObjectWhenActive, tagForObjectWhenInactive;  ///< Empty: "box", "Untagged".
    bool carryObjectOutOfPlayerBody = false, disableObjectColliderWhileGrabbed = false;

    // Where it is held
    bool checkViewToGrabObject = false, canBeGrabbedOnFirstPerson = true, canBeGrabbedOnThirdPerson = true;
    ref<transform> referencePosition;
    bool useReferencePositionForEveryView = false;
    ref<transform> referencePositionThirdPerson, referencePositionFirstPerson, referencePositionToKeepObject;
    bool useBoneToKeepObject = false;
    bodyBone boneToKeepObject = bodyBone::hips;

    bool setExtraListKinematic = false;
    std::vector<ref<rigidBody>> extraListKinematic;
    bool useMeleeAttackSystem = false;
    ref<grabPhysicalObjectMeleeAttackSystem> mainGrabPhysicalObjectMeleeAttackSystem;  ///< It is a weapon.
    bool objectIsCharacter = false;                                                    ///< It is the body of this one.
    ref<sceneObject> character;
    ref<transform> characterBody;
    bool useEventsOnGrabDrop = false;
    onlyWith(useEventsOnGrabDrop) event<> eventOnGrab, eventOnDrop;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameListOnStart, remoteEventNameListOnEnd;             ///< Of who takes it.
    bool objectMeshInsideMainParent = false, useMeshCollider = false, useBoxCollider = false;  ///< For tools.
    ref<transform> objectMeshMainParent;
    bool showGizmo = false;
    color gizmoColor{1, 0, 0, 1};
    ref<sceneObject> objectToGrabParent;  ///< What is really carried; its own object when empty.
    ref<collider> grabObjectTrigger, mainCollider;

    bool objectGrabed = false, keepGrabbedObjectState = false;  ///< In the hands; stowed on the body meanwhile.
    ref<grabObjects> grabObjectsManager;                        ///< The hands.
    ref<sceneObject> currentUser;
    std::vector<ref<grabObjects>> grabObjectsList;  ///< All that are near.
    ref<transform> currentObjectParent, lastParentAssigned;

    void setCurrentPlayer(ref<sceneObject> newPlayer);  ///< As if that one had come near.
    void grabObject(ref<sceneObject> currentPlayer);
    void dropObject();
    void removeAllGrabObjectsFound();
    void disableGrabPhysicalObject();
    void disableGrabPhysicalObjectComponent();
    void setActiveOrInactiveObjectState(bool state);
    void setKeepOrCarryGrabbebObjectState(bool state);
    void checkEventsOnGrabDrop(bool isGrabbed);
    void checkRemoteEvents(bool isGrabbed);
    void setRigidbodyList();  ///< Notes its bodies with mass and layer, once.

    bool isGrabObjectPhysicallyEnabled() const { return grabObjectPhysically; }

    bool isCanBeGrabbedOnFirstPersonEnabled() const { return canBeGrabbedOnFirstPerson; }

    bool isCanBeGrabbedOnThirdPersonEnabled() const { return canBeGrabbedOnThirdPerson; }

    bool isUseReferencePositionForEveryViewActive() const { return useReferencePositionForEveryView; }

    ref<transform> getReferencePosition() const { return referencePosition; }

    ref<transform> getReferencePositionFirstPerson() const { return referencePositionFirstPerson; }

    ref<transform> getReferencePositionThirdPerson() const { return referencePositionThirdPerson; }

    bool hasObjectMeleeAttackSystem() const { return useMeleeAttackSystem; }

    ref<grabPhysicalObjectMeleeAttackSystem> getMainGrabPhysicalObjectMeleeAttackSystem() const {
        return mainGrabPhysicalObjectMeleeAttackSystem;
    }

    void assignObjectParent(ref<transform> newParent) { currentObjectParent = newParent; }

    ref<transform> getCurrentObjectParent() const { return currentObjectParent; }

    void setLastParentAssigned(ref<transform> newParent) { lastParentAssigned = newParent; }

    ref<transform> getLastParentAssigned() const { return lastParentAssigned; }

    vector3 getLastPositionBeforeGrabbed() const { return lastPositionBeforeGrabbed; }

    rotation getLastRotationBeforeGrabbed() const { return lastRotationBeforeGrabbed; }

    vector3 getLastPositionBeforeDropped() const { return lastPositionBeforeDropped; }

    rotation getLastRotationBeforeDropped() const { return lastRotationBeforeDropped; }

    void setCharacter(ref<sceneObject> newCharacter) { character = newCharacter; }

    void setCharacterBody(ref<transform> newCharacterBody) { characterBody = newCharacterBody; }

    void setObjectToGrabParent(ref<sceneObject> newObjectToGrabParent) { objectToGrabParent = newObjectToGrabParent; }

protected:
    void created() override;

    void triggerEntered(ref<collider> col) override { checkTriggerInfo(col, true); }

    void triggerLeft(ref<collider> col) override { checkTriggerInfo(col, false); }

    void switchedOff() override;

private:
    void checkTriggerInfo(const ref<collider>& col, bool isEnter);
    void checkRemoteEventOnStart();
    void checkRemoteEventOnEnd();
    void callRemoteEvents(const std::vector<std::string>& names);
    const ref<sceneObject>& assignObjectToGrabParentIfNull();
    void removeFromGrabberLists();
    void setExtraBodiesKinematic(bool state);
    void setStowed(bool state);
    void reattachHips();
    ref<transform> originalHipsParent;

    struct bodyValues {
        ref<rigidBody> body;
        float mass;
        int layer;
    };

    std::vector<bodyValues> originalBodyValues;
    vector3 lastPositionBeforeGrabbed, lastPositionBeforeDropped;
    rotation lastRotationBeforeGrabbed, lastRotationBeforeDropped;
};

#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"
#include "platform/scene/transform.h"

class clipPlayer;
class grabbedObjectState;
class parentAssignedSystem;
class playerController;
class rigidBody;
class vehicleHUDManager;

/// Throws whatever comes onto it into the air, straight or to a mark. Or it gives those who stand on it a stronger jump.
class jumpPlatform : public component {
public:
    bool platformEnabled = true;
    float jumpForce = 0;            ///< To the mark: 1 lands on it.
    std::string platformAnimation;  ///< Plays as long as it works.
    bool useWithPlayer = false, useWithNPC = false, useWithVehicles = false, useWithAnyRigidbody = false;
    bool useKeyToJumpWithPlayer = false, useKeyToJumpWithVehicles = false;  ///< They jump by themselves, as strong as `jumpForce`.
    bool useParableLaunch = false;
    ref<transform> targetPosition;

    ref<sceneObject> objectToImpulse;                   ///< The last one.
    std::vector<ref<sceneObject>> objectToImpulseList;  ///< Who was thrown and has not left it yet.
    ref<playerController> playerControllerManager;      ///< Of the last one, like the next four.
    ref<grabbedObjectState> currentGrabbedObject;
    ref<vehicleHUDManager> currentVehicleHUDManager;
    ref<rigidBody> currentRigidbody;
    ref<parentAssignedSystem> currentParentAssignedSystem;
    ref<clipPlayer> mainAnimation;

    void setPlatformEnabledState(bool state);  ///< True throws those who stand there already.
    vector3 getParableSpeed(vector3 origin, vector3 target) const;

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    bool acceptsCharacter(const sceneObject&) const;
    ref<sceneObject> findObjectToThrow(const ref<collider>&);
    void throwOccupant(const ref<sceneObject>&);
    void throwCharacter(sceneObject&);
    void throwObject(const ref<sceneObject>&);
    void throwVehicle();
    void releaseOccupant(const ref<sceneObject>& occupant);
    occupants zoneOccupants;
};

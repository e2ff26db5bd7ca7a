#pragma once
#include "blocks/easedMove.h"
#include "platform/scene/component.h"

class playerInputManager;
class rigidBody;

/// A heavy thing that a character takes hold of and drags or pushes over the ground: it comes before him, squarely, and then
/// goes and turns with him. It is moved by its speed only, so walls stop it.
class dragObjectSystem : public component {
public:
    ref<rigidBody> mainRigidbody;
    float distanceToPlayer = 0;         ///< How far before him it is held.
    ref<transform> playerDragPosition;  ///< Where he stands then; below the thing, to go with it.
    bool objectGrabbed = false;
    float checkObstacleRaycastDistance = 0;
    ref<collider> obstacleTrigger;  ///< Lies so far ahead, where he wants to go, and tells of what is there.
    float dragObjectSpeed = 36;     ///< Lerp rate a second, toward where he holds it.
    bool obstacleFound = false;     ///< It does not move.
    float minDistanceToDropObject = 1, playerDistance = 0;
    float adjustObjectPositionSpeed = 5;  ///< On its way before him.
    event<> eventOnFarFromObject;         ///< He lost it: to be told to whatever made him drag it.

    void setCurrentPlayer(ref<sceneObject> newPlayer);
    void grabObject();
    void dropObject();
    void setObstacleFoundState(bool state);
    void translateObjectToGrabPosition();

    void stopTranslateObjectToGrabPosition() { adjustingObjectPosition = false; }

private:
    void step() override;
    void switchedOff() override;
    bool mustDrop() const;
    void dropAndNotify();
    float halfHeight() const;
    void dragObject();
    vector3 objectFacing() const;   // where its side looks, level
    vector3 holdDirection() const;  // from him to where it shall be next: when he turns it does not go through him
    vector3 offsetToHoldPoint() const;
    void moveDraggedBody(vector3 offset, float lerpFactor);
    void moveObstacleTrigger();

    ref<transform> currentPlayerTransform;
    ref<playerInputManager> playerInput;
    easedMove easing{0};
    bool adjustingObjectPosition = false;
    float extraAngle = 0;                                         // between his facing and the thing's: quarter turns
    vector3 facingAxis = vector3::forward, originalCenterOfMass;  // of the thing
};

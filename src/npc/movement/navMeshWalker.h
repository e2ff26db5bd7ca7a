#pragma once
#include "npc/movement/AINavMeshMoveInfo.h"
#include "npc/movement/destinationTracker.h"
#include "npc/movement/obstacleSteering.h"

class lineDrawer;
class playerCamera;
class playerController;

/// A character that walks along the navigation mesh, by a player's clicks or as an NPC. It only sets the input:
/// the character's controller does the walking.
class navMeshWalker : public component, public obstacleSteeringSettings {
public:
    float minDistanceToFriend = 0, minDistanceToEnemy = 0, minDistanceToObjects = 0;
    float targetChangeTolerance = 1;
    float maxDistanceToRecalculatePath = 1, updateNavMeshPositionRate = 0.5f, calculatePathRate = 0.5f;
    bool smoothSpeedWhenCloseToTarget = true;
    bool showGizmo = false, showPathRenderer = false;
    ref<transform> rayCastPosition;  ///< Turns to where it goes; the view follows it.
    ref<navigationAgent> agent;
    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<lineDrawer> lineRenderer;

    bool targetIsFriendly = false, targetIsObject = false;
    bool followingTarget = false;  ///< Moving; false once it has arrived.
    bool navMeshPaused = false, checkingToResumeNavmesh = false, onGround = false, lookingPathAfterJump = false;
    bool attacking = false, following = false, waiting = false, hiding = false;  ///< Its partner's order.
    bool useCustomNavMeshSpeed = false, useCustomMinDistance = false;
    float customNavMeshSpeed = 0, customMinDistance = 0;
    float navSpeed = 1, currentDistanceToTarget = 0, currentMinDistance = 0;
    vector3 currentMovementDirection, currentTargetPosition;
    std::vector<vector3> pathCorners;
    shared<AINavMeshMoveInfo> AIMoveInput = std::make_shared<AINavMeshMoveInfo>();

    void enableCustomNavMeshSpeed(float newValue) { useCustomNavMeshSpeed = true, customNavMeshSpeed = newValue; }

    void disableCustomNavMeshSpeed() { useCustomNavMeshSpeed = false; }

    void enableCustomMinDistance(float newValue) { useCustomMinDistance = true, customMinDistance = newValue; }

    void disableCustomMinDistance() { useCustomMinDistance = false; }

    void setUseDynamicObstacleDetectionState(bool state) { useDynamicObstacleDetection = state; }

    void setOriginalUseDynamicObstacleDetection() { useDynamicObstacleDetection = originalUseDynamicObstacleDetection; }

    void setOnGroundState(bool state) { onGround = state; }

    void lookAtTaget(bool state) { AIMoveInput->lookAtTarget = state; }

    void recalculatePath();

    void jumpStart() {}

    vector3 getCurrentMovementDirection() const { return currentMovementDirection; }

    bool isFollowingTarget() const { return followingTarget; }

    bool isCharacterAttacking() const { return attacking; }

    bool isCharacterFollowing() const { return following; }

    bool isCharacterWaiting() const { return waiting; }

    bool isCharacterHiding() const { return hiding; }

    virtual void setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState);

protected:
    void created() override;
    void halt();                 // or the controller would keep the last input
    bool swimsOrFloats() const;  // where the navigation mesh has no ways
    void expectLanding();
    bool isJumpOver(float timeout);  // true: landed, also in water, or not airborne within the time
    void showPath(color);            // a debug line
    void hidePath();
    destinationTracker tracker;
    obstacleSteering steering;

private:
    bool leftGround = false;
    bool originalUseDynamicObstacleDetection = false;
    timestamp jumpedAt;
};

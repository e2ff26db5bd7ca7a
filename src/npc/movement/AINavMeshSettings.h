#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"

/// Avoidance of obstacles missing in the navigation mesh. Keep it off for crowds: agents avoid each other.
struct obstacleSteeringSettings {
    bool useDynamicObstacleDetection = false;
    layerMask dynamicObstacleLayer{1};
    float dynamicAvoidSpeed = 4;
    onlyWith(useDynamicObstacleDetection) float dynamicRaycastDistanceForward = 3, dynamicRaycastDistanceDiagonal = 0.5f,
                                                dynamicRaycastDistanceSides = 1, dynamicRaycastDistanceAround = 4;
};

/// How near an NPC goes to what, and how fast.
struct moverSettings {
    float walkSpeed = 1;
    float minDistanceToMoveBack = 0;  ///< Nearer than this it steps back.
    float patrolSpeed = 0;
    bool getClosestPositionIfTargetCantBeReached = true;
    float minDistanceToRunFromTarget = 10;
    bool runFromTarget = false;
    std::string addAIToFriendListManagerEventName = "Add AI To Friend List Manager",
                removeAIToFriendListManagerEventName = "Remove AI From Friend List Manager";
    bool checkToLeaveSpaceToPartner = false;
    onlyWith(checkToLeaveSpaceToPartner) float minDistanceWithPartner = 0, maxDistanceToReturnWithPartner = 0;
    float maxDistanceToPartnerWhenGuidingHim = 10, targetToGuideOutOfRangeLerpSpeed = 10, distanceOffsetToSetGuideBackToRange = 1;
    bool returnToTargetToGuideWhenOutOfRange = false;
    float maxDistanceToReturnToTargetToGuide = 0;
    event<> eventToPauseAI, eventToResumeAI, eventOnPartnerFound, eventOnDeath, eventOnAlive;
    bool pauseMovementToTarget = false;
    float currentDistanceToTargetOffset = 0;
    ref<sceneObject> AISceneObject;
};

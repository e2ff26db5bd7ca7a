#pragma once
#include "blocks/timestamp.h"
#include "character/locomotion/externalControllerBehavior.h"

class ladderSystem;
class playerCamera;
class playerController;
class rigidBody;

/// Climbs ladders in first person: forward and back are up and down, as the view has them. Ladders tell it when it is in
/// their reach; it climbs one at a time, and the next one takes over when that lets go.
class playerLadderSystem : public externalControllerBehavior {
public:
    bool ladderFound = false;                                                          ///< It climbs.
    float ladderMoovementSpeed = 5;                                                    ///< The most, metres a second.
    float ladderVerticalMovementAmount = 0.3f, ladderHorizontalMovementAmount = 0.1f;  ///< How far ahead a full stick aims.
    float minAngleToInverseDirection = 100;  ///< Who looks away from the ladder goes down with forward.
    bool useAlwaysHorizontalMovementOnLadder = false, useAlwaysLocalMovementDirection = false;
    float minAngleVerticalDirection = 60, maxAngleVerticalDirection = 120;  ///< Between these it looks across the ladder.
    layerMask layerToCheckLadderEnd{1};
    std::string climbLadderFootStepStateName = "Climb Ladders";
    bool ladderEndDetected = false, ladderStartDetected = false;
    int movementDirection = 1;
    float ladderVerticalInput = 0, ladderHorizontalInput = 0;
    float ladderAngle = 0, ladderSignedAngle = 0;
    float currentVerticalInput = 0, currentHorizontalInput = 0;
    vector3 ladderMovementDirection;  ///< Where this step aims.
    bool movingOnLadder = false, movingOnLadderPreviously = false;
    ref<transform> ladderDirectionTransform, ladderRaycastDirectionTransform;
    bool useEventsOnThirdPerson = false;
    event<> eventOnLocatedLadderOnThirdPerson, eventOnRemovedLadderOnThirdPerson;

    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    ref<transform> playerCameraTransform, playerPivotTransform;
    ref<rigidBody> mainRigidbody;

    void setLadderFoundState(bool state, ref<ladderSystem> newLadderSystem);
    void checkLadderEventsOnThirdPerson(bool state);
    void setLadderDirectionTransform(ref<transform> newLadderDirectionTransform, ref<transform> newLadderRaycastDirectionTransform);

    void setLadderHorizontalMovementState(bool state) { useLadderHorizontalMovement = state; }

    void setMoveInLadderCenterState(bool state) { moveInLadderCenter = state; }

    void setUseLocalMovementDirectionState(bool state) { useLocalMovementDirection = state; }

    bool isLadderFound() const { return ladderFound; }

    bool isBehaviorActive() override { return ladderFound; }

    void disableExternalControllerState() override { leaveLadder(); }

protected:
    void step() override;
    void switchedOff() override;

private:
    bool canClimb() const;
    bool hasNormalView() const;
    float fixedViewClimbInput() const;
    bool isApproachingLadder() const;
    bool isLadderAhead() const;
    void tryStartClimbing();
    void leaveLadder();
    void setClimbing(bool state);
    void readInput();
    void updateClimbTarget();
    void climb();
    void updateFootsteps();

    std::vector<ref<ladderSystem>> reachableLadders;  // in the order in which it came to them
    bool ladderAnnounced = false;                     // in third person
    bool useLadderHorizontalMovement = false, moveInLadderCenter = false, useLocalMovementDirection = false;
    ref<ladderSystem> currentLadderSystem, previousLadderSystem;
    float verticalInput = 0, horizontalInput = 0;
    vector3 currentPlayerPosition, currentPositionOffset, lastPosition;
    timestamp lastTimeJumpedOff;
    float preClimbJumpTime = 0;
};

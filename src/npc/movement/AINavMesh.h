#pragma once
#include "npc/movement/navMeshWalker.h"

class remoteEventSystem;

/// What an NPC moves for: one at a time, the newest wins.
enum class moveGoal { none, patrol, partner, place, enemy, flee };

/// Walks an NPC along the navigation mesh.
class AINavMesh : public navMeshWalker, public moverSettings {
public:
    ref<transform> currentTarget, partner, attackOrderTarget, hideOrderTarget;
    bool moveNavMeshPaused = false;  ///< It still plans, but doesn't walk.
    bool patrolling = false, patrollingPaused = false;
    bool usingSamplePosition = false, canReachCurrentTarget = false, AIDead = false;
    bool followingPartner = false, partnerLocated = false, leavingSpaceToPartner = false;
    bool useHalfMinDistance = false, useMinDistanceOffsetItTargetReached = false;
    bool guidingPartnerActive = false, partnerToGuideOnRange = false, returningToTargetToGuideActive = false;
    bool calculateMoveValueWithDirectionToTargetActive = false, rangeToTargetReached = false, moveToTargetActive = false;
    float currentDistanceToPartnerToGuide = 0;
    float extraDistanceToEnemy = 0, extraDistanceToFriend = 0;  ///< A vehicle's radius.
    pathStatus currentNavMeshPathStatus = pathStatus::invalid;

    /// The one way to change goals: sets target, kind of target, `patrolling`, `patrollingPaused` (false only in patrols) and
    /// `runFromTarget` together. Without a target it stands.
    void setMoveGoal(moveGoal goal, ref<transform> target);

    // Single settings, for actions and data
    virtual void setTarget(ref<transform> newTarget);

    virtual void removeTarget() { setTarget({}); }

    void avoidTarget(ref<transform> newTarget) { setTarget(newTarget); }

    void setPatrolTarget(ref<transform> newTarget) {
        if (!patrollingPaused) targetIsFriendly = targetIsObject = false, setTarget(newTarget);
    }

    ref<transform> getCurrentTarget() const { return currentTarget; }

    bool anyTargetToReach() const { return currentTarget != nullptr; }

    void setTargetType(bool isFriendly, bool isObject);

    void setAvoidTargetState(bool state) { runFromTarget = state; }

    void setPatrolState(bool state) { patrolling = state; }

    void setPatrolPauseState(bool state) { patrollingPaused = state; }

    bool isPatrolPaused() const { return patrollingPaused; }

    void setPatrolSpeed(float newValue) { patrolSpeed = newValue; }

    void setDistanceToEnemy(float newValue) { minDistanceToEnemy = newValue; }

    void setExtraMinDistanceState(bool state, float extraDistance) {
        extraDistanceToEnemy = extraDistanceToFriend = state ? extraDistance : 0;
    }

    void resetCustomSpeedAndDistanceValues() { useCustomNavMeshSpeed = useCustomMinDistance = false; }

    void enableHalfMinDistance() { useHalfMinDistance = true; }  ///< For the next frame.

    void comeCloser() { lastTimeCalledCloser.setToNow(); }  ///< Ignores the distance to keep for a moment.

    void setUseMinDistanceOffsetItTargetReachedState(bool state) { useMinDistanceOffsetItTargetReached = state; }

    void setAIWalkSpeed(float newValue) { walkSpeed = newValue; }

    void setOriginalAIWalkSpeed(float) { walkSpeed = originalAIWalkSpeed; }

    void setCalculateMoveValueWithDirectionToTargetActiveState(bool state) { calculateMoveValueWithDirectionToTargetActive = state; }

    void setStrafeModeActiveState(bool state) { AIMoveInput->strafeModeActive = state; }

    void setResetVerticalCameraRotationActiveState(bool state);

    void setMinDistanceToEnemyFromEditor(float newValue) { minDistanceToEnemy = newValue; }

    // Questions
    bool getCanReachCurrentTargetValue() const { return canReachCurrentTarget; }

    bool isBlocked() const { return followingTarget && !isMovementPaused() && bodyCanMove() && lastTimeUnblocked.hasElapsed(1); }

    bool isComingToPartner() const;  ///< Left behind by him, or running after him.

    /// Overrides a fight: to come, to wait or to hide.
    bool hasActiveOrder() const { return targetIsFriendly || ((waiting || hiding) && (targetIsObject || !currentTarget)); }

    bool isAIDead() const { return AIDead; }

    ref<transform> getCurrentPartner() const { return partner; }

    float getRemainingDistanceToTarget() const;  ///< Along the path; -100 while it goes nowhere.
    vector3 getMovementDirection();
    bool updateCurrentNavMeshPath(vector3 targetPosition);  ///< True: there is a path. Cached for a while.
    bool canWalkTo(vector3 position) const;                 ///< True: a complete path exists.

    // Orders to a friend
    void attack(ref<transform> newTarget);
    void follow(ref<transform> newTarget);
    void wait(ref<transform> newTarget);
    void hide(ref<transform> newTarget);
    void setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) override;

    void setFollowingTargetState(bool state) { followingTarget = state; }

    // The partner
    void partnerFound(ref<transform> newPartner);
    void setPartnerFoundInfo(ref<transform> newPartner);
    void removePartner();
    void removeFromPartnerList();
    void setGuidingPartnerActiveState(bool state);

    // Rest, death, jumps
    virtual void pauseAI(bool state);

    void startOverride() { pauseAI(true); }

    void stopOverride() { pauseAI(false); }

    void overrideTurretControlState(bool state) { pauseAI(state); }

    void setNavmeshPausedState(bool state) { navMeshPaused = state; }

    void setPauseMoveNavMeshState(bool state) { moveNavMeshPaused = state; }

    void setAIStateToDead();
    void setAIStateToAlive();
    void jumpEnded();

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;

private:
    // One frame
    bool bodyCanMove() const;

    bool isMovementPaused() const { return moveNavMeshPaused || pauseMovementToTarget; }

    void updateTargetInfo();
    bool updateDestinationUnlessArrived();  // false once it has arrived
    void setDestination(vector3 point, float speedFactor);
    vector3 directionFromTarget() const;
    vector3 chooseEscapePoint();
    void walk();
    bool isAtLinkStart() const;
    bool isAtPathEnd();
    bool isStuck();
    void arrive();
    void goIdle();
    void moveNavMesh(vector3 move, bool crouch, bool jump);

    void halt() { lastTimeUnblocked.setToNow(), navMeshWalker::halt(); }

    void drift();
    std::optional<vector3> findCornerBelow() const;
    bool isLeftOnWall() const;
    bool isStrandedOnBody() const;
    void comeDown();
    void swim();
    vector3 chooseGround(float height, vector3 ahead);

    // The partner
    void makeRoomForPartner();
    bool placeSidestepMarker(vector3 position);
    bool isGuiding() const;
    void updateGuideTarget();
    void keepPartnerInRange(vector3& move);
    void waitForPartner(vector3& move);
    void forgetPartner();

    vector3 currentPosition, targetCurrentPosition, targetTransformUp, targetOffset;
    vector3 chosenPoint;  // to flee to, or ground to get to
    intervalTimer chosenPointTimer{0.5f};
    std::optional<vector3> driftCorner;
    intervalTimer driftCornerTimer{0.5f};
    vector3 lastPathEnd;
    float leastRemainingDistance = 0, stuckFor = 0;  // at the last progress; seconds without any

    bool wasCalledCloser() const { return !lastTimeCalledCloser.hasElapsed(0.7f); }

    timestamp lastTimeCalledCloser, lastTimeUnblocked;
    color currentLineRendererColor;
    ref<transform> temporalTargetPositionTransform, currentPositionTransformToGuide;
    ref<remoteEventSystem> partnerRemoteEventSystem;
    bool checkForPartnerToGuidDistance = false;
    vector3 lastMoveDirection;
    float originalAIWalkSpeed = 1;
};

#pragma once
#include "blocks/timestamp.h"
#include "platform/math/random.h"
#include "platform/scene/component.h"

class dashSystem;
class findObjectivesSystem;

/// What an NPC does between its attacks: it sidesteps and rolls, each after a random delay.
/// Base of all combat brains.
class combatBrain : public component {
public:
    bool rollEnabled = false;
    vector2 randomRollWaitTime;  ///< Minimum and maximum, as all of these.
    float minWaitTimeAfterRollActive = 1.3f;
    std::vector<vector2> rollMovementDirectionList;
    bool randomWalkEnabled = false;
    vector2 randomWalkWaitTime, randomWalkDuration, randomWalkRadius;
    bool showDebugPrint = false;
    ref<dashSystem> mainDashSystem;
    ref<findObjectivesSystem> mainFindObjectivesSystem;

    bool walkActive = false, waitingWalkActive = false, waitingRollActive = false, rollCoolDownActive = false;
    bool canUseAttackActive = false;  ///< It faces its enemy and sees it.
    bool attackStatePaused = false;
    float currentWalkTime = 0, currentWalkDuration = 0, currentWalkRadius = 0, currentRollWaitTime = 0, randomWaitTime = 0,
          currentPauseAttackStateDuration = 0;

    virtual void updateAI() = 0;
    virtual void fight() = 0;  ///< One step of it.
    virtual void updateInsideMinDistance(bool) = 0;
    virtual void resetBehaviorStates() = 0;
    void pauseAttackDuringXTime(float newDuration);
    void resetRandomWalkState();  ///< It returns to its enemy.
    void resetRollState();
    virtual void resetStates();

    void checkIfResetStatsOnRandomWalk() {
        if (walkActive) resetStates();
    }

    void checkWalkState();
    void checkRollState();

protected:
    bool tryDefend();  // true while it sidesteps, blocks or rolls
    bool checkIfAttackPaused();
    bool noteFriendInWay();  // true: a friend is in the way, so it sidesteps
    void endFinishedSidestep();

    bool canRoll() const { return rollEnabled && mainDashSystem && !rollMovementDirectionList.empty(); }

    static float randomIn(vector2 range) { return randomFloat(range.x, range.y); }

    template <class T>
    static int randomIndexExceptLast(const std::vector<T>& list) {
        return randomIntBelow(0, static_cast<int>(list.size()) - 1);
    }

    // What differs from fighter to fighter
    enum class defence { block = 1, roll };
    virtual bool isEnemyInRange() const = 0;
    virtual bool isFreeToDodge() const = 0;

    virtual bool tryDefendWithBlock() { return false; }

    virtual bool wouldHitBystander(vector3 bystanderOffset, vector3 enemyOffset) const;  // relative to it; by default along a shot

    virtual bool canScheduleDefence(defence, const timestamp& lastDefenceTime) const { return lastDefenceTime.hasElapsed(randomWaitTime); }

    virtual void onDefenceScheduled() { randomWaitTime = randomFloat(0.1f, 0.5f); }

    vector3 friendInWayOffset;  // relative to it; zero: none
    timestamp lastTimeWaitWalkActive, lastTimeWalkActive, lastTimeWaitRollActive, lastTimeRollActive, lastTimeAttackPauseWithDuration;
};

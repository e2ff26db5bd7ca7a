#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class closeCombatSystem;
class healthBarManagementSystem;
struct hitInfo;

/// An enemy with integer health of its own in place of `health`, so that all players of a room can fight it together:
/// its `sharedObject` sends hits to every copy. It fights in its owner's game; all others see a replica, the doll, which
/// attacks the local player. Dead, the doll lies there for a while, then the object is deactivated.
class roomEnemy : public component {
public:
    enum class attackerKind { player, other };
    int healthAmount = 100;
    bool counted = false;  ///< Already counted by `commonTask`; shared, since the owner may change.
    event<> eventOnDeath;
    ref<sceneObject> fighter;                                             ///< The NPC itself, in its owner's game.
    ref<closeCombatSystem> fists;                                         ///< The fighter's.
    float blowDamage = 4.3f, blowReach = 1.9f, timeBetweenBlows = 0.65f;  ///< Points, metres, seconds.
    float timeToLie = 4;                                                  ///< Seconds.

    bool isNewHit(const hitInfo&);  ///< False: a repeated hit of one attack on another limb.
    void damage(int amount, attackerKind, ref<transform> attacker, int ragdollForce, bool criticalHit);
    void RPCDamage(int amount);  ///< The same, called by any player of the room.
    void RPCBlow();              ///< The doll attacks in all other games.
    void ResetAI();              ///< Resets it for the next spawn.

protected:
    void dataLoaded() override;
    void created() override;
    void frame() override;

    void removedFromScene() override { setHealthBarShown(false); }

private:
    int reconcileHealth();
    void passDamageToFighter();
    void sendUnsharedDamage();
    void updateFighterAndDoll();
    void setHealthBarShown(bool isShown);
    void showDollDamage();
    int fullHealth = 0, lowestHealth = 0;  // only falls until respawn
    int appliedLostHealth = 0;
    int shownHealth = 0;
    vector3 fighterStartPosition;
    ref<healthBarManagementSystem> healthBarManager;
    int healthBarID = -1;  // the doll's
    routine strikeWithDoll();
    routineSlot dollStrike;
    bool isFighterStriking = false;  // its fists can hit
    timestamp lastBlow, deathTime;

    struct hitTaken {
        ref<sceneObject> projectile;
        unsigned launchNumber = 0;
        double time = 0;
    };

    std::vector<hitTaken> recentHits;
};

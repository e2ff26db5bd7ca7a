#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class closeCombatSystem;
class healthBarManagementSystem;
struct hitInfo;

/// An enemy that has no `health` but counts whole points of its own, so that all players of a room can fight it together:
/// a `sharedObject` beside it takes the hits to every copy. It fights in its owner's game; all others see its doll, which
/// strikes the player at home there. Dead, the doll lies there for a while, then all of it is switched off.
class roomEnemy : public component {
public:
    enum class attackerKind { player, other };
    int healthAmount = 100;
    bool counted = false;                      ///< Among the beaten, in this life. Whoever becomes its owner has to know.
    event<> eventOnDeath;
    ref<sceneObject> fighter;                 ///< Thinks and fights, while it lives.
    ref<closeCombatSystem> fists;             ///< The fighter's.
    float blowDamage = 4.3f, blowReach = 1.9f, timeBetweenBlows = 0.65f;       ///< Points, metres, seconds.
    float timeToLie = 4;                      ///< Seconds.

    bool registerHit(const hitInfo&);          ///< False: it has hurt already. A burst or a push meets several limbs.
    void damage(int amount, attackerKind, ref<transform> attacker, int ragdollForce, bool criticalHit);
    void RPCDamage(int amount);                ///< The same, called by any player of the room.
    void RPCBlow();                            ///< It strikes, wherever it is seen.
    void ResetAI();                            ///< Fresh, for another life.

protected:
    void prepared() override;
    void created() override;
    void frame() override;
    void removedFromScene() override { showBar(false); }

private:
    int reconcileHealth();
    void hurtFighter();
    void sendFighterDamage();
    void updateFighterAndDoll();
    void showBar(bool state);
    void showDollDamage();
    int fullHealth = 0, reconciledHealth = 0;          // within one life it only falls
    int fighterDamage = 0;
    int shownHealth = 0;
    vector3 fighterStartPosition;
    ref<healthBarManagementSystem> bars;
    int healthBar = -1;                             // the doll's
    routine strikeWithDoll();
    routineSlot dollStrike;
    bool isStriking = false;                       // the fighter's fists
    timestamp lastBlow, deathTime;
    struct hitTaken {
        ref<sceneObject> projectile;
        unsigned launch = 0;
        double time = 0;
    };
    std::vector<hitTaken> hits;                    // a moment ago
};

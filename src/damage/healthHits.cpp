/*
 * Turns a hit into lost health, a reaction or death. The ways to hurt or kill fill in a hit and
 * end in `applyHit`, which takes it through refusal, block, repetition, shield, damage type, weak
 * spot and multiplier; a step may change `hit.amount` or end the hit. Then health is lowered, the
 * damage reported, and death or a reaction follows. `hit.info` keeps the hit as it was dealt,
 * `hit.amount` what is left of it. `dying`, `dead` and `damageBlocked` belong to the character, so
 * hits that listeners cause meanwhile see them too.
 */
#include "blocks/repeatedHits.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/shieldSystem.h"
#include "melee/damageHitReactionSystem.h"
#include "platform/graphics/particles.h"
#include "ui/targets/damageInScreen.h"
#include "weapons/projectiles/projectileSystem.h"

// A hit passes through a fixed order of steps; others rely on it. What a step finds out stands in the hit itself, since
// whoever listens may hurt the same character again in the middle of it.

static std::string nameOf(const ref<sceneObject>& character) { return character ? character->name : std::string("nobody"); }

void health::setDamage(const hitInfo& hit) { applyHit({hit, hit.damageAmount}); }

// Health 50 and a hit of 40: a block of 0.5 leaves 20, a shield of 5 that breaks leaves 15, a weak
// spot of 2 makes it 30, and health ends at 20. The order matters, as each step reckons with what
// the one before has left.
void health::applyHit(pendingHit hit) {
    if (isRefused(hit) || tryBlock(hit)) return;
    // Noted once, before later steps can change `dead`: the hit that kills must still be reported,
    // which one on a dead body is not.
    hit.receivingDamageAfterDeath = dead;
    if (isRepeated(hit) || isInsideVehicle()) return;
    if (tryAbsorbByShield(hit)) {
        if (hit.receivingDamageAfterDeath) return;
        reportDamage(hit);
        reactToShieldHit(hit);
        return wakeIfSedated();
    }
    if (tryAbsorbByDamageType(hit)) return;
    applyWeakSpot(hit);
    applyDamageMultiplier(hit);
    // Capped so that listeners and the screen hear of the health really lost: 80 against 30 counts
    // as 30, and as 0 on a body with no health left.
    hit.amount = std::min(hit.amount, healthAmount);
    if (showDamageReceivedDebugInfo)
        logInformation(object().name + " receives " + toText(hit.amount) + " of final damage by " + nameOf(hit.info.attacker), this);
    setHealthAmount(healthAmount - hit.amount);
    if (!hit.receivingDamageAfterDeath) {
        // From here until `dieOrReact` clears it, `isRefused` turns away any hit a listener
        // causes, so nobody is killed a second time on the way to dying.
        dying = healthAmount <= 0;
        checkEventOnHealthValueList(true);
        reportDamage(hit);
        dieOrReact(hit);
    }
    callWeakSpotEvent(hit);
    if (!hit.receivingDamageAfterDeath) wakeIfSedated();
}

// Comes before all else, so a refused hit neither wears down the shield nor reaches the reaction
// system. Amounts of 0 or below are refused as well, which is how a kill aimed at a character
// without health ends.
bool health::isRefused(const pendingHit& hit) {
    const bool untouchable = (invincible && !receivingDamageOverTimeActive) || isSparedWhileGettingUp(hit);
    const bool canBeHurt = !untouchable && !dying && (!dead || receiveDamageEvenDead);
    if (canBeHurt && hit.amount > 0) return false;
    const bool isTemporarilyInvincible = !dead && invincible && temporalInvincibilityActive;
    // A refused hit can still be heard of, for a short while only: with the time noted at 10 and a
    // delay of 0.5, a hit at 10.4 raises the event and one at 10.6 does not.
    if (useEventOnDamageReceivedWithTemporalInvincibility && isTemporarilyInvincible && checkEventsOnTemporalInvincibilityActive
            && gameTime().time
                    < lastTimeCheckEventsOnTemporalInvincibilityActive + maxDelayBetweenDamageReceivedAndInvincibilityStateActive)
        eventOnDamageReceivedWithTemporalInvincibility();
    return true;
}

/// Nobody strikes him until he stands.
bool health::isSparedWhileGettingUp(const pendingHit& hit) const {
    const bool rises = hasRagdoll() && ragdollManager->playerState == ragdollActivator::healthState::alive && !ragdollManager->canMove;
    // Hits without an attacker, his own and those that must kill go through all the same.
    return rises && !hit.mustKill && hit.info.attacker && hit.info.attacker != &object();
}

// Blocking

bool health::tryBlock(pendingHit& hit) {
    if (!blockDamageActive) return false;
    const hitInfo& info = hit.info;
    // Such a hit only tells the reaction system that the guard did not help, and goes on at its
    // full amount.
    if (!info.damageCanBeBlocked) {
        if (mainDamageHitReactionSystem)
            mainDamageHitReactionSystem->checkDamageReceivedUnblockable(info.damageAmount, info.damagePosition, info.attacker);
        return false;
    }
    // Protection of 1 or more ends the hit here. Less lets a part through: 20 at 0.75 leaves 5,
    // and `damageBlocked` tells later steps that the guard took its share.
    const bool isGuarded = wouldBlock(info), damageCompletelyBlocked = isGuarded && blockDamageProtectionAmount >= 1;
    damageBlocked = isGuarded && !damageCompletelyBlocked;
    if (isGuarded) hit.amount *= std::max(1 - blockDamageProtectionAmount, 0.f);
    // Told before returning, so the reaction system hears of a complete block too, with 0 left of
    // the original amount.
    if (useDamageHitReaction && mainDamageHitReactionSystem)
        mainDamageHitReactionSystem->checkDamageBlocked(hit.amount, info.damageAmount, info.damagePosition, damageBlocked, info.attacker);
    return damageCompletelyBlocked;
}

// Changes nothing, so it can be asked without a hit being dealt. Without a limit on the angle the
// guard covers every side.
bool health::wouldBlock(const hitInfo& hit) const {
    return blockDamageActive && hit.damageCanBeBlocked && (!useMaxBlockRangeAngle || comesFromGuardedSide(hit));
}

bool health::comesFromGuardedSide(const hitInfo& hit) const {
    const transform& ownTransform = object().transform;
    // With no attacker known, a point straight ahead stands in for him.
    const vector3 attackerPosition = hit.attacker ? hit.attacker->transform.position() : ownTransform.position() + ownTransform.forward();
    vector3 hitPosition = hit.damagePosition;
    // An attacker 1.5 ahead whose blade ends 0.3 behind the centre is 1.8 from the hit; moved back
    // by 1.2 the point lies 0.9 ahead, on the guarded side.
    if (distance(hitPosition, attackerPosition) < 2.5f)
        hitPosition -= normalized(hitPosition - attackerPosition) * 1.2f;  // a deep blade: judge by where it came from
    // Level with the character: how high it was hit says nothing of the side.
    const vector3 toward = projectOnPlane(hitPosition - ownTransform.position(), ownTransform.up());
    // The range is the whole angle: 120 guards 60 to either side of the front.
    return std::fabs(signedAngle(ownTransform.forward(), toward, ownTransform.up())) < maxBlockRangeAngle / 2;
}

// Who counts

bool health::isRepeated(const pendingHit& hit) {
    const hitInfo& info = hit.info;
    // Constant damage comes from the same source again and again, and a deadly hit must not be
    // dropped, so neither is looked up in the list.
    return !info.damageConstant && !hit.mustKill && isRepeatedHit(damageFromAttackersReceivedList, info.projectile);
}

bool health::isInsideVehicle() const {
    // Whoever drives from afar has his body outside the vehicle and is hurt as usual.
    return playerControllerManager && playerControllerManager->isPlayerDriving() && !playerControllerManager->isDrivingRemotely();
}

bool health::tryAbsorbByShield(pendingHit& hit) {
    if (hit.info.ignoreShield || !useShield || !mainShieldSystem) return false;
    // Read before the shield takes the hit: afterwards it could no longer be told how much the
    // shield had held.
    const float shieldAmount = mainShieldSystem->getCurrentShieldAmount();
    if (!mainShieldSystem->receiveDamage(hit.amount, hit.info.attacker)) return false;
    if (mainShieldSystem->getCurrentShieldAmount() > 0) return true;
    // The shield is used up and the rest goes on to health: 30 against 20 leaves 10. Returning
    // false is what lets the hit continue.
    hit.amount = std::max(hit.amount - shieldAmount, 0.f);
    if (showDamageReceivedDebugInfo)
        logInformation("the damage received has been higher " + toText(hit.amount) + " than the remaining shield amount "
                        + toText(shieldAmount),
                this);
    return false;
}

// How much it is

bool health::tryAbsorbByDamageType(pendingHit& hit) {
    // An ID of 0 or below means no type; `killCharacter` relies on this to pass by resistances.
    if (!useDamageTypeCheck || hit.info.damageTypeID <= 0) return false;
    const auto at = std::find_if(damageTypeInfoList.begin(), damageTypeInfoList.end(),
            [&](const auto& entry) { return entry->damageTypeID == hit.info.damageTypeID; });
    if (at == damageTypeInfoList.end()) return false;
    // Taken out of the list because the events below may change it, which would leave the iterator
    // dangling.
    const auto kind = *at;
    const bool applies = !(kind->avoidDamageTypeIfBlockDamageActive && damageBlocked);
    if (showDamageReceivedDebugInfo) logInformation(kind->Name + " " + toText(applies), this);
    if (!applies) return false;

    const float resistance = kind->damageTypeResistance;
    // A positive resistance takes off one part in that many: 20 at 4 becomes 15, and at 1 nothing
    // is left. The lower bound of 0 keeps values under 1 from turning damage into healing.
    if (resistance > 0) hit.amount = std::max(hit.amount - hit.amount / resistance, 0.f);
    else if (resistance < 0) hit.amount += (1 - resistance) * hit.amount;
    if (kind->useEventOnDamageType) kind->eventOnDamageType();
    if (kind->disableDamageReactionOnDamageType) hit.causesReaction = false;
    if (!kind->obtainHealthOnDamageType) return false;
    // Must come before the amount is cleared: 20 left with a multiplier of 0.5 gives back 10.
    getHealth(kind->healthMultiplierOnDamageType * hit.amount);
    if (kind->useEventOnObtainHealthOnDamageType) kind->eventOnObtainHealthOnDamageType();
    hit.amount = 0;
    // True ends the hit without report or reaction. Otherwise it goes on with an amount of 0, so
    // listeners still hear of it.
    return kind->stopDamageCheckIfHealthObtained;
}

/// A shot meets a body at its skin, where a raised forearm may be nearer than what lies behind: what it goes on to decides.
static vector3 penetrationPoint(const hitInfo& hit) {
    // Blades and blasts keep their point; only a projectile that carries a `projectileSystem` has
    // it moved.
    const bool isShot = hit.projectile && hit.projectile->get<projectileSystem>();
    return hit.damagePosition - (isShot ? normalized(hit.fromDirection) * 0.3f : vector3::zero);
}

void health::applyWeakSpot(pendingHit& hit) {
    if (showDamageReceivedDebugInfo)
        logInformation(object().name + " receives " + toText(hit.amount) + " of initial damage by " + nameOf(hit.info.attacker), this);
    if (!advancedSettings.useWeakSpots || !hit.info.searchClosestWeakSpot) return;
    // Stored in the hit before the early returns below, so `callWeakSpotEvent` knows the spot even
    // when its multiplier is not used.
    hit.lastWeakSpotIndex = getClosesWeakSpotIndex(hasRagdoll() ? penetrationPoint(hit.info) : hit.info.damagePosition);
    if (hit.lastWeakSpotIndex < 0) return;
    const auto spot = advancedSettings.weakSpots[hit.lastWeakSpotIndex];
    if (showDamageReceivedDebugInfo)
        logInformation(spot->name + " weak spot detected with a damage multiplier of " + toText(spot->damageMultiplier), this);
    if (hit.amount <= 0 || (hit.amount >= healthAmount && !hit.receivingDamageAfterDeath)) return;  // harmless, or deadly anyway

    if (!spot->killedWithOneShoot) {
        if (!advancedSettings.notHuman) hit.amount *= spot->damageMultiplier;
    } else if (!spot->needMinValueToBeKilled || hit.amount > spot->minValueToBeKilled) hit.amount = healthAmount;
    // Both bounds are exclusive: with 20 and 40, a roll of 21 or 39 is critical, one of 20 or 40
    // is not.
    if (spot->useCriticalDamageSpot) {
        const int roll = randomIntBelow(0, 101);
        if (showDamageReceivedDebugInfo) logInformation("critical damage roll: " + toText(roll), this);
        const float rolled = static_cast<float>(roll);
        if (rolled > spot->criticalDamageProbability.x && rolled < spot->criticalDamageProbability.y)
            hit.currentCriticalDamageProbability = 1;
    }
    // Drained after the roll, which may empty the spot at once, but before the critical
    // multiplier: the spot loses 10 even where health is then to lose 30.
    drainWeakSpot(hit, *spot);
    if (hit.currentCriticalDamageProbability == 0) return;
    if (spot->killTargetOnCritical) hit.amount = healthAmount;
    else if (spot->damageMultiplierOnCritical > 0) hit.amount *= spot->damageMultiplierOnCritical;
}

void health::drainWeakSpot(pendingHit& hit, weakSpot& spot) {
    if (!advancedSettings.useHealthAmountOnSpotEnabled || !spot.useHealthAmountOnSpot || spot.healthAmountOnSpotEmpty) return;
    // The amount is the spot's own store, apart from the character's health. Once empty, the spot
    // is left alone until `resurrect` fills it, so its event comes once for each emptying.
    spot.healhtAmountOnSpot -= hit.amount;
    if (hit.currentCriticalDamageProbability == 1 && spot.removeAllHealthAmountOnSpotOnCritical) spot.healhtAmountOnSpot = 0;
    if (spot.healhtAmountOnSpot > 0) return;
    spot.healthAmountOnSpotEmpty = true;
    spot.eventOnEmtpyHealthAmountOnSpot();
    if (spot.killCharacterOnEmtpyHealthAmountOnSpot) hit.amount = healthAmount;
}

// Gives the index of the nearest spot that `fits`, or -1 when there is none; spots without a
// transform have no place and are passed over.
template <class F>
static int closestSpotIndex(const std::vector<shared<weakSpot>>& spots, vector3 position, F&& fits) {
    int closest = -1;
    float minDistanceSquared = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < spots.size(); ++i) {
        if (!spots[i]->spotTransform || !fits(*spots[i])) continue;
        // Squares order distances just as well and spare the root.
        const float distanceSquared = lengthSquared(spots[i]->spotTransform->position() - position);
        // At equal distance the earlier spot in the list stays.
        if (distanceSquared >= minDistanceSquared) continue;
        minDistanceSquared = distanceSquared;
        closest = static_cast<int>(i);
    }
    return closest;
}

int health::getClosesWeakSpotIndex(vector3 collisionPosition) const {
    const int closest = closestSpotIndex(advancedSettings.weakSpots, collisionPosition, [](const weakSpot&) { return true; });
    if (closest >= 0 && showDamageReceivedDebugInfo && advancedSettings.showGizmo)
        logInformation(advancedSettings.weakSpots[closest]->name, this);
    return closest;
}

ref<transform> health::getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const {
    // Only spots that offer a place to attach take part, so a nearer one without it does not hide
    // one farther off.
    const int closest = closestSpotIndex(advancedSettings.weakSpots, positionToCheck,
            [](const weakSpot& spot) { return spot.useBoneTransformToAttachWeapons || spot.transformToAttachWeapons; });
    if (closest < 0) return {};
    const weakSpot& spot = *advancedSettings.weakSpots[closest];
    if (showDamageReceivedDebugInfo) logInformation(spot.name, this);
    return spot.useBoneTransformToAttachWeapons ? spot.spotTransform : spot.transformToAttachWeapons;
}

bool health::checkIfWeakSpotListContainsTransform(ref<transform> transformToCheck) const {
    return std::ranges::any_of(advancedSettings.weakSpots, [&](const auto& spot) { return spot->spotTransform == transformToCheck; });
}

void health::applyDamageMultiplier(pendingHit& hit) {
    // A deadly hit is left as it is: a multiplier of 0.5 would let the character live.
    if (hit.mustKill || !generalDamageMultiplerEnabled || !generalDamageMultiplerActive || generalDamageMultiplier == 1) return;
    const float before = hit.amount;
    hit.amount *= generalDamageMultiplier;
    if (showDamageReceivedDebugInfo)
        logInformation(object().name + " receives " + toText(before) + " but damage multiplier is " + toText(generalDamageMultiplier)
                        + " ,so final damage is " + toText(hit.amount),
                this);
}

// Who hears of it

void health::reportDamage(const pendingHit& hit) {
    // `applyHit` calls this after lowering health, so the amount passed along is what remains; on
    // the shield's path health is still untouched.
    if (hit.amount > 0 && damageInScreenManager && !hit.info.ignoreDamageInScreen)
        damageInScreenManager->showScreenInfo(hit.amount, true, hit.info.fromDirection, healthAmount, hit.currentCriticalDamageProbability);
    // Noted even for an amount of 0, as the hit did arrive.
    lastDamageTime = gameTime().time;
}

void health::reactToShieldHit(const pendingHit& hit) {
    const hitInfo& info = hit.info;
    if (useEventOnDamageShield) {
        eventOnDamageShield();
        if (useEventOnDamageShieldWithAttacker) eventOnDamageShieldWithAttacker(info.attacker);
    }
    if (!useDamageHitReaction || !mainDamageHitReactionSystem || blockDamageActive) return;
    // An ID of 0 or more picks a certain reaction, -1 leaves the choice to the reaction system,
    // and anything lower asks for none. `react` reads it the same way.
    if (info.damageReactionID >= 0)
        mainDamageHitReactionSystem->activateDamageReactionByID(hit.amount, info.damagePosition, info.attacker, info.damageReactionID);
    else if (info.damageReactionID == -1 && info.canActivateReactionSystemTemporally)
        mainDamageHitReactionSystem->checkDamageStateTemporally(info.damageAmount, true);
}

void health::dieOrReact(const pendingHit& hit) {
    const hitInfo& info = hit.info;
    // The listeners run while `dying` may still be set. What they change is read anew below, not
    // remembered from before.
    eventOnDamage();
    if (useEventOnDamageWithAttacker) eventOnDamageWithAttacker(info.attacker);
    if (useEventOnDamageWithAmount) eventOnDamageWithAmount(hit.amount);
    // one's own would fill the view
    if (damageEffect && !damageBlocked && !(playerControllerManager && playerControllerManager->isPlayerOnFirstPerson())) {
        damageEffect->object().transform.setPose(info.damagePosition, rotation::looking(info.fromDirection));
        damageEffect->play();
    }
    // Cleared on every way out, or the character would refuse hits from then on.
    dying = false;
    if (dead) return;  // a listener has seen to that
    // Health is looked at again here: a listener that healed the character in the meantime has
    // saved him.
    if (healthAmount <= 0) return die(info);

    if (hasRagdoll() && advancedSettings.activateRagdollOnDamageReceived && hit.amount >= advancedSettings.minDamageToEnableRagdoll)
        advancedSettings.ragdollEvent();
    if (useExtraDamageFunctions)
        for (std::size_t i = 0; i < extraDamageFunctionList.size(); ++i)  // no copy: hits allocate nothing
            if (const auto entry = extraDamageFunctionList[i]; entry->damageRecived >= hit.amount) entry->damageFunctionCall();
    if (dead) return;  // by one of these
    react(hit);
    if (blockDamageActive && useEventsOnDamageBlocked) eventOnDamageBlocked(hit.amount);
}

void health::react(const pendingHit& hit) {
    const hitInfo& info = hit.info;
    const auto reactions = mainDamageHitReactionSystem;
    // While the guard is up `tryBlock` has already told the reaction system, so no second reaction
    // is asked for.
    if (!hit.causesReaction || !useDamageHitReaction || !reactions || blockDamageActive) return;
    if (info.damageReactionID >= 0)
        return reactions->activateDamageReactionByID(hit.amount, info.damagePosition, info.attacker, info.damageReactionID);
    if (info.damageReactionID != -1) return;
    if (!info.canActivateReactionSystemTemporally) return reactions->checkDamageReceived(hit.amount, info.damagePosition, info.attacker);
    reactions->checkDamageReceivedTemporally(hit.amount, info.damagePosition, info.attacker);
    // Asked only if ordinary reactions are off, and with the amount as dealt, not what is left.
    if (!reactions->hitReactionsEnabled) reactions->checkDamageStateTemporally(info.damageAmount, false);
}

void health::callWeakSpotEvent(const pendingHit& hit) {
    // Listeners have run since the index was found and may have shortened the list.
    if (hit.lastWeakSpotIndex < 0 || hit.lastWeakSpotIndex >= static_cast<int>(advancedSettings.weakSpots.size())) return;
    const auto spot = advancedSettings.weakSpots[hit.lastWeakSpotIndex];
    // `dead` already includes the outcome of this hit, so a spot that speaks only on death also
    // hears of the one that killed.
    if (!spot->sendFunctionWhenDamage && !(spot->sendFunctionWhenDie && dead)) return;
    if (showDamageReceivedDebugInfo) logInformation("call event on weak spot " + spot->name, this);
    spot->damageFunction();
}

void health::wakeIfSedated() {
    if (sedateActive && (awakeOnDamageIfSedated || sedateUntilReceiveDamageState) && ragdollManager)
        ragdollManager->stopSedateStateRoutine();
}

// Hits of its own

hitInfo health::selfInflictedHit(float damageAmount) const {
    // The character is its own attacker and projectile, which lets the hit through while he gets
    // up. Shield and guard are out of play unless the caller turns them on again.
    const transform& ownTransform = object().transform;
    hitInfo hit;
    hit.damageAmount = damageAmount;
    hit.fromDirection = ownTransform.forward();
    hit.damagePosition = ownTransform.position() + ownTransform.up() * 1.5f;
    hit.attacker = hit.projectile = &object();
    hit.ignoreShield = true;
    hit.damageCanBeBlocked = false;
    return hit;
}

void health::damageSpot(int elementIndex, float damageAmount) {
    const auto& spots = advancedSettings.weakSpots;
    // An index outside the list, or a spot without a transform, does nothing.
    if (elementIndex < 0 || elementIndex >= static_cast<int>(spots.size()) || !spots[elementIndex]->spotTransform) return;
    hitInfo hit = selfInflictedHit(damageAmount);
    hit.damagePosition = spots[elementIndex]->spotTransform->position();
    // Treated like a hit from outside: guard, shield and weak spot all have their say, so the spot
    // may lose less than was asked.
    hit.searchClosestWeakSpot = hit.damageCanBeBlocked = true;
    hit.ignoreShield = false;
    setDamage(hit);
}

// The 0 does not matter, as `killCharacter` puts the whole health in its place.
void health::killByButton() { killCharacter(selfInflictedHit(0)); }

void health::killCharacter(const hitInfo& hit) {
    // The amount is all the health there is. Invincibility and being inside a vehicle can still
    // stop it, since `applyHit` asks for those whatever the hit.
    pendingHit deadly{hit, healthAmount};
    deadly.mustKill = true;
    deadly.info.damageAmount = healthAmount;
    // Each switch closes a step that could lessen or divert the hit, or show it as ordinary
    // damage.
    deadly.info.searchClosestWeakSpot = deadly.info.ignoreDamageInScreen = deadly.info.damageCanBeBlocked =
            deadly.info.canActivateReactionSystemTemporally = false;
    deadly.info.ignoreShield = true;
    deadly.info.damageReactionID = deadly.info.damageTypeID = -1;
    applyHit(deadly);
}

void health::takeHealth(float damageAmount) { setDamage(selfInflictedHit(damageAmount)); }

void health::takeConstantDamage(float damageAmount) {
    hitInfo hit = selfInflictedHit(damageAmount);
    // Without this the repetition check could drop later portions, as they all name the character
    // itself as projectile.
    hit.damageConstant = true;
    hit.ignoreShield = false;
    setDamage(hit);
}

void health::takeConstantDamageWithoutShield(float damageAmount) {
    hitInfo hit = selfInflictedHit(damageAmount);
    hit.damageConstant = true;
    // The one who drains counts as the attacker, so events and death name him instead of the
    // victim.
    if (drainedBy) hit.attacker = drainedBy;
    setDamage(hit);
    updatePlayerStatsManagerValue();  // who took it by its stat hears what it came to
}

void health::takeDamageFromDebugDamageSourceTransform(float damageAmount) {
    // Only place and direction come from the source; the character stays its own attacker.
    if (!debugDamageSourceTransform) return;
    hitInfo hit = selfInflictedHit(damageAmount);
    hit.fromDirection = debugDamageSourceTransform->forward();
    hit.damagePosition = debugDamageSourceTransform->position();
    setDamage(hit);
}

void health::activateAllEventsOnEmptyHealthAmountOnWeakSpotsList() {
    // Goes through a copy of the list, since a listener may change the original while it is being
    // walked.
    for (const auto& spot : std::vector(advancedSettings.weakSpots)) spot->eventOnEmtpyHealthAmountOnSpot();
}

void health::activateAllEventsOnDamageWeakSpotsList() {
    for (const auto& spot : std::vector(advancedSettings.weakSpots)) spot->damageFunction();
}

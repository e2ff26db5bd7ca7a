#include "blocks/launches.h"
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

static std::string called(const ref<sceneObject>& who) { return who ? who->name : std::string("nobody"); }

void health::setDamage(const hitInfo& hit) { take({hit, hit.damageAmount}); }

void health::take(takenHit hit) {
    if (isRefused(hit) || isBlocked(hit)) return;
    hit.receivingDamageAfterDeath = dead;
    if (hasCountedAlready(hit) || isInsideVehicle()) return;
    if (isAbsorbedByShield(hit)) {
        if (hit.receivingDamageAfterDeath) return;
        showAmountLost(hit);
        tellOfShieldHit(hit);
        return wakeUp();
    }
    if (hasHealedInstead(hit)) return;
    meetWeakSpot(hit);
    multiply(hit);
    hit.amount = std::min(hit.amount, healthAmount);
    if (showDamageReceivedDebugInfo) logInformation(object().name + " receives " + toText(hit.amount) + " of final damage by " + called(hit.given.attacker), this);
    setHealthAmount(healthAmount - hit.amount);
    if (!hit.receivingDamageAfterDeath) {
        dying = healthAmount <= 0;
        checkEventOnHealthValueList(true);
        showAmountLost(hit);
        tellOfHit(hit);
    }
    callWeakSpot(hit);
    if (!hit.receivingDamageAfterDeath) wakeUp();
}

bool health::isRefused(const takenHit& hit) {
    const bool untouchable = (invincible && !receivingDamageOverTimeActive) || isSparedWhileRising(hit);
    const bool canBeHurt = !untouchable && !dying && (!dead || receiveDamageEvenDead);
    if (canBeHurt && hit.amount > 0) return false;
    const bool isSpared = !dead && invincible && temporalInvincibilityActive;
    if (useEventOnDamageReceivedWithTemporalInvincibility && isSpared && checkEventsOnTemporalInvincibilityActive
        && gameTime().time < lastTimeCheckEventsOnTemporalInvincibilityActive + maxDelayBetweenDamageReceivedAndInvincibilityStateActive)
        eventOnDamageReceivedWithTemporalInvincibility();
    return true;
}
/// Nobody strikes him until he stands.
bool health::isSparedWhileRising(const takenHit& hit) const {
    const bool rises = hasRagdoll() && ragdollManager->playerState == ragdollActivator::healthState::alive && !ragdollManager->canMove;
    return rises && !hit.kills && hit.given.attacker && hit.given.attacker != &object();
}

// Blocking

bool health::isBlocked(takenHit& hit) {
    if (!blockDamageActive) return false;
    const hitInfo& given = hit.given;
    if (!given.damageCanBeBlocked) {
        if (mainDamageHitReactionSystem) mainDamageHitReactionSystem->checkDamageReceivedUnblockable(given.damageAmount, given.damagePosition, given.attacker);
        return false;
    }
    const bool met = wardsOff(given), damageCompletelyBlocked = met && blockDamageProtectionAmount >= 1;
    damageBlocked = met && !damageCompletelyBlocked;
    if (met) hit.amount *= std::max(1 - blockDamageProtectionAmount, 0.f);
    if (useDamageHitReaction && mainDamageHitReactionSystem)
        mainDamageHitReactionSystem->checkDamageBlocked(hit.amount, given.damageAmount, given.damagePosition, damageBlocked, given.attacker);
    return damageCompletelyBlocked;
}
bool health::wardsOff(const hitInfo& hit) const { return blockDamageActive && hit.damageCanBeBlocked && (!useMaxBlockRangeAngle || comesFromBlockedSide(hit)); }
bool health::comesFromBlockedSide(const hitInfo& hit) const {
    const transform& own = object().transform;
    const vector3 attacker = hit.attacker ? hit.attacker->transform.position() : own.position() + own.forward();
    vector3 from = hit.damagePosition;
    if (distance(from, attacker) < 2.5f) from -= normalized(from - attacker) * 1.2f;   // a blade that went in deep came from before it
    // Level with the character: how high it was hit says nothing of the side.
    const vector3 toward = projectOnPlane(from - own.position(), own.up());
    return std::fabs(signedAngle(own.forward(), toward, own.up())) < maxBlockRangeAngle / 2;
}

// Who counts

bool health::hasCountedAlready(const takenHit& hit) {
    const hitInfo& given = hit.given;
    return !given.damageConstant && !hit.kills && meetsAgain(damageFromAttackersReceivedList, given.projectile);
}
bool health::isInsideVehicle() const { return playerControllerManager && playerControllerManager->isPlayerDriving() && !playerControllerManager->isDrivingRemotely(); }

bool health::isAbsorbedByShield(takenHit& hit) {
    if (hit.given.ignoreShield || !useShield || !mainShieldSystem) return false;
    const float shield = mainShieldSystem->getCurrentShieldAmount();
    if (!mainShieldSystem->receiveDamage(hit.amount, hit.given.attacker)) return false;
    if (mainShieldSystem->getCurrentShieldAmount() > 0) return true;
    hit.amount = std::max(hit.amount - shield, 0.f);
    if (showDamageReceivedDebugInfo)
        logInformation("the damage received has been higher " + toText(hit.amount) + " than the remaining shield amount " + toText(shield), this);
    return false;
}

// How much it is

bool health::hasHealedInstead(takenHit& hit) {
    if (!useDamageTypeCheck || hit.given.damageTypeID <= 0) return false;
    const auto at = std::find_if(damageTypeInfoList.begin(), damageTypeInfoList.end(), [&](const auto& entry) { return entry->damageTypeID == hit.given.damageTypeID; });
    if (at == damageTypeInfoList.end()) return false;
    const auto kind = *at;
    const bool applies = !(kind->avoidDamageTypeIfBlockDamageActive && damageBlocked);
    if (showDamageReceivedDebugInfo) logInformation(kind->Name + " " + toText(applies), this);
    if (!applies) return false;

    const float resistance = kind->damageTypeResistance;
    if (resistance > 0) hit.amount = std::max(hit.amount - hit.amount / resistance, 0.f);
    else if (resistance < 0) hit.amount += (1 - resistance) * hit.amount;
    if (kind->useEventOnDamageType) kind->eventOnDamageType();
    if (kind->disableDamageReactionOnDamageType) hit.canReact = false;
    if (!kind->obtainHealthOnDamageType) return false;
    getHealth(kind->healthMultiplierOnDamageType * hit.amount);
    if (kind->useEventOnObtainHealthOnDamageType) kind->eventOnObtainHealthOnDamageType();
    hit.amount = 0;
    return kind->stopDamageCheckIfHealthObtained;
}

/// A shot meets a body at its skin, where a raised forearm may be nearer than what lies behind: what it goes on to decides.
static vector3 whereItEnds(const hitInfo& hit) {
    const bool isShot = hit.projectile && hit.projectile->get<projectileSystem>();
    return hit.damagePosition - (isShot ? normalized(hit.fromDirection) * 0.3f : vector3::zero);
}
void health::meetWeakSpot(takenHit& hit) {
    if (showDamageReceivedDebugInfo) logInformation(object().name + " receives " + toText(hit.amount) + " of initial damage by " + called(hit.given.attacker), this);
    if (!advancedSettings.useWeakSpots || !hit.given.searchClosestWeakSpot) return;
    hit.lastWeakSpotIndex = getClosesWeakSpotIndex(hasRagdoll() ? whereItEnds(hit.given) : hit.given.damagePosition);
    if (hit.lastWeakSpotIndex < 0) return;
    const auto spot = advancedSettings.weakSpots[hit.lastWeakSpotIndex];
    if (showDamageReceivedDebugInfo) logInformation(spot->name + " weak spot detected with a damage multiplier of " + toText(spot->damageMultiplier), this);
    if (hit.amount <= 0 || (hit.amount >= healthAmount && !hit.receivingDamageAfterDeath)) return;   // harmless, or deadly anyway

    if (!spot->killedWithOneShoot) {
        if (!advancedSettings.notHuman) hit.amount *= spot->damageMultiplier;
    } else if (!spot->needMinValueToBeKilled || hit.amount > spot->minValueToBeKilled) hit.amount = healthAmount;
    if (spot->useCriticalDamageSpot) {
        const int roll = randomInt(0, 101);
        if (showDamageReceivedDebugInfo) logInformation("critical damage roll: " + toText(roll), this);
        const float rolled = static_cast<float>(roll);
        if (rolled > spot->criticalDamageProbability.x && rolled < spot->criticalDamageProbability.y) hit.currentCriticalDamageProbability = 1;
    }
    drainSpot(hit, *spot);
    if (hit.currentCriticalDamageProbability == 0) return;
    if (spot->killTargetOnCritical) hit.amount = healthAmount;
    else if (spot->damageMultiplierOnCritical > 0) hit.amount *= spot->damageMultiplierOnCritical;
}
void health::drainSpot(takenHit& hit, weakSpot& spot) {
    if (!advancedSettings.useHealthAmountOnSpotEnabled || !spot.useHealthAmountOnSpot || spot.healthAmountOnSpotEmpty) return;
    spot.healhtAmountOnSpot -= hit.amount;
    if (hit.currentCriticalDamageProbability == 1 && spot.removeAllHealthAmountOnSpotOnCritical) spot.healhtAmountOnSpot = 0;
    if (spot.healhtAmountOnSpot > 0) return;
    spot.healthAmountOnSpotEmpty = true;
    spot.eventOnEmtpyHealthAmountOnSpot();
    if (spot.killCharacterOnEmtpyHealthAmountOnSpot) hit.amount = healthAmount;
}
template <class F> static int closestSpot(const std::vector<shared<weakSpot>>& spots, vector3 position, F&& fits) {
    int closest = -1;
    float least = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < spots.size(); ++i) {
        if (!spots[i]->spotTransform || !fits(*spots[i])) continue;
        const float away = lengthSquared(spots[i]->spotTransform->position() - position);
        if (away >= least) continue;
        least = away;
        closest = static_cast<int>(i);
    }
    return closest;
}
int health::getClosesWeakSpotIndex(vector3 collisionPosition) const {
    const int closest = closestSpot(advancedSettings.weakSpots, collisionPosition, [](const weakSpot&) { return true; });
    if (closest >= 0 && showDamageReceivedDebugInfo && advancedSettings.showGizmo) logInformation(advancedSettings.weakSpots[closest]->name, this);
    return closest;
}
ref<transform> health::getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const {
    const int closest = closestSpot(advancedSettings.weakSpots, positionToCheck, [](const weakSpot& spot) { return spot.useBoneTransformToAttachWeapons || spot.transformToAttachWeapons; });
    if (closest < 0) return {};
    const weakSpot& spot = *advancedSettings.weakSpots[closest];
    if (showDamageReceivedDebugInfo) logInformation(spot.name, this);
    return spot.useBoneTransformToAttachWeapons ? spot.spotTransform : spot.transformToAttachWeapons;
}
bool health::checkIfWeakSpotListContainsTransform(ref<transform> transformToCheck) const {
    return std::ranges::any_of(advancedSettings.weakSpots, [&](const auto& spot) { return spot->spotTransform == transformToCheck; });
}

void health::multiply(takenHit& hit) {
    if (hit.kills || !generalDamageMultiplerEnabled || !generalDamageMultiplerActive || generalDamageMultiplier == 1) return;
    const float before = hit.amount;
    hit.amount *= generalDamageMultiplier;
    if (showDamageReceivedDebugInfo)
        logInformation(object().name + " receives " + toText(before) + " but damage multiplier is " + toText(generalDamageMultiplier) + " ,so final damage is " + toText(hit.amount), this);
}

// Who hears of it

void health::showAmountLost(const takenHit& hit) {
    if (hit.amount > 0 && damageInScreenManager && !hit.given.ignoreDamageInScreen)
        damageInScreenManager->showScreenInfo(hit.amount, true, hit.given.fromDirection, healthAmount, hit.currentCriticalDamageProbability);
    lastDamageTime = gameTime().time;
}

void health::tellOfShieldHit(const takenHit& hit) {
    const hitInfo& given = hit.given;
    if (useEventOnDamageShield) {
        eventOnDamageShield();
        if (useEventOnDamageShieldWithAttacker) eventOnDamageShieldWithAttacker(given.attacker);
    }
    if (!useDamageHitReaction || !mainDamageHitReactionSystem || blockDamageActive) return;
    if (given.damageReactionID >= 0) mainDamageHitReactionSystem->activateDamageReactionByID(hit.amount, given.damagePosition, given.attacker, given.damageReactionID);
    else if (given.damageReactionID == -1 && given.canActivateReactionSystemTemporally) mainDamageHitReactionSystem->checkDamageStateTemporally(given.damageAmount, true);
}

void health::tellOfHit(const takenHit& hit) {
    const hitInfo& given = hit.given;
    eventOnDamage();
    if (useEventOnDamageWithAttacker) eventOnDamageWithAttacker(given.attacker);
    if (useEventOnDamageWithAmount) eventOnDamageWithAmount(hit.amount);
    if (damageEffect && !damageBlocked && !(playerControllerManager && playerControllerManager->isPlayerOnFirstPerson())) {      // one's own would fill the view
        damageEffect->object().transform.setPose(given.damagePosition, rotation::looking(given.fromDirection));
        damageEffect->play();
    }
    dying = false;
    if (dead) return;                          // a listener has seen to that
    if (healthAmount <= 0) return die(given);

    if (hasRagdoll() && advancedSettings.activateRagdollOnDamageReceived && hit.amount >= advancedSettings.minDamageToEnableRagdoll) advancedSettings.ragdollEvent();
    if (useExtraDamageFunctions)
        for (std::size_t i = 0; i < extraDamageFunctionList.size(); ++i)   // no copy: hits allocate nothing
            if (const auto entry = extraDamageFunctionList[i]; entry->damageRecived >= hit.amount) entry->damageFunctionCall();
    if (dead) return;                          // by one of these
    react(hit);
    if (blockDamageActive && useEventsOnDamageBlocked) eventOnDamageBlocked(hit.amount);
}
void health::react(const takenHit& hit) {
    const hitInfo& given = hit.given;
    const auto reactions = mainDamageHitReactionSystem;
    if (!hit.canReact || !useDamageHitReaction || !reactions || blockDamageActive) return;
    if (given.damageReactionID >= 0) return reactions->activateDamageReactionByID(hit.amount, given.damagePosition, given.attacker, given.damageReactionID);
    if (given.damageReactionID != -1) return;
    if (!given.canActivateReactionSystemTemporally) return reactions->checkDamageReceived(hit.amount, given.damagePosition, given.attacker);
    reactions->checkDamageReceivedTemporally(hit.amount, given.damagePosition, given.attacker);
    if (!reactions->hitReactionsEnabled) reactions->checkDamageStateTemporally(given.damageAmount, false);
}

void health::callWeakSpot(const takenHit& hit) {
    if (hit.lastWeakSpotIndex < 0 || hit.lastWeakSpotIndex >= static_cast<int>(advancedSettings.weakSpots.size())) return;
    const auto spot = advancedSettings.weakSpots[hit.lastWeakSpotIndex];
    if (!spot->sendFunctionWhenDamage && !(spot->sendFunctionWhenDie && dead)) return;
    if (showDamageReceivedDebugInfo) logInformation("call event on weak spot " + spot->name, this);
    spot->damageFunction();
}
void health::wakeUp() { if (sedateActive && (awakeOnDamageIfSedated || sedateUntilReceiveDamageState) && ragdollManager) ragdollManager->stopSedateStateRoutine(); }

// Hits of its own

hitInfo health::ownHit(float damageAmount) const {
    const transform& own = object().transform;
    hitInfo hit;
    hit.damageAmount = damageAmount;
    hit.fromDirection = own.forward();
    hit.damagePosition = own.position() + own.up() * 1.5f;
    hit.attacker = hit.projectile = &object();
    hit.ignoreShield = true;
    hit.damageCanBeBlocked = false;
    return hit;
}
void health::damageSpot(int elementIndex, float damageAmount) {
    const auto& spots = advancedSettings.weakSpots;
    if (elementIndex < 0 || elementIndex >= static_cast<int>(spots.size()) || !spots[elementIndex]->spotTransform) return;
    hitInfo hit = ownHit(damageAmount);
    hit.damagePosition = spots[elementIndex]->spotTransform->position();
    hit.searchClosestWeakSpot = hit.damageCanBeBlocked = true;
    hit.ignoreShield = false;
    setDamage(hit);
}
void health::killByButton() { killCharacter(ownHit(0)); }
void health::killCharacter(const hitInfo& hit) {
    takenHit deadly{hit, healthAmount};
    deadly.kills = true;
    deadly.given.damageAmount = healthAmount;
    deadly.given.searchClosestWeakSpot = deadly.given.ignoreDamageInScreen = deadly.given.damageCanBeBlocked = deadly.given.canActivateReactionSystemTemporally = false;
    deadly.given.ignoreShield = true;
    deadly.given.damageReactionID = deadly.given.damageTypeID = -1;
    take(deadly);
}
void health::takeHealth(float damageAmount) { setDamage(ownHit(damageAmount)); }
void health::takeConstantDamage(float damageAmount) {
    hitInfo hit = ownHit(damageAmount);
    hit.damageConstant = true;
    hit.ignoreShield = false;
    setDamage(hit);
}
void health::takeConstantDamageWithoutShield(float damageAmount) {
    hitInfo hit = ownHit(damageAmount);
    hit.damageConstant = true;
    if (drainedBy) hit.attacker = drainedBy;
    setDamage(hit);
    updatePlayerStatsManagerValue();           // who took it by its stat hears what it came to
}
void health::takeDamageFromDebugDamageSourceTransform(float damageAmount) {
    if (!debugDamageSourceTransform) return;
    hitInfo hit = ownHit(damageAmount);
    hit.fromDirection = debugDamageSourceTransform->forward();
    hit.damagePosition = debugDamageSourceTransform->position();
    setDamage(hit);
}

void health::activateAllEventsOnEmptyHealthAmountOnWeakSpotsList() { for (const auto& spot : std::vector(advancedSettings.weakSpots)) spot->eventOnEmtpyHealthAmountOnSpot(); }
void health::activateAllEventsOnDamageWeakSpotsList() { for (const auto& spot : std::vector(advancedSettings.weakSpots)) spot->damageFunction(); }

#include "online/roomEnemy.h"
#include "blocks/hitInfo.h"
#include "blocks/repeatedHits.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "online/MultiplayerManager.h"
#include "online/commonTask.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/network/sharedObject.h"
#include "ui/targets/damageInScreen.h"
#include "ui/targets/healthBarManagementSystem.h"

/// One point more for the fighter: he must not die by his own `health`.
void roomEnemy::dataLoaded() {
    const auto shared = object().get<sharedObject>();
    if (const auto fighterHealth = shared && shared->moving ? shared->moving->get<health>() : ref<health>())
        fighterHealth->healthAmount = fighterHealth->maxHealthAmount = static_cast<float>(healthAmount + 1);
}

void roomEnemy::created() {
    fullHealth = lowestHealth = healthAmount;
    if (const auto shared = object().get<sharedObject>(); shared && shared->moving)
        fighterStartPosition = shared->moving->transform.localPosition();
}

/// Late updates may hold older, higher values: only full health means a respawn.
int roomEnemy::reconcileHealth() {
    healthAmount = clamp(healthAmount, 0, fullHealth);  // never trust a remote value
    if (healthAmount >= fullHealth) deathTime.clear(), counted = false;
    else healthAmount = deathTime.isSet() ? 0 : std::min(healthAmount, lowestHealth);
    return lowestHealth = healthAmount;
}

bool roomEnemy::isNewHit(const hitInfo& hit) { return hit.damageConstant || !isRepeatedHit(recentHits, hit.projectile); }

void roomEnemy::damage(int amount, attackerKind, ref<transform>, int, bool) {
    if (amount <= 0 || reconcileHealth() <= 0) return;
    healthAmount = lowestHealth = std::max(healthAmount - amount, 0);
    if (healthAmount > 0) return;
    deathTime.setToNow();
    eventOnDeath();
}

/// Applies the lost health to the fighter; after a change of owner all at once.
void roomEnemy::passDamageToFighter() {
    const int lostHealth = fullHealth - healthAmount;
    const auto shared = object().get<sharedObject>();
    if (lostHealth <= appliedLostHealth || healthAmount <= 0 || !shared) return;
    const auto fighterHealth =
            shared->moving && shared->moving->isActiveInScene() ? shared->moving->get<healthManagement>() : ref<healthManagement>();
    if (!fighterHealth) return;
    hitInfo hit;
    hit.damageAmount = static_cast<float>(lostHealth - std::exchange(appliedLostHealth, lostHealth));
    hit.damagePosition = shared->moving->transform.position() + shared->moving->transform.up();
    hit.damageCanBeBlocked = false;
    fighterHealth->setDamageWithHealthManagement(hit);
    // Nobody knows who hit it: it may detect any visible player.
    for (const char* tag : {"Player", "friend"})
        for (const auto& player : world().allWithTag(tag)) shared->moving->send("checkShootOrigin", player);
}

/// Damage that only the owner's game knows, such as falls.
void roomEnemy::sendUnsharedDamage() {
    const auto shared = object().get<sharedObject>();
    const auto fighterHealth =
            shared && shared->moving && healthAmount > 0 ? shared->moving->get<healthManagement>() : ref<healthManagement>();
    if (!fighterHealth) return;
    const int unsharedDamage =
            toInt(fighterHealth->getMaxHealthAmountWithHealthManagement() - fighterHealth->getCurrentHealthAmountWithHealthManagement())
            - appliedLostHealth;
    if (unsharedDamage <= 0) return;
    appliedLostHealth += unsharedDamage;
    shared->callEverywhere("RPCDamage", unsharedDamage);
}

void roomEnemy::RPCDamage(int amount) { damage(amount, attackerKind::player, {}, 100, false); }

/// Players there can't be attacked.
static bool isNearSpawnPoint(vector3 position) {
    const auto manager = world().first<MultiplayerManager>();
    return manager
            && std::ranges::any_of(manager->playerPositions, [&](const auto& p) { return p && distance(p->position(), position) < 10; });
}

void roomEnemy::RPCBlow() {
    if (!dollStrike.running()) dollStrike = strikeWithDoll();
}

/// The owner's player is hit by the fighter itself. Remote games may call this too often, so
/// a player takes one hit at a time.
routine roomEnemy::strikeWithDoll() {
    co_await seconds(0.27);  // when the doll's animation hits
    const auto shared = object().get<sharedObject>();
    if (hasAuthorityOver(object()) || !shared->doll || healthAmount <= 0) co_return;
    // tolerates network delay
    for (const auto& enemy : world().all<roomEnemy>())
        if (!enemy->lastBlow.hasElapsed(timeBetweenBlows * 0.8f)) co_return;
    const transform& dollTransform = shared->doll->transform;
    for (const auto& player : world().allWithTag("Player")) {
        const vector3 toPlayer = player->transform.position() - dollTransform.position();
        if (length(toPlayer) > blowReach || dot(toPlayer, dollTransform.forward()) < 0 || isNearSpawnPoint(player->transform.position()))
            continue;
        lastBlow.setToNow();
        hitInfo hit;
        hit.damageAmount = blowDamage;
        hit.fromDirection = -normalized(toPlayer);
        hit.damagePosition = player->transform.position() + player->transform.up();
        hit.attacker = shared->doll;
        applyDamage::checkHealth(player, hit);
        if (const auto sound = shared->doll->get<soundSource>()) sound->play();
    }
}

void roomEnemy::frame() {
    if (reconcileHealth() <= 0 && !deathTime.isSet()) deathTime.setToNow();  // it died before this game joined
    updateFighterAndDoll();
    showDollDamage();
    if (!hasAuthorityOver(object())) return;
    passDamageToFighter();
    sendUnsharedDamage();
    if (healthAmount <= 0) {
        if (!std::exchange(counted, true))
            if (const auto task = world().first<commonTask>()) task->count();
        if (deathTime.hasElapsed(timeToLie)) object().setActive(false);
    } else if (const bool wasStriking = std::exchange(isFighterStriking, fists && fists->hasActiveHitbox());
               isFighterStriking && !wasStriking && lastBlow.hasElapsed(timeBetweenBlows * 0.8f)) {
        lastBlow.setToNow();
        if (const auto shared = object().get<sharedObject>()) shared->callEverywhere("RPCBlow");
    }
}

/// Shows the fighter in its owner's game, the doll elsewhere or when dead.
void roomEnemy::updateFighterAndDoll() {
    const auto shared = object().get<sharedObject>();
    if (!shared || !shared->doll || !fighter) return;
    const bool isAlive = healthAmount > 0, needsDoll = !isAlive || !shared->isMine();
    const bool fallsNow = !isAlive && fighter->isActive() && shared->isMine();
    if (fallsNow && shared->moving)
        shared->doll->transform.setPose(shared->moving->transform.position(), shared->moving->transform.rotation());
    fighter->setActive(isAlive);
    shared->dollIsFree = !isAlive;  // or it would be moved back to the fighter's last pose
    shared->doll->setActive(needsDoll);
    const bool isFightable = isAlive && needsDoll && object().isActiveInScene();  // inactive it has full health, but isn't there
    setHealthBarShown(isFightable);
    for (const auto& player : world().all<matchPlayerToTargetSystem>()) {  // NPCs notify players themselves
        const bool isAround = isFightable && distance(player->object().transform.position(), shared->doll->transform.position()) < 10;
        isAround ? player->addCharacterAround(shared->doll) : player->removeCharacterAround(shared->doll);
    }
    const auto dollAnimator = shared->doll->get<animator>();
    if (!dollAnimator || !needsDoll) return;
    dollAnimator->setBool("Dead", !isAlive);
    if (!isAlive) dollAnimator->speed = 1;  // it falls even if the owner disconnects
}

/// Gives the doll the fighter's health bar.
void roomEnemy::setHealthBarShown(bool isShown) {
    const auto shared = object().get<sharedObject>();
    const auto fighterHealth = isShown && shared->moving ? shared->moving->get<health>() : ref<health>();
    if (!fighterHealth || !fighterHealth->settings.enemyHealthSlider) {
        if (healthBarID >= 0 && healthBarManager) healthBarManager->removeTargetSlider(healthBarID);
        healthBarID = -1;
        return;
    }
    const auto& barSettings = fighterHealth->settings;
    if ((healthBarID < 0 || !healthBarManager)
            && (healthBarManager = MVX_Utils::findOrCreateManager<healthBarManagementSystem>("Health Bar Manager")))
        healthBarID = healthBarManager->addNewTargetSlider(shared->doll, barSettings.enemyHealthSlider, barSettings.sliderOffset,
                static_cast<float>(fullHealth), 0, barSettings.enemyName, barSettings.nameTextColor, barSettings.enemySliderColor,
                barSettings.healthBarSliderActiveOnStart, false);
    if (healthBarID >= 0 && healthBarManager) healthBarManager->updateSliderAmount(healthBarID, static_cast<float>(healthAmount));
}

/// In its owner's game the fighter's `health` shows it.
void roomEnemy::showDollDamage() {
    const int lostHealth = std::exchange(shownHealth, healthAmount) - healthAmount;
    const auto shared = object().get<sharedObject>();
    if (lostHealth <= 0 || hasAuthorityOver(object()) || !shared->doll) return;
    if (const auto damageNumbers = shared->doll->get<damageInScreen>())
        damageNumbers->showScreenInfo(static_cast<float>(lostHealth), true, {}, static_cast<float>(healthAmount), 0);
}

void roomEnemy::ResetAI() {
    healthAmount = fullHealth;
    deathTime.clear();
    const auto shared = object().get<sharedObject>();
    if (shared && shared->moving) {
        shared->moving->send("quickGetUp");  // it may still be lying
        if (const auto fighterHealth = shared->moving->get<healthManagement>())
            fighterHealth->setHealWithHealthManagement(static_cast<float>(appliedLostHealth));
        shared->moving->send("resetAITargets");
        shared->moving->transform.setLocalPosition(fighterStartPosition);
    }
    appliedLostHealth = 0;
    updateFighterAndDoll();
}

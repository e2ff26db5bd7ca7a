#include "online/roomEnemy.h"
#include "blocks/hitInfo.h"
#include "blocks/launches.h"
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

/// The fighter has a little more to lose, so that he never dies by himself.
void roomEnemy::prepared() {
    const auto view = object().get<sharedObject>();
    if (const auto its = view && view->moving ? view->moving->get<health>() : ref<health>()) its->healthAmount = its->maxHealthAmount = static_cast<float>(healthAmount + 1);
}
void roomEnemy::created() {
    fullHealth = settled = healthAmount;
    if (const auto view = object().get<sharedObject>(); view && view->moving) fighterPlace = view->moving->transform.localPosition();
}

/// What its owner told before the last blow reached him may come after it: only with full health another life begins.
int roomEnemy::settledHealth() {
    healthAmount = clamp(healthAmount, 0, fullHealth);     // another game may tell anything
    if (healthAmount >= fullHealth) died.forget(), counted = false;
    else healthAmount = died.wasEver() ? 0 : std::min(healthAmount, settled);
    return settled = healthAmount;
}
bool roomEnemy::registerHit(const hitInfo& hit) { return hit.damageConstant || !meetsAgain(hits, hit.projectile); }
void roomEnemy::damage(int amount, attackerKind, ref<transform>, int, bool) {
    if (amount <= 0 || settledHealth() <= 0) return;
    healthAmount = settled = std::max(healthAmount - amount, 0);
    if (healthAmount > 0) return;
    died.set();
    eventOnDeath();
}
/// The fighter flinches, and his bar sinks. Who wakes at a new master's feels all at once.
void roomEnemy::feel() {
    const int lost = fullHealth - healthAmount;
    const auto view = object().get<sharedObject>();
    if (lost <= felt || healthAmount <= 0 || !view) return;
    const auto body = view->moving && view->moving->isActiveInScene() ? view->moving->get<healthManagement>() : ref<healthManagement>();
    if (!body) return;
    hitInfo hit;
    hit.damageAmount = static_cast<float>(lost - std::exchange(felt, lost));
    hit.damagePosition = view->moving->transform.position() + view->moving->transform.up();
    hit.damageCanBeBlocked = false;
    body->setDamageWithHealthManagement(hit);
    // No blow says who dealt it, nor does an arrow make a noise: whom he sees of all players, the nearest first.
    for (const char* tag : {"Player", "friend"}) for (const auto& who : world().allWithTag(tag)) view->moving->send("checkShootOrigin", who);
}
/// The fighter falls, or is thrown against a wall, in his owner's game alone.
void roomEnemy::tellWhatItLostByItself() {
    const auto view = object().get<sharedObject>();
    const auto body = view && view->moving && healthAmount > 0 ? view->moving->get<healthManagement>() : ref<healthManagement>();
    if (!body) return;
    const int lost = toInt(body->getMaxHealthAmountWithHealthManagement() - body->getCurrentHealthAmountWithHealthManagement()) - felt;
    if (lost <= 0) return;
    felt += lost;
    view->callEverywhere("RPCDamage", lost);
}
void roomEnemy::RPCDamage(int amount) { damage(amount, attackerKind::player, {}, 100, false); }

/// Its own enemies turn back before they come there.
static bool isWherePlayersBegin(vector3 place) {
    const auto manager = world().first<MultiplayerManager>();
    return manager && std::ranges::any_of(manager->playerPositions, [&](const auto& p) { return p && distance(p->position(), place) < 10; });
}
void roomEnemy::RPCBlow() { if (!blow.running()) blow = strikeWhenSeen(); }
/// Its owner's player feels the fists themselves. Another game may call it as often as it likes, with all enemies beside him:
/// he feels one at a time.
routine roomEnemy::strikeWhenSeen() {
    co_await seconds(0.27);                   // so late the doll strikes
    const auto view = object().get<sharedObject>();
    if (isOwn(object()) || !view->doll || healthAmount <= 0) co_return;
    for (const auto& enemy : world().all<roomEnemy>()) if (!enemy->lastBlow.isOver(timeBetweenBlows * 0.8f)) co_return;   // some come late
    const transform& its = view->doll->transform;
    for (const auto& player : world().allWithTag("Player")) {
        const vector3 way = player->transform.position() - its.position();
        if (length(way) > blowReach || dot(way, its.forward()) < 0 || isWherePlayersBegin(player->transform.position())) continue;
        lastBlow.set();
        hitInfo hit;
        hit.damageAmount = blowDamage;
        hit.fromDirection = -normalized(way);
        hit.damagePosition = player->transform.position() + player->transform.up();
        hit.attacker = view->doll;
        applyDamage::checkHealth(player, hit);
        if (const auto sound = view->doll->get<soundSource>()) sound->play();
    }
}

void roomEnemy::frame() {
    if (settledHealth() <= 0 && !died.wasEver()) died.set();       // before this game came to know it
    showWhatItIs();
    showWhatDollLoses();
    if (!isOwn(object())) return;
    feel();
    tellWhatItLostByItself();
    if (healthAmount <= 0) {
        if (!std::exchange(counted, true)) if (const auto task = world().first<commonTask>()) task->count();
        if (died.isOver(timeToLie)) object().setActive(false);
    } else if (const bool before = std::exchange(hurts, fists && fists->isHurting()); hurts && !before && lastBlow.isOver(timeBetweenBlows * 0.8f)) {
        lastBlow.set();
        if (const auto view = object().get<sharedObject>()) view->callEverywhere("RPCBlow");
    }
}
/// The fighter at home, the doll elsewhere; of the dead there is a doll only.
void roomEnemy::showWhatItIs() {
    const auto view = object().get<sharedObject>();
    if (!view || !view->doll || !fighter) return;
    const bool isAlive = healthAmount > 0, needsDoll = !isAlive || !view->isMine();
    const bool fallsNow = !isAlive && fighter->isActive() && view->isMine();
    if (fallsNow && view->moving) view->doll->transform.setPose(view->moving->transform.position(), view->moving->transform.rotation());
    fighter->setActive(isAlive);
    view->dollIsFree = !isAlive;               // else it would be led back to how he stood when the last blow came
    view->doll->setActive(needsDoll);
    const bool isFought = isAlive && needsDoll && object().isActiveInScene();      // put to sleep, it is whole again, but not there
    showBar(isFought);
    for (const auto& player : world().all<matchPlayerToTargetSystem>()) {      // foes that think tell him themselves that they are around
        const bool isAround = isFought && distance(player->object().transform.position(), view->doll->transform.position()) < 10;
        isAround ? player->addCharacterAround(view->doll) : player->removeCharacterAround(view->doll);
    }
    const auto moves = view->doll->get<animator>();
    if (!moves || !needsDoll) return;
    moves->setBool("Dead", !isAlive);
    if (!isAlive) moves->speed = 1;            // it falls, though its owner's line may be gone
}
/// The fighter has a bar over his head; the doll shows the same one.
void roomEnemy::showBar(bool state) {
    const auto view = object().get<sharedObject>();
    const auto its = state && view->moving ? view->moving->get<health>() : ref<health>();
    if (!its || !its->settings.enemyHealthSlider) {
        if (bar >= 0 && bars) bars->removeTargetSlider(bar);
        bar = -1;
        return;
    }
    const auto& looks = its->settings;
    if ((bar < 0 || !bars) && (bars = MVX_Utils::mainManager<healthBarManagementSystem>("Health Bar Manager")))
        bar = bars->addNewTargetSlider(view->doll, looks.enemyHealthSlider, looks.sliderOffset, static_cast<float>(fullHealth), 0, looks.enemyName, looks.nameTextColor, looks.enemySliderColor,
                                       looks.healthBarSliderActiveOnStart, false);
    if (bar >= 0 && bars) bars->updateSliderAmount(bar, static_cast<float>(healthAmount));
}
/// In its owner's game the fighter's health shows it.
void roomEnemy::showWhatDollLoses() {
    const int lost = std::exchange(seen, healthAmount) - healthAmount;
    const auto view = object().get<sharedObject>();
    if (lost <= 0 || isOwn(object()) || !view->doll) return;
    if (const auto numbers = view->doll->get<damageInScreen>()) numbers->showScreenInfo(static_cast<float>(lost), true, {}, static_cast<float>(healthAmount), 0);
}
void roomEnemy::ResetAI() {
    healthAmount = fullHealth;
    died.forget();
    const auto view = object().get<sharedObject>();
    if (view && view->moving) {
        view->moving->send("quickGetUp");      // he may have died of a fall
        if (const auto body = view->moving->get<healthManagement>()) body->setHealWithHealthManagement(static_cast<float>(felt));
        view->moving->send("resetAITargets");
        view->moving->transform.setLocalPosition(fighterPlace);
    }
    felt = 0;
    showWhatItIs();
}

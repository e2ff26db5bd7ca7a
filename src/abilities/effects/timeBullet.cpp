#include "abilities/effects/timeBullet.h"
#include "blocks/timeScale.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/audio/soundSource.h"
#include "platform/network/room.h"

/// A pause locks it, but its own standstill can be ended. In multiplayer it never starts.
bool timeBullet::isChangeBlocked() const {
    return timeBulletActivated ? gameTime().scale == 0 && timeBulletTime > 0 : gameTime().scale == 0 || room::playerCount() > 1;
}

void timeBullet::applyTimeScale(bool state, float timeScale) {
    timeBulletActivated = state;
    timeBulletTime = timeScale;
    if (timeScale == 1) letGoTimeScale(this);
    else holdTimeScale(timeScale, this);
}

void timeBullet::notifyToggled(bool state) {
    if (std::exchange(activationReported, state) != state) eventOnToggled(state);
}

void timeBullet::switchedOff() {
    reactivation.stop();
    timedActivation.stop();
    previouslyActivated = false;
    requesters.clear();
    applyTimeScale(false, 1);
    if (!world().isClearing()) notifyToggled(false);
}

/// Doesn't start while somebody types at a computer.
void timeBullet::inputActivateBulletTime() {
    const auto isTyping = [](const auto& controller) { return controller->isHeld(playerController::held::useKey); };
    if (timeBulletByInputEnabled && (timeBulletActivated || std::ranges::none_of(world().all<playerController>(), isTyping)))
        activateTime();
}

void timeBullet::activateTime() {
    if (!timeBulletEnabled || isChangeBlocked()) return;
    applyTimeScale(!timeBulletActivated, timeBulletActivated ? 1 : timeBulletTimeSpeed);
    notifyToggled(timeBulletActivated);
    if (!timeBulletActivated) changeAudioPitch();
}

/// It does not begin while the clock stands, but it can end: a pause or a menu goes on holding the time.
void timeBullet::setBulletTimeState(bool state, float timeScale) {
    if (!state || !isChangeBlocked()) setTimeValues(state, timeScale);
}

/// It ends with the last request.
void timeBullet::setBulletTimeStateFor(ref<component> requester, bool state, float timeScale) {
    const auto erased = std::erase_if(requesters, [&](const auto& one) { return !one || one == requester; });
    if (state) requesters.push_back(requester);
    if (state || (erased && requesters.empty())) setBulletTimeState(state, timeScale);
}

void timeBullet::setTimeValues(bool state, float timeScale) {
    if (!timeBulletEnabled) return;
    if (!state) previouslyActivated = false;  // what ends in a pause does not come back after it
    reactivation.stop();
    applyTimeScale(state, timeScale);
    if (!state) notifyToggled(false);
    changeAudioPitch();
}

void timeBullet::changeAudioPitch() {
    if (!restoreAudioPitch) return;
    audios = world().all<soundSource>();
    for (const auto& sound : audios) sound->pitch = 1;
}

// Menus

void timeBullet::disableTimeBullet() {
    if (!timeBulletActivated) return;
    activateTime();
    previouslyActivated = true;
}

void timeBullet::disableTimeBulletTotally() {
    if (timeBulletActivated) activateTime();
    previouslyActivated = false;
    reactivation.stop();
}

void timeBullet::reActivateTime() {
    if (std::exchange(previouslyActivated, false)) reactivation = reactivateLater();
}

routine timeBullet::reactivateLater() {
    co_await seconds(0.001);
    if (!timeBulletActivated) activateTime();
}

// For a while

void timeBullet::activateTimeBulletXSeconds(float timeBulletDuration, float timeScale) {
    timedActivation = activateFor(timeBulletDuration, timeScale, false);
}

void timeBullet::activateTimeBulletXSeconds(float timeScale) { timedActivation = activateFor(customTimeBulletDuration, timeScale, true); }

/// In game time it lasts longer when something else slows the game further; a standstill can only be measured in real time.
routine timeBullet::activateFor(float duration, float timeScale, bool inRealTime) {
    setBulletTimeState(true, timeScale);
    if (inRealTime || timeScale <= 0) co_await realSeconds(duration);
    else co_await seconds(duration * timeScale);
    setBulletTimeState(false, 1);
}

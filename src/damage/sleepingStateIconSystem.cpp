/*
 * Makes icons rise from a sleeping character, grow, and vanish when their time is up.
 * `setSleepState(true)` starts a routine that calls `updateSleepState` after each physics step: it
 * may add an icon, drops old ones, then moves, turns and colours the rest. `sleepIconList` is what
 * these steps share, and it is emptied when sleep ends, the character dies or the component is
 * switched off.
 */
#include "damage/sleepingStateIconSystem.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/worldText.h"

void sleepingStateIconSystem::setSleepState(bool state) {
    sleepStateActive = state;
    stopSleepRoutine();
    if (!state) return removeIcons();
    getComponents();
    transitionColor = 0;
    if (healthManager) sleepDuration = healthManager->getCurrentSedateDuration();
    sleepRoutine = updateEachStep();
}

void sleepingStateIconSystem::stopSleepRoutine() { sleepRoutine.stop(); }

void sleepingStateIconSystem::switchedOff() {
    sleepStateActive = false;
    removeIcons();
}

void sleepingStateIconSystem::getComponents() {
    if (!parentToAttach) return;
    // The parent comes first, since `localOffset` is measured from it.
    object().transform.setParent(parentToAttach);
    object().transform.setLocalPosition(localOffset);
}

routine sleepingStateIconSystem::updateEachStep() {
    for (;;) {
        co_await afterPhysicsStep();
        updateSleepState();
    }
}

void sleepingStateIconSystem::updateSleepState() {
    if (healthManager && healthManager->dead) return setSleepState(false);  // the dead are never told that they wake
    // Comes before the clean-up below, so an icon that is just out of time still counts against
    // the limit, and its place is filled a step later at the earliest.
    spawnDueIcon();
    std::erase_if(sleepIconList, [&](const auto& icon) {
        if (icon->iconTransform && gameTime().physicsTime - icon->spawnTime <= lifeTime) return false;
        if (icon->iconTransform) world().destroy(&icon->iconTransform->object());
        return true;
    });
    const auto game = world().first<gameManager>();
    // another one may be in use by now
    mainCameraTransform = game && game->mainCamera ? ref<transform>(&game->mainCamera->object().transform) : nullptr;
    for (const auto& icon : sleepIconList) animateIcon(*icon);
    // With a `sleepDuration` of 10, a step of 0.02 seconds adds 0.002, so the end colour is
    // reached after 10 seconds. It may pass 1; `animateIcon` clamps it.
    if (changeTextColorToDuration && sleepDuration > 0) transitionColor += frameTime() / sleepDuration;
}

void sleepingStateIconSystem::spawnDueIcon() {
    if (!spawnPosition || gameTime().physicsTime - lastTimeSpawn <= spawnRate
            || static_cast<int>(sleepIconList.size()) >= maxNumberOfIconsAtTime)
        return;
    const auto icon =
            world().copy(sleepIcon, spawnPosition->position() + spawnPosition->up() * spawnPositionOffset, {}, &spawnPosition->object());
    // `lastTimeSpawn` is still the old one here, so a failed copy is tried again at the next step.
    if (!icon) return;
    lastTimeSpawn = gameTime().physicsTime;
    const auto text = icon->getBelow<worldText>();
    if (text) text->setColor(startColor);
    sleepIconList.push_back(std::make_shared<sleepIconInfo>(sleepIconInfo{
            &icon->transform, static_cast<float>(gameTime().physicsTime), text}));
}

void sleepingStateIconSystem::animateIcon(sleepIconInfo& icon) const {
    transform& t = *icon.iconTransform;
    const float sway = static_cast<float>(std::sin(gameTime().physicsTime * horizontalMovementSpeed)) * horizontalMovementAmount;
    // The target moves along with the icon, so it is never reached: the climb is about
    // `verticalSpeed * movementSpeed` a second. With 0.5 and 2, a step of 0.02 covers 0.04 of 0.5,
    // that is 0.02.
    const vector3 posTarget = t.position() + t.right() * sway + vector3::up * verticalSpeed;
    t.setPosition(lerp(t.position(), posTarget, clamp(frameTime() * movementSpeed, 0.f, 1.f)));
    t.setLocalScale(t.localScale() + vector3::one * (increaseSizeSpeed * frameTime()));
    // Looks from the camera towards the icon. The sway of the next step goes along `right()`, so
    // it is sideways as the camera sees it.
    if (mainCameraTransform) t.setRotation(rotation::looking(t.position() - mainCameraTransform->position()));
    if (changeTextColorToDuration && sleepDuration > 0 && icon.meshText)
        icon.meshText->setColor(lerp(startColor, endColor, clamp(transitionColor, 0.f, 1.f)));
}

void sleepingStateIconSystem::removeIcons() {
    for (const auto& icon : sleepIconList)
        if (icon->iconTransform) world().destroy(&icon->iconTransform->object());
    sleepIconList.clear();
}

/*
 * Runs a carried weapon's own effects when it is thrown, returned, drawn or sheathed: its events,
 * its trail, the switches of its remote events and its damage buffs. Starting a buff ends the
 * others first. A timed buff is remembered in timedBuff and buffEndTime as well as in its routine,
 * so that the wait can be taken up again after the routine was stopped.
 */
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "blocks/named.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/collider.h"

void grabPhysicalObjectMeleeAttackSystem::setMainObjectColliderEnabledState(bool state) {
    if (mainObjectCollider) mainObjectCollider->setEnabled(state);
}

// Events

void grabPhysicalObjectMeleeAttackSystem::checkEventOnThrow(bool state) {
    if (useEventsOnThrowReturn) (state ? eventOnThrowStart : eventOnThrowEnd)();
    if (useTrailOnThrowReturn) setTrailActiveState(state);
}

void grabPhysicalObjectMeleeAttackSystem::checkEventOnReturn(bool state) {
    if (useEventsOnThrowReturn) (state ? eventOnReturnStart : eventOnReturnEnd)();
    if (useTrailOnThrowReturn) setTrailActiveState(state);
}

void grabPhysicalObjectMeleeAttackSystem::checkEventWhenKeepingOrDrawingMeleeWeapon(bool isKept) {
    if (useEventsOnKeepOrDrawMeleeWeapon) (isKept ? eventsOnKeepMeleeWeapon : eventsOnDrawMeleeWeapon)();
}

// Its trail

void grabPhysicalObjectMeleeAttackSystem::setTrailActiveState(bool state) {
    if (!mainTraileRenderer) return;
    // A fade that is still running would go on shortening the trail and switch the renderer off
    // after a new throw had turned it on.
    stopDisableTrailRoutine();
    if (!state && !isEnabled()) trailFade = disableTrailRoutine();
    else mainTraileRenderer->setEnabled(state);
    if (!state) return;
    mainTraileRenderer->emitting = true;
    // The fade counts this down to zero, so each start has to set it back.
    mainTraileRenderer->time = 1;
}

/// It shortens faster and faster.
routine grabPhysicalObjectMeleeAttackSystem::disableTrailRoutine() {
    // With a trailSpeed of 10 and frames of 0.02 seconds, elapsed grows by 0.002 a frame and the
    // trail loses 0.002, then 0.004, then 0.006. From 1 it is used up after 32 frames, about 0.64
    // seconds. The renderer is checked again after each wait because it may be gone by then.
    for (float elapsed = 0; mainTraileRenderer && mainTraileRenderer->time > 0;) {
        elapsed += frameTime() / trailSpeed;
        mainTraileRenderer->time -= elapsed * frameTime() / 0.02f;
        co_await nextFrame();
    }
    if (mainTraileRenderer) mainTraileRenderer->setEnabled(false);
}

// Remote events

void grabPhysicalObjectMeleeAttackSystem::enableOrDisableRemoteEventsOnSurfacesDetectedElement(bool state,
        const std::string& remoteEventName) {
    if (const auto entry =
                    firstNamed(remoteEventNameListOnSurfaceDetected, remoteEventName, &remoteEventOnSurfaceDetectedInfo::remoteEventName))
        entry->remoteEventActive = state;
}

bool grabPhysicalObjectMeleeAttackSystem::isRemoteEventIncluded(const std::string& remoteEventName) const {
    const auto& list = remoteEventNameListOnSurfaceDetected;
    return std::any_of(list.begin(), list.end(),
            [&](const auto& entry) { return entry->remoteEventActive && entry->remoteEventName == remoteEventName; });
}

void grabPhysicalObjectMeleeAttackSystem::enableOrDisableRemoteEventsOnAttackList(bool state) {
    for (const auto& attack : attackInfoList) attack->useRemoteEvent = state;
}

// Buffs

bool grabPhysicalObjectMeleeAttackSystem::setDamageTypeAndReactionInfo(const std::string& newBuffObjectName) {
    // The search comes before anything is stopped, so an unknown name leaves the running buff as
    // it is.
    const auto found = firstNamed(damageTypeAndReactionInfoList, newBuffObjectName, &damageTypeAndReactionInfo::buffObjectName);
    if (!found) return false;
    stopDamageTypeAndReactionInfoRoutine();  // the time of the one before is not this one's
    timedBuff = nullptr;
    // Walks over a copy because the events that endBuff fires may change the list. The buff being
    // renewed is left out, so its deactivation event does not fire.
    for (const auto& other : std::vector(damageTypeAndReactionInfoList))
        if (other != found && other->effectCurrentlyActive) endBuff(*other);
    found->effectCurrentlyActive = true;
    generalDamageTypeID = found->damageTypeID;
    if (found->useDamageTypeDuration) {
        timedBuff = found;
        buffEndTime = gameTime().time + found->damageTypeDuration;
        buffRoutine = damageTypeAndReactionInfoRoutine(found);
    }
    if (found->useEventToActivateDamageType) found->eventToActivateDamageType();
    return true;
}

routine grabPhysicalObjectMeleeAttackSystem::damageTypeAndReactionInfoRoutine(shared<damageTypeAndReactionInfo> buff) {
    co_await until([this] { return gameTime().time >= buffEndTime; });
    // Cleared before endBuff, whose event may start another timed buff; clearing it afterwards
    // would forget that one.
    timedBuff = nullptr;
    endBuff(*buff);
}

void grabPhysicalObjectMeleeAttackSystem::endBuff(damageTypeAndReactionInfo& buff) {
    buff.effectCurrentlyActive = false;
    if (buff.useEventToDeactivateDamageType) buff.eventToDeactivateDamageType();
}

/// Putting it away has stopped the routine.
void grabPhysicalObjectMeleeAttackSystem::switchedOn() {
    if (timedBuff) buffRoutine = damageTypeAndReactionInfoRoutine(timedBuff);
}

#include "ui/choiceWheel.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/assignMissing.h"
#include "blocks/pointerTouches.h"
#include "character/locomotion/playerController.h"
#include "input/touch/mouseCursorController.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/screen.h"
#include "platform/ui/uiRect.h"
#include "ui/menuPause.h"

void choiceWheel::initializeWheel(const ref<sceneObject>& wheel) {
    assignMissing(object(), playerControllerManager);
    assignMissingFromScene(timeBulletManager);
    if (wheel) mStart = wheel->transform.localRotation();
}

void choiceWheel::playSound(ref<soundClip> sound) {
    if (mainAudioSource) mainAudioSource->playOnce(sound);
}

routine choiceWheel::animateScale(ref<transform> slotTransform, vector3 size) {
    while (slotTransform && slotTransform->localScale() != size) {
        slotTransform->setLocalScale(moveToward(slotTransform->localScale(), size, realFrameTime() * changeCurrentSlotMultiplier));
        co_await nextFrame();
    }
}

// Open and closed

void choiceWheel::setWheelShown(const std::string& menuName, bool state, const ref<transform>& menu, const ref<sceneObject>& wheel,
        bool stopsMovement) {
    setActiveIfPresent(wheel, state);
    if (wheel) wheel->transform.setLocalRotation({});
    if (pauseManager) pauseManager->openOrCloseIngameMenu(menuName, state, menu, useBlurUIPanel, stopsMovement);
}

void choiceWheel::setSlowMotionAndPointer(bool state) {
    if (slowDownTimeWhenMenuActive && timeBulletManager)
        timeBulletManager->setBulletTimeStateFor(this, state, state ? timeScaleWhenMenuActive : 1);
    if (!state) return;
    openedFrame = gameTime().frame;
    lean = {};
    if (touching) return;
    setCursorPositionYDown(pointerStart = screenSize() / 2.f);
    // a gamepad's begins there, too
    if (const auto pointer = pauseManager ? pauseManager->mouseCursorControllerManager : nullptr) pointer->resetCursorPosition();
}

void choiceWheel::closeWheel() {
    openOrClose(false);
    touching = false;
    if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
}

// Pointed at

void choiceWheel::setTouchingMenuPanelState(bool state) {
    fingerPressingTouchPanel = state;
    if (pauseManager) pauseManager->setIgnoreDisableTouchZoneListState(state);
}

void choiceWheel::handlePointers(float holdSeconds) {
    for (const touchRecord& pointer : pointerTouches()) {
        if (fingerPressingTouchPanel && !touching && pointer.phase == touchPhase::Began) {
            touching = true;
            fingerId = pointer.fingerId;
            pointerStart = pointer.position;
            touchStartTime = gameTime().realTime;
        }
        if (touching && pointer.fingerId != fingerId) continue;  // the other thumb walks on
        const bool isDown = pointer.phase == touchPhase::Stationary || pointer.phase == touchPhase::Moved;
        if (touching && isDown && !isOpen() && gameTime().realTime - touchStartTime > holdSeconds) openOrClose(true);
        if (pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled) {
            if (std::exchange(touching, false)) openOrClose(false);
            if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
            return;
        }
        // only from the next frame on is the mouse in the middle
        if (isOpen() && openedFrame != gameTime().frame) hoverNearestSlot(pointer.position);
    }
}

bool choiceWheel::tryFollowPointer(vector2 pointer, float deadZone, const ref<transform>& arrow, const ref<sceneObject>& wheel,
        vector2 maxLean) {
    const vector2 half = screenSize() / 2.f, pointerOffset = pointer - pointerStart;
    const bool isOutsideDeadZone = length(pointerOffset) > deadZone;
    if (arrow) {
        const auto rect = arrow->object().get<uiRect>();
        const vector2 fromArrow = pointerOffset - (rect ? rect->anchoredPosition() : vector2());
        arrow->setLocalRotation(rotation::fromEuler({0, 0, std::atan2(fromArrow.y, fromArrow.x) * radiansToDegrees - 90}));
        arrow->object().setActive(isOutsideDeadZone);
    }
    if (!isOutsideDeadZone) return false;
    lean = lerp(lean, {clamp(pointerOffset.x / half.x, -1, 1), clamp(pointerOffset.y / half.y, -1, 1)},
            clamp(realFrameTime() * rotationHUDSpeed, 0, 1));
    if (wheel) wheel->transform.setLocalRotation(mStart * rotation::fromEuler({lean.y * maxLean.y, -lean.x * maxLean.x, 0}));
    return true;
}

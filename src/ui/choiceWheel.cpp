#include "ui/choiceWheel.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/fill.h"
#include "blocks/pointers.h"
#include "character/locomotion/playerController.h"
#include "input/touch/mouseCursorController.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/screen.h"
#include "platform/ui/uiRect.h"
#include "ui/menuPause.h"

void choiceWheel::findParts(const ref<sceneObject>& wheel) {
    fillFrom(object(), playerControllerManager);
    fillFromScene(timeBulletManager);
    if (wheel) mStart = wheel->transform.localRotation();
}
void choiceWheel::playSound(ref<soundClip> sound) { if (mainAudioSource) mainAudioSource->playOnce(sound); }
routine choiceWheel::grow(ref<transform> middle, vector3 size) {
    while (middle && middle->localScale() != size) {
        middle->setLocalScale(moveToward(middle->localScale(), size, realFrameTime() * changeCurrentSlotMultiplier));
        co_await nextFrame();
    }
}

// Open and closed

void choiceWheel::openMenu(const std::string& name, bool state, const ref<transform>& menu, const ref<sceneObject>& wheel, bool hasHandsFull) {
    show(wheel, state);
    if (wheel) wheel->transform.setLocalRotation({});
    if (pauseManager) pauseManager->openOrCloseIngameMenu(name, state, menu, useBlurUIPanel, hasHandsFull);
}
void choiceWheel::takeHand(bool state) {
    if (slowDownTimeWhenMenuActive && timeBulletManager) timeBulletManager->setBulletTimeStateFor(this, state, state ? timeScaleWhenMenuActive : 1);
    if (!state) return;
    openedIn = gameTime().frame;
    lean = {};
    if (touching) return;
    setCursorPosition(began = screenSize() / 2.f);
    if (const auto pointer = pauseManager ? pauseManager->mouseCursorControllerManager : nullptr) pointer->resetCursorPosition();     // a gamepad's begins there, too
}
void choiceWheel::letGo() {
    openOrClose(false);
    touching = false;
    if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
}

// Pointed at

void choiceWheel::setTouchingMenuPanelState(bool state) {
    fingerPressingTouchPanel = state;
    if (pauseManager) pauseManager->setIgnoreDisableTouchZoneListState(state);
}
void choiceWheel::serveHand(float patience) {
    for (const touchRecord& pointer : pointers()) {
        if (fingerPressingTouchPanel && !touching && pointer.phase == touchPhase::Began) {
            touching = true;
            finger = pointer.fingerId;
            began = pointer.position;
            since = gameTime().realTime;
        }
        if (touching && pointer.fingerId != finger) continue;          // the other thumb walks on
        const bool rests = pointer.phase == touchPhase::Stationary || pointer.phase == touchPhase::Moved;
        if (touching && rests && !isOpen() && gameTime().realTime - since > patience) openOrClose(true);
        if (pointer.phase == touchPhase::Ended || pointer.phase == touchPhase::Canceled) {
            if (std::exchange(touching, false)) openOrClose(false);
            if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
            return;
        }
        if (isOpen() && openedIn != gameTime().frame) follow(pointer.position);        // the mouse is there from the next frame on
    }
}
bool choiceWheel::point(vector2 pointer, float deadZone, const ref<transform>& arrow, const ref<sceneObject>& wheel, vector2 most) {
    const vector2 half = screenSize() / 2.f, way = pointer - began;
    const bool isFar = length(way) > deadZone;
    if (arrow) {
        const auto rect = arrow->object().get<uiRect>();
        const vector2 its = way - (rect ? rect->anchoredPosition() : vector2());
        arrow->setLocalRotation(rotation::fromEuler({0, 0, std::atan2(its.y, its.x) * radiansToDegrees - 90}));
        arrow->object().setActive(isFar);
    }
    if (!isFar) return false;
    lean = lerp(lean, {clamp(way.x / half.x, -1, 1), clamp(way.y / half.y, -1, 1)}, clamp(realFrameTime() * rotationHUDSpeed, 0, 1));
    if (wheel) wheel->transform.setLocalRotation(mStart * rotation::fromEuler({lean.y * most.y, -lean.x * most.x, 0}));
    return true;
}

/*
 * Steers a `securityCamera` from a desk and moves the desk's stick and buttons to match.
 * `setSecurityCameraControlState` switches desk and camera together; while it is on, `frame` turns
 * touches or movement keys into `currentAxisValue`, leans the stick by it and hands it to the
 * camera. Held zoom buttons change the camera's zoom frame by frame. Letting go starts routines
 * that bring the parts back to rest.
 */
#include "devices/cameras/securityCameraControl.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
#include "blocks/lookInput.h"
#include "devices/cameras/securityCamera.h"
#include "devices/puzzles/panelHelpers.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

void securityCameraControl::getMainComponents() {
    assignMissing(object(), deviceManager);
    if (!securityCameraManager) securityCameraManager = getFrom<securityCamera>(securityCameraSceneObject);
}

void securityCameraControl::created() {
    getMainComponents();
    // Kept before any press moves the buttons, since `pressButton` and `switchedOff` go back to
    // these places.
    if (zoomInButton) zoomInRestPosition = zoomInButton->transform.localPosition();
    if (zoomOutButton) zoomOutRestPosition = zoomOutButton->transform.localPosition();
}

void securityCameraControl::switchedOn() {
    // Without an answer from `adapterInUse` it stays off here, whereas a direct call of
    // `setSecurityCameraControlState` then goes through.
    if (adapterInUse().value_or(false)) setSecurityCameraControlState(true);
}

void securityCameraControl::switchedOff() {
    // Goes first: `releaseStick` sets `lookAngle` to zero, so that `updateStickTilt` puts the
    // stick upright at once.
    setSecurityCameraControlState(false);
    updateStickTilt();  // nothing springs back in a room that is off
    if (zoomInButton) zoomInButton->transform.setLocalPosition(zoomInRestPosition);
    if (zoomOutButton) zoomOutButton->transform.setLocalPosition(zoomOutRestPosition);
}

void securityCameraControl::setSecurityCameraControlState(bool state) {
    getMainComponents();
    state = state && adapterInUse().value_or(true);
    if (!state) {
        releaseStick();
        releaseButtons();
    }
    // The camera hears of it just when the state changes, so repeated calls do no harm to its
    // angle or zoom.
    if (std::exchange(controlEnabled, state) != state && securityCameraManager) securityCameraManager->changeCameraState(state);
}

void securityCameraControl::frame() {
    if (hasUseJustEnded()) setSecurityCameraControlState(false);
    if (!controlEnabled || !securityCameraManager || frameTime() == 0) return;
    if (!securityCameraManager->activated && securityCameraManager->object().isActiveInScene())
        securityCameraManager->changeCameraState(true);  // its room was off
    consumeLeftStick(user());
    for (const touchRecord& touch : std::vector(userTouches())) handleTouch(touch);
    // A finger on the stick goes before the movement keys.
    if (!touching) {
        const auto playerInput = partOf(user(), &playerComponentsManager::mainPlayerInputManager);
        const vector2 axis = playerInput ? playerInput->getPlayerMovementAxis() : vector2();
        // Happens once, as the keys are let go: `releaseStick` clears `currentAxisValue`, so the
        // next frame without input does not start it again.
        if (axis == vector2() && !(currentAxisValue == vector2())) releaseStick();
        currentAxisValue = axis;
    }
    if (!(currentAxisValue == vector2())) rotateCamera(currentAxisValue);
    securityCameraManager->getLookValue(currentAxisValue);
    if (zoomIn) securityCameraManager->setZoom(-1);
    if (zoomOut) securityCameraManager->setZoom(1);
}

// Fingers

void securityCameraControl::handleTouch(const touchRecord& touch) {
    const bool hasEnded = touch.phase == touchPhase::Ended || touch.phase == touchPhase::Canceled;
    if (touch.phase == touchPhase::Began) return beginTouch(touch);
    // Stands before the check of the stick, because a button can be held while nobody touches the
    // stick.
    if (hasEnded && touch.fingerId == buttonFinger) releaseButtons();
    if (!touching || touch.fingerId != stickFinger) return;
    if (hasEnded) return releaseStick();
    const vector2 drag = touch.position - beginTouchPosition;
    // The length is at most 1: with a `dragDistance` of 100, a drag of (50, 0) gives (0.5, 0), and
    // (300, 400) gives (0.6, 0.8). The lower bound prevents a division by zero.
    currentAxisValue = withLengthAtMost(drag / std::max(dragDistance, 0.01f), 1);
}

void securityCameraControl::beginTouch(const touchRecord& touch) {
    const auto viewCamera = userCamera();
    rayHit hit;
    // While a finger holds the stick, new touches are ignored, those on the buttons too. A button
    // that was pressed before stays pressed.
    if (touching || !viewCamera) return;
    const ray pointerRay = viewCamera->screenRay(touch.position);
    if (!castRay(pointerRay.origin, pointerRay.direction, hit, endless, layer)) return;
    const auto isHit = [&](const ref<sceneObject>& part) { return part && hit.object->transform.isSameOrBelow(&part->transform); };
    if (isHit(joystick)) {
        touching = true;
        stickFinger = touch.fingerId;
        beginTouchPosition = touch.position;
    } else if (isHit(zoomInButton) || isHit(zoomOutButton)) {
        // A second finger takes over from the first, so at most one zoom direction is on; the
        // first finger's end no longer matches `buttonFinger`.
        releaseButtons();
        buttonFinger = touch.fingerId;
        pressZoomButton(isHit(zoomInButton));
    }
}

void securityCameraControl::pressZoomButton(bool isZoomInButton) {
    (isZoomInButton ? zoomIn : zoomOut) = true;
    checkButtonTranslation(isZoomInButton, isZoomInButton ? zoomInButton : zoomOutButton, true);
}

void securityCameraControl::releaseButtons() {
    buttonFinger = -1;
    // `exchange` tells whether it was pressed, so a button at rest gets no routine.
    if (std::exchange(zoomIn, false)) checkButtonTranslation(true, zoomInButton, false);
    if (std::exchange(zoomOut, false)) checkButtonTranslation(false, zoomOutButton, false);
}

void securityCameraControl::releaseStick() {
    touching = false;
    stickFinger = -1;
    currentAxisValue = {};
    // The camera keeps the last value it was given and would go on turning without this.
    if (securityCameraManager) securityCameraManager->getLookValue({});
    if (!(std::exchange(lookAngle, {}) == vector2())) stickRoutine = resetJoystick();
}

// What one sees of it

void securityCameraControl::rotateCamera(vector2 values) {
    // The way back to rest would otherwise pull against the new lean.
    stickRoutine.stop();
    // Uses the camera's own `sensitivity`, so the stick leans at the camera's pace, but stops at
    // its own limits.
    lookAngle += lookDeltaFor(values, {}, inputFrameTime()) * (securityCameraManager ? securityCameraManager->sensitivity : 0);
    lookAngle = {clamp(lookAngle.x, -clampTiltZ.x, clampTiltZ.y), clamp(lookAngle.y, -clampTiltX.x, clampTiltX.y)};
    updateStickTilt();
}

void securityCameraControl::updateStickTilt() {
    if (joystickAxisX) joystickAxisX->setLocalEulerAngles({0, 0, -lookAngle.x});
    if (joystickAxisZ) joystickAxisZ->setLocalEulerAngles({lookAngle.y, 0, 0});
}

routine securityCameraControl::resetJoystick() {
    // Takes about a third of a second. Each step starts from where the joint is by now, so the way
    // back gets quicker; the call after the loop sets the exact rest, as `lookAngle` is zero by
    // then.
    for (float t = frameTime() * 3; t < 1; t += frameTime() * 3) {
        for (const auto& joint : {joystickAxisX, joystickAxisZ})
            if (joint) joint->setLocalRotation(slerp(joint->localRotation(), {}, t));
        co_await nextFrame();
    }
    updateStickTilt();
}

void securityCameraControl::checkButtonTranslation(bool isZoomInButton, ref<sceneObject> button, bool pressed) {
    (isZoomInButton ? zoomInButtonRoutine : zoomOutButtonRoutine) = pressButton(button, pressed);
}

routine securityCameraControl::pressButton(ref<sceneObject> button, bool pressed) {
    vector3 targetPosition = button == zoomInButton ? zoomInRestPosition : zoomOutRestPosition;
    // Measured from the rest position, not from where the button is, so pressing it again halfway
    // does not sink it deeper.
    if (pressed) targetPosition.y -= 0.03f;
    // The step grows from frame to frame: at 0.005 seconds a frame it is 0.015, then 0.03, so a
    // press of 0.03 is done in two. `moveToward` does not overshoot, which lets the loop end.
    for (float t = frameTime() * 3; button && !(button->transform.localPosition() == targetPosition); t += frameTime() * 3) {
        button->transform.setLocalPosition(moveToward(button->transform.localPosition(), targetPosition, t));
        co_await nextFrame();
    }
}

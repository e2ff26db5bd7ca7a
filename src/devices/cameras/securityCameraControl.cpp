#include "devices/cameras/securityCameraControl.h"
#include "blocks/fill.h"
#include "blocks/lookInput.h"
#include "blocks/on.h"
#include "devices/cameras/securityCamera.h"
#include "devices/puzzles/panelParts.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

void securityCameraControl::getMainComponents() {
    fillFrom(object(), deviceManager);
    if (!securityCameraManager) securityCameraManager = on<securityCamera>(securityCameraSceneObject);
}
void securityCameraControl::created() {
    getMainComponents();
    if (zoomInButton) zoomInRests = zoomInButton->transform.localPosition();
    if (zoomOutButton) zoomOutRests = zoomOutButton->transform.localPosition();
}
void securityCameraControl::switchedOn() { if (isUsed(false)) setSecurityCameraControlState(true); }
void securityCameraControl::switchedOff() {
    setSecurityCameraControlState(false);
    leanStick();                                       // nothing springs back in a room that is off
    if (zoomInButton) zoomInButton->transform.setLocalPosition(zoomInRests);
    if (zoomOutButton) zoomOutButton->transform.setLocalPosition(zoomOutRests);
}
void securityCameraControl::setSecurityCameraControlState(bool state) {
    getMainComponents();
    state = state && isUsed(true);
    if (!state) {
        letGoOfStick();
        letGoOfButtons();
    }
    if (std::exchange(controlEnabled, state) != state && securityCameraManager) securityCameraManager->changeCameraState(state);
}

void securityCameraControl::frame() {
    if (useIsOver()) setSecurityCameraControlState(false);
    if (!controlEnabled || !securityCameraManager || frameTime() == 0) return;
    if (!securityCameraManager->activated && securityCameraManager->object().isActiveInScene()) securityCameraManager->changeCameraState(true);     // its room was off
    keepPointerStill(user());
    for (const touchRecord& one : std::vector(pointers())) touch(one);
    if (!touching) {
        const auto keys = partOf(user(), &playerComponentsManager::mainPlayerInputManager);
        const vector2 axis = keys ? keys->getPlayerMovementAxis() : vector2();
        if (axis == vector2() && !(currentAxisValue == vector2())) letGoOfStick();
        currentAxisValue = axis;
    }
    if (!(currentAxisValue == vector2())) rotateCamera(currentAxisValue);
    securityCameraManager->getLookValue(currentAxisValue);
    if (zoomIn) securityCameraManager->setZoom(-1);
    if (zoomOut) securityCameraManager->setZoom(1);
}

// Fingers

void securityCameraControl::touch(const touchRecord& one) {
    const bool isOver = one.phase == touchPhase::Ended || one.phase == touchPhase::Canceled;
    if (one.phase == touchPhase::Began) return begin(one);
    if (isOver && one.fingerId == buttonFinger) letGoOfButtons();
    if (!touching || one.fingerId != stickFinger) return;
    if (isOver) return letGoOfStick();
    const vector2 drag = one.position - beginTouchPosition;
    currentAxisValue = withLengthAtMost(drag / std::max(dragDistance, 0.01f), 1);
}
void securityCameraControl::begin(const touchRecord& one) {
    const auto eye = view();
    rayHit hit;
    if (touching || !eye) return;
    const ray way = eye->screenRay(one.position);
    if (!castRay(way.origin, way.direction, hit, endless, layer)) return;
    const auto meets = [&](const ref<sceneObject>& part) { return part && hit.object->transform.isSameOrBelow(&part->transform); };
    if (meets(joystick)) {
        touching = true;
        stickFinger = one.fingerId;
        beginTouchPosition = one.position;
    } else if (meets(zoomInButton) || meets(zoomOutButton)) {
        letGoOfButtons();
        buttonFinger = one.fingerId;
        zoom(meets(zoomInButton));
    }
}
void securityCameraControl::zoom(bool in) {
    (in ? zoomIn : zoomOut) = true;
    checkButtonTranslation(in, in ? zoomInButton : zoomOutButton, true);
}
void securityCameraControl::letGoOfButtons() {
    buttonFinger = -1;
    if (std::exchange(zoomIn, false)) checkButtonTranslation(true, zoomInButton, false);
    if (std::exchange(zoomOut, false)) checkButtonTranslation(false, zoomOutButton, false);
}
void securityCameraControl::letGoOfStick() {
    touching = false;
    stickFinger = -1;
    currentAxisValue = {};
    if (securityCameraManager) securityCameraManager->getLookValue({});
    if (!(std::exchange(lookAngle, {}) == vector2())) stickSprings = resetJoystick();
}

// What one sees of it

void securityCameraControl::rotateCamera(vector2 values) {
    stickSprings.stop();
    lookAngle += lookInput(values, {}, handTime()) * (securityCameraManager ? securityCameraManager->sensitivity : 0);
    lookAngle = {clamp(lookAngle.x, -clampTiltZ.x, clampTiltZ.y), clamp(lookAngle.y, -clampTiltX.x, clampTiltX.y)};
    leanStick();
}
void securityCameraControl::leanStick() {
    if (joystickAxisX) joystickAxisX->setLocalEulerAngles({0, 0, -lookAngle.x});
    if (joystickAxisZ) joystickAxisZ->setLocalEulerAngles({lookAngle.y, 0, 0});
}
routine securityCameraControl::resetJoystick() {
    for (float t = frameTime() * 3; t < 1; t += frameTime() * 3) {
        for (const auto& joint : {joystickAxisX, joystickAxisZ}) if (joint) joint->setLocalRotation(slerp(joint->localRotation(), {}, t));
        co_await nextFrame();
    }
    leanStick();
}
void securityCameraControl::checkButtonTranslation(bool state, ref<sceneObject> button, bool value) { (state ? zoomInButtonMoves : zoomOutButtonMoves) = pressButton(button, value); }
routine securityCameraControl::pressButton(ref<sceneObject> button, bool value) {
    vector3 place = button == zoomInButton ? zoomInRests : zoomOutRests;
    if (value) place.y -= 0.03f;
    for (float t = frameTime() * 3; button && !(button->transform.localPosition() == place); t += frameTime() * 3) {
        button->transform.setLocalPosition(moveToward(button->transform.localPosition(), place, t));
        co_await nextFrame();
    }
}

#include "devices/cameras/securityCamera.h"
#include "blocks/fill.h"
#include "blocks/lookInput.h"
#include "core/overrideElementControlSystem.h"
#include "input/overrideInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiRawImage.h"

static bool isStiff(const securityCamera& its) {
    return its.clampTiltX == vector2() && its.clampTiltY == vector2() && (its.sensitivity > 0 || its.object().get<overrideElementControlSystem>());
}
static const advice cameras[] = {{isStiff, "nobody can turn it: say how far in its clampTiltX and clampTiltY"}};

void securityCamera::created() {
    fillFrom(object(), overrideInput);
    cam = object().getBelow<camera>(true);
    if (!cam) return;
    originalFov = cam->fieldOfView;
    cam->setEnabled(false);
    if (!screen) return;
    picture = asset::make<texture>("security camera");
    picture->makeTarget(640, 400);
    cam->target = picture;
    screen->setTexture(picture);
    screen->object().setActive(false);
}
void securityCamera::removedFromScene() { asset::discard(picture); }

void securityCamera::changeCameraState(bool state) {
    if (state && !activated) lookAngle = pose();
    activated = state;
    if (!cam) return;
    cam->setEnabled(state);
    if (!state) cam->fieldOfView = originalFov;
    if (screen) screen->object().setActive(state);
}
void securityCamera::setZoom(int mult) {
    if (cam && zoomLimit.y > 0) cam->fieldOfView = clamp(cam->fieldOfView + handTime() * static_cast<float>(mult) * zoomSpeed, zoomLimit.x, zoomLimit.y);
}
void securityCamera::overrideControlState(bool state) {
    lookAngle = pose();
    axisValues = {};
    controlOverriden = state;
}
void securityCamera::switchedOff() {
    changeCameraState(false);
    controlOverriden = false;
}

void securityCamera::frame() {
    if (activated) {
        turn(lookInput(axisValues, {}, handTime()) * sensitivity);
        if (baseX) baseX->transform.setLocalEulerAngles({-lookAngle.y, 0, 0});
        if (baseY) baseY->transform.setLocalEulerAngles({0, lookAngle.x, 0});
    }
    if (!controlOverriden || !overrideInput) return;
    const vector2 hand = overrideInput->getCustomMouseMotion(), axis = overrideInput->getCustomMovementAxis() + overrideInput->getCustomMouseAxis();
    turn(lookInput(axis, hand, handTime()) * inputRotationSpeed);
    const float share = 1 - std::exp(-handTime() * overrideRotationSpeed);
    if (baseX) baseX->transform.setLocalRotation(slerp(baseX->transform.localRotation(), rotation::fromEuler(-lookAngle.y, 0, 0), share));
    if (baseY) baseY->transform.setLocalRotation(slerp(baseY->transform.localRotation(), rotation::fromEuler(0, lookAngle.x, 0), share));
}
void securityCamera::turn(vector2 way) { lookAngle = {clamp(lookAngle.x + way.x, -clampTiltY.x, clampTiltY.y), clamp(lookAngle.y + way.y, -clampTiltX.x, clampTiltX.y)}; }
/// As it stands now, whoever has turned it.
vector2 securityCamera::pose() const {
    return {baseY ? deltaAngle(0, baseY->transform.localEulerAngles().y) : 0, baseX ? -deltaAngle(0, baseX->transform.localEulerAngles().x) : 0};
}

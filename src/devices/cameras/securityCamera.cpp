/*
 * Turns a camera's two bases and shows its picture on a screen. A desk switches it with
 * `changeCameraState` and feeds `getLookValue`; someone afar goes through `overrideControlState`,
 * and `frame` then reads `overrideInput`. Both ways add to the same `lookAngle`, which
 * `addLookDelta` keeps in range before the bases follow it.
 */
#include "devices/cameras/securityCamera.h"
#include "blocks/assignMissing.h"
#include "blocks/lookInput.h"
#include "core/overrideElementControlSystem.h"
#include "input/overrideInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiRawImage.h"

// With both ranges at zero, `addLookDelta` clamps each angle to 0. That matters just where someone
// could turn it: from a desk, which needs `sensitivity`, or from afar.
static bool lacksTurningRange(const securityCamera& device) {
    return device.clampTiltX == vector2() && device.clampTiltY == vector2()
            && (device.sensitivity > 0 || device.object().get<overrideElementControlSystem>());
}

static const advice cameras[] = {{lacksTurningRange, "nobody can turn it: say how far in its clampTiltX and clampTiltY"}};

void securityCamera::created() {
    assignMissing(object(), overrideInput);
    cam = object().getBelow<camera>(true);
    if (!cam) return;
    originalFov = cam->fieldOfView;
    cam->setEnabled(false);
    if (!screen) return;
    renderTexture = asset::make<texture>("security camera");
    renderTexture->makeRenderTarget(640, 400);
    cam->target = renderTexture;
    screen->setTexture(renderTexture);
    screen->object().setActive(false);
}

void securityCamera::removedFromScene() { asset::discard(renderTexture); }

void securityCamera::changeCameraState(bool state) {
    // Starts from where the bases stand, so that the first frame does not make them jump. Calling
    // it again while it is on keeps the angle.
    if (state && !activated) lookAngle = currentLookAngle();
    activated = state;
    if (!cam) return;
    cam->setEnabled(state);
    if (!state) cam->fieldOfView = originalFov;
    if (screen) screen->object().setActive(state);
}

void securityCamera::setZoom(int zoomDirection) {
    // A smaller field of view brings things nearer: at 60 degrees, with a `zoomSpeed` of 20, a
    // frame of 0.02 seconds and direction -1 give 59.6.
    if (cam && zoomLimit.y > 0)
        cam->fieldOfView =
                clamp(cam->fieldOfView + inputFrameTime() * static_cast<float>(zoomDirection) * zoomSpeed, zoomLimit.x, zoomLimit.y);
}

void securityCamera::overrideControlState(bool state) {
    lookAngle = currentLookAngle();
    // Otherwise the last value from a desk would go on turning it.
    axisValues = {};
    controlOverriden = state;
}

void securityCamera::switchedOff() {
    changeCameraState(false);
    controlOverriden = false;
}

void securityCamera::frame() {
    if (activated) {
        addLookDelta(lookDeltaFor(axisValues, {}, inputFrameTime()) * sensitivity);
        if (baseX) baseX->transform.setLocalEulerAngles({-lookAngle.y, 0, 0});
        if (baseY) baseY->transform.setLocalEulerAngles({0, lookAngle.x, 0});
    }
    if (!controlOverriden || !overrideInput) return;
    const vector2 mouseMotion = overrideInput->getCustomMouseMotion(),
                  axis = overrideInput->getCustomMovementAxis() + overrideInput->getCustomMouseAxis();
    addLookDelta(lookDeltaFor(axis, mouseMotion, inputFrameTime()) * inputRotationSpeed);
    // Eases the bases at the same pace at any frame rate: with a speed of 10, one frame of 0.02
    // seconds covers 18% of the way, as do two of 0.01 together.
    const float lerpFactor = 1 - std::exp(-inputFrameTime() * overrideRotationSpeed);
    if (baseX)
        baseX->transform.setLocalRotation(slerp(baseX->transform.localRotation(), rotation::fromEuler(-lookAngle.y, 0, 0), lerpFactor));
    if (baseY)
        baseY->transform.setLocalRotation(slerp(baseY->transform.localRotation(), rotation::fromEuler(0, lookAngle.x, 0), lerpFactor));
}

void securityCamera::addLookDelta(vector2 lookDelta) {
    // The limits are sizes, not signed angles: a `clampTiltY` of 30 and 45 allows -30 to 45.
    // Nodding is limited by `clampTiltX` in the same way.
    lookAngle = {
            clamp(lookAngle.x + lookDelta.x, -clampTiltY.x, clampTiltY.y), clamp(lookAngle.y + lookDelta.y, -clampTiltX.x, clampTiltX.y)};
}

/// As it stands now, whoever has turned it.
vector2 securityCamera::currentLookAngle() const {
    // `deltaAngle` makes 350 degrees into -10, which the clamps can work with. The nod changes its
    // sign, as it does when `frame` writes it back; a base that is not there counts as 0.
    return {baseY ? deltaAngle(0, baseY->transform.localEulerAngles().y) : 0,
            baseX ? -deltaAngle(0, baseX->transform.localEulerAngles().x) : 0};
}

#pragma once
#include "platform/scene/component.h"

class camera;
class overrideInputManager;
class texture;
class uiRawImage;

/// A camera on two turning bases whose picture is shown elsewhere, while a desk uses it. It notices nobody. Whoever takes it
/// over from afar turns it, too, and sees through its lens if that is the `cameraTransform` of an `overrideCameraController`
/// with `"cameraControllerEnabled": false`. The `overrideInputManager` beside it calls `startOverride` and `stopOverride`.
class securityCamera : public component {
public:
    float sensitivity = 0;           ///< Degrees for each 0.02 seconds, from a desk.
    vector2 clampTiltY, clampTiltX;  ///< So far left and right; so far down and up.
    float zoomSpeed = 0;             ///< Degrees a second.
    vector2 zoomLimit;               ///< Degrees, least and most; 0: it has no zoom.
    ref<sceneObject> baseX, baseY;   ///< Nods; turns.
    ref<uiRawImage> screen;          ///< Shows its picture; none: the camera's own data says where that goes.
    float inputRotationSpeed = 5;    ///< Degrees for each 0.02 seconds, taken over from afar.
    float overrideRotationSpeed = 10;
    bool activated = false, controlOverriden = false;  ///< By a desk; from afar.
    vector2 lookAngle;                                 ///< To the right, up.

    void changeCameraState(bool state);
    void setZoom(int zoomDirection);  ///< -1: nearer.

    void getLookValue(vector2 currentAxisValues) { axisValues = currentAxisValues; }

    void startOverride() { overrideControlState(true); }

    void stopOverride() { overrideControlState(false); }

    void overrideControlState(bool state);

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    vector2 currentLookAngle() const;
    void addLookDelta(vector2 lookDelta);
    ref<camera> cam;
    float originalFov = 60;
    vector2 axisValues;
    ref<overrideInputManager> overrideInput;
    ref<texture> renderTexture;
};

#pragma once
#include "devices/core/interactiveDevice.h"

class securityCamera;

/// A desk with a stick and two buttons that steer a camera, by finger or mouse; the stick goes by the movement keys, too.
class securityCameraControl : public interactiveDevice {
public:
    layerMask layer = layerMask::all;  ///< Of stick and buttons.
    float dragDistance = 1;            ///< Pixels for the whole way of the stick.
    vector2 clampTiltX, clampTiltZ;    ///< Degrees that the stick leans: back and forth; left and right.
    ref<sceneObject> securityCameraSceneObject;
    ref<sceneObject> joystick, zoomOutButton, zoomInButton;  ///< To be touched.
    ref<transform> joystickAxisX, joystickAxisZ;             ///< Lean to the side; lean forth.
    ref<electronicDevice> deviceManager;
    ref<securityCamera> securityCameraManager;
    bool controlEnabled = false;

    void activateSecurityControl() { setSecurityCameraControlState(true); }

    void deactivateSecurityCameraControl() { setSecurityCameraControlState(false); }

    void setSecurityCameraControlState(bool state);  ///< On only while somebody uses it.
    void getMainComponents();
    void rotateCamera(vector2 values);  ///< The stick leans as far as the camera turns.
    void checkButtonTranslation(bool isZoomInButton, ref<sceneObject> button, bool pressed);

protected:
    void created() override;
    void frame() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    ref<electronicDevice> deviceAdapter() const override { return deviceManager; }

    void handleTouch(const touchRecord&);
    void beginTouch(const touchRecord&);
    void releaseStick();
    void releaseButtons();
    void pressZoomButton(bool isZoomInButton);
    void updateStickTilt();
    routine resetJoystick();
    routine pressButton(ref<sceneObject> button, bool pressed);
    routineSlot stickRoutine, zoomInButtonRoutine, zoomOutButtonRoutine;
    bool touching = false, zoomIn = false, zoomOut = false;
    int stickFinger = -1, buttonFinger = -1;
    vector2 currentAxisValue, beginTouchPosition, lookAngle;  // the last: how far the stick leans, to the side and forth
    vector3 zoomInRestPosition, zoomOutRestPosition;
};

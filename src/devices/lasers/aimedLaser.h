#pragma once
#include "devices/lasers/laser.h"
#include "platform/scene/layers.h"

class laserDotOnScreenSystem;

/// A beam to where somebody looks. When something stands between, it turns back to how it is mounted. A dot lies where it ends.
class aimedLaser : public laser {
public:
    layerMask layer = layersCalled("Can Be Hit");
    bool laserEnabled = true;
    float laserRotationSpeed = 20;
    bool useLaserDot = false, useLaserDotIconOnScreen = false;
    ref<sceneObject> laserDot;
    ref<laserDotOnScreenSystem> mainLaserDotOnScreenSystem;
    bool sendMessageOnContact = false;
    vector3 hitPointOffset;
    ref<transform> offsetReference;
    bool laserCanBeUsed = false;         ///< It follows the eye.
    ref<transform> mainCameraTransform;  ///< The eye.
    bool sameObjectFound = false;        ///< Eye and laser see the same.
    bool hittingSurface = false;

protected:
    void created() override;

    void switchedOff() override { hideDot(); }

    void switchLaser(bool state);
    void updateAimDirection(const ref<sceneObject>& bearer);  // whom the beam passes through
    /// Along its own axis, or to where the eye looks. Without `requiresSameTarget` the eye need not see the same thing.
    void updateBeam(const ref<sceneObject>& bearer, bool followsOwnAxis, bool requiresSameTarget = true);

    virtual void onNewTarget() {}

    virtual void placeDot(vector3 normal);
    void hideDot();
    vector3 hitPointCameraDirection = vector3::forward, hitPointPosition;
    ref<sceneObject> lastObjectDetected, objectDetectedByLaser;

private:
    void easeToMountedRotation();
    void showDot(vector3 normal);
    ref<sceneObject> objectDetectedByCamera;
    bool laserDotActive = false;
    rotation mountedRotation;
};

#pragma once
#include "devices/lasers/laser.h"
#include "platform/scene/layers.h"

struct ray;

/// A beam to where one looks, out of a weapon or reflected by a shield. It burns what it touches, or bounces off surfaces.
/// A laser of the scene that meets it is led on to the receiver at which it points.
class guidedLaser : public laser {
public:
    float laserDamage = 0.3f;  ///< In a fiftieth of a second; each time where a weapon's beam burns at its rate.
    layerMask layer = layersCalled("Can Be Hit");
    laserType lasertype = laserType::simple;
    int reflactionLimit = 10;  ///< How many straight parts a bouncing beam has, at least 1.
    ref<sceneObject> hitSmoke, hitSparks;
    ref<sceneObject> currentLaser;  ///< The scene's laser that it leads on.
    vector3 laserHitPosition;       ///< Where that one met it.

    /// Leads on a laser of the scene: takes its kind and colour.
    void setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition);

    void removeLaserInfo() { currentLaserRenderer = {}; }

    void setColor();
    void connectLasers(ref<sceneObject> hitObject);  ///< With a receiver or a cube that takes it.

protected:
    void created() override;
    void fireBeam(const ref<transform>& eye, const ref<sceneObject>& bearer);  // the beam goes through its bearer

    void hideHitEffects() { updateHitEffects(hitSparks, hitSmoke, nullptr); }

    virtual void burn(const ref<sceneObject>& target, vector3 direction, vector3 point) = 0;

    virtual bool burnsAtEachBounce() const { return false; }

private:
    void fireStraight(const ray& beamRay, const transform& eye, const ref<sceneObject>& bearer);
    void fireBouncing(ray beamRay, const transform& eye, const ref<sceneObject>& bearer);
    void drawMiss(const transform& eye);
    ref<::lineDrawer> currentLaserRenderer;
};

#pragma once
#include "devices/lasers/laser.h"
#include "platform/scene/layers.h"

struct ray;

/// A beam to where one looks, out of a weapon or thrown on from a shield. It burns what it touches, or bounces off surfaces;
/// and it leads a beam of the level that it has taken on to what that one is for.
class guidedLaser : public laser {
public:
    float laserDamage = 0.3f;                           ///< Each time; thrown on, in a fiftieth of a second.
    layerMask layer = layersCalled("Can Be Hit");
    laserType lasertype = laserType::simple;
    int reflactionLimit = 10;                           ///< How many times one of the bouncing kind is cast, at least once.
    ref<sceneObject> hitSmoke, hitSparks;
    ref<sceneObject> currentLaser;                      ///< The level's beam that it has taken on.
    vector3 laserHitPosition;                           ///< Where that one met it.

    /// It takes on a level's beam: its kind, and the colour of the first since `removeLaserInfo`.
    void setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition);
    void removeLaserInfo() { currentLaserRenderer = {}; }
    void setColor();
    void connectLasers(ref<sceneObject> hitObject);     ///< With a receiver or a cube that takes it.

protected:
    void created() override;
    void castFrom(const ref<transform>& eye, const ref<sceneObject>& bearer);     // whom it passes
    void hideHitEffects() { updateHitEffects(hitSparks, hitSmoke, nullptr); }
    virtual void burn(const ref<sceneObject>& target, vector3 direction, vector3 point) = 0;
    virtual bool burnsAtEachBounce() const { return false; }

private:
    void castStraight(const ray& view, const transform& eye, const ref<sceneObject>& bearer);
    void castBouncing(ray beamRay, const transform& eye, const ref<sceneObject>& bearer);
    void drawMiss(const transform& eye);
    ref<::lineDrawer> currentLaserRenderer;
};

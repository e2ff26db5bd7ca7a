#include "devices/lasers/guidedLaser.h"
#include "blocks/aimRay.h"
#include "devices/lasers/laserConnector.h"
#include "platform/graphics/lineDrawer.h"
#include "weapons/firing/shot.h"

void guidedLaser::created() {
    laser::created();
    if (hitSmoke) hitSmoke->transform.setFollowsParent(false);  // it stays where it rises
}

/// It is drawn first: what it burns may blow up and switch it off.
void guidedLaser::fireBeam(const ref<transform>& eye, const ref<sceneObject>& bearer) {
    if (!eye || !lRenderer) return;
    const ray beamRay = aimRay(*eye, object().transform.position());
    lasertype == laserType::simple ? fireStraight(beamRay, *eye, bearer) : fireBouncing(beamRay, *eye, bearer);
}

void guidedLaser::fireStraight(const ray& beamRay, const transform& eye, const ref<sceneObject>& bearer) {
    animateLaser();
    rayHit hit;
    if (!castLineOfFire(beamRay, bearer, hit, endless, layer)) return drawMiss(eye);
    laserDistance = hit.distance;
    object().transform.lookAt(hit.point);
    updateHitEffects(hitSparks, hitSmoke, &hit, 0.02f);
    lRenderer->setPoints({object().transform.position(), hit.point});
    connectLasers(hit.object);
    burn(hit.object, beamRay.direction, hit.point);
}

void guidedLaser::fireBouncing(ray beamRay, const transform& eye, const ref<sceneObject>& bearer) {
    reflactionLimit = std::max(reflactionLimit, 1);
    lRenderer->setPoints({object().transform.position()});
    std::vector<std::pair<rayHit, vector3>> hits;  // with the beam's direction
    rayHit hit;
    while (static_cast<int>(hits.size()) < reflactionLimit && castLineOfFire(beamRay, bearer, hit, endless, layer)) {
        laserDistance = hit.distance;
        hits.emplace_back(hit, beamRay.direction);
        lRenderer->points.push_back(hit.point);
        beamRay = {hit.point + hit.normal * 0.001f, reflected(beamRay.direction, hit.normal)};
    }
    if (hits.empty()) return drawMiss(eye);
    const bool isLimitReached = static_cast<int>(hits.size()) == reflactionLimit;
    updateHitEffects(hitSparks, hitSmoke, isLimitReached ? &hit : nullptr);
    if (isLimitReached) connectLasers(hit.object);
    for (std::size_t i = 0; i < hits.size(); ++i)
        if (burnsAtEachBounce() || (isLimitReached && i + 1 == hits.size()))
            burn(hits[i].first.object, hits[i].second, hits[i].first.point);
}

void guidedLaser::drawMiss(const transform& eye) {
    transform& ownTransform = object().transform;
    ownTransform.setRotation(eye.rotation());
    hideHitEffects();
    laserDistance = 1000;
    lRenderer->setPoints({ownTransform.position(), ownTransform.position() + ownTransform.forward() * laserDistance});
}

// A level's beam

void guidedLaser::setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition) {
    currentLaser = laserObject;
    laserHitPosition = hitPosition;
    if (laserObject) currentLaserRenderer = laserObject->get<::lineDrawer>();
    setColor();
    lasertype = type;
}

void guidedLaser::setColor() {
    const auto sourceMaterial = currentLaserRenderer ? currentLaserRenderer->useOwnMaterial() : ref<material>();
    if (sourceMaterial && sourceMaterial->has("_TintColor")) setBeamColor(colorOf(currentLaserRenderer));
}

void guidedLaser::connectLasers(ref<sceneObject> hitObject) {
    if (laserConnector::tryLink(currentLaser, laserHitPosition, hitObject, this)) currentLaser = nullptr;
}

#include "devices/lasers/guidedLaser.h"
#include "blocks/aimRay.h"
#include "devices/lasers/laserConnector.h"
#include "platform/graphics/lineDrawer.h"
#include "weapons/firing/inside/shot.h"

void guidedLaser::created() {
    laser::created();
    if (hitSmoke) hitSmoke->transform.setFollowsParent(false);      // it stays where it rises
}
/// It is drawn first: what it burns may blow up and switch it off.
void guidedLaser::shineFrom(const ref<transform>& eye, const ref<sceneObject>& bearer) {
    if (!eye || !lRenderer) return;
    const ray view = aimRay(*eye, object().transform.position());
    lasertype == laserType::simple ? shine(view, *eye, bearer) : bounce(view, *eye, bearer);
}
void guidedLaser::shine(const ray& view, const transform& eye, const ref<sceneObject>& bearer) {
    animateLaser();
    rayHit hit;
    if (!castShot(view, bearer, hit, endless, layer)) return shineIntoTheOpen(eye);
    laserDistance = hit.distance;
    object().transform.lookAt(hit.point);
    showEnd(hitSparks, hitSmoke, &hit, 0.02f);
    lRenderer->setPoints({object().transform.position(), hit.point});
    connectLasers(hit.object);
    burn(hit.object, view.direction, hit.point);
}
void guidedLaser::bounce(ray way, const transform& eye, const ref<sceneObject>& bearer) {
    reflactionLimit = std::max(reflactionLimit, 1);
    lRenderer->setPoints({object().transform.position()});
    std::vector<std::pair<rayHit, vector3>> met;        // and on which way
    rayHit hit;
    while (static_cast<int>(met.size()) < reflactionLimit && castShot(way, bearer, hit, endless, layer)) {
        laserDistance = hit.distance;
        met.emplace_back(hit, way.direction);
        lRenderer->points.push_back(hit.point);
        way = {hit.point + hit.normal * 0.001f, reflected(way.direction, hit.normal)};
    }
    if (met.empty()) return shineIntoTheOpen(eye);
    const bool isAtItsEnd = static_cast<int>(met.size()) == reflactionLimit;
    showEnd(hitSparks, hitSmoke, isAtItsEnd ? &hit : nullptr);
    if (isAtItsEnd) connectLasers(hit.object);
    for (std::size_t i = 0; i < met.size(); ++i)
        if (burnsOnItsWay() || (isAtItsEnd && i + 1 == met.size())) burn(met[i].first.object, met[i].second, met[i].first.point);
}
void guidedLaser::shineIntoTheOpen(const transform& eye) {
    transform& own = object().transform;
    own.setRotation(eye.rotation());
    hideHit();
    laserDistance = 1000;
    lRenderer->setPoints({own.position(), own.position() + own.forward() * laserDistance});
}

// A level's beam

void guidedLaser::setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition) {
    currentLaser = laserObject;
    laserHitPosition = hitPosition;
    if (!currentLaserRenderer && laserObject) currentLaserRenderer = laserObject->get<::lineDrawer>();
    setColor();
    lasertype = type;
}
void guidedLaser::setColor() {
    const auto from = currentLaserRenderer ? currentLaserRenderer->ownMaterial() : ref<material>();
    if (from && from->has("_TintColor")) setBeamColor(colorOf(currentLaserRenderer));
}
void guidedLaser::connectLasers(ref<sceneObject> hitObject) {
    if (laserConnector::link(currentLaser, laserHitPosition, hitObject, this)) currentLaser = nullptr;
}

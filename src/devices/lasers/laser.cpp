#include "devices/lasers/laser.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/rayHit.h"

void laser::created() {
    if (!lRenderer) lRenderer = object().get<::lineDrawer>();
    if (!mainRenderer) mainRenderer = lRenderer;
}

void laser::animateLaser() {
    if (!animateLaserEnabled || !lRenderer) return;
    lRenderer->setWidth(std::max(minWidth, pingPong(static_cast<float>(std::fmod(gameTime().time * pulseSpeed, 2.)), 1)) * maxWidth);
    const auto beamMaterial = mainRenderer ? mainRenderer->useOwnMaterial() : nullptr;
    if (!beamMaterial) return;
    const vector2 offset = beamMaterial->textureOffset();
    beamMaterial->setTextureOffset({offset.x + frameTime() * aniDir * scrollSpeed, offset.y});
    beamMaterial->setTextureScale({laserDistance * 0.1f, beamMaterial->textureScale().y});
}

routine laser::laserAnimation() {
    aniDir = aniDir * 0.9f + randomFloat(0.5f, 1.5f) * 0.1f;
    co_await nextFrame();
    minWidth = minWidth * 0.8f + randomFloat(0.1f, 1) * 0.2f;
}

float laser::damageThisFrame(float damage) { return damage * frameTime() / 0.02f; }

color laser::colorOf(const ref<renderer>& beam) {
    const auto beamMaterial = beam ? beam->useOwnMaterial() : nullptr;
    if (!beamMaterial) return color::white;
    return beamMaterial->color("_TintColor") * beam->color();
}

void laser::updateHitEffects(const ref<sceneObject>& sparks, const ref<sceneObject>& particleEffect, const rayHit* hit,
        float backOffset) const {
    for (const auto& effect : {sparks, particleEffect})
        if (effect) effect->setActive(hit);
    const transform& ownTransform = object().transform;
    if (hit && sparks) sparks->transform.setPose(hit->point, rotation::looking(hit->normal, ownTransform.up()));
    if (hit && particleEffect) particleEffect->transform.setPose(hit->point - ownTransform.forward() * backOffset, {});
}

void laser::setBeamColor(color c) {
    const auto beamMaterial = mainRenderer ? mainRenderer->useOwnMaterial() : nullptr;
    if (!beamMaterial) return;
    beamMaterial->setColor("_TintColor", c);
    mainRenderer->setColor(color::white);
}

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
    const auto look = mainRenderer ? mainRenderer->ownMaterial() : nullptr;
    if (!look) return;
    const vector2 offset = look->textureOffset();
    look->setTextureOffset({offset.x + frameTime() * aniDir * scrollSpeed, offset.y});
    look->setTextureScale({laserDistance * 0.1f, look->textureScale().y});
}
routine laser::laserAnimation() {
    aniDir = aniDir * 0.9f + randomFloat(0.5f, 1.5f) * 0.1f;
    co_await nextFrame();
    minWidth = minWidth * 0.8f + randomFloat(0.1f, 1) * 0.2f;
}

float laser::inThisFrame(float damage) { return damage * frameTime() / 0.02f; }

color laser::colorOf(const ref<renderer>& beam) {
    const auto look = beam ? beam->ownMaterial() : nullptr;
    if (!look) return color::white;
    return look->color("_TintColor") * beam->color();
}
void laser::showEnd(const ref<sceneObject>& sparks, const ref<sceneObject>& other, const rayHit* at, float before) const {
    for (const auto& effect : {sparks, other}) if (effect) effect->setActive(at);
    const transform& own = object().transform;
    if (at && sparks) sparks->transform.setPose(at->point, rotation::looking(at->normal, own.up()));
    if (at && other) other->transform.setPose(at->point - own.forward() * before, {});
}
void laser::setBeamColor(color c) {
    const auto look = mainRenderer ? mainRenderer->ownMaterial() : nullptr;
    if (!look) return;
    look->setColor("_TintColor", c);
    mainRenderer->setColor(color::white);
}

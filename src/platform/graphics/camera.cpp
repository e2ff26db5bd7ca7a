#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/scene/layers.h"

void camera::created() { layersApart_ = layersApart(); }

/// Layers "apart" are drawn only by cameras that draw nothing else.
layerMask camera::drawnLayers() const { return seesOnlyLayersApart() ? layers : layerMask{layers.bits & ~layersApart_.bits}; }

bool camera::seesOnlyLayersApart() const { return !(layers.bits & ~layersApart_.bits); }

vector2 camera::targetSize() const { return target ? vector2{float(target->width()), float(target->height())} : screenSize(); }

vector2 camera::pixelSize() const {
    const vector2 targetPixels = targetSize();
    return {std::max(targetPixels.x * viewport.width, 1.f), std::max(targetPixels.y * viewport.height, 1.f)};
}

float camera::aspect() const {
    const vector2 size = pixelSize();
    return size.x / size.y;
}

matrix4 camera::view() const { return matrix4::viewFrom(object().transform.position(), object().transform.rotation()); }

matrix4 camera::projection() const {
    if (customProjection_) return *customProjection_;
    const float ratio = aspect(), half = std::max(orthographicSize, 1e-4f), far = std::max(farthest, nearest + 0.01f);
    return orthographic ? matrix4::orthographic(-half * ratio, half * ratio, -half, half, nearest, far)
                        : matrix4::perspective(fieldOfView, ratio, std::max(nearest, 1e-3f), far);
}

void camera::setProjection(const matrix4& m) {
    if (customProjection_) *customProjection_ = m;
    else customProjection_ = std::make_shared<matrix4>(m);
}

vector3 camera::worldToViewport(vector3 point) const {
    const auto& cameraTransform = object().transform;
    const vector3 local = cameraTransform.directionToLocal(point - cameraTransform.position());
    const auto p = projection() * local;
    const float w = std::fabs(p.w) < 1e-6f ? std::copysign(1e-6f, p.w) : p.w;
    return {p.x / w * 0.5f + 0.5f, p.y / w * 0.5f + 0.5f, local.z};
}

vector3 camera::worldToScreen(vector3 point) const {
    const vector3 v = worldToViewport(point);
    const vector2 targetPixels = targetSize();
    return {(viewport.x + v.x * viewport.width) * targetPixels.x, (viewport.y + v.y * viewport.height) * targetPixels.y, v.z};
}

static vector2 screenToViewport(const camera::viewportRect& viewport, vector2 targetPixels, vector2 pixels) {
    const auto toFraction = [](float at, float start, float length) { return length == 0 ? 0 : (at - start) / length; };
    return {toFraction(pixels.x / targetPixels.x, viewport.x, viewport.width),
            toFraction(pixels.y / targetPixels.y, viewport.y, viewport.height)};
}

ray camera::viewportRay(vector2 position) const {
    const matrix4 fromClip = inverse(projection());
    const auto unproject = [&](float depth) {
        const auto p = fromClip * vector3{position.x * 2 - 1, position.y * 2 - 1, depth};
        return p.w == 0 ? vector3{p.x, p.y, p.z} : vector3{p.x, p.y, p.z} / p.w;
    };
    const vector3 nearPoint = unproject(-1), farPoint = unproject(1);
    const auto& cameraTransform = object().transform;
    return {cameraTransform.position() + cameraTransform.directionToWorld(nearPoint),
            cameraTransform.directionToWorld(normalized(farPoint - nearPoint))};
}

ray camera::screenRay(vector2 pixels) const { return viewportRay(screenToViewport(viewport, targetSize(), pixels)); }

vector3 camera::viewportToWorld(vector3 placeAndDepth) const {
    const ray r = viewportRay({placeAndDepth.x, placeAndDepth.y});
    const auto& cameraTransform = object().transform;
    const float depthPerMetre = dot(r.direction, cameraTransform.forward()),
                originDepth = dot(r.origin - cameraTransform.position(), cameraTransform.forward());
    return depthPerMetre == 0 ? r.origin : r.at((placeAndDepth.z - originDepth) / depthPerMetre);
}

vector3 camera::screenToWorld(vector3 pixelsAndDepth) const {
    const vector2 v = screenToViewport(viewport, targetSize(), {pixelsAndDepth.x, pixelsAndDepth.y});
    return viewportToWorld({v.x, v.y, pixelsAndDepth.z});
}

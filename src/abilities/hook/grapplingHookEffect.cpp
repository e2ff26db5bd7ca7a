#include "abilities/hook/grapplingHookEffect.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"

void grapplingHookEffect::activateGrapplingHookEffect() { if (mainCameraTransform) activateGrapplingHookEffect(mainCameraTransform->forward()); }
void grapplingHookEffect::activateGrapplingHookEffect(vector3 direction) {
    rayHit met;
    if (!mainCameraTransform || !lineRenderer) return;
    const bool found = findSolid(mainCameraTransform->position(), direction, met, endless, layerMask, {playerControllerTransform});
    if (!found && !lineRendererTargetPositionTransform) return;        // a hook thrown from the chest may hit what the eye, beside it, would miss
    lineRenderer->setEnabled(true);
    DoGrapple(found ? met.point : lineRendererTargetPositionTransform->position());
    grapplingHookEffectActive = true;
}
void grapplingHookEffect::DoGrapple(vector3 point) {
    grapplePoint = point;
    scaledTimeOffset = spiralTimeOffset = 0;
    if (lineRenderer) lineRenderer->setPointCount(Segments);
    lastGrappleTime = static_cast<float>(std::fmod(gameTime().time * 10, 1000));       // the shiver is another each time
}
void grapplingHookEffect::deactivateGrapplingHookEffect() {
    grapplingHookEffectActive = false;
    if (!lineRenderer) return;
    lineRenderer->setEnabled(false);
    if (lineRendererOriginPositionTransform) lineRenderer->setPoints(std::vector(lineRenderer->pointCount(), lineRendererOriginPositionTransform->position()));
}
void grapplingHookEffect::changeLineRendererOriginPositionParent(ref<transform> newParent) {
    if (!lineRendererOriginPositionTransform) return;
    lineRendererOriginPositionTransform->setParent(newParent);
    lineRendererOriginPositionTransform->setLocalPosition({});
}

/// With a wave as Curve it is a helix: the same wave goes upward and, HorizontalOffset later, to the side. Perlin noise shakes it.
void grapplingHookEffect::draw() {
    if (!grapplingHookEffectActive || !lineRenderer || !lineRendererOriginPositionTransform) return;
    transform& from = *lineRendererOriginPositionTransform;
    if (lineRendererTargetPositionTransform) grapplePoint = lineRendererTargetPositionTransform->position();
    from.lookAt(grapplePoint);
    const vector3 start = from.position(), way = grapplePoint - start, up = from.up(), right = from.right();
    const float reach = clamp01(scaledTimeOffset * DistanceSpeed);
    scaledTimeOffset += Speed * frameTime();
    if (reach < 1) spiralTimeOffset += Speed * SpiralSpeed * frameTime();
    const float magnitude = MagnitudeOverTime.at(scaledTimeOffset), weight = GravityOverTime.at(scaledTimeOffset) * Gravity;
    const int count = lineRenderer->pointCount();
    for (int i = 0; i < count; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(count), shiver = scaledTimeOffset - share * Scale + lastGrappleTime;
        vector3 point = start + way * (reach * share);
        const float phase = distance(start, point) * Frequency - spiralTimeOffset;
        const float upward = Curve.at(phase) * Magnitude.y + Strength * (2 * noise(0, shiver) - 1);
        const float aside = Curve.at(phase + HorizontalOffset) * Magnitude.x + Strength * (2 * noise(shiver, 0) - 1);
        point += (up * upward + right * aside) * (magnitude * MagnitudeOverDistance.at(share)) + vector3::up * (GravityOverDistance.at(share) * weight);
        lineRenderer->setPoint(i, point);
    }
}

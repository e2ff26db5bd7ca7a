#include "abilities/hook/grapplingHookEffect.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"

void grapplingHookEffect::activateGrapplingHookEffect() {
    if (mainCameraTransform) activateGrapplingHookEffect(mainCameraTransform->forward());
}

void grapplingHookEffect::activateGrapplingHookEffect(vector3 direction) {
    rayHit hit;
    if (!mainCameraTransform || !lineRenderer) return;
    const bool found = findSolid(mainCameraTransform->position(), direction, hit, endless, layerMask, {playerControllerTransform});
    if (!found && !lineRendererTargetPositionTransform) return;  // the hook starts at the chest and may hit what this ray misses
    lineRenderer->setEnabled(true);
    DoGrapple(found ? hit.point : lineRendererTargetPositionTransform->position());
    grapplingHookEffectActive = true;
}

void grapplingHookEffect::DoGrapple(vector3 point) {
    grapplePoint = point;
    scaledTimeOffset = spiralTimeOffset = 0;
    if (lineRenderer) lineRenderer->setPointCount(Segments);
    lastGrappleTime = static_cast<float>(std::fmod(gameTime().time * 10, 1000));  // other noise each time
}

void grapplingHookEffect::deactivateGrapplingHookEffect() {
    grapplingHookEffectActive = false;
    if (!lineRenderer) return;
    lineRenderer->setEnabled(false);
    if (lineRendererOriginPositionTransform)
        lineRenderer->setPoints(std::vector(lineRenderer->pointCount(), lineRendererOriginPositionTransform->position()));
}

void grapplingHookEffect::changeLineRendererOriginPositionParent(ref<transform> newParent) {
    if (!lineRendererOriginPositionTransform) return;
    lineRendererOriginPositionTransform->setParent(newParent);
    lineRendererOriginPositionTransform->setLocalPosition({});
}

/// With a wave as Curve it is a helix: the same wave goes upward and, HorizontalOffset later, to the side. Perlin noise shakes it.
void grapplingHookEffect::updateLine() {
    if (!grapplingHookEffectActive || !lineRenderer || !lineRendererOriginPositionTransform) return;
    transform& origin = *lineRendererOriginPositionTransform;
    if (lineRendererTargetPositionTransform) grapplePoint = lineRendererTargetPositionTransform->position();
    origin.lookAt(grapplePoint);
    const vector3 start = origin.position(), offset = grapplePoint - start, up = origin.up(), right = origin.right();
    const float extension = clamp01(scaledTimeOffset * DistanceSpeed);
    scaledTimeOffset += Speed * frameTime();
    if (extension < 1) spiralTimeOffset += Speed * SpiralSpeed * frameTime();
    const float magnitude = MagnitudeOverTime.at(scaledTimeOffset), gravity = GravityOverTime.at(scaledTimeOffset) * Gravity;
    const int count = lineRenderer->pointCount();
    for (int i = 0; i < count; ++i) {
        const float lineFraction = static_cast<float>(i) / static_cast<float>(count),
                    noiseTime = scaledTimeOffset - lineFraction * Scale + lastGrappleTime;
        vector3 point = start + offset * (extension * lineFraction);
        const float phase = distance(start, point) * Frequency - spiralTimeOffset;
        const float upward = Curve.at(phase) * Magnitude.y + Strength * (2 * noise(0, noiseTime) - 1);
        const float sideways = Curve.at(phase + HorizontalOffset) * Magnitude.x + Strength * (2 * noise(noiseTime, 0) - 1);
        point += (up * upward + right * sideways) * (magnitude * MagnitudeOverDistance.at(lineFraction))
                + vector3::up * (GravityOverDistance.at(lineFraction) * gravity);
        lineRenderer->setPoint(i, point);
    }
}

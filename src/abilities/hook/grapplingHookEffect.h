#pragma once
#include "platform/math/curve.h"
#include "platform/scene/component.h"

class lineDrawer;

/// The rope: a line that flies out in waves and stretches as it arrives.
class grapplingHookEffect : public component {
public:
    float Speed = 3, SpiralSpeed = 4, DistanceSpeed = 2;  ///< Overall; of the waves while it flies; of its tip.
    float Gravity = 0.5f;
    int Segments = 100;
    ::layerMask layerMask{1};
    vector2 Magnitude{1, 1};  ///< Of the waves, to the side and up.
    /// Waves a metre; phase between the two axes; noise strength and scale.
    float Frequency = 0.5f, HorizontalOffset = 0.25f, Strength = 0.5f, Scale = 0.25f;
    curve Curve, MagnitudeOverTime, MagnitudeOverDistance, GravityOverDistance, GravityOverTime;
    bool grapplingHookEffectActive = false;
    bool physicsStepActive = false;  ///< Drawn anew with the steps, not the frames.
    ref<::lineDrawer> lineRenderer;
    ref<transform> mainCameraTransform, playerControllerTransform;
    ref<transform> lineRendererOriginPositionTransform, lineRendererTargetPositionTransform;

    void activateGrapplingHookEffect(vector3 direction);
    void activateGrapplingHookEffect();  ///< Along the view.
    void deactivateGrapplingHookEffect();
    void DoGrapple(vector3 point);

    void setPhysicsStepActiveState(bool state) { physicsStepActive = state; }

    void changeLineRendererOriginPositionParent(ref<transform> newParent);

protected:
    void step() override {
        if (physicsStepActive) updateLine();
    }

    void beforeDrawing() override {
        if (!physicsStepActive) updateLine();
    }

    void switchedOff() override { deactivateGrapplingHookEffect(); }

private:
    void updateLine();
    vector3 grapplePoint;
    float scaledTimeOffset = 0, spiralTimeOffset = 0, lastGrappleTime = 0;
};

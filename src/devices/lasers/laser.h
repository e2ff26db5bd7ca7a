#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"

class lineDrawer;
class renderer;
struct rayHit;

/// A beam that pulses and flows; every visible one in the game is a kind of it.
class laser : public component {
public:
    enum class laserType { simple, refraction };  ///< Straight on, or bouncing off surfaces.
    float scrollSpeed = 0.09f, pulseSpeed = 0.28f;
    float maxWidth = 0.1f, minWidth = 0.2f;  ///< The width, and the least share of it.
    bool animateLaserEnabled = true;
    ref<::lineDrawer> lRenderer;   ///< Its own object's when empty.
    ref<::renderer> mainRenderer;  ///< Whose texture flows; the line when empty.
    float aniDir = 0;
    float laserDistance = 0;  ///< How long it is now.

    void animateLaser();  ///< Each frame.

    color beamColor() const { return colorOf(mainRenderer); }  ///< Receivers accept only beams of their colour.

    void setBeamColor(color);

protected:
    void created() override;
    static color colorOf(const ref<::renderer>& beam);
    /// Shows both at the hit, or hides them without one. Sparks face along its normal; the other stands `backOffset` before it.
    void updateHitEffects(const ref<sceneObject>& sparks, const ref<sceneObject>& particleEffect, const rayHit* hit,
            float backOffset = 0) const;
    static float damageThisFrame(float damage);  // this frame's part of a damage given for 0.02 seconds
    routine laserAnimation();                    // gives each beam a pace of its own
};

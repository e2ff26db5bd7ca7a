#pragma once
#include "platform/graphics/renderer.h"

/// The way its object came, fading behind it.
class trailDrawer : public renderer {
public:
    float time = 1;                         ///< Seconds until a place of the way is gone; 0: no trail.
    float startWidth = 0.1f, endWidth = 0;  ///< Metres, at the object and at the end.
    ::color startColor, endColor = {1, 1, 1, 0};
    float closest = 0.1f;  ///< Metres between two points.
    bool emitting = true;

    void clear();  ///< Forgets the way, so that a jump leaves no streak.
    bounds box() const override;

protected:
    ref<material> defaultMaterial(int part) const override;
    void recordPosition() override;
    void addQuads(billboards&) const override;
    void switchedOn() override;

private:
    class point {
    public:
        vector3 position;
        double addedAt;
    };

    std::vector<point> points_;
};

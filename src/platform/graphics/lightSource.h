#pragma once
#include "platform/scene/component.h"

/// The sun shines along its object's forward axis from everywhere; a lamp shines around it, a spot along the axis.
class lightSource : public component {
public:
    enum class lightKind { sun, lamp, spot };
    lightKind kind = lightKind::lamp;
    ::color color;
    float intensity = 1;
    float range = 10;          ///< Metres; there its light ends.
    float spotAngle = 60;      ///< Degrees from edge to edge.
    bool castsShadows = true;  ///< Of the sun only.

private:
    void switchedOn() override;
    void switchedOff() override;
};

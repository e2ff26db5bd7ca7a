#pragma once
#include "platform/ui/uiGraphic.h"

class texture;

/// A texture as it is: what a camera draws, a map, a part of a larger picture.
class uiRawImage : public uiGraphic {
public:
    setting<ref<::texture>> texture;                                      ///< None: a plain area.
    setting<vector2> shownFrom = vector2{0, 0}, shownTo = vector2{1, 1};  ///< The part of the texture, 0..1 from the bottom left.
    setting<float> cornerRadius = 0;                                      ///< Half its size makes it a circle.

    void setTexture(ref<::texture> t) { assign(texture, t); }

    void setCornerRadius(float r) { assign(cornerRadius, r); }

protected:
    void paint(uiPainter&) const override;
};

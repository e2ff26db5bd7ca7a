#pragma once
#include "platform/ui/uiGraphic.h"

class material;
class texture;

/// A coloured area, with or without a picture, that can be filled by parts: bars, icons that load.
class uiImage : public uiGraphic {
public:
    enum class fillings { fromLeft, fromRight, fromBottom, fromTop, clockwise };
    setting<ref<texture>> picture;
    setting<float> fillAmount = 1;  ///< Above 1 shows all, below 0 nothing.
    setting<fillings> filling = fillings::fromLeft;
    setting<float> cornerRadius = 0;    ///< Rounds an area without a picture.
    setting<ref<::material>> material;  ///< Draws it in its own way: blurs what lies behind. Writing to it shows at once.
    setting<bool> keepsShape = false;   ///< The picture's own proportions, as large as fits.

    void setPicture(ref<texture> t) { assign(picture, t); }

    void setFillAmount(float f) { assign(fillAmount, f); }

    void setFilling(fillings f) { assign(filling, f); }

    void setCornerRadius(float r) { assign(cornerRadius, r); }

    void setMaterial(ref<::material> m) { assign(material, m); }

    void setKeepsShape(bool state) { assign(keepsShape, state); }

protected:
    void paint(uiPainter&) const override;
};

#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"

void uiImage::setPicture(ref<texture> t) { picture.change(t); changed(); }
void uiImage::setFillAmount(float f) { fillAmount.change(f); changed(); }
void uiImage::setFilling(fillings f) { filling.change(f); changed(); }
void uiImage::setCornerRadius(float r) { cornerRadius.change(r); changed(); }
void uiImage::setKeepsShape(bool state) { keepsShape.change(state); changed(); }
void uiImage::build(uiPainter&) const {}

void uiRawImage::setTexture(ref<::texture> t) { texture.change(t); changed(); }
void uiRawImage::setShownPart(vector2 from, vector2 to) { shownFrom.change(from); shownTo.change(to); changed(); }
void uiRawImage::build(uiPainter&) const {}

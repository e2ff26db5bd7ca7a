#include "platform/ui/canvas.h"

void uiRect::created() {}
void uiRect::switchedOn() {}
void uiRect::switchedOff() {}
void uiRect::setPlace(places p) { place = p; }
void uiRect::setAnchors(vector2 min, vector2 max) { anchorMin.change(min); anchorMax.change(max); }
void uiRect::setAnchorMin(vector2 v) { setAnchors(v, anchorMax); }
void uiRect::setAnchorMax(vector2 v) { setAnchors(anchorMin, v); }
void uiRect::setPivot(vector2 v) { pivot.change(v); }
void uiRect::setAnchoredPosition(vector2 v) { anchoredPosition.change(v); }
void uiRect::setSize(vector2 v) { size.change(v); }
void uiRect::setWidth(float w) { setSize({w, size().y}); }
void uiRect::setHeight(float h) { setSize({size().x, h}); }
void uiRect::setPosition(vector3 p) { object().transform.setPosition(p); }
vector2 uiRect::pointInside(vector2 pixels) const {
    const vector3 p = object().transform.pointToLocal({pixels.x, pixels.y, 0});
    return {p.x, p.y};
}
bool uiRect::contains(vector2 pixels) const {
    const vector2 p = pointInside(pixels), low{-whole_.x * pivot().x, -whole_.y * pivot().y};
    return p.x >= low.x && p.y >= low.y && p.x < low.x + whole_.x && p.y < low.y + whole_.y;
}
ref<canvas> uiRect::canvas() const { return object().getAbove<::canvas>(); }

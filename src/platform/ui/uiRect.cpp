#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"

static vector2 scaledBy(vector2 a, vector2 b) { return {a.x * b.x, a.y * b.y}; }

void uiRect::created() { settle(); }
void uiRect::switchedOn() {
    object().transform.watch(uiSystem::watched);
    changed();
}
void uiRect::switchedOff() { changed(); }
void uiRect::removedFromScene() { changed(); }
void uiRect::changed() {
    if (!canvas_) canvas_ = canvas();
    if (canvas_ && canvas_->sheet_) canvas_->sheet_->stale = true;
}

void uiRect::redraw() {
    changed();
    if (canvas_ && canvas_->sheet_) canvas_->sheet_->redraw = true;
}

static void anchorsOf(uiRect::places p, vector2& min, vector2& max, vector2& pivot) {
    const int i = static_cast<int>(p) - 1;
    if (p < uiRect::places::wholeTop) {
        min = max = pivot = {(i % 3) * 0.5f, 1 - (i / 3) * 0.5f};
        return;
    }
    min = {0, 0}, max = {1, 1}, pivot = {0.5f, 0.5f};
    if (p == uiRect::places::wholeTop) min.y = pivot.y = 1;
    if (p == uiRect::places::wholeBottom) max.y = pivot.y = 0;
    if (p == uiRect::places::wholeLeft) max.x = pivot.x = 0;
    if (p == uiRect::places::wholeRight) min.x = pivot.x = 1;
}
void uiRect::placeIn(vector2 low, vector2 high) {
    if (place != places::custom) {
        vector2 min, max, middle;
        anchorsOf(std::exchange(place, places::custom), min, max, middle);
        anchorMin.change(min);
        anchorMax.change(max);
        pivot.change(middle);
    }
    const vector2 from = low + scaledBy(high - low, anchorMin), span = scaledBy(high - low, anchorMax() - anchorMin());
    whole_ = size() + span;
    const vector2 anchor = from + scaledBy(span, pivot);
    const vector3 now = object().transform.localPosition();
    if (now.x != laidOutAt.x || now.y != laidOutAt.y) {  // moved by the game
        anchoredPosition.change({now.x - anchor.x, now.y - anchor.y});
        laidOutAt = now;
        return;
    }
    const vector2 wanted = anchor + anchoredPosition();
    if (wanted.x == now.x && wanted.y == now.y) return;
    laidOutAt = {wanted.x, wanted.y, now.z};
    object().transform.setLocalPosition(laidOutAt);
}
void uiRect::settle() {
    for (auto above = object().parent(); above; above = above->parent()) {
        const auto r = above->get<uiRect>();
        if (!r) continue;
        if (!above->isActiveInScene()) r->settle();        // nobody has laid it out
        return placeIn(r->low(), r->high());
    }
    if (!object().get<::canvas>()) whole_ = size;  // the transform is the game's until it hangs on a canvas
}

template <class F> void uiRect::write(F&& change) {
    settle();  // where the game moved it to counts from the old edges
    change();
    settle();
    changed();
}
void uiRect::setPlace(places p) { write([&] { place = p; }); }
void uiRect::setAnchors(vector2 min, vector2 max) { write([&] { anchorMin.change(min); anchorMax.change(max); }); }
void uiRect::setAnchorMin(vector2 v) { setAnchors(v, anchorMax); }
void uiRect::setAnchorMax(vector2 v) { setAnchors(anchorMin, v); }
void uiRect::setPivot(vector2 v) { write([&] { pivot.change(v); }); }
void uiRect::setAnchoredPosition(vector2 v) {
    laidOutAt = object().transform.localPosition();
    anchoredPosition.change(v);
    settle();
    changed();
}
void uiRect::setSize(vector2 v) {
    if (v.x != size().x || v.y != size().y) write([&] { size.change(v); });
}
void uiRect::setWidth(float w) { setSize({w, size().y}); }
void uiRect::setHeight(float h) { setSize({size().x, h}); }
void uiRect::setPosition(vector3 p) {
    object().transform.setPosition(p);
    settle();
}

ref<canvas> uiRect::canvas() const {
    for (auto o = ref<sceneObject>(&object()); o; o = o->parent())
        if (const auto c = o->get<::canvas>(); c && !c->isElement()) return c;
    return {};
}
static ref<uiRect> partBelow(const transform& t, const std::string& name) {
    for (transform* c : t.children()) {
        if (c->object().name == name) return c->object().getOrAdd<uiRect>();
        if (const auto r = partBelow(*c, name)) return r;
    }
    return {};
}
ref<uiRect> uiRect::part(const std::string& name) const { return partBelow(object().transform, name); }
vector2 uiRect::pointInside(vector2 pixels) const {
    constexpr vector2 nowhere{1e9f, 1e9f};
    const auto on = canvas();
    const auto line = on ? ui().rayThrough(*on, pixels) : std::nullopt;
    if (!line) return nowhere;
    const transform& t = object().transform;
    const vector3 across = cross(t.world().x, t.world().y);
    const float steep = dot(across, line->direction);
    if (steep == 0) return nowhere;
    const vector3 p = t.pointToLocal(line->at(dot(across, t.position() - line->origin) / steep));
    return {p.x, p.y};
}
bool uiRect::contains(vector2 pixels) const {
    const vector2 p = pointInside(pixels);
    return uiSheet::area{low(), high()}.contains(p);
}

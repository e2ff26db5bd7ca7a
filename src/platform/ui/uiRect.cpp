/*
 * Works out an element's size and local position from its parent's edges, its anchors, pivot and
 * offset, and adopts moves that the game made on the transform itself. `placeIn` does the
 * arithmetic; `settle` finds the nearest rect above and calls it at once. `laidOutPosition` tells
 * the layout's own moves from the game's, so whatever moves the transform for the layout must
 * update it as well.
 */
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"

static vector2 scaledBy(vector2 a, vector2 b) { return {a.x * b.x, a.y * b.y}; }

void uiRect::created() { settle(); }

void uiRect::switchedOn() {
    object().transform.addWatcher(uiSystem::watcherIndex);
    markRelayout();
}

void uiRect::switchedOff() { markRelayout(); }

void uiRect::removedFromScene() { markRelayout(); }

void uiRect::markRelayout() {
    // The remembered canvas comes first, so an element that was taken away still marks the one on
    // which it stood.
    if (!canvas_) canvas_ = canvas();
    if (canvas_ && canvas_->displayList_) canvas_->displayList_->needsLayout = true;
}

void uiRect::markRedraw() {
    markRelayout();
    if (canvas_ && canvas_->displayList_) canvas_->displayList_->needsRedraw = true;
}

static void anchorsOf(uiRect::places p, vector2& min, vector2& max, vector2& pivot) {
    // Relies on the order of the enum, three to a row from the top left: `right` is 6, so i = 5
    // gives x = 2 * 0.5 = 1 and y = 1 - 1 * 0.5 = 0.5. `custom` must not come here.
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

void uiRect::placeIn(vector2 parentLowerLeft, vector2 parentUpperRight) {
    if (place != places::custom) {
        vector2 min, max, newPivot;
        // Going back to `custom` applies the place only once; later changes of the anchors are not
        // overwritten.
        anchorsOf(std::exchange(place, places::custom), min, max, newPivot);
        anchorMin.change(min);
        anchorMax.change(max);
        pivot.change(newPivot);
    }
    // In a parent from -200 to 200, anchors 0 and 1 with a size of -20 give a span of 400 and an
    // actual size of 380; with pivot 0.5 the anchor lies at 0.
    const vector2 from = parentLowerLeft + scaledBy(parentUpperRight - parentLowerLeft, anchorMin),
                  span = scaledBy(parentUpperRight - parentLowerLeft, anchorMax() - anchorMin());
    actualSize_ = size() + span;
    const vector2 anchor = from + scaledBy(span, pivot);
    const vector3 currentPosition = object().transform.localPosition();
    if (currentPosition.x != laidOutPosition.x || currentPosition.y != laidOutPosition.y) {  // moved by the game
        // The transform wins: the offset is derived from it, and the transform itself stays
        // untouched.
        anchoredPosition.change({currentPosition.x - anchor.x, currentPosition.y - anchor.y});
        laidOutPosition = currentPosition;
        return;
    }
    const vector2 wanted = anchor + anchoredPosition();
    if (wanted.x == currentPosition.x && wanted.y == currentPosition.y) return;
    // Depth is not the layout's: z keeps its present value.
    laidOutPosition = {wanted.x, wanted.y, currentPosition.z};
    object().transform.setLocalPosition(laidOutPosition);
}

void uiRect::settle() {
    // Objects without a rect are passed over. A hidden one with a rect settles first, since its
    // edges are used next.
    for (auto above = object().parent(); above; above = above->parent()) {
        const auto r = above->get<uiRect>();
        if (!r) continue;
        if (!above->isActiveInScene()) r->settle();  // nobody has laid it out
        return placeIn(r->lowerLeft(), r->upperRight());
    }
    if (!object().get<::canvas>()) actualSize_ = size;  // on no canvas yet: it gets its size, but its transform stays as it is
}

// The second `settle` makes the actual size right as soon as a setter returns.
template <class F>
void uiRect::applyChange(F&& change) {
    settle();  // if the game has moved the transform, its position still counts from the old anchors
    change();
    settle();
    markRelayout();
}

void uiRect::setPlace(places p) {
    applyChange([&] { place = p; });
}

void uiRect::setAnchors(vector2 min, vector2 max) {
    applyChange([&] {
        anchorMin.change(min);
        anchorMax.change(max);
    });
}

void uiRect::setAnchorMin(vector2 v) { setAnchors(v, anchorMax); }

void uiRect::setAnchorMax(vector2 v) { setAnchors(anchorMin, v); }

void uiRect::setPivot(vector2 v) {
    applyChange([&] { pivot.change(v); });
}

void uiRect::setAnchoredPosition(vector2 v) {
    // Declares the present position as laid out; otherwise a move by the game would count as newer
    // and replace `v`.
    laidOutPosition = object().transform.localPosition();
    anchoredPosition.change(v);
    settle();
    markRelayout();
}

void uiRect::setSize(vector2 v) {
    if (v.x != size().x || v.y != size().y) applyChange([&] { size.change(v); });
}

void uiRect::setWidth(float w) { setSize({w, size().y}); }

void uiRect::setHeight(float h) { setSize({size().x, h}); }

void uiRect::setPosition(vector3 p) {
    object().transform.setPosition(p);
    // Finds the transform away from `laidOutPosition` and derives the anchored position from it,
    // if there is a rect above.
    settle();
}

ref<canvas> uiRect::canvas() const {
    for (auto o = ref<sceneObject>(&object()); o; o = o->parent())
        if (const auto c = o->get<::canvas>(); c && !c->isNested()) return c;
    return {};
}

static ref<uiRect> partBelow(const transform& t, const std::string& name) {
    // Searches everything below one child before the next, so a deep match in an earlier branch
    // comes before a direct child further on. A match without a rect gets one.
    for (transform* c : t.children()) {
        if (c->object().name == name) return c->object().getOrAdd<uiRect>();
        if (const auto r = partBelow(*c, name)) return r;
    }
    return {};
}

ref<uiRect> uiRect::part(const std::string& name) const { return partBelow(object().transform, name); }

vector2 uiRect::localPoint(vector2 pixels) const {
    constexpr vector2 nowhere{1e9f, 1e9f};
    const auto parentCanvas = canvas();
    const auto pixelRay = parentCanvas ? ui().rayThrough(*parentCanvas, pixels) : std::nullopt;
    if (!pixelRay) return nowhere;
    const transform& t = object().transform;
    // Need not have length 1, as it stands both above and below the fraction line.
    const vector3 normal = cross(t.pose().xAxis, t.pose().yAxis);
    const float denominator = dot(normal, pixelRay->direction);
    if (denominator == 0) return nowhere;
    // Where the ray through the pixel meets the element's plane, so turned and scaled elements
    // work as well.
    const vector3 p = t.pointToLocal(pixelRay->at(dot(normal, t.position() - pixelRay->origin) / denominator));
    return {p.x, p.y};
}

bool uiRect::contains(vector2 pixels) const {
    const vector2 p = localPoint(pixels);
    return uiDisplayList::area{lowerLeft(), upperRight()}.contains(p);
}

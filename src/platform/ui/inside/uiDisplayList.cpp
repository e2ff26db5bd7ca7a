/*
 * Flattens the tree of objects under a canvas into a list, from back to front, of what can be seen
 * or touched, and paints that list as quads. The walk down the tree hands each object a copy of
 * its parent's context (axes, edges, tint, clip), so what an object changes reaches its
 * descendants but not its siblings. A new layout is compared with the one before it, and a
 * difference asks for a redraw. Drawing then paints the changed elements and copies the earlier
 * quads of the others. Elements hold bare pointers, so the list has to be rebuilt before use once
 * an object has gone.
 */
#include "platform/ui/inside/uiDisplayList.h"
#include "platform/reflection/tables.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiPainter.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiLayout.h"
#include "platform/ui/uiScrollView.h"

namespace {
// Bits, as one component may play several roles: a control that overrides a pointer callback has
// 32 + 128 = 160.
enum roles : unsigned {
    none = 0,
    isRect = 1,
    isGraphic = 2,
    isGroup = 4,
    isLayout = 8,
    isScrollView = 16,
    isControl = 32,
    isCanvas = 64,
    isPointerHandler = 128
};
}

// Asks reflection once for each class and keeps the answer, since this runs for the components of
// every object laid out.
static unsigned rolesOf(const component& c) {
    static std::unordered_map<const classInfo*, unsigned> rolesByType;
    const classInfo& t = c.type();
    const auto i = rolesByType.find(&t);
    if (i != rolesByType.end()) return i->second;
    const auto roleIf = [&t](const classInfo& is, unsigned r) { return t.is(is) ? r : 0u; };
    unsigned r = roleIf(classOf<uiRect>(), isRect) | roleIf(classOf<uiGraphic>(), isGraphic) | roleIf(classOf<uiGroup>(), isGroup)
            | roleIf(classOf<uiLayout>(), isLayout) | roleIf(classOf<uiScrollView>(), isScrollView)
            | roleIf(classOf<uiControl>(), isControl) | roleIf(classOf<canvas>(), isCanvas);
    // Relies on the pointer's callbacks standing together in the enum, from pointerEntered to
    // wheelTurned.
    for (int k = static_cast<int>(callbackKind::pointerEntered); k <= static_cast<int>(callbackKind::wheelTurned); ++k)
        if (t.overridesCallback(static_cast<callbackKind>(k))) r |= isPointerHandler;
    return rolesByType[&t] = r;
}

// The rect and the root canvas count even when disabled, the other parts only while enabled. Of
// several with the same role, the last one stays.
uiParts::uiParts(const sceneObject& o) {
    for (component* c : o.components()) {
        const unsigned role = rolesOf(*c);
        if (role == none) continue;
        if (role & isRect) rect = static_cast<uiRect*>(c);
        if (role & isCanvas && !static_cast<canvas*>(c)->isNested()) rootCanvas = static_cast<canvas*>(c);
        if (!c->isEnabled()) continue;
        if (role & isGroup) group = static_cast<uiGroup*>(c);
        if (role & isLayout) layout = static_cast<uiLayout*>(c);
        if (role & isScrollView) scrollView = static_cast<uiScrollView*>(c);
        if (role & isControl) control = static_cast<uiControl*>(c);
        if (role & isPointerHandler) hasPointerCallback = true;
    }
}

// Solves d = xAxis * p.x + yAxis * p.y for p, which is the point in the element's own frame. With
// axes {2, 0} and {0, 2}, d = {4, 2} gives a determinant of 4 and p = {2, 1}. The low edges belong
// to it and the high ones don't, so neighbours that touch never share a point.
bool uiDisplayList::element::contains(vector2 point) const {
    const vector2 d = point - origin;
    const float determinant = xAxis.x * yAxis.y - xAxis.y * yAxis.x;
    if (determinant == 0) return false;  // flat
    const vector2 p{(d.x * yAxis.y - d.y * yAxis.x) / determinant, (xAxis.x * d.y - xAxis.y * d.x) / determinant};
    return p.x >= low.x && p.y >= low.y && p.x < high.x && p.y < high.y;
}

// Areas that lie apart give an empty one, not a reversed one: 0 to 10 and 20 to 30 become 20 to
// 20, which contains nothing.
uiDisplayList::area uiDisplayList::area::intersection(const area& a) const {
    const vector2 from{std::max(a.low.x, low.x), std::max(a.low.y, low.y)};
    return {from, {std::max(from.x, std::min(a.high.x, high.x)), std::max(from.y, std::min(a.high.y, high.y))}};
}

/// Lists an object's own graphics; tints, locks and clips what hangs below.
void uiDisplayList::addElements(transform& t, const uiParts& p, layoutContext& context) {
    if (p.group) {
        context.tint.a *= p.group->alpha;
        // a shorter rest would only flicker
        const bool looksLocked = !p.group->interactable || (p.group->isResting() && p.group->restsFor > 0.5f);
        // Once locked from above, a group further down can't unlock it.
        context.looksUsable = context.looksUsable && !looksLocked;
        context.takesPointer = context.takesPointer && p.group->takesPointer;
    }
    if (p.control) p.control->updateShade(context.looksUsable);
    // Copied before the context changes below, so a control's own graphics escape the fading meant
    // for its children, and a scroll view's own graphics aren't cut by its own clip.
    element e{p.rect, nullptr, context.origin, context.xAxis, context.yAxis, context.rectArea.low, context.rectArea.high, context.tint,
            context.clipIndex, context.takesPointer};
    for (component* c : t.object().components()) {
        if (!(rolesOf(*c) & isGraphic) || !c->isEnabled()) continue;
        auto& g = static_cast<uiGraphic&>(*c);
        e.graphic = &g;
        e.tint = {context.tint.r * g.shade_.r, context.tint.g * g.shade_.g, context.tint.b * g.shade_.b, context.tint.a * g.shade_.a};
        e.takesPointer = context.takesPointer && (g.takesPointer || p.hasPointerCallback);
        elements.push_back(e);
    }
    // Without a graphic, it still needs an entry for the pointer to find it.
    if (!e.graphic && p.hasPointerCallback && context.takesPointer) elements.push_back(e);
    if (p.control && !(context.looksUsable && p.control->interactable))
        context.tint.a *= p.control->disabledShade.a;  // its caption fades with it
    if (!p.scrollView) return;
    // All four corners count, as the view may be turned. The clip is the upright box around them:
    // a square from -1 to 1 turned by 45 degrees clips at about -1.41 to 1.41.
    const vector2 corners[] = {context.toCanvas(context.rectArea.low), context.toCanvas(context.rectArea.high),
            context.toCanvas({context.rectArea.low.x, context.rectArea.high.y}),
            context.toCanvas({context.rectArea.high.x, context.rectArea.low.y})};
    vector2 low = corners[0], high = corners[0];
    for (vector2 c : corners) low = {std::min(low.x, c.x), std::min(low.y, c.y)}, high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    // Already cut by the clip around it, so testing one clip is enough however deeply views are
    // nested.
    clips.push_back(area{low, high}.intersection(clips[context.clipIndex]));
    context.clipIndex = static_cast<int>(clips.size()) - 1;
}

void uiDisplayList::layOut(transform& t, const layoutContext& above) {
    const uiParts p(t.object());
    const bool isRoot = p.rootCanvas == &canvas_;
    if (p.rootCanvas && !isRoot) return;  // a canvas of its own, hung here later: it lays itself out
    layoutContext context = above;
    if (p.rect) {
        uiRect& r = *p.rect;
        r.canvas_ = &canvas_;
        if (!isRoot) r.placeIn(above.rectArea.low, above.rectArea.high);
        if (p.layout) {
            p.layout->layOutChildren();
            // Placed again after its children, and before its edges are read for them below.
            if (!isRoot && p.layout->fitsChildren) r.placeIn(above.rectArea.low, above.rectArea.high);
        }
        context.rectArea = {r.lowerLeft(), r.upperRight()};
    }
    if (!isRoot) {
        // Only x and y of the turned axes are kept, so a turn about the vertical axis narrows it:
        // at 60 degrees, to half its width.
        const vector3 position = t.localPosition(), scale = t.localScale(), x = t.localRotation() * vector3{scale.x, 0, 0},
                      y = t.localRotation() * vector3{0, scale.y, 0};
        context.origin = above.toCanvas({position.x, position.y});
        context.xAxis = above.xAxis * x.x + above.yAxis * x.y;
        context.yAxis = above.xAxis * y.x + above.yAxis * y.y;
    }
    if (p.rect) addElements(t, p, context);
    for (transform* child : t.children())
        if (child->object().isActiveInScene()) layOut(*child, context);
}

// Swapping keeps the last layout for the comparison. Clip 0 is practically endless and stands for
// no clip. A redraw already asked for is never taken back here.
void uiDisplayList::updateLayout() {
    needsLayout = false;
    std::swap(elements, elementsBefore_);
    std::swap(clips, clipsBefore_);
    elements.clear();
    clips.assign(1, {{-1e9f, -1e9f}, {1e9f, 1e9f}});
    layOut(canvas_.object().transform, {});
    needsRedraw = needsRedraw || elements != elementsBefore_ || clips != clipsBefore_;
}

void uiDisplayList::draw(const matrix4& toClip, float pixelsPerUnit, vector2 pixelOfOrigin) {
    if (needsLayout) updateLayout();  // amid a frame, for a saved game's picture: the old layout may hold what has gone
    if (pixelsPerUnit <= 0) pixelsPerUnit = pixelsPerUnit_;
    needsRedraw = needsRedraw || pixelsPerUnit != pixelsPerUnit_ || atlasGeneration_ != font::atlasGeneration();
    for (int tries = 0; needsRedraw && tries < 3; ++tries) {  // new letters may leave no room for those before them
        // Painting depends on all three, so no earlier quads can be reused. A new origin by itself
        // doesn't start a redraw.
        if (pixelsPerUnit != pixelsPerUnit_ || !(pixelOfOrigin == pixelOfOrigin_) || atlasGeneration_ != font::atlasGeneration())
            drawings_.clear();
        pixelsPerUnit_ = pixelsPerUnit, pixelOfOrigin_ = pixelOfOrigin, atlasGeneration_ = font::atlasGeneration();
        std::swap(quads_, quadsBefore_);
        quads_.clear();
        // Drawings are matched by position: an element inserted at 3 has those behind it painted
        // anew as well. Added entries have a null rect, which equals no listed element, so they
        // are painted.
        drawings_.resize(elements.size());
        for (std::size_t i = 0; i < elements.size(); ++i) {
            const element& e = elements[i];
            drawing& d = drawings_[i];
            const int first = quads_.count();
            // The range still refers to the quads of the last pass, so it may only be overwritten
            // after this copy.
            if (d.drawnElement == e && d.clip == clips[e.clipIndex] && !(e.graphic && e.graphic->needsRedraw_))
                quads_.append(quadsBefore_, d.firstQuad, d.endQuad);
            else {
                d.drawnElement = e, d.clip = clips[e.clipIndex];
                // What is fully transparent gets an empty range and keeps its needsRedraw_ mark
                // until it is painted.
                if (e.graphic && e.tint.a > 0 && e.graphic->color().a > 0) {
                    e.graphic->needsRedraw_ = false;
                    uiPainter p(quads_, e, d.clip, pixelsPerUnit, pixelOfOrigin);
                    e.graphic->paint(p);
                }
            }
            d.firstQuad = first, d.endQuad = quads_.count();
        }
        // If painting changed the atlas, quads made earlier in this pass may be stale, so another
        // pass follows. After the third, the flag stays up for the next call.
        needsRedraw = atlasGeneration_ != font::atlasGeneration();
    }
    quads_.draw(toClip);
}

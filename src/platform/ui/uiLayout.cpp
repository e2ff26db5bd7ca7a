/*
 * Measures and places the children of a layout, and lets its own size follow them if asked.
 * `layOutChildren` gathers the active children and hands them to `arrange`, which calls
 * `resizeAndMeasure` and then `placeChild` for each. Measuring a child that is itself a fitting
 * layout lays that one out first, so sizes come from the inside out. Rects are written directly
 * here, since their setters would settle them and mark the canvas for yet another layout.
 */
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiGridLayout.h"
#include "platform/ui/uiListLayout.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiText.h"

void uiLayout::created() { object().getOrAdd<uiRect>(); }

void uiLayout::switchedOn() { object().get<uiRect>()->markRelayout(); }

void uiLayout::switchedOff() { object().get<uiRect>()->markRelayout(); }

void uiLayout::rebuildNow() {
    object().get<uiRect>()->markRelayout();
    ui().layOut();
}

void uiLayout::placeChild(uiRect& child, vector2 corner) const {
    // Turns a corner counted downwards into the pivot's offset, y up, from the parent's top left,
    // where `resizeAndMeasure` must have put the anchors. A child of 100 x 40 with pivot 0.5,
    // paddings of 10 and corner (0, 48) comes to (60, -78).
    const vector2 at{padding.left + corner.x + child.actualSize_.x * child.pivot().x,
            -padding.top - corner.y - child.actualSize_.y * (1 - child.pivot().y)};
    if (child.anchoredPosition().x != at.x || child.anchoredPosition().y != at.y) child.anchoredPosition.change(at);
    // Without this, `placeIn` would take a differing transform for a move by the game and
    // overwrite the offset just set.
    child.laidOutPosition = child.object().transform.localPosition();  // the layout holds, wherever the game moved it
}

vector2 uiLayout::resizeAndMeasure(uiRect& child, float width, float height) {
    // A growing text is measured within its limits; a width that is asked for replaces its own
    // limit.
    if (const auto text = child.object().get<uiText>(); text && text->growsTo().y > 0) {
        const vector2 maxSize = child.actualSize_ = {width > 0 ? width : text->growsTo().x, text->growsTo().y},
                      needed = text->preferredSize();
        child.actualSize_ = {
                std::min(needed.x + 1, maxSize.x), std::min(needed.y, maxSize.y)};  // a unit more, or rounding would break its lines anew
    }
    // With both anchors in one corner the span between them is zero, so `size` and the actual size
    // are the same.
    const vector2 corner{0, 1}, wanted{width > 0 ? width : child.actualSize_.x, height > 0 ? height : child.actualSize_.y};
    child.anchorMin.change(corner);
    child.anchorMax.change(corner);
    child.size.change(wanted);
    child.actualSize_ = wanted;
    // May change the child's size once more, which is why the answer is read from the child and
    // not from `wanted`.
    if (const uiParts p(child.object()); p.layout && p.layout->fitsChildren) p.layout->layOutChildren();
    return child.actualSize_;
}

void uiLayout::layOutChildren() {
    childBuffer_.clear();
    for (transform* t : object().transform.children())
        if (t->object().isActiveInScene())
            if (const uiParts p(t->object()); p.rect) childBuffer_.push_back(p.rect);
    uiRect& r = *uiParts(object()).rect;
    const vector2 totalPadding{padding.left + padding.right, padding.top + padding.bottom},
            usedSize = arrange(childBuffer_, r.actualSize_ - totalPadding);
    if (!fitsChildren) return;
    // A negative answer from `arrange` keeps the present size on that axis.
    const vector2 fullSize{usedSize.x >= 0 ? usedSize.x + totalPadding.x : r.actualSize_.x,
            usedSize.y >= 0 ? usedSize.y + totalPadding.y : r.actualSize_.y};
    if (fullSize == r.actualSize_) return;
    // Only the difference is added, as `size` leaves out the span between the anchors: size 20
    // with a span of 300 is 320, and to reach 400 it becomes 100.
    r.size.change(r.size() + fullSize - r.actualSize_);
    r.actualSize_ = fullSize;
    arrange(childBuffer_, fullSize - totalPadding);  // who stands in the middle counts from the new edges
}

/// What a thumb presses, alone or in a row; columns inside care for their own.
static bool isTouchable(const uiRect& r) {
    const auto ownLayout = r.object().get<uiLayout>();
    const auto row = r.object().get<uiListLayout>();
    // a bar only shows
    return (!ownLayout || (row && row->isRow))
            && std::ranges::any_of(r.object().allBelow<uiControl>(), [](const auto& control) { return control->isEnabled(); });
}

/// On a phone entries grow, and a column that gets too long, unless it scrolls, is split up. Answers how many stand in each.
int uiListLayout::fitEntriesPerColumn(const std::vector<uiRect*>& children) const {
    const int count = static_cast<int>(children.size());
    // Answering the full count means a single column. An empty list leaves here too, with 0.
    const auto parentCanvas = isRow || sharesRoom || !isTouchPlatform() ? nullptr : object().get<uiRect>()->canvas();
    if (!parentCanvas || parentCanvas->kind == canvas::kinds::world || parentCanvas->steeredBy > 0
            || std::ranges::none_of(children, [](const uiRect* c) { return isTouchable(*c); }))
        return count;
    // Brings 0.68 of the canvas height into the list's own units.
    const float pixelsPerUnit = object().transform.worldScale().y,
                maxLength = 0.68f * parentCanvas->size().y * parentCanvas->scale() / pixelsPerUnit;
    float length = 0;
    // Measuring also resizes: touchable entries grow here, and `arrange` later passes a height of
    // 0, which keeps what they have unless they are growing texts.
    for (uiRect* c : children)
        length += spacing.y + resizeAndMeasure(*c, 0, isTouchable(*c) ? std::max(c->height(), minTouchSize() / pixelsPerUnit) : 0).y;
    const bool isSingleColumn = object().getAbove<uiScrollView>()
            || std::ranges::any_of(children, [](const uiRect* c) { return bool(c->object().get<uiLayout>()); });
    const int columns = isSingleColumn ? 1 : std::max(static_cast<int>(std::ceil(length / maxLength)), 1);
    // Rounds up, so the last column may be shorter: 7 entries in 3 columns give 3, 3 and 1.
    return (count + columns - 1) / columns;
}

vector2 uiListLayout::arrange(const std::vector<uiRect*>& children, vector2 space) const {
    const float gap = isRow ? spacing.x : spacing.y, count = static_cast<float>(children.size());
    // Three children in 320 with gaps of 10 get (320 - 20) / 3 = 100 each. Without children this
    // value and a `perColumn` of 0 go unused, as the loop does not run.
    const float childLength = sharesRoom ? std::max((isRow ? space.x : space.y) - gap * (count - 1), 0.f) / count : 0;
    const int perColumn = fitEntriesPerColumn(children), childCount = static_cast<int>(children.size());
    // Once split into columns, entries keep their own width instead of being stretched.
    const float crossSize = alignment == alignments::stretched && perColumn == childCount ? (isRow ? space.y : space.x) : 0;
    float offset = 0, length = 0, columnOffset = 0, columnBreadth = 0;
    for (int i = 0; i < childCount; ++i) {
        // The next column starts beyond the broadest entry of the last one.
        if (i && i % perColumn == 0) columnOffset += columnBreadth + spacing.x, offset = columnBreadth = 0;
        uiRect* c = children[i];
        const vector2 size = isRow ? resizeAndMeasure(*c, childLength, crossSize) : resizeAndMeasure(*c, crossSize, childLength);
        const float freeSpace = isRow ? space.y - size.y : space.x - size.x;
        const float crossOffset = perColumn < childCount ? columnOffset
                : alignment == alignments::middle        ? freeSpace / 2
                : alignment == alignments::end           ? freeSpace
                                                         : 0;
        placeChild(*c, isRow ? vector2{offset, crossOffset} : vector2{crossOffset, offset});
        offset += (isRow ? size.x : size.y) + gap;
        // `offset` already holds the gap after this child, which does not count at the end; the
        // longest column decides.
        length = std::max(length, offset - gap);
        columnBreadth = std::max(columnBreadth, isRow ? size.y : size.x);
    }
    // Stretched children took their breadth from the list, so it need not follow them, unless they
    // stick out by more than half a unit.
    const float breadth = alignment != alignments::stretched || columnOffset + columnBreadth > (isRow ? space.y : space.x) + 0.5f
            ? columnOffset + columnBreadth
            : -1;
    return isRow ? vector2{length, breadth} : vector2{breadth, length};
}

vector2 uiGridLayout::arrange(const std::vector<uiRect*>& children, vector2 space) const {
    // Each column but the last brings a gap, so one is added to the space: 316 with cells of 100
    // and gaps of 8 gives 324.01 / 108, thus 3.
    const int fittingColumns = toInt((space.x + spacing.x + 0.01f) / std::max(cellSize.x + spacing.x, 1.f)),
              columnCount = std::max(columns > 0 ? columns : fittingColumns, 1);
    for (int i = 0; i < static_cast<int>(children.size()); ++i) {
        resizeAndMeasure(*children[i], cellSize.x, cellSize.y);
        placeChild(*children[i], {(i % columnCount) * (cellSize.x + spacing.x), (i / columnCount) * (cellSize.y + spacing.y)});
    }
    const int rows = (static_cast<int>(children.size()) + columnCount - 1) / columnCount;
    // The width stays as it is. Five cells of height 100 in 3 columns make 2 rows: 2 * 108 - 8 =
    // 208. Without cells, the gap taken off would go below 0.
    return {-1, std::max(rows * (cellSize.y + spacing.y) - spacing.y, 0.f)};
}

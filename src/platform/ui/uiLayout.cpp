#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiGridLayout.h"
#include "platform/ui/uiListLayout.h"

void uiLayout::created() { object().getOrAdd<uiRect>(); }
void uiLayout::switchedOn() { object().get<uiRect>()->changed(); }
void uiLayout::switchedOff() { object().get<uiRect>()->changed(); }
void uiLayout::rebuildNow() {
    object().get<uiRect>()->changed();
    ui().layOut();
}

void uiLayout::put(uiRect& child, vector2 corner) const {
    const vector2 at{padding.left + corner.x + child.whole_.x * child.pivot().x, -padding.top - corner.y - child.whole_.y * (1 - child.pivot().y)};
    if (child.anchoredPosition().x != at.x || child.anchoredPosition().y != at.y) child.anchoredPosition.change(at);
    child.laidOutAt = child.object().transform.localPosition();  // the layout holds, wherever the game moved it
}
vector2 uiLayout::sized(uiRect& child, float width, float height) {
    const vector2 corner{0, 1}, wanted{width > 0 ? width : child.whole_.x, height > 0 ? height : child.whole_.y};
    child.anchorMin.change(corner);
    child.anchorMax.change(corner);
    child.size.change(wanted);
    child.whole_ = wanted;
    if (const uiParts p(child.object()); p.layout && p.layout->fitsChildren) p.layout->apply();
    return child.whole_;
}
void uiLayout::apply() {
    children_.clear();
    for (transform* t : object().transform.children())
        if (t->object().isActiveInScene()) if (const uiParts p(t->object()); p.rect) children_.push_back(p.rect);
    uiRect& r = *uiParts(object()).rect;
    const vector2 edges{padding.left + padding.right, padding.top + padding.bottom}, used = arrange(children_, r.whole_ - edges);
    if (!fitsChildren) return;
    const vector2 whole{used.x >= 0 ? used.x + edges.x : r.whole_.x, used.y >= 0 ? used.y + edges.y : r.whole_.y};
    r.size.change(r.size() + whole - r.whole_);
    r.whole_ = whole;
}

vector2 uiListLayout::arrange(const std::vector<uiRect*>& children, vector2 room) const {
    const float gap = isRow ? spacing.x : spacing.y, count = static_cast<float>(children.size());
    const float share = sharesRoom ? std::max((isRow ? room.x : room.y) - gap * (count - 1), 0.f) / count : 0;
    const float across = alignment == alignments::stretched ? (isRow ? room.y : room.x) : 0;
    float pen = 0;
    for (uiRect* c : children) {
        const vector2 size = isRow ? sized(*c, share, across) : sized(*c, across, share);
        const float free = isRow ? room.y - size.y : room.x - size.x;
        const float aside = alignment == alignments::middle ? free / 2 : alignment == alignments::end ? free : 0;
        put(*c, isRow ? vector2{pen, aside} : vector2{aside, pen});
        pen += (isRow ? size.x : size.y) + gap;
    }
    const float length = std::max(pen - gap, 0.f);
    return isRow ? vector2{length, -1} : vector2{-1, length};
}

vector2 uiGridLayout::arrange(const std::vector<uiRect*>& children, vector2 room) const {
    const int fitting = toInt((room.x + spacing.x + 0.01f) / std::max(cellSize.x + spacing.x, 1.f)), across = std::max(columns > 0 ? columns : fitting, 1);
    for (int i = 0; i < static_cast<int>(children.size()); ++i) {
        sized(*children[i], cellSize.x, cellSize.y);
        put(*children[i], {(i % across) * (cellSize.x + spacing.x), (i / across) * (cellSize.y + spacing.y)});
    }
    const int rows = (static_cast<int>(children.size()) + across - 1) / across;
    return {-1, std::max(rows * (cellSize.y + spacing.y) - spacing.y, 0.f)};
}

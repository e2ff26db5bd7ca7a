#include "platform/ui/canvas.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/ui/inside/uiSystem.h"

void canvas::created() {
    rect_ = object().getOrAdd<uiRect>();
    if (object().parent() && object().parent()->getAbove<canvas>()) return;
    displayList_ = std::make_shared<uiDisplayList>(*this);
    updateRootRect();
}

void canvas::switchedOn() {
    if (displayList_) ui().add(*this);
}

void canvas::switchedOff() {
    if (displayList_) ui().remove(*this);
}

void canvas::setKind(kinds k) {
    kind.change(k);
    updateRootRect();
}

void canvas::setDrawnBy(ref<::camera> c) {
    drawnBy.change(c);
    updateRootRect();
}

void canvas::setReferenceResolution(vector2 v) {
    referenceResolution.change(v);
    updateRootRect();
}

vector2 canvas::pixelSize() const {
    if (kind != kinds::camera) return screenSize();
    const auto c = ui().cameraOf(*this);
    return c ? c->pixelSize() : screenSize();
}

float canvas::scale() const {
    if (isNested())
        if (const auto outer = rect_->canvas()) return outer->scale();
    const vector2 wanted = referenceResolution, have = pixelSize();
    if (kind == kinds::world || wanted.x <= 0 || wanted.y <= 0) return 1;
    const float s = std::min(have.x / wanted.x, have.y / wanted.y);
    return s > 0 ? s : 1;  // a minimised window has no size
}

vector2 canvas::size() const {
    if (isNested()) return rect_->actualSize();
    if (kind == kinds::world) return rect_ ? rect_->size() : vector2{};
    return pixelSize() / scale();
}

void canvas::updateRootRect() {
    if (!displayList_) return;
    transform& t = object().transform;
    uiRect& r = *rect_;
    const vector2 newSize = size();
    if (r.actualSize_.x != newSize.x || r.actualSize_.y != newSize.y) {
        r.size.change(newSize);
        r.actualSize_ = newSize;
        displayList_->needsLayout = displayList_->needsRedraw = true;
    }
    if (kind == kinds::world) return;
    vector2 center = pixelSize() * 0.5f;
    if (const auto c = kind == kinds::camera ? ui().cameraOf(*this) : ref<::camera>(); c && c->drawsToScreen())
        center += {c->viewport.x * screenSize().x, c->viewport.y * screenSize().y};
    const vector3 position{center.x, center.y, 0}, s = vector3::one * scale();
    t.setFollowsParent(false);
    if (!(t.localPosition() == position) || !(t.localScale() == s) || !(t.localRotation() == rotation::identity)) {
        r.pivot.change({0.5f, 0.5f});
        t.setLocalPose(position, {});
        t.setLocalScale(s);
        displayList_->needsRedraw = true;
    }
}

void canvas::rebuildNow() { ui().layOut(); }

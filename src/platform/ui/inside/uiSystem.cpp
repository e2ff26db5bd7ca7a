#include "platform/ui/inside/uiSystem.h"
#include "platform/graphics/frustum.h"
#include "platform/graphics/screen.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/pointing.h"

uiSystem& ui() {
    static uiSystem s;
    return s;
}

uiSystem::uiSystem() {
    for (int i = 0; i < 10; ++i) fingers_.emplace_back(i);
    world().install(*this);
    addOverlay(*this);
}

void uiSystem::add(canvas& c) { canvases_.add(c); }

void uiSystem::remove(canvas& c) { canvases_.remove(c); }

void uiSystem::sceneCleared() { selectElement({}); }

void uiSystem::layOut() {
    for (const ref<transform>& t : world().takeMovedTransforms(watcherIndex)) {
        if (!t || !t->object().isActiveInScene()) continue;  // told when it appears
        t->pose();                                           // read, so that it is told again when it moves on
        const auto rect = t->object().get<uiRect>();
        if (!rect) continue;
        rect->markRelayout();
        if (rect->canvas_ && t->isSameOrBelow(&rect->canvas_->object().transform)) continue;
        rect->canvas_ = {};  // it has left that one
        rect->markRelayout();
    }
    const bool resized = !(screenSize_ == screenSize());
    screenSize_ = screenSize();
    for (canvas& c : canvases_) {
        if (resized || c.kind != canvas::kinds::overlay) c.updateRootRect();
        if (c.displayList_->needsLayout) c.displayList_->updateLayout();
    }
}

bool isDrawingToScreen(const ref<camera>& c) { return c && c->isEnabled() && c->object().isActiveInScene() && c->drawsToScreen(); }

static bool isInViewport(const camera& c, vector2 screenPoint) {
    const vector2 low{c.viewport.x * screenSize().x, c.viewport.y * screenSize().y};
    return uiDisplayList::area{low, low + c.pixelSize()}.contains(screenPoint);
}

ref<camera> uiSystem::cameraOf(const canvas& c) {
    if (c.drawnBy()) return c.drawnBy;
    if (isDrawingToScreen(mainCamera_)) return mainCamera_;
    const auto all = world().all<camera>();
    const auto found = std::ranges::find_if(all, isDrawingToScreen);
    return mainCamera_ = found == all.end() ? ref<camera>() : *found;
}

std::optional<ray> uiSystem::rayThrough(const canvas& c, vector2 screenPoint) {
    if (c.kind == canvas::kinds::overlay) return ray{{screenPoint.x, screenPoint.y, 0}, vector3::forward};
    const auto from = cameraOf(c);
    if (!isDrawingToScreen(from)) return std::nullopt;
    if (c.kind == canvas::kinds::world) return from->screenRay(screenPoint);
    if (!isInViewport(*from, screenPoint)) return std::nullopt;
    return ray{{screenPoint.x, screenPoint.y, 0}, vector3::forward};
}

const std::vector<canvas*>& uiSystem::canvasesFrontToBack(std::optional<canvas::kinds> onlyKind) {
    const auto isBefore = [this](canvas* a, canvas* b) {
        if (a->kind() != b->kind()) return a->kind() < b->kind();
        if (a->kind == canvas::kinds::camera)
            if (const auto x = cameraOf(*a), y = cameraOf(*b); x && y && x->drawOrder != y->drawOrder) return x->drawOrder > y->drawOrder;
        if (a->kind == canvas::kinds::world && a->displayList_->cameraDistance >= 0)
            return a->displayList_->cameraDistance < b->displayList_->cameraDistance;
        return a->drawOrder > b->drawOrder;
    };
    sortedCanvases_.clear();
    for (std::size_t i = canvases_.slotCount(); i--;) {
        canvas* c = canvases_[i];
        if (!c || (onlyKind && c->kind != *onlyKind)) continue;
        sortedCanvases_.push_back(c);
        if (c->kind != canvas::kinds::world) continue;
        const auto eye = cameraOf(*c);
        c->displayList_->cameraDistance = eye ? distance(eye->object().transform.position(), c->object().transform.position()) : -1;
    }
    for (std::size_t i = 1; i < sortedCanvases_.size(); ++i)  // few, and nearly always in order
        for (std::size_t k = i; k && isBefore(sortedCanvases_[k], sortedCanvases_[k - 1]); --k)
            std::swap(sortedCanvases_[k], sortedCanvases_[k - 1]);
    return sortedCanvases_;
}

uiDisplayList& uiSystem::displayListOf(const canvas& c) { return *c.displayList_; }

std::optional<vector2> uiSystem::canvasPoint(const canvas& c, vector2 screenPoint) {
    const auto line = rayThrough(c, screenPoint);
    if (!line || (c.kind == canvas::kinds::world && !isInViewport(*cameraOf(c), screenPoint))) return std::nullopt;
    const transform& t = c.object().transform;
    const vector3 normal = cross(t.pose().xAxis, t.pose().yAxis);
    const float denominator = dot(normal, line->direction),
                along = denominator == 0 ? -1 : dot(normal, t.position() - line->origin) / denominator;
    if (along < 0) return std::nullopt;
    const vector3 p = t.pointToLocal(line->at(along));
    return vector2{p.x, p.y};
}

/// Whether a thing that a `scenePointer` could touch lies before the canvas there, or another camera draws one over it.
/// The plate that a canvas lies on doesn't count.
bool uiSystem::isOccluded(const canvas& c, vector2 screenPoint, vector2 localPoint) {
    const auto eye = c.kind == canvas::kinds::world ? cameraOf(c) : nullptr;
    if (!eye) return false;
    for (const scenePointer& from : scenePointers) {
        const auto pointerCamera = from.object().get<camera>();
        std::array<rayHit, 32> hits;
        if (pointerCamera && pointerCamera->drawOrder > eye->drawOrder && collectHitsAt(from, screenPoint, hits) > 0) return true;
    }
    const auto pointer = eye->object().get<scenePointer>();
    if (!pointer) return false;
    const ray line = eye->screenRay(screenPoint);
    const float clearDistance = distance(line.origin, c.object().transform.pointToWorld({localPoint.x, localPoint.y, 0})) - 0.1f;
    rayHit hit;
    return clearDistance > 0
            && findSolid(line.origin, line.direction, hit, clearDistance, {pointer->layers.bits & eye->drawnLayers().bits});
}

void scenePointer::switchedOn() { ui().scenePointers.add(*this); }

void scenePointer::switchedOff() { ui().scenePointers.remove(*this); }

int uiSystem::collectHitsAt(const scenePointer& from, vector2 screenPoint, std::array<rayHit, 32>& hits) {
    const auto eye = from.object().get<camera>();
    if (!isDrawingToScreen(eye) || !isInViewport(*eye, screenPoint)) return 0;
    const ray line = eye->screenRay(screenPoint);
    const int hitCount = castRayAll(line.origin, line.direction, hits, from.farthest, {from.layers.bits & eye->drawnLayers().bits});
    return static_cast<int>(std::remove_if(hits.begin(), hits.begin() + hitCount, [](const rayHit& h) { return h.collider->isTrigger; })
            - hits.begin());
}

/// Fills the picture; its own units count from the middle.
static void drawFlat(canvas& c, uiDisplayList& displayList, vector2 pixelOfOrigin) {
    const vector2 half = c.size() * 0.5f;
    displayList.draw(matrix4::orthographic(-half.x, half.x, -half.y, half.y, -1, 1), c.scale(), pixelOfOrigin);
}

void uiSystem::drawOverScreen(vector2 size) {
    const auto& order = canvasesFrontToBack(canvas::kinds::overlay);
    for (std::size_t i = order.size(); i--;) drawFlat(*order[i], *order[i]->displayList_, size * 0.5f);
}

void uiSystem::drawOverCamera(camera& viewer) {
    const auto& order = canvasesFrontToBack(canvas::kinds::camera);
    for (std::size_t i = order.size(); i--;)
        if (cameraOf(*order[i]) == &viewer) drawFlat(*order[i], *order[i]->displayList_, viewer.pixelSize() * 0.5f);
}

/// How large a unit of a canvas in the world is seen.
static float pixelsPerUnit(const camera& viewer, const transform::worldPose& w) {
    const float depth = std::max(viewer.worldToScreen(w.position).z, viewer.nearest);
    const float halfHeight = viewer.orthographic ? viewer.orthographicSize : depth * std::tan(viewer.fieldOfView * 0.5f * degreesToRadians);
    return std::max(viewer.pixelSize().y * 0.5f / std::max(halfHeight, 1e-6f) * length(w.yAxis), 1e-3f);
}

void uiSystem::drawInWorld(camera& viewer) {
    const matrix4 worldToClip = viewer.projection() * viewer.view();
    const frustum viewFrustum(worldToClip);
    const auto& order = canvasesFrontToBack(canvas::kinds::world);
    for (std::size_t i = order.size(); i--;) {
        canvas& c = *order[i];
        if (!viewer.drawnLayers().has(c.object().layer())) continue;
        const auto& w = c.object().transform.pose();
        const float radius = length(c.size()) * std::max(length(w.xAxis), length(w.yAxis));
        if (viewFrustum.test({w.position, vector3::one * radius}) == frustum::overlap::none) continue;
        const matrix4 canvasToClip = worldToClip * matrix4::fromAxes(w.xAxis, w.yAxis, w.zAxis, w.position);
        // Letters are as large as they are seen, in steps: coming closer does not lay all out in each frame.
        c.displayList_->draw(canvasToClip,
                cameraOf(c) == &viewer ? std::exp2(std::ceil(std::log2(pixelsPerUnit(viewer, w)) * 2) * 0.5f) : 0, {});
    }
}

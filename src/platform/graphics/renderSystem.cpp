/*
 * Runs the graphics side of a frame. present() lets overlays and meshless renderers prepare,
 * updates the batches, sorts the cameras and draws them, then tells components whose visibility
 * changed. Cameras with a texture target come first, the screen's cameras share one target after
 * them, and overlays go on top of the finished picture. Materials of removed renderers wait in a
 * list here until their time is over.
 */
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/time/counters.h"
#include <SDL2/SDL_video.h>

renderSystem& rendering() { return ensureInstalled<renderSystem>(); }

void addOverlay(overlay& l) { rendering().addOverlay(l); }

void renderSystem::animate(float seconds) {
    for (renderer& r : meshlessRenderers) r.advance(seconds);
}

void renderSystem::present() {
    for (overlay* l : overlays_) l->beforeRendering();
    for (renderer& r : meshlessRenderers) r.recordPosition();
    sceneBatches.update();
    sceneBatches.clearViews();
    cameras.sortBy([](const camera& c) { return std::pair(!c.target, c.drawOrder); });  // textures first, since the others may show them
    drawCallsSoFar_ = 0;
    // Without drawing the views are still prepared, so that visibility is worked out and its
    // callbacks run.
    if (isDrawingEnabled && hasGlContext()) drawScreen();
    else
        for (const camera& c : cameras)
            if (!c.target.isLost()) prepareView(c);
    drawCalls_ = drawCallsSoFar_;
    addToCounter(drawCounter::drawCalls, drawCalls_);
    // Has to follow the cameras, whose views decide what isVisible() answers.
    notifyVisibility();
    discardRetiredMaterials();
}

void renderSystem::drawScreen() {
    const int width = screenWidth(), height = screenHeight();
    if (!screenPicture_ || screenPicture_->width() != width || screenPicture_->height() != height)
        screenPicture_ = std::make_unique<renderTarget>(width, height, 1, false);
    auto c = cameras.begin();
    // Relies on the sorting in present(): the loop stops at the first camera without a target, and
    // the second loop goes on from there.
    for (; c != cameras.end() && c->target; ++c) drawCamera(*c);
    screenTarget_ = acquireTarget(width, height);
    screenTarget_->bind();
    // glClear obeys the scissor rectangle, so one left on by a camera would keep part of the old
    // picture.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (; c != cameras.end(); ++c) drawCamera(*c);

    screenTarget_->copyTo(*screenPicture_);
    // The pointer is emptied as soon as the picture is copied, so it is set only while the
    // screen's cameras draw.
    std::exchange(screenTarget_, nullptr)->invalidate();
    screenPicture_->bind();
    // Overlays cover one another in the order of the list, not by depth.
    glDisable(GL_DEPTH_TEST);
    for (overlay* l : overlays_) l->drawOverScreen(screenSize());
    screenPicture_->copyToScreen(width, height);
    SDL_GL_SwapWindow(gameWindow());
}

void renderSystem::discardRetiredMaterials() {
    std::erase_if(retiredMaterials_, [](const retiredMaterial& r) {
        const bool isOver = r.until < gameTime().realTime;
        if (isOver) asset::discard(r.mat);
        return isOver;
    });
}

void renderSystem::retireMaterials(std::vector<ref<material>> all) {
    for (const auto& m : all) retiredMaterials_.push_back({m, gameTime().realTime + 60});
}

/// Components that ask for it learn when the first camera sees a renderer of their object, and when the last one lost it.
void renderSystem::notifyVisibility() {
    static const auto listenerTypes =
            classesOverriding(reflection::bit(callbackKind::becameVisible) | reflection::bit(callbackKind::becameHidden));
    // Entries whose component is gone are dropped before the search below.
    std::erase_if(visibilityListeners_, [](const visibilityListener& w) { return !w.listener; });
    for (const classInfo* type : listenerTypes)
        for (component& c : type->instances) {
            const auto& components = c.object().components();
            // One visible renderer on the object is enough, so several of them cause one call when
            // the first appears and one when the last is lost.
            const bool isVisible = std::any_of(components.begin(), components.end(), [](component* p) {
                const auto* r = dynamic_cast<renderer*>(p);
                return r && r->isVisible();
            });
            auto entry = std::find_if(visibilityListeners_.begin(), visibilityListeners_.end(),
                    [&](const visibilityListener& w) { return w.listener == &c; });
            // A new listener starts as hidden: it hears becameVisible first, and nothing at all
            // while it stays unseen.
            if (entry == visibilityListeners_.end()) entry = visibilityListeners_.insert(entry, {&c, false});
            if (std::exchange(entry->isVisible, isVisible) != isVisible) visibilityChanges_.push_back({&c, isVisible});
        }
    // Callbacks run only after the walk over the instances, since they may add or destroy
    // components. The listener is checked again because an earlier callback may have destroyed it.
    for (std::size_t i = 0; i < visibilityChanges_.size(); ++i)
        if (visibilityChanges_[i].listener)
            callBack(*visibilityChanges_[i].listener,
                    visibilityChanges_[i].isVisible ? callbackKind::becameVisible : callbackKind::becameHidden);
    visibilityChanges_.clear();
}

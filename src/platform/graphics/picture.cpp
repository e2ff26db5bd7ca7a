/*
 * Produces a frame: draw() prepares layers, sprites and meshes, lets the cameras draw or merely
 * look, then counts draw calls, tells components about visibility and discards expired materials.
 * drawScreen() relies on the camera order set by draw(). It collects the picture in screen_,
 * copies it to shown_ for the layers to draw over, and from there to the window.
 */
#include "platform/graphics/inside/picture.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/installed.h"
#include "platform/time/counters.h"
#include <SDL2/SDL_video.h>

pictureSystem& picture() { return installed<pictureSystem>(); }
void addToPicture(pictureLayer& l) { picture().addLayer(l); }

void pictureSystem::animate(float seconds) { for (renderer& r : sprites) r.advance(seconds); }

void pictureSystem::draw() {
    for (pictureLayer* l : layers_) l->beforePicture();
    for (renderer& r : sprites) r.follow();
    meshes.update();
    meshes.forgetSeen();
    cameras.sortBy([](const camera& c) { return std::pair(!c.target, c.drawOrder); });  // textures first, since the others may show them
    callsSoFar_ = 0;
    // Without drawing, the cameras still look(), and the visibility callbacks below run in both
    // cases.
    if (draws && cardIsThere()) drawScreen();
    else for (const camera& c : cameras) if (!c.target.isLost()) look(c);
    drawCalls_ = callsSoFar_;
    count(counted::drawCalls, drawCalls_);
    tellVisibility();
    discardRetired();
}

void pictureSystem::drawScreen() {
    const int width = screenWidth(), height = screenHeight();
    if (!shown_ || shown_->width() != width || shown_->height() != height) shown_ = std::make_unique<drawTarget>(width, height, 1, false);
    auto c = cameras.begin();
    // The sort put cameras with a target in front, so this loop stops at the first one for the
    // screen and the loop below goes on from there.
    for (; c != cameras.end() && c->target; ++c) drawCamera(*c);
    screen_ = smoothTarget(width, height);
    screen_->bind();
    // glClear respects the scissor box; one left on would clear just part of the target.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (; c != cameras.end(); ++c) drawCamera(*c);

    screen_->copyTo(*shown_);
    // screen_ is set only while the screen cameras draw and is null again from here on.
    std::exchange(screen_, nullptr)->forget();
    shown_->bind();
    glDisable(GL_DEPTH_TEST);
    for (pictureLayer* l : layers_) l->overScreen(screenSize());
    shown_->copyToScreen(width, height);
    SDL_GL_SwapWindow(gameWindow());
}

void pictureSystem::discardRetired() {
    std::erase_if(retired_, [](const retired& r) {
        // Uses real time: a material handed over at 100 s is discarded in the first frame after
        // 160 s.
        const bool over = r.until < gameTime().realTime;
        if (over) asset::discard(r.what);
        return over;
    });
}
void pictureSystem::keepForAWhile(std::vector<ref<material>> all) { for (const auto& m : all) retired_.push_back({m, gameTime().realTime + 60}); }

/// Components that ask for it learn when the first camera sees a renderer of their object, and when the last one lost it.
void pictureSystem::tellVisibility() {
    // The classes are looked up once, at the first call.
    static const auto curious = classesHearing(reflection::on(callback::becameVisible) | reflection::on(callback::becameHidden));
    std::erase_if(watchers_, [](const watcher& w) { return !w.who; });
    for (const classInfo* type : curious)
        for (component& c : type->living) {
            const auto& parts = c.object().components();
            const bool sees = std::any_of(parts.begin(), parts.end(), [](component* p) { const auto* r = dynamic_cast<renderer*>(p); return r && r->isVisible(); });
            auto known = std::find_if(watchers_.begin(), watchers_.end(), [&](const watcher& w) { return w.who == &c; });
            // A new watcher counts as unseen, so a component visible from the start hears
            // becameVisible, while a hidden one hears nothing.
            if (known == watchers_.end()) known = watchers_.insert(known, {&c, false});
            if (std::exchange(known->sees, sees) != sees) toTell_.push_back({&c, sees});
        }
    // Told only after the walk, since a callback may create or destroy components and so change
    // the lists walked above. For the same reason who is tested again before each call.
    for (std::size_t i = 0; i < toTell_.size(); ++i) if (toTell_[i].who) callBack(*toTell_[i].who, toTell_[i].sees ? callback::becameVisible : callback::becameHidden);
    toTell_.clear();
}

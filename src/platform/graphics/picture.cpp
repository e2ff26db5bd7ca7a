#include "platform/graphics/inside/picture.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include <SDL2/SDL_video.h>

pictureSystem& picture() {
    static auto& system = *[] {
        auto* made = new pictureSystem;
        world().install(*made);
        return made;
    }();
    return system;
}
void addToPicture(pictureLayer& l) { picture().addLayer(l); }

void pictureSystem::draw() {
    for (pictureLayer* l : layers_) l->beforePicture();
    if (!cardIsThere()) return;
    const int width = screenWidth(), height = screenHeight();
    if (!shown_ || shown_->width() != width || shown_->height() != height) {
        shown_ = std::make_unique<drawTarget>(width, height);
        smooth_ = std::make_unique<drawTarget>(width, height, 4);
    }
    smooth_->bind();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    smooth_->copyTo(*shown_);
    shown_->bind();
    glDisable(GL_DEPTH_TEST);
    for (pictureLayer* l : layers_) l->overScreen(screenSize());
    shown_->copyToScreen(width, height);
    SDL_GL_SwapWindow(gameWindow());
}
void pictureSystem::forgetCard() { smooth_ = nullptr, shown_ = nullptr; }

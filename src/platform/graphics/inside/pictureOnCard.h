#pragma once
#include "platform/graphics/inside/picture.h"
#include <algorithm>
#include <climits>

/// How far things are from the sun.
class shadowPicture {
public:
    explicit shadowPicture(int texels);
    textureName picture;
    frameName frame;
};

/// A part of such a picture, in texels.
struct shadowArea {
    int left = INT_MAX, bottom = INT_MAX, right = 0, top = 0;
    void include(const bounds&, const matrix4& toShadow, int texels);
};

/// The sun's shadows around one camera.
struct cameraShadows {
    explicit cameraShadows(int texels) : resting(texels), all(texels) {}
    shadowPicture resting, all;               // of what rests; with what moves drawn over it
    identity of;
    matrix4 toShadow;
    layerMask layers;
    unsigned restVersion = ~0u, version = 0, looks = 0;
    bool restIsNew = true;
    shadowArea moved, stale;                  // where something moves; where the present picture has to begin anew
};

/// What the picture keeps on the graphics card from frame to frame.
struct pictureSystem::onTheCard {
    cardBuffer scene{GL_UNIFORM_BUFFER}, objects, corners, order{GL_ELEMENT_ARRAY_BUFFER};
    layoutName spriteLayout = makeLayout();
    textureName joints = makeTexture(jointUnit, GL_NEAREST, GL_NEAREST);
    const int shadowSize = cardIsSlow() ? 1024 : 2048;
    cameraShadows* shadows = nullptr;         // in which the present camera's picture stands

    /// Its own, or those of the camera that has gone without them the longest.
    cameraShadows& shadowsOf(identity camera) {
        constexpr std::size_t most = 2;       // those who share the screen
        auto its = std::find_if(kept_.begin(), kept_.end(), [&](const auto& k) { return k->of == camera; });
        if (its == kept_.end()) {
            if (kept_.size() < most) kept_.insert(kept_.begin(), std::make_unique<cameraShadows>(shadowSize));
            its = kept_.begin();
            (*its)->of = camera, (*its)->restVersion = ~0u;
        }
        std::rotate(its, its + 1, kept_.end());    // the latest stands last
        shadows = kept_.back().get();
        return *shadows;
    }
    void send(const std::vector<scenery::four>& rows) {
        constexpr int width = batches::jointsInRow;
        bindTexture(jointUnit, joints);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, static_cast<int>(rows.size()) / width, 0, GL_RGBA, GL_FLOAT, rows.data());
    }

private:
    std::vector<std::unique_ptr<cameraShadows>> kept_;
};

/// One of this size that nobody else holds, or a new one in place of the oldest such.
template <class T, class Make> static shared<T> spare(std::vector<shared<T>>& all, int width, int height, Make&& make) {
    const auto isFree = [](const shared<T>& t) { return t.use_count() == 1; };
    for (const auto& t : all) if (isFree(t) && t->width() == width && t->height() == height) return t;
    if (const auto oldest = std::find_if(all.begin(), all.end(), isFree); all.size() > 3 && oldest != all.end()) all.erase(oldest);
    return all.emplace_back(make());
}

#pragma once
#include "platform/graphics/inside/renderSystem.h"
#include <algorithm>
#include <climits>

/// How far things are from the sun.
class shadowMap {
public:
    explicit shadowMap(int texelsPerSide);
    textureObject depthTexture;
    framebufferObject framebuffer;
};

/// A part of a shadow map, in texels.
struct shadowArea {
    int left = INT_MAX, bottom = INT_MAX, right = 0, top = 0;
    void include(const bounds&, const matrix4& toShadow, int texelsPerSide);
};

/// The sun's shadows around one camera.
struct cameraShadows {
    explicit cameraShadows(int texelsPerSide) : staticMap(texelsPerSide), fullMap(texelsPerSide) {}

    shadowMap staticMap, fullMap;  // of what rests; with what moves drawn over it
    handle cameraId;
    matrix4 toShadow;
    layerMask layers;
    unsigned staticVersion = ~0u, batchesVersion = 0, materialVersion = 0;
    bool isStaticMapOutdated = true;
    shadowArea movingArea, staleArea;  // where something moves; where `fullMap` has to begin anew
};

/// What the picture keeps on the graphics card from frame to frame.
struct renderSystem::gpuResources {
    gpuBuffer uniforms{GL_UNIFORM_BUFFER}, instances, quadVertices, quadIndices{GL_ELEMENT_ARRAY_BUFFER};
    vertexArrayObject billboardVertexArray = makeVertexArray();
    textureObject jointTexture = makeTexture(jointUnit, GL_NEAREST, GL_NEAREST);
    const int shadowTexelsPerSide = usesReducedQuality() ? 1024 : 2048;
    cameraShadows* currentShadows = nullptr;  // of the camera that is being drawn

    /// Its own, or those of the camera that has gone without them the longest.
    cameraShadows& selectShadows(handle camera) {
        constexpr std::size_t maxCameras = 2;  // those who share the screen
        auto found = std::find_if(allShadows_.begin(), allShadows_.end(), [&](const auto& k) { return k->cameraId == camera; });
        if (found == allShadows_.end()) {
            if (allShadows_.size() < maxCameras)
                allShadows_.insert(allShadows_.begin(), std::make_unique<cameraShadows>(shadowTexelsPerSide));
            found = allShadows_.begin();
            (*found)->cameraId = camera, (*found)->staticVersion = ~0u;
        }
        std::rotate(found, found + 1, allShadows_.end());  // the latest stands last
        currentShadows = allShadows_.back().get();
        return *currentShadows;
    }

    void uploadJoints(const std::vector<sceneUniforms::vec4>& texels) {
        constexpr int width = batches::texelsPerRow;
        bindTexture(jointUnit, jointTexture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, static_cast<int>(texels.size()) / width, 0, GL_RGBA, GL_FLOAT, texels.data());
    }

private:
    std::vector<std::unique_ptr<cameraShadows>> allShadows_;
};

/// A free one of this size, or a new one, which replaces the oldest free one of four.
template <class T, class Make>
static shared<T> acquire(std::vector<shared<T>>& pool, int width, int height, Make&& make) {
    const auto isFree = [](const shared<T>& t) { return t.use_count() == 1; };
    for (const auto& t : pool)
        if (isFree(t) && t->width() == width && t->height() == height) return t;
    if (const auto oldest = std::find_if(pool.begin(), pool.end(), isFree); pool.size() > 3 && oldest != pool.end()) pool.erase(oldest);
    return pool.emplace_back(make());
}

#include "platform/graphics/inside/gpuResources.h"

// The sun's shadows in one camera's picture. Those of what rests are kept; what moves is drawn over a copy of them.

/// Around what the camera looks at, in whole texels of a shadow map of any size, or the edges would crawl as it moves.
static matrix4 shadowMatrix(const transform& eye, vector3 toSun) {
    constexpr float halfSize = 28, depth = 200, step = halfSize / 32;
    const vector3 sunDirection = -toSun;
    const rotation sunOrientation = rotation::looking(sunDirection, std::fabs(sunDirection.y) > 0.99f ? vector3::forward : vector3::up);
    vector3 center = inverse(sunOrientation) * (eye.position() + eye.forward() * halfSize * 0.75f);
    center = {std::floor(center.x / step) * step, std::floor(center.y / step) * step, std::floor(center.z / step) * step};
    return matrix4::orthographic(-halfSize, halfSize, -halfSize, halfSize, -depth, depth)
            * matrix4::viewFrom(sunOrientation * center, sunOrientation);
}

shadowMap::shadowMap(int texelsPerSide) {
    depthTexture = makeTexture(shadowUnit, GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, texelsPerSide, texelsPerSide);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    framebuffer = framebufferObject(generateId(glGenFramebuffers));
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthTexture, 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
}

void shadowArea::include(const bounds& b, const matrix4& toShadow, int texelsPerSide) {
    const float* const m = toShadow.m;
    const auto edgeTexel = [&](int row, float side) {
        const float middle = m[row] * b.center.x + m[4 + row] * b.center.y + m[8 + row] * b.center.z + m[12 + row];
        const float extent = std::fabs(m[row]) * b.halfSize.x + std::fabs(m[4 + row]) * b.halfSize.y + std::fabs(m[8 + row]) * b.halfSize.z;
        return std::clamp(toInt((middle + side * extent + 1) / 2 * texelsPerSide + 2 * side), 0, texelsPerSide);
    };
    left = std::min(left, edgeTexel(0, -1)), right = std::max(right, edgeTexel(0, 1));
    bottom = std::min(bottom, edgeTexel(1, -1)), top = std::max(top, edgeTexel(1, 1));
}

void renderSystem::addSunView(const camera& c) {
    if (uniforms_.sunWay.w <= 0) return;
    uniforms_.toShadow = shadowMatrix(c.object().transform, {uniforms_.sunWay.x, uniforms_.sunWay.y, uniforms_.sunWay.z});
    sceneBatches.addView(frustum(uniforms_.toShadow), c.drawnLayers(), batches::bySun);
}

void renderSystem::prepareShadows(const camera& c) {
    staticCasters_.clear(), movingCasters_.clear();
    areShadowsUpToDate_ = true;
    if (gpu_->currentShadows && (c.clears == camera::clearing::depthOnly || c.clears == camera::clearing::nothing)) {
        // it adds to another camera's picture: a weapon in the hand stands in the same shade
        uniforms_.toShadow = gpu_->currentShadows->toShadow;
        return;
    }
    if (uniforms_.sunWay.w <= 0) return;
    const int texelsPerSide = gpu_->shadowTexelsPerSide;
    const layerMask layers = c.drawnLayers();
    shadowArea movingArea;
    for (const batches::batch* b : batchesByMaterial_) {
        if (!b->castsShadow || !b->hasMesh()) continue;
        const auto overlap = sceneBatches.cull(*b);
        if (overlap == frustum::overlap::none) continue;
        addDraw(b->isStatic() ? staticCasters_ : movingCasters_, *b, overlap);
        if (!b->isStatic()) movingArea.include(b->totalBounds, uniforms_.toShadow, texelsPerSide);
    }
    if (staticCasters_.empty() && movingCasters_.empty()) {
        uniforms_.sunWay.w = 0;
        return;
    }
    cameraShadows& s = gpu_->selectShadows(c.id());
    const bool isSameView = s.layers == layers && std::equal(std::begin(s.toShadow.m), std::end(s.toShadow.m), uniforms_.toShadow.m);
    s.isStaticMapOutdated = !isSameView || s.staticVersion != sceneBatches.staticVersion();
    areShadowsUpToDate_ =
            !s.isStaticMapOutdated && s.batchesVersion == sceneBatches.version() && s.materialVersion == material::latestVersion();
    s.layers = layers, s.toShadow = uniforms_.toShadow;
    s.staticVersion = sceneBatches.staticVersion(), s.batchesVersion = sceneBatches.version(),
    s.materialVersion = material::latestVersion();
    s.staleArea = s.isStaticMapOutdated ? shadowArea{0, 0, texelsPerSide, texelsPerSide} : s.movingArea;
    s.movingArea = movingArea;
}

void renderSystem::drawShadows() {
    const cameraShadows& s = *gpu_->currentShadows;
    const int texelsPerSide = gpu_->shadowTexelsPerSide;
    glViewport(0, 0, texelsPerSide, texelsPerSide);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);
    if (s.isStaticMapOutdated) {
        glBindFramebuffer(GL_FRAMEBUFFER, s.staticMap.framebuffer);
        glClear(GL_DEPTH_BUFFER_BIT);
        drawMeshes(staticCasters_, renderPass::shadow);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, s.fullMap.framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, s.staticMap.framebuffer);
    const shadowArea& a = s.staleArea;
    if (a.left < a.right && a.bottom < a.top)
        glBlitFramebuffer(a.left, a.bottom, a.right, a.top, a.left, a.bottom, a.right, a.top, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    drawMeshes(movingCasters_, renderPass::shadow);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

#include "platform/graphics/inside/pictureOnCard.h"

// The sun's shadows in one camera's picture. Those of what rests are kept; what moves is drawn over a copy of them.

/// Around what the camera looks at, in steps of whole texels of any card's picture, or the edges would crawl as it moves.
static matrix4 spaceOfShadows(const transform& eye, vector3 toSun) {
    constexpr float reach = 28, depth = 200, step = reach / 32;
    const vector3 way = -toSun;
    const rotation turn = rotation::looking(way, std::fabs(way.y) > 0.99f ? vector3::forward : vector3::up);
    vector3 middle = inverse(turn) * (eye.position() + eye.forward() * reach * 0.75f);
    middle = {std::floor(middle.x / step) * step, std::floor(middle.y / step) * step, std::floor(middle.z / step) * step};
    return matrix4::orthographic(-reach, reach, -reach, reach, -depth, depth) * matrix4::viewFrom(turn * middle, turn);
}

shadowPicture::shadowPicture(int texels) {
    picture = makeTexture(shadowUnit, GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, texels, texels);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    frame = frameName(newName(glGenFramebuffers));
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, picture, 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
}

void shadowArea::include(const bounds& b, const matrix4& toShadow, int texels) {
    const float* const m = toShadow.m;
    const auto place = [&](int row, float side) {
        const float middle = m[row] * b.center.x + m[4 + row] * b.center.y + m[8 + row] * b.center.z + m[12 + row];
        const float reach = std::fabs(m[row]) * b.halfSize.x + std::fabs(m[4 + row]) * b.halfSize.y + std::fabs(m[8 + row]) * b.halfSize.z;
        return std::clamp(toInt((middle + side * reach + 1) / 2 * texels + 2 * side), 0, texels);
    };
    left = std::min(left, place(0, -1)), right = std::max(right, place(0, 1));
    bottom = std::min(bottom, place(1, -1)), top = std::max(top, place(1, 1));
}

void pictureSystem::lookFromSun(const camera& c) {
    if (scenery_.sunWay.w <= 0) return;
    scenery_.toShadow = spaceOfShadows(c.object().transform, {scenery_.sunWay.x, scenery_.sunWay.y, scenery_.sunWay.z});
    meshes.lookFrom(visibleSpace(scenery_.toShadow), c.drawnLayers(), batches::bySun);
}

/// Finds what throws them.
void pictureSystem::placeShadows(const camera& c) {
    resting_.clear(), moving_.clear();
    shadowsStand_ = true;
    if (card_->shadows && (c.clears == camera::clearing::depthOnly || c.clears == camera::clearing::nothing)) {
        scenery_.toShadow = card_->shadows->toShadow;        // it adds to another camera's picture: a weapon in the hand stands in the same shade
        return;
    }
    if (scenery_.sunWay.w <= 0) return;
    const int texels = card_->shadowSize;
    const layerMask layers = c.drawnLayers();
    shadowArea moved;
    for (const batches::batch* b : order_) {
        if (!b->casts || !b->hasShape()) continue;
        const auto seen = meshes.look(*b);
        if (seen == visibleSpace::part::none) continue;
        add(b->rests() ? resting_ : moving_, *b, seen);
        if (!b->rests()) moved.include(b->whole, scenery_.toShadow, texels);
    }
    if (resting_.empty() && moving_.empty()) {
        scenery_.sunWay.w = 0;
        return;
    }
    cameraShadows& s = card_->shadowsOf(c.id());
    const bool isSameView = s.layers == layers && std::equal(std::begin(s.toShadow.m), std::end(s.toShadow.m), scenery_.toShadow.m);
    s.restIsNew = !isSameView || s.restVersion != meshes.restVersion();
    shadowsStand_ = !s.restIsNew && s.version == meshes.version() && s.looks == material::changes();
    s.layers = layers, s.toShadow = scenery_.toShadow;
    s.restVersion = meshes.restVersion(), s.version = meshes.version(), s.looks = material::changes();
    s.stale = s.restIsNew ? shadowArea{0, 0, texels, texels} : s.moved;
    s.moved = moved;
}

void pictureSystem::drawShadows() {
    const cameraShadows& s = *card_->shadows;
    const int texels = card_->shadowSize;
    glViewport(0, 0, texels, texels);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);
    if (s.restIsNew) {
        glBindFramebuffer(GL_FRAMEBUFFER, s.resting.frame);
        glClear(GL_DEPTH_BUFFER_BIT);
        drawMeshes(resting_, passes::shadow);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, s.all.frame);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, s.resting.frame);
    const shadowArea& a = s.stale;
    if (a.left < a.right && a.bottom < a.top) glBlitFramebuffer(a.left, a.bottom, a.right, a.top, a.left, a.bottom, a.right, a.top, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    drawMeshes(moving_, passes::shadow);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

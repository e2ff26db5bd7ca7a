#pragma once
#include "platform/graphics/inside/picture.h"

/// What the picture keeps on the graphics card from frame to frame.
struct pictureSystem::onTheCard {
    cardBuffer scene{GL_UNIFORM_BUFFER}, objects, corners, order{GL_ELEMENT_ARRAY_BUFFER};
    layoutName spriteLayout = makeLayout(), nothing = makeLayout();
    textureName joints;
    std::size_t ordered = 0;
    textureName shadows;
    frameName shadowFrame;
    const int shadowSize = cardIsSlow() ? 1024 : 2048;

    onTheCard() {
        GLuint n;
        glGenTextures(1, &n);
        shadows = textureName(n);
        bindTexture(shadowUnit, shadows);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, shadowSize, shadowSize);
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_LINEAR);
        for (GLenum s : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, s, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glGenFramebuffers(1, &n);
        shadowFrame = frameName(n);
        glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows, 0);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glGenTextures(1, &n);
        joints = textureName(n);
        bindTexture(jointUnit, joints);
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
    }
    void send(const std::vector<scenery::four>& rows) {
        constexpr int width = 768;
        static std::vector<scenery::four> padded;
        padded.assign(rows.begin(), rows.end());
        padded.resize((rows.size() / width + 1) * width);
        bindTexture(jointUnit, joints);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, static_cast<int>(padded.size()) / width, 0, GL_RGBA, GL_FLOAT, padded.data());
    }
};

/// One of this size that nobody else holds, or a new one in place of the oldest such.
template <class T, class Make> static std::shared_ptr<T> spare(std::vector<std::shared_ptr<T>>& all, int width, int height, Make&& make) {
    const auto isFree = [](const std::shared_ptr<T>& t) { return t.use_count() == 1; };
    for (const auto& t : all) if (isFree(t) && t->width() == width && t->height() == height) return t;
    if (const auto oldest = std::find_if(all.begin(), all.end(), isFree); all.size() > 3 && oldest != all.end()) all.erase(oldest);
    return all.emplace_back(make());
}

#pragma once
#include "platform/graphics/font.h"
#include "platform/graphics/material.h"
#include "platform/math/matrix.h"

/// Flat quads, laid out once and drawn as often as they are seen: the interface and its texts. As long as nothing is
/// added, drawing sends only the call. Plain colours and letters share a picture, so they need one call together.
///     list.clear();
///     list.addRectangle({0, 0}, {200, 40}, color::black.withAlpha(0.5f));
///     list.addText(font::named("sans"), 20, {10, 14}, "Press E", color::white);
///     list.draw(matrix4::orthographic(0, width, 0, height, -1, 1));
class quadList {
public:
    void clear();

    bool isEmpty() const { return vertices_.empty(); }

    int count() const { return static_cast<int>(vertices_.size()) / 4; }

    void append(const quadList& from, int first, int end);  ///< Those of its quads, as they are.

    /// What follows is given in a frame of its own: where its zero lies, and how long and where its axes run.
    void setFrame(vector2 origin, vector2 x = {1, 0}, vector2 y = {0, 1});
    /// What follows shows only inside, measured in the list's own frame, not the one above.
    void setClip(vector2 low, vector2 high);
    void clearClip();

    void addRectangle(vector2 low, vector2 high, color);
    /// A texture or a part of it, measured from 0 to 1 from its bottom left; drawn through a material if one is given.
    void addTexturedRectangle(const ref<texture>&, vector2 low, vector2 high, color, vector2 uvLow = {0, 0}, vector2 uvHigh = {1, 1},
            const ref<material>& = {});
    /// The same with corners anywhere: bottom left, top left, top right, bottom right. `alphas` fades it toward some of them.
    void addTexturedQuad(const ref<texture>&, const std::array<vector2, 4>& corners, const std::array<vector2, 4>& uvs, color,
            const std::array<float, 4>& alphas = {1, 1, 1, 1});
    /// One letter with its pen at a place; `scale` leads from its pixels to the frame's units.
    void addGlyph(const font::glyph&, vector2 pen, float scale, color);
    /// One line from its baseline's left end; answers where the pen ends.
    float addText(font&, int pixels, vector2 pen, std::string_view, color, float scale = 1);

    /// `alpha` fades all of it without laying it out again.
    void draw(const matrix4& toClip, float alpha = 1);

private:
    struct vertex {
        vector2 position, uv;
        std::uint32_t tint;
        float clip[4];
    };

    struct textureRun {
        ref<texture> picture;
        ref<material> customMaterial;
        int first = 0, count = 0;
    };

    void extendRuns(const ref<texture>&, const ref<material>&, int addedCount);
    void addQuad(const ref<texture>&, const ref<material>&, const std::array<vector2, 4>& corners, const std::array<vector2, 4>& uvs, color,
            const std::array<float, 4>& alphas = {1, 1, 1, 1});
    void addAxisAlignedQuad(const ref<texture>&, const ref<material>&, vector2 low, vector2 high, vector2 uvLow, vector2 uvHigh, color);
    std::vector<vertex> vertices_;
    std::vector<textureRun> textureRuns_;
    vector2 origin_, xAxis_{1, 0}, yAxis_{0, 1};
    float clip_[4] = {-1e9f, -1e9f, 1e9f, 1e9f};
    bool needsUpload_ = true;
    shared<class gpuQuads> gpuCopy_;
};

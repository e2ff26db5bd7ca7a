#pragma once
#include "platform/graphics/inside/gpu.h"
#include "platform/graphics/inside/joinedMeshes.h"
#include "platform/graphics/material.h"
#include "platform/graphics/mesh.h"

/// A texture's copy on the card, made when it is first drawn.
class gpuTexture {
public:
    static gpuTexture& of(const texture&);
    explicit gpuTexture(const texture&);

    GLuint id() const { return target_ ? target_->colorTexture() : texture_; }

    renderTarget* target() const { return target_.get(); }

private:
    textureObject texture_;
    std::unique_ptr<renderTarget> target_;
};

void bindTexture(int unit, const ref<texture>&);  ///< None is white.

/// What a shader draws; each kind is a program of its own.
enum class shaderVariant {
    mesh,
    skinned,
    joined,
    shadow,
    skinnedShadow,
    joinedShadow,
    outline,
    skinnedOutline,
    billboards,
    uiQuads,
    fullscreen,
    count
};

class gpuShader {
public:
    static gpuShader& of(const shader&);
    explicit gpuShader(const shader&);
    bool transparent = false, unlit = false, isAdditive = false, bothSides = false, outlined = false, readsSceneColor = false;

    struct compiledVariant {
        program linkedProgram;
        std::vector<GLint> propertyLocations;  ///< Of the shader's properties, in their order.
        GLint textureScaleOffset = -1, toClip = -1, alpha = -1, sceneColorOrigin = -1;

        explicit operator bool() const { return bool(linkedProgram); }
    };

    /// Makes the program current; null when it does not compile.
    const compiledVariant* bind(shaderVariant);
    void compile(shaderVariant);  ///< In advance: when it is first seen, that would be felt as a hitch.

private:
    const shader& shader_;
    std::unique_ptr<compiledVariant> variants_[static_cast<int>(shaderVariant::count)];
};

/// Makes a material's program current, with its properties; null when nothing can be drawn with it.
const gpuShader::compiledVariant* bindMaterial(const material&, shaderVariant);
/// A picture, through a material if one is given, over all that is drawn into.
void drawFullscreen(const ref<material>&, const ref<texture>& = {});
GLuint updatedGlyphTexture();  ///< All letters, as one texture.
void copySceneColor();         ///< What is drawn so far, for shaders that see behind themselves.
/// Units beyond those of a material's own textures.
constexpr int sceneColorUnit = 5, shadowUnit = 6, jointUnit = 7;
constexpr int instancesBinding = 1;  ///< The uniform block with the instances of a batch; that of `sceneUniforms` is 0.

/// A mesh's copy on the card.
class gpuMesh {
public:
    static gpuMesh& of(const mesh&);
    gpuMesh();
    void fill(const std::vector<joinedMeshes::instance>&);

    struct part {
        int first, count;
    };

    std::vector<part> parts;           ///< Triangles by material.
    const unsigned id;                 ///< No other one ever has it.
    void setVertexAttributes() const;  ///< For the vertex array that is bound.

    void bind() const { glBindVertexArray(vertexArray_); }  ///< The instances' attributes are still to be set.

    void draw(int partIndex, int instanceCount) const;

private:
    void fill(const mesh&);
    void upload(bool isDynamic);
    unsigned meshVersion_ = 0;  // of the mesh, when it was sent
    vertexArrayObject vertexArray_;
    mutable gpuBuffer vertexBuffer_, indexBuffer_{GL_ELEMENT_ARRAY_BUFFER};
};

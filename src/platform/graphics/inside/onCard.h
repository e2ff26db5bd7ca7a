#pragma once
#include "platform/graphics/inside/card.h"
#include "platform/graphics/inside/joinedMesh.h"
#include "platform/graphics/material.h"
#include "platform/graphics/mesh.h"

/// A texture's copy on the card, made when it is first drawn.
class textureOnCard {
public:
    static textureOnCard& of(const texture&);
    explicit textureOnCard(const texture&);
    GLuint id() const { return target_ ? target_->picture() : own_; }
    drawTarget* target() const { return target_.get(); }

private:
    textureName own_;
    std::unique_ptr<drawTarget> target_;
};
void bindTexture(int unit, const ref<texture>&);  ///< None is white.

/// What a shader draws on; each kind is a program of its own.
enum class drawnAs { mesh, joints, joined, shadow, jointShadow, joinedShadow, outline, jointOutline, sprite, quads, picture, count };

class shaderOnCard {
public:
    static shaderOnCard& of(const shader&);
    explicit shaderOnCard(const shader&);
    bool transparent = false, unlit = false, adds = false, bothSides = false, outlined = false, seesBehind = false;

    struct use {
        program code;
        std::vector<GLint> places;            ///< Of the shader's properties, in their order.
        GLint textureFrame = -1, toPicture = -1, alpha = -1, behindFrom = -1;
        explicit operator bool() const { return bool(code); }
    };
    /// Makes the program current; null when it does not compile.
    const use* begin(drawnAs);
    void prepare(drawnAs);                    ///< Compiles it: done when it is first seen, that would be felt as a hitch.

private:
    const shader& shader_;
    std::unique_ptr<use> uses_[static_cast<int>(drawnAs::count)];
};

/// Makes a material's program current, with its properties; null when nothing can be drawn with it.
const shaderOnCard::use* beginMaterial(const material&, drawnAs);
/// A picture, through a material if one is given, over all that is drawn into.
void drawAllOver(const ref<material>&, const ref<texture>& = {});
GLuint letterPicture();                           ///< All letters, as one texture.
void copyBehind();                                ///< What is drawn so far, for shaders that see behind themselves.
/// Units beyond those of a material's own textures.
constexpr int behindUnit = 5, shadowUnit = 6, jointUnit = 7;
constexpr int thingsBlock = 1;                    ///< Beside the scenery, which is 0: where the things of a joined mesh stand.

/// A mesh's copy on the card.
class meshOnCard {
public:
    static meshOnCard& of(const mesh&);
    meshOnCard();
    void fill(const std::vector<joinedMesh::thing>&);
    struct part { int first, count; };
    std::vector<part> parts;                  ///< Triangles by material.
    const unsigned number;                    ///< No other one ever has it.
    void describe() const;                    ///< Its corners, for the layout that is bound.
    void bind() const { glBindVertexArray(layout_); }         ///< A layout for the inputs of each object to be added.
    void draw(int part, int objects) const;

private:
    void fill(const mesh&);
    void send(bool often);
    unsigned changes_ = 0;                    // of the mesh, when it was sent
    layoutName layout_;
    mutable cardBuffer corners_, triangles_{GL_ELEMENT_ARRAY_BUFFER};
};

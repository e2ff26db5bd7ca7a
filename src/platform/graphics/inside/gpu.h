#pragma once
#include "platform/math/matrix.h"
#include <epoxy/gl.h>
#include <string>
#include <utility>
#include <vector>

// What lies on the graphics card. Everything here needs an open window, and is gone with it.

bool hasGlContext();
/// Somebody plays without a graphics card: costly effects are done in a plainer way.
bool usesReducedQuality();

/// Owns a buffer, a texture and so on of OpenGL.
template <auto& release>
class glObject {
public:
    glObject() = default;

    explicit glObject(GLuint id) : id_(id) {}

    glObject(glObject&& o) noexcept : id_(std::exchange(o.id_, 0)) {}

    glObject& operator=(glObject&& o) noexcept {
        std::swap(id_, o.id_);
        return *this;
    }

    ~glObject() {
        if (id_ && hasGlContext()) release(1, &id_);
    }

    operator GLuint() const { return id_; }

private:
    GLuint id_ = 0;
};

inline void releaseProgram(GLsizei, const GLuint* id) { glDeleteProgram(*id); }

using bufferObject = glObject<glDeleteBuffers>;
using vertexArrayObject = glObject<glDeleteVertexArrays>;
using textureObject = glObject<glDeleteTextures>;
using renderbufferObject = glObject<glDeleteRenderbuffers>;
using framebufferObject = glObject<glDeleteFramebuffers>;
using programObject = glObject<releaseProgram>;

/// A new one, from `glGenBuffers` and its like.
GLuint generateId(auto generate) {
    GLuint id;
    generate(1, &id);
    return id;
}

inline vertexArrayObject makeVertexArray() { return vertexArrayObject(generateId(glGenVertexArrays)); }

void bindTexture(int unit, GLuint);
/// Bound to that unit.
textureObject makeTexture(int unit, GLenum minFilter = GL_LINEAR, GLenum magFilter = GL_LINEAR, GLenum wrap = GL_REPEAT);

/// A buffer that is filled anew whenever its content changes, and grows as needed.
class gpuBuffer {
public:
    explicit gpuBuffer(GLenum kind = GL_ARRAY_BUFFER) : kind_(kind) {}

    void fill(const void* data, std::size_t bytes, bool isDynamic = false);  ///< Leaves it bound.

    template <class T>
    void fill(const std::vector<T>& v, bool isDynamic = false) {
        fill(v.data(), v.size() * sizeof(T), isDynamic);
    }

    void ensureQuadIndices(std::size_t quadCount);  ///< The triangles of so many quads or more, whose corners lie one after the other.
    void bind();
    void ensureCapacity(std::size_t bytes);  ///< It is never smaller than that.

    GLuint id() const { return object_; }

private:
    GLenum kind_;
    bufferObject object_;
    std::size_t capacity_ = 0;
};

/// A colour as the card takes it: a byte for each part, red first.
inline std::uint32_t packColor(color c) {
    const auto byte = [](float f) { return static_cast<std::uint32_t>(clamp01(f) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

void setVertexAttribute(int index, int valueCount, GLenum type, bool isNormalized, int stride, std::size_t offset, int divisor = 0);

/// Two shaders joined. A fault is logged with the compiler's words, and nothing is drawn with it.
class program {
public:
    program(const std::string& vertex, const std::string& fragment, const std::string& label);

    explicit operator bool() const { return object_ != 0; }

    void use() const;

    GLint location(const char* uniform) const { return glGetUniformLocation(object_, uniform); }

    void bindUniformBlock(const char* name, int binding) const;

    void set(GLint location, const matrix4& m) const { glUniformMatrix4fv(location, 1, GL_FALSE, m.m); }

private:
    programObject object_;
};

/// A file below data/shaders, without its ending.
std::string shaderText(const std::string& name);

/// Something to draw into: colour and depth, smooth edges if `samples` is above 1.
class renderTarget {
public:
    renderTarget(int width, int height, int samples = 1, bool withDepth = true);

    int width() const { return width_; }

    int height() const { return height_; }

    void bind() const;  ///< What is drawn now goes here, all over it.

    GLuint colorTexture() const { return colorTexture_; }  ///< None if it is multisampled.

    GLuint framebuffer() const { return framebuffer_; }

    /// Fills the other one with what lies from (x, y) on. Several samples become one if both are equally large.
    void copyTo(const renderTarget&, int sourceX = 0, int sourceY = 0) const;
    void invalidate() const;  ///< Nobody reads it any more: phones then need not write it to their memory.
    void copyToScreen(int width, int height) const;
    class image read() const;

private:
    int width_, height_;
    textureObject colorTexture_;
    renderbufferObject multisampledColor_, depth_;
    framebufferObject framebuffer_;
};

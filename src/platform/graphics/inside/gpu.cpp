/*
 * Wraps OpenGL's textures, buffers, shader programs and offscreen targets in objects that own what
 * they create. Buffers grow as they are filled, while programs and targets are built whole in
 * their constructors. The code works through OpenGL's current bindings and leaves behind what it
 * bound, so a caller has to bind again what it needs afterwards. Shader faults are logged and end
 * in a program that tests false.
 */
#include "platform/graphics/inside/gpu.h"
#include "platform/graphics/image.h"
#include "platform/storage/files.h"

void bindTexture(int unit, GLuint id) {
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, id);
}

textureObject makeTexture(int unit, GLenum minFilter, GLenum magFilter, GLenum wrap) {
    textureObject newTexture(generateId(glGenTextures));
    bindTexture(unit, newTexture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, minFilter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, magFilter);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, axis, wrap);
    return newTexture;
}

void gpuBuffer::bind() {
    // The name is made here and not in the constructor, so a buffer can be constructed before
    // there is a window.
    if (!object_) object_ = bufferObject(generateId(glGenBuffers));
    glBindBuffer(kind_, object_);
}

void gpuBuffer::ensureCapacity(std::size_t bytes) {
    bind();
    // New storage drops the old content, so data must be written after this call.
    if (bytes > capacity_) glBufferData(kind_, static_cast<GLsizeiptr>(capacity_ = bytes), nullptr, GL_STATIC_DRAW);
}

void gpuBuffer::fill(const void* data, std::size_t bytes, bool isDynamic) {
    bind();
    const GLenum usage = isDynamic ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    // Dynamic data gets fresh storage each time, so that the driver need not wait for draws that
    // still read the old one. The capacity never shrinks: after 1000 bytes, a dynamic fill of 600
    // allocates 1000 again and writes the first 600.
    if (bytes > capacity_ || isDynamic)
        glBufferData(kind_, static_cast<GLsizeiptr>(capacity_ = std::max(capacity_, bytes)), nullptr, usage);
    if (bytes) glBufferSubData(kind_, 0, static_cast<GLsizeiptr>(bytes), data);
}

void gpuBuffer::ensureQuadIndices(std::size_t quadCount) {
    // A quad takes six indices of 4 bytes, so 100 quads need 2400 bytes. If they are there
    // already, the buffer is not bound.
    if (quadCount * 6 * sizeof(std::uint32_t) <= capacity_) return;
    // `q` is a quad's first corner and goes up by 4. For 100 quads it ends at 796, which makes 200
    // quads or 1200 indices.
    std::vector<std::uint32_t> indices;
    // twice as many: they seldom grow
    for (std::uint32_t q = 0; q < quadCount * 8; q += 4) indices.insert(indices.end(), {q, q + 1, q + 2, q, q + 2, q + 3});
    fill(indices);
}

// The offset counts within the buffer bound to GL_ARRAY_BUFFER at this moment, and the bound
// vertex array remembers both. Divisor 0 advances with each vertex, 1 with each instance.
void setVertexAttribute(int index, int valueCount, GLenum type, bool isNormalized, int stride, std::size_t offset, int divisor) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, valueCount, type, isNormalized, stride, reinterpret_cast<const void*>(offset));
    glVertexAttribDivisor(index, divisor);
}

static GLuint compileShader(GLenum kind, const std::string& text, const std::string& label) {
    const GLuint s = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(s, 1, &source, nullptr);
    glCompileShader(s);
    GLint succeeded = 0;
    glGetShaderiv(s, GL_COMPILE_STATUS, &succeeded);
    if (succeeded) return s;
    char infoLog[2000] = "";
    glGetShaderInfoLog(s, sizeof infoLog, nullptr, infoLog);
    logWarning("shader " + label + ": " + infoLog);
    glDeleteShader(s);
    return 0;
}

program::program(const std::string& vertex, const std::string& fragment, const std::string& label) {
    const GLuint v = compileShader(GL_VERTEX_SHADER, vertex, label), f = v ? compileShader(GL_FRAGMENT_SHADER, fragment, label) : 0;
    if (v && f) {
        const GLuint n = glCreateProgram();
        glAttachShader(n, v);
        glAttachShader(n, f);
        glLinkProgram(n);
        GLint succeeded = 0;
        glGetProgramiv(n, GL_LINK_STATUS, &succeeded);
        char infoLog[2000] = "";
        if (!succeeded) glGetProgramInfoLog(n, sizeof infoLog, nullptr, infoLog);
        if (succeeded) object_ = programObject(n);
        else {
            glDeleteProgram(n);
            logWarning("shader " + label + ": " + infoLog);
        }
    }
    // A linked program keeps its attached shaders alive: deleting them here only marks them, and
    // they go with the program.
    if (v) glDeleteShader(v);
    if (f) glDeleteShader(f);
}

void program::bindUniformBlock(const char* name, int binding) const {
    const GLuint block = glGetUniformBlockIndex(object_, name);
    if (block != GL_INVALID_INDEX) glUniformBlockBinding(object_, block, binding);
}

void program::use() const { glUseProgram(object_); }

std::string shaderText(const std::string& name) {
    auto text = readFile(dataFolder() + "/shaders/" + name + ".glsl");
    if (!text) logWarning("shader " + name + ": there is no such file");
    return text.value_or("");
}

static GLuint makeRenderbuffer(GLenum format, int w, int h, int samples) {
    const GLuint n = generateId(glGenRenderbuffers);
    glBindRenderbuffer(GL_RENDERBUFFER, n);
    if (samples > 1) glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, w, h);
    else glRenderbufferStorage(GL_RENDERBUFFER, format, w, h);
    return n;
}

// Multisampled colour goes into a renderbuffer, otherwise into a texture that can be sampled
// later. Depth takes the same number of samples, or the framebuffer would be incomplete. The
// framebuffer stays bound afterwards, and so does a colour texture, to unit 0.
renderTarget::renderTarget(int w, int h, int samples, bool withDepth) : width_(w), height_(h) {
    framebuffer_ = framebufferObject(generateId(glGenFramebuffers));
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    if (samples > 1) {
        multisampledColor_ = renderbufferObject(makeRenderbuffer(GL_RGBA8, w, h, samples));
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, multisampledColor_);
    } else {
        colorTexture_ = makeTexture(0, GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, w, h);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colorTexture_, 0);
    }
    if (withDepth) {
        depth_ = renderbufferObject(makeRenderbuffer(GL_DEPTH_COMPONENT24, w, h, samples));
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth_);
    }
}

void renderTarget::bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glViewport(0, 0, width_, height_);
}

void renderTarget::copyTo(const renderTarget& to, int sourceX, int sourceY) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.framebuffer_);
    glBlitFramebuffer(sourceX, sourceY, sourceX + to.width_, sourceY + to.height_, 0, 0, to.width_, to.height_, GL_COLOR_BUFFER_BIT,
            GL_NEAREST);
}

void renderTarget::invalidate() const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    const GLenum all[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
    // Depth stands last in the list, so a count of 1 leaves it out.
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, depth_ ? 2 : 1, all);
}

void renderTarget::copyToScreen(int width, int height) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
            width == width_ && height == height_ ? GL_NEAREST : GL_LINEAR);
}

image renderTarget::read() const {
    image r{width_, height_, std::vector<std::uint8_t>(static_cast<std::size_t>(width_) * height_ * 4)};
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, r.pixels.data());
    const std::size_t row = static_cast<std::size_t>(width_) * 4;
    // OpenGL hands over the lowest row first, so the rows trade places around the middle: of 5
    // rows, 0 and 4 swap, 1 and 3 swap, and 2 stays.
    for (int y = 0; y < height_ / 2; ++y)
        std::swap_ranges(&r.pixels[y * row], &r.pixels[y * row] + row, &r.pixels[(height_ - 1 - y) * row]);
    return r;
}

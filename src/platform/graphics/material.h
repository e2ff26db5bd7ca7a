#pragma once
#include "platform/graphics/shader.h"
#include "platform/graphics/texture.h"

/// A surface: a shader and its properties. A file below data/materials:
///     { "shader": "standard", "_Color": "#ff8800", "_Texture": "brick.png", "tiling": [2, 2] }
/// Writing a property that its shader does not have does nothing; reading one gives 0, or white for a colour.
class material : public asset {
public:
    ref<::shader> shader() const { return shader_; }

    void setShader(ref<::shader>);  ///< Keeps all properties.

    bool has(propertyName) const;
    float number(propertyName) const;
    void setNumber(propertyName, float);
    ::color color(propertyName) const;
    void setColor(propertyName, ::color);  ///< Keeps values outside 0..1.
    vector3 vector(propertyName) const;
    void setVector(propertyName, vector3);
    ref<::texture> texture(propertyName) const;
    void setTexture(propertyName, ref<::texture>);

    // The ones that nearly every shader has.
    ::color mainColor() const { return color("_Color"); }

    void setMainColor(::color c) { setColor("_Color", c); }

    ref<::texture> mainTexture() const { return texture("_Texture"); }

    void setMainTexture(ref<::texture> t) { setTexture("_Texture", t); }

    vector2 textureScale() const { return scale_; }  ///< How often the main texture repeats.

    void setTextureScale(vector2);

    vector2 textureOffset() const { return offset_; }

    void setTextureOffset(vector2);

    void copyFrom(const material&);
    bool looksLike(const material&) const;  ///< Nobody could tell them apart.

    static unsigned latestVersion() { return latestVersion_; }  ///< Rises when any material is written to.

    unsigned version() const { return version_; }  ///< What `latestVersion` was when this one was written to.

protected:
    bool load(const std::string& path) override;

private:
    friend class gpuMaterial;

    class value {
    public:
        int id;
        float numbers[4];
        ref<::texture> texture;
    };

    void markChanged();
    value& edit(int property);
    const value* find(int property) const;
    ref<::shader> shader_;
    std::vector<value> values_;
    vector2 scale_{1, 1}, offset_;
    static unsigned latestVersion_;
    unsigned version_ = 0;
};

/// One of the caller's own, until `discard`.
ref<material> makeMaterial(ref<shader>);

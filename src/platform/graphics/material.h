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

    bool has(propertyKey) const;
    float number(propertyKey) const;
    void setNumber(propertyKey, float);
    ::color color(propertyKey) const;
    void setColor(propertyKey, ::color);  ///< Keeps values outside 0..1.
    vector3 vector(propertyKey) const;
    void setVector(propertyKey, vector3);
    ref<::texture> texture(propertyKey) const;
    void setTexture(propertyKey, ref<::texture>);

    // The ones that nearly every shader has.
    ::color mainColor() const { return color("_Color"); }

    void setMainColor(::color c) { setColor("_Color", c); }

    ref<::texture> mainTexture() const { return texture("_Texture"); }

    void setMainTexture(ref<::texture> t) { setTexture("_Texture", t); }

    vector2 textureScale() const { return textureScale_; }  ///< How often the main texture repeats.

    void setTextureScale(vector2);

    vector2 textureOffset() const { return textureOffset_; }

    void setTextureOffset(vector2);

    void copyFrom(const material&);
    bool looksLike(const material&) const;  ///< Nobody could tell them apart.

    static unsigned latestVersion() { return latestVersion_; }  ///< Rises when any material is written to.

    unsigned version() const { return version_; }  ///< What `latestVersion` was when this one was written to.

protected:
    bool load(const std::string& path) override;

private:
    friend class materialBinder;

    class value {
    public:
        int property;
        float floats[4];
        ref<::texture> texture;
    };

    void markChanged();
    value& writableValue(int property);
    const value* findOwnValue(int property) const;
    ref<::shader> shader_;
    std::vector<value> values_;
    vector2 textureScale_{1, 1}, textureOffset_;
    static unsigned latestVersion_;
    unsigned version_ = 0;
};

/// One of the caller's own, until `discard`.
ref<material> makeMaterial(ref<shader>);

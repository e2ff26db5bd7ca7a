#pragma once
#include "platform/scene/asset.h"

/// The number of a property's name, for code that writes it often; the same name always has the same one.
int propertyId(const std::string& name);

/// A property of a material, by name ("_Color") or by number.
class propertyKey {
public:
    propertyKey(int id) : id_(id) {}

    propertyKey(const char* name) : id_(propertyId(name)) {}

    propertyKey(const std::string& name) : id_(propertyId(name)) {}

    operator int() const { return id_; }

private:
    int id_;
};

/// How a surface is drawn: a file below data/shaders, named without folder and ending ("transparent", "outline").
///     //! transparent                       words that hold for all of it, see below
///     uniform vec4 _Color;  // 1 0.5 0 1    a property that materials may set, and what it is without them
///     void paint(inout surface s) { s.color *= _Color; }
/// frame/surface.glsl tells what `surface` holds. Words: transparent (what lies behind shows through), adds (its light
/// is added), unlit, bothSides, outlined (solid, with a line `_Outline` wide in `_OutlineColor`), behind (it can
/// read the picture so far, as `behind`). Further words tell what may first be seen with it while somebody plays (mesh,
/// joints, joined, shadow, sprite, quads ...): that is made ready at the beginning, or it would be felt as a hitch.
/// Images and the interface are drawn with the same files; there `_Texture` stands first.
class shader : public asset {
public:
    class property {
    public:
        std::string name;
        int id = 0;
        bool isTexture = false;
        int floatCount = 4;          ///< How many numbers it has.
        float defaultValue[4] = {};  ///< As long as no material sets it.
    };

    const property* find(propertyKey) const;  ///< Null when it has none of that name.

    const std::vector<property>& properties() const { return properties_; }

protected:
    bool load(const std::string& path) override;

private:
    friend class gpuShader;
    void readProperties();
    std::string source_;
    std::vector<property> properties_;
    mutable shared<class gpuShader> gpuCopy_;
};

ref<shader> shaderNamed(const std::string&);  ///< "transparent"; a plain one, after a warning, when there is none.

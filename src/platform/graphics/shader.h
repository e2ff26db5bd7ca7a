#pragma once
#include "platform/scene/asset.h"
#include <memory>

/// The number of a property's name, for code that writes it often; the same name always has the same one.
int propertyNumber(const std::string& name);

/// A property of a material, by name ("_Color") or by number.
class propertyName {
public:
    propertyName(int number) : number_(number) {}
    propertyName(const char* name) : number_(propertyNumber(name)) {}
    propertyName(const std::string& name) : number_(propertyNumber(name)) {}
    operator int() const { return number_; }

private:
    int number_;
};

/// How a surface is drawn: a file below data/shaders, named without folder and ending ("transparent", "outline").
/// Its uniforms are the properties that materials may set.
class shader : public asset {
public:
    class property {
    public:
        std::string name;
        int number = 0;
        bool isTexture = false;
        int size = 4;                         ///< How many numbers it has.
        float value[4] = {};                  ///< As long as no material sets it.
    };
    const property* find(propertyName) const; ///< Null when it has none of that name.
    const std::vector<property>& properties() const { return properties_; }

protected:
    bool load(const std::string& path) override;

private:
    friend class shaderOnCard;
    void readProperties();
    std::string source_;
    std::vector<property> properties_;
    mutable std::shared_ptr<class shaderOnCard> onCard_;
};
ref<shader> shaderNamed(const std::string&);  ///< "transparent"; a plain one, after a warning, when there is none.

#pragma once
#include "platform/reflection/classInfo.h"

/// A thing made from a file and shared by all who name it: a clip, a mesh, a texture, a record of settings.
/// References in data give its file name; the same name always gives the same asset.
class asset : public entity {
public:
    const std::string& file() const { return file_; }   ///< As data names it: "sounds/step.ogg".
    const classInfo& type() const final { return *type_; }
    std::string label() const override { return file_; }

protected:
    /// Fills it from its file, in the data folder; false (after a warning) leaves a plain stand-in. Names that need no
    /// file, such as "box", are for the class to know. Without an own one, the file is data that fills the public fields.
    virtual bool load(const std::string& path);

private:
    friend ref<entity> findAsset(const classInfo&, const std::string& file);
    std::string file_;
    const classInfo* type_ = nullptr;
};

/// Loads it on first use, and never answers an empty reference for a class of assets that can be made.
ref<entity> findAsset(const classInfo&, const std::string& file);
template <class T> ref<T> assetNamed(const std::string& file) { return ref<T>(static_cast<T*>(findAsset(classOf<T>(), file).get())); }

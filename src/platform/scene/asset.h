#pragma once
#include "platform/reflection/classInfo.h"

/// A thing made from a file and shared by all who name it: a clip, a mesh, a texture, a record of settings.
/// References in data give its file name; the same name always gives the same asset.
class asset : public objectBase {
public:
    const std::string& file() const { return file_; }  ///< As data names it: "sounds/step.ogg".

    /// One without a file, the caller's own until it discards it: a mesh built by code, a picture to draw into.
    template <class T>
    static ref<T> make(std::string name) {
        T* made = new T;
        asset& a = *made;
        a.file_ = std::move(name);
        a.type_ = &classOf<T>();
        a.isOwnedByCaller_ = true;
        return made;
    }

    static asset& makePermanent(const classInfo&, std::string name);  ///< Of a class that can be made; `discard` leaves it.

    /// Shared ones stay.
    static void discard(ref<asset> own) {
        if (own && own->isOwnedByCaller_) delete own.get();
    }

    bool isLoaded() const { return loaded_; }  ///< False for the stand-in of a file that could not be read.

    const classInfo& type() const final { return *type_; }

    std::string label() const override { return file_; }

protected:
    /// Fills it from its file, in the data folder; false (after a warning) leaves a plain stand-in. Names that need no
    /// file, such as "box", are for the class to know. Unless overridden, the file is data that fills the public fields.
    virtual bool load(const std::string& path);
    /// For `load` to answer: one warning says it all, and who uses the stand-in is named only when data is checked.
    bool failWith(const std::string& warning);
    virtual std::string closestExistingName() const;  ///< What there is and may have been meant; empty when none is close.

private:
    friend class dataReader;
    friend ref<objectBase> loadAsset(const classInfo&, const std::string& file);
    bool isOwnedByCaller_ = false, loaded_ = true;
    std::string file_, fault_;  // why it isn't loaded
    const classInfo* type_ = nullptr;
};

/// Loads it on first use, and never answers an empty reference for a class of assets that can be made.
ref<objectBase> loadAsset(const classInfo&, const std::string& file);

template <class T>
ref<T> assetNamed(const std::string& file) {
    return ref<T>(static_cast<T*>(loadAsset(classOf<T>(), file).get()));
}

#pragma once
#include "platform/scene/asset.h"

/// A film from an .ogv file: Theora in Ogg. Its sound lies beside it, in an .ogg file of the same name, if it has any.
class video : public asset {
public:
    const std::string& path() const { return diskPath_; }

protected:
    bool load(const std::string& path) override;

private:
    std::string diskPath_;
};

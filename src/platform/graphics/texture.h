#pragma once
#include "platform/graphics/image.h"
#include "platform/scene/asset.h"

/// A picture on the graphics card: from a PNG or JPEG file, from memory, or drawn by a camera. "icon:crate" is a picture
/// of the template of that name, for whatever lists things.
class texture : public asset {
public:
    enum class filtering { nearest, bilinear, trilinear };

    int width() const { return width_; }

    int height() const { return height_; }

    void setImage(image, filtering = filtering::trilinear);
    /// Turns it into something cameras draw into, with depth.
    void makeRenderTarget(int width, int height);

    bool isTarget() const { return isRenderTarget_; }

    image read() const;  ///< What a camera drew into it, or the picture it was made from.

protected:
    bool load(const std::string& path) override;

private:
    friend class gpuTexture;
    int width_ = 0, height_ = 0;
    bool isRenderTarget_ = false;
    filtering filter_ = filtering::trilinear;
    image image_;
    mutable shared<class gpuTexture> gpuCopy_;  // made when it is first drawn; none after a change
};

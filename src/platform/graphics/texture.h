#pragma once
#include "platform/graphics/image.h"
#include "platform/scene/asset.h"

/// A picture on the graphics card: from a PNG or JPEG file, from memory, or drawn by a camera. "icon:crate" is a picture
/// of the template of that name, for whatever lists things.
class texture : public asset {
public:
    enum class filtering { none, smooth, smoothFarAway };

    int width() const { return width_; }
    int height() const { return height_; }
    void setImage(image, filtering = filtering::smoothFarAway);
    /// Turns it into something cameras draw into, with depth.
    void makeTarget(int width, int height);
    bool isTarget() const { return target_; }
    image read() const;                       ///< What a camera drew into it, or the picture it was made from.

protected:
    bool load(const std::string& path) override;

private:
    friend class textureOnCard;
    int width_ = 0, height_ = 0;
    bool target_ = false;
    filtering filter_ = filtering::smoothFarAway;
    image image_;
    mutable shared<class textureOnCard> onCard_;  // made when it is first drawn; none after a change
};

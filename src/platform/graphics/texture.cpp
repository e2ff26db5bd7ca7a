#include "platform/graphics/texture.h"

void texture::setImage(image i, filtering f) {
    width_ = i.width, height_ = i.height;
    image_ = std::move(i);
    filter_ = f;
    target_ = false;
    onCard_ = nullptr;
}
void texture::makeTarget(int width, int height) {
    width_ = std::max(width, 1), height_ = std::max(height, 1);
    image_ = {};
    target_ = true;
    onCard_ = nullptr;
}
image texture::read() const { return image_; }
void texture::setRepeats(bool r) {
    repeats_ = r;
    onCard_ = nullptr;
}
bool texture::load(const std::string&) { return true; }

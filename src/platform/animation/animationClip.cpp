#include "platform/animation/animationClip.h"
#include "platform/animation/inside/clipData.h"

animationClip::animationClip() : data_(std::make_unique<clipData>()) {}
animationClip::~animationClip() = default;
std::string animationClip::name() const {
    const auto from = file().rfind('/') + 1;
    return file().substr(from, file().rfind('.') - from);
}
float animationClip::length() const { return data_->length; }
bool animationClip::loops() const { return data_->loops; }
bool animationClip::load(const std::string&) { return true; }

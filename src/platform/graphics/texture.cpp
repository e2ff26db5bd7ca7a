#include "platform/graphics/inside/icons.h"
#include "platform/graphics/inside/gpuAssets.h"
#include "platform/storage/files.h"

void texture::setImage(image i, filtering f) {
    width_ = i.width = std::max(i.width, 0), height_ = i.height = std::max(i.height, 0);
    i.pixels.resize(static_cast<std::size_t>(width_) * height_ * 4);  // the card reads them all
    image_ = std::move(i);
    filter_ = f;
    isRenderTarget_ = false;
    gpuCopy_ = nullptr;
}

void texture::makeRenderTarget(int width, int height) {
    width_ = std::max(width, 1), height_ = std::max(height, 1);
    image_ = {};
    isRenderTarget_ = true;
    gpuCopy_ = nullptr;
}

image texture::read() const {
    if (!isRenderTarget_) return image_;
    if (hasGlContext())
        if (const auto* drawn = gpuTexture::of(*this).target()) return drawn->read();
    return {width_, height_, std::vector<std::uint8_t>(static_cast<std::size_t>(width_) * height_ * 4)};
}

bool texture::load(const std::string& path) {
    if (file() == "white") return true;
    if (const std::string name = file().starts_with("icon:") ? file().substr(5) : "";
            !name.empty() && fileExists(dataFolder() + "/templates/" + name + ".json")) {
        queueIconRender(*this, name);
        return true;
    }
    auto data = readFile(path);
    if (!data) data = readFile(dataFolder() + "/textures/" + file());
    std::string fault;
    auto picture = data ? decodeImage({data->begin(), data->end()}, 8192 * 8192, &fault) : std::nullopt;
    if (picture) {
        setImage(std::move(*picture));
        return true;
    }
    image chequers{8, 8, {}};
    for (int i = 0; i < 64; ++i) {
        const bool light = (i / 8 + i) % 2;
        chequers.pixels.insert(chequers.pixels.end(),
                {std::uint8_t(light ? 255 : 90), std::uint8_t(light ? 120 : 40), std::uint8_t(light ? 220 : 90), 255});
    }
    setImage(std::move(chequers), filtering::nearest);
    return failWith("texture " + file() + (data ? " cannot be read, " + fault : " is missing") + "; a chequered one takes its place");
}

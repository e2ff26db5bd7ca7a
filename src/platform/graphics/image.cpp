#include "platform/graphics/image.h"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_MAX_DIMENSIONS 16384
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

std::vector<std::uint8_t> encodePng(const image& i, bool withAlpha) {
    std::vector<std::uint8_t> out;
    if (i.width <= 0 || i.height <= 0) return out;
    const auto write = [](void* to, void* data, int size) {
        const auto* bytes = static_cast<std::uint8_t*>(data);
        static_cast<std::vector<std::uint8_t>*>(to)->assign(bytes, bytes + size);
    };
    if (withAlpha) stbi_write_png_to_func(write, &out, i.width, i.height, 4, i.pixels.data(), i.width * 4);
    else {
        std::vector<std::uint8_t> solid;
        solid.reserve(i.pixels.size() / 4 * 3);
        for (std::size_t p = 0; p + 3 < i.pixels.size(); p += 4) solid.insert(solid.end(), &i.pixels[p], &i.pixels[p] + 3);
        stbi_write_png_to_func(write, &out, i.width, i.height, 3, solid.data(), i.width * 3);
    }
    return out;
}
std::optional<image> decodeImage(const std::vector<std::uint8_t>& file, std::size_t mostPixels) {
    int w = 0, h = 0, channels = 0;
    if (!stbi_info_from_memory(file.data(), static_cast<int>(file.size()), &w, &h, &channels) || static_cast<std::size_t>(w) * h > mostPixels) return {};
    std::uint8_t* data = stbi_load_from_memory(file.data(), static_cast<int>(file.size()), &w, &h, &channels, 4);
    if (!data) return {};
    image r{w, h, {data, data + static_cast<std::size_t>(w) * h * 4}};
    stbi_image_free(data);
    return r;
}

#include "platform/graphics/image.h"
#include <cstdlib>
static thread_local std::size_t mostUnpacked = 0;  // what a PNG holds beyond its last row would fill the memory
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_MAX_DIMENSIONS 16384
#define STBI_MALLOC(size) std::calloc(1, size)     // a picture may name tables that it has not brought
#define STBI_REALLOC(at, size) ((size) > mostUnpacked ? nullptr : std::realloc(at, size))
#define STBI_FREE(at) std::free(at)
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
/// How often the reader goes over a whole JPEG, as the file says; nothing when it has a table of more than 256 codes, for which there is no room.
static std::optional<std::size_t> scansOf(const std::vector<std::uint8_t>& file) {
    const auto byte = [&file](std::size_t at) -> std::size_t { return at < file.size() ? file[at] : 0; };
    std::size_t scans = 0;
    if (byte(0) != 0xFF) return scans;
    for (std::size_t at = 1; at < file.size(); ++at) {
        const std::size_t kind = file[at];
        const bool hasLength = kind > 0 && kind < 0xFF && (kind < 0xD0 || kind > 0xD8);
        if (file[at - 1] != 0xFF || !hasLength) continue;
        if (kind == 0xD9) break;              // the end
        scans += kind == 0xDA;
        const std::size_t end = at + 1 + byte(at + 1) * 256 + byte(at + 2);
        for (std::size_t table = at + 3; kind == 0xC4 && table < end;) {
            std::size_t codes = 0;
            for (int length = 1; length <= 16; ++length) codes += byte(table + length);
            if (codes > 256) return {};
            table += 17 + codes;
        }
        at = end;
    }
    return scans;
}
std::size_t pixelsOf(const std::vector<std::uint8_t>& file) {
    int w = 0, h = 0, channels = 0;
    return scansOf(file) && stbi_info_from_memory(file.data(), static_cast<int>(file.size()), &w, &h, &channels) ? static_cast<std::size_t>(w) * h : 0;
}
std::optional<image> decodeImage(const std::vector<std::uint8_t>& file, std::size_t mostPixels, std::string* fault) {
    const auto refuse = [fault](const char* why) {
        if (fault) *fault = why;
        return std::nullopt;
    };
    constexpr char damaged[] = "it is damaged, or neither PNG nor JPEG";
    const std::size_t pixels = pixelsOf(file);
    if (!pixels) return refuse(damaged);
    if (pixels > mostPixels) return refuse("it is too large");
    if (pixels * *scansOf(file) > 6 * 8192 * 8192 + 512 * file.size()) return refuse("its few bytes would take too long");
    mostUnpacked = 4096 + 2 * std::max(9 * pixels, file.size());     // its buffers double
    int w = 0, h = 0, channels = 0;
    std::uint8_t* data = stbi_load_from_memory(file.data(), static_cast<int>(file.size()), &w, &h, &channels, 4);
    if (!data) return refuse(damaged);
    image r{w, h, {data, data + pixels * 4}};
    stbi_image_free(data);
    return r;
}

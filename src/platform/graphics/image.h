#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// A picture in memory: red, green, blue, alpha, a byte each; the first row is the top one.
class image {
public:
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;

    const std::uint8_t* at(int x, int y) const { return &pixels[(static_cast<std::size_t>(y) * width + x) * 4]; }
};

std::vector<std::uint8_t> encodePng(const image&);
std::size_t pixelCountOf(const std::vector<std::uint8_t>& file);  ///< As its header says; 0 when it is no picture.
/// PNG or JPEG; empty when damaged, or larger than wanted: a small file can hold a picture that no memory does.
std::optional<image> decodeImage(const std::vector<std::uint8_t>& file, std::size_t maxPixels = 8192 * 8192, std::string* fault = nullptr);

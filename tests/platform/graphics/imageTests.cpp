#include "platform/graphics/image.h"
#include <cstdlib>
#include <gtest/gtest.h>

/// It names a table that it has not brought: nothing but what the memory held before would stand there.
TEST(images, aPictureUsesNoTableThatItHasNotBrought) {
    std::vector<std::uint8_t> file{0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0};
    file.insert(file.end(), 64, 1);
    file.insert(file.end(), {0xFF, 0xC2, 0, 11, 8, 0, 8, 0, 8, 1, 1, 0x11, 0, 0xFF, 0xDA, 0, 8, 1, 1, 0, 1, 63, 0});
    file.insert(file.end(), 8, 0x5A);
    file.insert(file.end(), {0xFF, 0xD9});
    constexpr std::size_t size = 18400;       // of the reader's record, or nearly: it gets this piece next
    auto* const before = static_cast<std::uint8_t*>(std::malloc(size));
    std::fill_n(before, size, 0xFF);
    std::fill_n(before + 8340, 68, 0x20);
    std::fill_n(before + 13960, 4096, 0);
    std::free(before);
    decodeImage(file);
}

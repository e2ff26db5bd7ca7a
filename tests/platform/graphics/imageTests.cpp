#include "platform/graphics/image.h"
#include <cstdlib>
#include <gtest/gtest.h>

/// 140 bytes that say "black" for 268 million pixels: 2 GB.
TEST(images, aPictureIsNotLargerThanAnyCardShows) {
    std::vector<std::uint8_t> file{0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0};
    file.insert(file.end(), 64, 1);
    const auto add = [&file](std::initializer_list<std::uint8_t> bytes) { file.insert(file.end(), bytes); };
    add({0xFF, 0xC0, 0, 11, 8, 64, 0, 64, 0, 1, 1, 0x11, 0});
    for (const std::uint8_t table : {0, 16}) add({0xFF, 0xC4, 0, 20, table, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    add({0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 63, 0, 0xFF, 0xD9});
    EXPECT_FALSE(decodeImage(file));
}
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
/// 4080 letters in a table for 256: only a sanitized build tells.
TEST(images, aPictureHasNoTableLongerThanItsRoom) {
    std::vector<std::uint8_t> file{0xFF, 0xD8, 0xFF, 0xC4, 16, 3, 0};
    file.insert(file.end(), 16, 255);
    EXPECT_FALSE(decodeImage(file));
}

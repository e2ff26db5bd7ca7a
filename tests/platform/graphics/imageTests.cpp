#include "platform/graphics/image.h"
#include <gtest/gtest.h>

/// Four greys of 16 bits below each other, interlaced, with a gamma of 1: of each its higher byte is seen.
TEST(images, aPicturesColoursAreTakenAsTheyStand) {
    constexpr char file[] =
            "\x89PNG\r\n\x1A\n"
            "\0\0\0\x0DIHDR\0\0\0\1\0\0\0\4\x10\0\0\0\1M$\xE6"
            "3"
            "\0\0\0\4gAMA\0\1\x86\xA0\x31\xE8\x96_"
            "\0\0\0\x14IDATx\1cP\x10`hh`p\xF8\xCFp\xE0\3\0\x11"
            "8\4 (\xDB\xD0\x0E"
            "\0\0\0\0IEND\xAE"
            "B`\x82";
    const auto seen = decodeImage({std::begin(file), std::end(file)});
    ASSERT_TRUE(seen);
    EXPECT_EQ(seen->pixels,
            (std::vector<std::uint8_t>{0x20, 0x20, 0x20, 255, 0x40, 0x40, 0x40, 255, 0x80, 0x80, 0x80, 255, 0xC0, 0xC0, 0xC0, 255}));
}

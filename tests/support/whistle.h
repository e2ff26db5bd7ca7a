#pragma once
#include "platform/platform.h"

/// The content of a .wav file with a whistle.
inline std::string whistle(float seconds, int channels = 1, int rate = 8000) {
    const int samples = static_cast<int>(seconds * rate) * channels;
    std::string data = "RIFF....WAVEfmt ";
    const auto number = [&data](std::uint32_t n, int bytes) {
        while (bytes--) data += static_cast<char>(n), n >>= 8;
    };
    number(16, 4), number(1, 2), number(channels, 2), number(rate, 4), number(rate * channels * 2, 4), number(channels * 2, 2),
            number(16, 2);
    data += "data";
    number(samples * 2, 4);
    for (int i = 0; i < samples; ++i) number(static_cast<std::uint32_t>(20000 * std::sin(i / channels * 0.5)), 2);
    return data;
}

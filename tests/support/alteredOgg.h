#pragma once
#include "platform/storage/files.h"
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>

/// Writes over some bytes of a page of an .ogg file and makes its sum right again.
inline void alter(std::string& file, std::size_t page, std::size_t at, std::string_view bytes) {
    file.replace(at, bytes.size(), bytes);
    std::size_t length = 27 + static_cast<unsigned char>(file[page + 26]);
    for (std::size_t i = page + 27, end = page + length; i < end; ++i) length += static_cast<unsigned char>(file[i]);
    std::fill_n(&file[page + 22], 4, '\0');
    std::uint32_t sum = 0;
    for (std::size_t i = page; i < page + length; ++i) {
        sum ^= static_cast<std::uint32_t>(static_cast<unsigned char>(file[i])) << 24;
        for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum >> 31 ? 0x04c11db7 : 0);
    }
    std::memcpy(&file[page + 22], &sum, 4);
}

/// Writes it to the disk; answers where.
inline std::string kept(const std::string& name, const std::string& content) {
    writeFileSafely(persistentFolder() + "/" + name, content);
    return persistentFolder() + "/" + name;
}

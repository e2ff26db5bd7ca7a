#pragma once
#include <cstdint>
#include <vector>

/// The common picture of all letters, one byte of coverage a pixel. Its corner is full, for plain colours.
class glyphAtlas {
public:
    static glyphAtlas& get();
    static constexpr int size = 2048;
    std::vector<std::uint8_t> bytes;
    int dirtyRowsBegin = 0, dirtyRowsEnd = size;  ///< Rows written since it was last sent to the card.
    unsigned generation = 0;
    std::uint8_t* allocate(int width, int height, int& atX, int& atY);

private:
    glyphAtlas();
    void reset();
    int nextX = 0, nextY = 0, rowHeight = 0;
};

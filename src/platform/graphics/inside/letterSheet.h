#pragma once
#include <cstdint>
#include <vector>

/// The common picture of all letters, one byte of coverage a pixel. Its corner is full, for plain colours.
class letterSheet {
public:
    static letterSheet& get();
    static constexpr int size = 2048;
    std::vector<std::uint8_t> bytes;
    int changedFrom = 0, changedTo = size;    ///< Its rows since it was last sent to the card.
    unsigned generation = 0;
    std::uint8_t* room(int width, int height, int& x, int& y);

private:
    letterSheet();
    void begin();
    int x = 0, y = 0, rowHeight = 0;
};

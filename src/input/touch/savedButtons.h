#pragma once
#include <vector>

/// Where the player has put the controls on the screen, as the file keeps it: pixels from the bottom left. The size of that
/// screen follows in the file.
struct savedButtons {
    std::vector<float> saveButtonsPosX, saveButtonsPosY;
};

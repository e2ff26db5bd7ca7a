#pragma once

/// What a clip holds, ready to be played.
struct clipData {
    float length = 1;
    bool loops = false;
};

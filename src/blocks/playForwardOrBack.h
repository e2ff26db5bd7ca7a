#pragma once
#include "platform/animation/clipPlayer.h"

/// Runs a clip to its end, or back to its start, from where it is.
inline void playForwardOrBack(clipPlayer& player, const std::string& clip, bool forward, float fade = 0) {
    player.setSpeed(clip, forward ? 1 : -1);
    player.crossFade(clip, fade);
}

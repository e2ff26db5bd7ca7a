#pragma once
#include <string>

/// Plays a text file on the devices, one line after the other. Frames that are always as long as a physics step make it
/// the same each time. Lines without a `wait` between them happen in one frame:
///
///     # through the gate
///     wait 0.5                    seconds
///     press W                     until `release W`
///     hold Space 0.2              press, wait, release
///     tap E                       a short press
///     mouse 640 360               the pointer, in pixels from the bottom left
///     move 120 -30                the mouse, in pixels; up is positive
///     wheel -1                    notches
///     phone                       as if the game ran on one; stands first
///     touch 200 150 0             finger 0 goes down there, or moves there
///     lift 0
///     gamepad 1 Pad               connects it; without a name it is gone
///     axis 0.7 Vertical Y1        of a gamepad, until it is set again
///
/// False, after a warning, when the file cannot be read. Wrong lines are named and left out.
bool replayInput(const std::string& path);
bool isReplayingInput();  ///< Until its last line, waits included.

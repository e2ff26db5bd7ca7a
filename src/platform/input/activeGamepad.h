#pragma once

/// Where only one plays by gamepad, the one in hand is number 1, whichever
/// of the connected ones it is. Otherwise each keeps its own number.
void setActiveGamepadAsFirst(bool);

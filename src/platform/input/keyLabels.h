#pragma once
#include "platform/input/devices.h"

// A key is called by its place on an American keyboard, wherever it stands. What players read and type goes by what stands on it.

std::string_view labelOf(keyCode place);  ///< Q for A in France. Foreign letters, digits and all other keys keep the name of their place.
const std::string& allKeyLabels();        ///< Those of all keys in one text, to notice another keyboard.

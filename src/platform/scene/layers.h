#pragma once
#include "platform/math/math.h"
#include <string_view>
#include <vector>

// The names of the 32 layers stand in data/game.json.

int layerNamed(std::string_view);             ///< "Ignore Raycast"; -1 when none is called so.
std::string_view layerName(int);              ///< Empty when it has none.
std::vector<std::string_view> layerNames();   ///< Also of the sets.
layerMask layersCalled(std::string_view);     ///< Those of a set, or the one of that name.
layerMask layersNamed(std::initializer_list<std::string_view>);  ///< Unknown ones are left out.
layerMask layersApart();                      ///< Which no ordinary camera draws.

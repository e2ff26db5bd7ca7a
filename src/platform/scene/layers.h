#pragma once
#include "platform/math/math.h"
#include <string_view>
#include <vector>

// The names of the 32 layers stand in data/game.json.

int layerIndexNamed(std::string_view);                            ///< "Ignore Raycast"; -1 when none is called so.
std::string_view layerName(int);                                  ///< Empty when it has none.
std::vector<std::string_view> layerAndSetNames();                 ///< With those of the sets.
layerMask layersCalled(std::string_view);                         ///< Those of a set, or the one of that name.
layerMask maskOfLayers(std::initializer_list<std::string_view>);  ///< All of these together, layers or sets; unknown ones are left out.
layerMask layersApart();                                          ///< Drawn only by cameras that draw nothing else.

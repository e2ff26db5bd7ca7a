#pragma once
#include "platform/scene/asset.h"

/// Layers that belong together for some purpose, under one name.
struct layerSet {
    std::string name;
    std::vector<std::string> layers;
};

/// What the whole game shares: data/game.json.
class gameSettings : public asset {
public:
    std::vector<std::string> scenes;                                 ///< Files, in the order of their build indices.
    std::vector<std::string> layers = std::vector<std::string>(32);  ///< Names; most have none.
    std::vector<layerSet> layerSets;                                 ///< Wherever layers are asked for, a set can be named.
    std::string roomServer;                                          ///< Where players meet, "example.org:7077"; none: on the own machine.
    std::vector<std::string> layersApart;                            ///< Drawn only by cameras that draw nothing else.
};

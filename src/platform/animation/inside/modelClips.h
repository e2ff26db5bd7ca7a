#pragma once
#include <string>

class animationClip;

/// A movement as an artist delivers it: "models/gate.glb#open", or without a name the first one of the file.
bool loadFromModel(animationClip&, const std::string& file);

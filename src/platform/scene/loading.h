#pragma once
#include "platform/scene/sceneObject.h"

// Scenes and templates as data. Faults in a file are logged, all of them, and the rest is built.

/// Adds the objects of a file to the scene: "scenes/hall.json", in the data folder. Answers the number of faults.
int loadSceneFile(const std::string& file);
/// The same from a text, as tests have it.
int buildFromText(std::string_view text);
/// "slidingDoor" from templates/slidingDoor.json; read once. Empty when there is none or it cannot be read.
ref<sceneObject> templateNamed(const std::string& name);

#pragma once
#include "platform/scene/asset.h"
#include "platform/scene/sceneObject.h"

// The state of objects as text, in the form of a scene file: equal states give equal texts, and what was dumped can be
// read again. References within the dumped tree are relative, so that a copy reads like its original.

enum class dumpScope { differences, everything };  ///< Only what differs from the defaults, or all public fields.
std::string dump(ref<sceneObject>, dumpScope = dumpScope::differences);
std::string dump(const asset&, dumpScope = dumpScope::differences);  ///< As its file holds it.
std::string dumpScene(dumpScope = dumpScope::differences);

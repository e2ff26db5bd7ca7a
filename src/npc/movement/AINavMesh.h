#pragma once
#include "platform/scene/component.h"

/// Walks a character along the navigation mesh.
class AINavMesh : public component {};

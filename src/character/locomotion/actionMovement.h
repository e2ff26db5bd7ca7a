#pragma once
#include "platform/math/math.h"

class playerController;

/// Who strikes steps up to others, not into them: the part of his way that goes on.
vector3 slideAlongOthers(const playerController& controller, vector3 movement);
/// Nor does his blow carry him off a roof: nothing of a way that leads over an edge deeper than a crate.
vector3 stopAtEdge(const playerController& controller, vector3 movement);

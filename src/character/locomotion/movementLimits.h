#pragma once
#include "platform/math/math.h"

class playerController;

/// The part of the movement that doesn't push into other characters.
vector3 slideAlongCharacters(const playerController& controller, vector3 movement);
/// Zero if the movement leads over an edge deeper than a crate.
vector3 stopAtEdge(const playerController& controller, vector3 movement);

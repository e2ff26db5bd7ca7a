#pragma once
#include "platform/physics/queries.h"

/// Moves it to 5 cm above the ground within a metre above or below it; where there is none, it stays.
void snapToGround(transform& target, vector3 up, layerMask);
/// A body moved by physics: no wall or floor to rely on, unlike lifts and doors, which the game moves.
bool isDynamic(const ref<rigidBody>&);

#pragma once
#include "platform/physics/queries.h"

/// Puts a mark on the ground that lies within a metre above or below it, 5 cm over it; without any it stays.
void snapToGround(transform& target, vector3 up, layerMask);
/// A body moved by physics: no wall or floor to rely on, unlike lifts and doors, which the game moves.
bool isDynamic(const ref<rigidBody>&);

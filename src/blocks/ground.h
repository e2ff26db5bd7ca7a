#pragma once
#include "platform/physics/queries.h"

/// Puts a mark on the ground that lies within a metre above or below it, 5 cm over it; without any it stays.
void snapToGround(transform& mark, vector3 up, layerMask);
/// Whatever pushes it moves it, so nobody builds on it. Lifts and doors, which only their transforms move, are solid ground.
bool isDynamic(const ref<rigidBody>&);

#pragma once
#include "platform/physics/queries.h"

/// The first solid thing that a ray meets; it passes through triggers.
bool findSolid(vector3 from, vector3 direction, rayHit&, float length = endless, layerMask = layerMask::all);
/// The same for a thrown ball; what it touches at its start is not met.
bool findSolid(vector3 from, float radius, vector3 direction, rayHit& found, float length = endless, layerMask = layerMask::all);
/// The same for a thrown capsule, given by the middles of its round ends.
bool findSolid(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit& found, float length = endless, layerMask = layerMask::all);
/// Puts a mark on the ground that lies within a metre above or below it, 5 cm over it; without any it stays.
void lowerToGround(transform& mark, vector3 up, layerMask);
/// Whatever pushes it moves it, so nobody builds on it. Lifts and doors, which only their transforms move, are solid ground.
bool isLoose(const ref<rigidBody>&);

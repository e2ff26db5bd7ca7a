#pragma once
#include "platform/physics/rayHit.h"
#include <initializer_list>
#include <limits>
#include <span>
#include <vector>

// What stands where, by all transforms as last written. All but `findSolid` see triggers (`collider->isTrigger`).
// Directions may have any length but 0. A miss answers false and leaves the hit as it was.
// A collider that holds the start of a ray, or touches a swept shape at its start, is not met; the lists do name it,
// with distance 0 and the start as its point.

inline constexpr float endless = std::numeric_limits<float>::infinity();
inline constexpr int ignoreRaycastLayer = 2;
inline constexpr layerMask raycastLayers{~(1u << ignoreRaycastLayer)};  ///< All layers but the one named "Ignore Raycast".

bool castRay(vector3 from, vector3 direction, rayHit&, float length = endless, layerMask = raycastLayers);
bool castRay(vector3 from, vector3 direction, float length = endless, layerMask = raycastLayers);
bool castLine(vector3 from, vector3 to, rayHit&, layerMask = raycastLayers);
bool castLine(vector3 from, vector3 to, layerMask = raycastLayers);
bool castSphere(vector3 from, float radius, vector3 direction, rayHit&, float length = endless, layerMask = raycastLayers);
/// A capsule, given by the middles of its round ends.
bool castCapsule(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit&, float length = endless,
        layerMask = raycastLayers);

// The first solid thing on the way of a ray, a swept ball, a swept capsule. Triggers and `exclusions`, with all below them, are passed.
using exclusions = std::initializer_list<ref<transform>>;
bool findSolid(vector3 from, vector3 direction, rayHit&, float length = endless, layerMask = layerMask::all, exclusions = {});
bool findSolid(vector3 from, float radius, vector3 direction, rayHit&, float length = endless, layerMask = layerMask::all, exclusions = {});
bool findSolid(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit&, float length = endless, layerMask = layerMask::all,
        exclusions = {});

// Everything on the way, the nearest first.
std::vector<rayHit> castRayAll(vector3 from, vector3 direction, float length = endless, layerMask = raycastLayers);
std::vector<rayHit> castSphereAll(vector3 from, float radius, vector3 direction, float length = endless, layerMask = raycastLayers);
std::vector<rayHit> castCapsuleAll(vector3 end, vector3 otherEnd, float radius, vector3 direction, float length = endless,
        layerMask = raycastLayers);

// Every collider that touches it, the oldest first.
std::vector<ref<collider>> overlapSphere(vector3 center, float radius, layerMask = layerMask::all);
std::vector<ref<collider>> overlapBox(vector3 center, vector3 halfSize, rotation = {}, layerMask = layerMask::all);
std::vector<ref<collider>> overlapCapsule(vector3 end, vector3 otherEnd, float radius, layerMask = layerMask::all);
bool isSphereOccupied(vector3 center, float radius, layerMask = layerMask::all);

// The same into the caller's room, without allocating; they answer how many they wrote. What finds no room is left out.
int castRayAll(vector3 from, vector3 direction, std::span<rayHit> found, float length = endless, layerMask = raycastLayers);
int overlapSphere(vector3 center, float radius, std::span<ref<collider>> found, layerMask = layerMask::all);
int overlapBox(vector3 center, vector3 halfSize, std::span<ref<collider>> found, rotation = {}, layerMask = layerMask::all);
int overlapCapsule(vector3 end, vector3 otherEnd, float radius, std::span<ref<collider>> found, layerMask = layerMask::all);

vector3 worldGravity();         ///< 9.81 downward at first.
void setWorldGravity(vector3);  ///< Until the scene ends.

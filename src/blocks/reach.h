#pragma once
#include "platform/math/shapes.h"

class sceneObject;
class transform;

/// Whoever strikes or takes something reaches round a post and over a crate, but not through what hides it from both his shoulders.
bool isReachBlocked(transform& character, const bounds& box, transform& target);
bool isReachBlocked(transform& character, transform& target);  ///< Somebody who stands there; a floor hides him, too.
/// Where what he drops lies: a metre ahead of his chest plus `sideOffset`, but not in a wall.
vector3 dropPosition(const transform& character, vector3 sideOffset = {});
rotation dropRotation(const transform& character);  ///< What is as long as a blade points down there: ahead, it would go through the wall.
/// How far from where it began each thing of several lies: to all sides, but not down, through the floor.
vector3 scatterUpward(const sceneObject& origin, float radius);

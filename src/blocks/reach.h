#pragma once
#include "platform/math/shapes.h"

class transform;

/// Whoever strikes or takes something reaches round a post and over a crate, but not through what hides it from both his shoulders.
bool isReachBlocked(transform& character, const bounds& box, transform& target);
bool isReachBlocked(transform& character, transform& target);  ///< Somebody who stands there; a floor hides him, too.
/// A metre ahead of his chest and so far aside, but not in a wall: what he lets go of lies there.
vector3 dropPosition(const transform& character, vector3 sideOffset = {});

#pragma once
#include "platform/math/shapes.h"

class transform;

/// Whoever strikes or takes something reaches round a post and over a crate, but not through what hides it from both his shoulders.
bool isBehindWall(transform& who, const bounds& thing, transform& whole);
bool isBehindWall(transform& who, transform& other);       ///< Somebody who stands there; a floor hides him, too.

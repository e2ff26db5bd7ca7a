#pragma once
#include "platform/math/shapes.h"

class camera;
class transform;

/// Whoever strikes or takes something reaches round a post and over a crate, but not through what hides it from both his shoulders.
bool isBehindWall(transform& who, const bounds& thing, transform& whole);
bool isBehindWall(transform& who, transform& other);       ///< Somebody who stands there; a floor hides him, too.

/// Of several things one takes or uses the one for which this is least: the square of the way there from an arm's length before
/// him, or from where he stands if he looks elsewhere than he faces. What one looks right at lies below 0, before all others: the
/// view goes over his shoulder, so he comes to stand nearer to the next one.
float squaredReach(vector3 thing, const transform& who, const ref<camera>& view);

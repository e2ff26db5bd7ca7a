#pragma once
#include "platform/math/math.h"

class playerController;

/// Who strikes steps up to others, not into them: the part of his way that goes on.
vector3 upToOthers(const playerController& body, vector3 way);

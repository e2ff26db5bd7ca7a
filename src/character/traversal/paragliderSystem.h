#pragma once
#include "character/locomotion/externalControllerBehavior.h"

/// Glides a character down on a sail.
class paragliderSystem : public externalControllerBehavior {};

#pragma once
#include "platform/scene/component.h"

/// Sounds, prints and dust of a character's feet.
class footStepManager : public component {};

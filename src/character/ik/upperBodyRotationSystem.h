#pragma once
#include "platform/scene/component.h"

/// Turns the upper body toward where its character aims.
class upperBodyRotationSystem : public component {};

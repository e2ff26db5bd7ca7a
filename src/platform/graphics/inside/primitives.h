#pragma once
#include "platform/graphics/mesh.h"

/// "box 2 1 4", "capsule 0.4 1.8" …; empty for any other name.
std::optional<meshShape> makePrimitive(const std::string& description);
inline constexpr std::string_view primitiveNames[] = {"box", "plane", "ramp", "stairs", "sphere", "capsule", "cylinder", "cone", "tube"};

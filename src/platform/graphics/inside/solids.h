#pragma once
#include "platform/graphics/mesh.h"

/// "box 2 1 4", "capsule 0.4 1.8" …; empty when the name is none of a simple solid.
std::optional<meshShape> makeSolid(const std::string& name);
inline constexpr std::string_view solidKinds[] = {"box", "plane", "ramp", "stairs", "sphere", "capsule", "cylinder", "cone", "tube"};

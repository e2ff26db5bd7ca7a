#pragma once
// What every source of the game sees; compiled once ahead of all others.
#include "platform/math/curve.h"
#include "platform/math/lists.h"
#include "platform/math/random.h"
#include "platform/math/text.h"
#include "platform/scene/scene.h"
#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

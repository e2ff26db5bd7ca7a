#pragma once
#include <string_view>

/// A setting that does nothing without a switch, as its comment in the header begins: "With `useEffectRate`: …". The
/// tables know them, and `checkData` tells it of a setting whose switch is off.
struct countsWith { countsWith(std::string_view owner, std::string_view setting, std::string_view flag); };

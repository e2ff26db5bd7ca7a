#pragma once

/// Behind a setting that does nothing without a switch: `checkData` tells whoever forgot to turn that on.
///     float effectRate = 0;    onlyWith(useEffectRate)  ///< Seconds from one time to the next.
/// It holds for all that its line declares. The switch stands above them, in the same type.
#define onlyWith(flag) static_assert(sizeof(flag), #flag);

#pragma once

/// Before a setting that does nothing without a switch: `findDataFaults` tells whoever forgot to turn that on.
///     onlyWith(useEffectRate) float effectRate = 0;  ///< Seconds from one time to the next.
/// It holds for all that is declared with it. The switch stands above them, in the same type.
#define onlyWith(flag) static_assert(sizeof(flag), #flag);

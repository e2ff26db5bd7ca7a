#pragma once
#include "platform/math/math.h"

/// How a weapon lags behind the look, bobs with the steps and leans with the way one goes.
struct weaponSwayInfo {
    bool useSway = false;

    bool usePositionSway = false;          ///< It trails behind the look.
    float swayPositionVertical = 0.02f;    ///< Sideways, for a look to the side …
    float swayPositionHorizontal = 0.03f;  ///< … and up and down. The names say it the other way round.
    float swayPositionMaxAmount = 0.03f;
    float swayPositionSmooth = 2, resetSwayPositionSmooth = 2;  ///< On the move, and standing.

    bool useRotationSway = false;
    float swayRotationVertical = 20, swayRotationHorizontal = 30;  ///< Degrees.
    float swayRotationSmooth = 3, resetSwayRotationSmooth = 3;

    bool useBobPosition = false;
    vector3 bobPositionSpeed{5, 10, 3}, bobPositionAmount{0.01f, 0.05f, 0.05f};
    bool useInputMultiplierForBobPosition = false;
    bool useBobRotation = false;
    float bobRotationVertical = 15, bobRotationHorizontal = 10;
    bool useInputMultiplierForBobRotation = false;
    vector3 movingExtraPosition;  ///< Sideways and forward, as one goes.

    // On the run
    float swayPositionRunningMultiplier = 1, swayRotationRunningMultiplier = 1, bobPositionRunningMultiplier = 1,
          bobRotationRunningMultiplier = 1;
    // Aimed: the share that is left
    float swayPositionPercentageAiming = 0, swayRotationPercentageAiming = 0, bobPositionPercentageAiming = 0,
          bobRotationPercentageAiming = 0;

    bool useSwayPositionClamp = false;
    vector2 swayPositionHorizontalClamp, swayPositionVerticalClamp;
    bool useSwayRotationClamp = false;
    vector2 swayRotationClampX{-20, 20}, swayRotationClampY, swayRotationClampZ{-15, 15};
    float minMouseAmountForSway = 0.2f;  ///< Less of a look moves nothing.
};

#pragma once

/// What a push means for a body's velocity.
enum class forceMode {
    force,          ///< Newtons, over the next physics step: force × step ÷ mass.
    acceleration,   ///< The same for every mass: acceleration × step.
    impulse,        ///< A knock: impulse ÷ mass, whatever the step.
    velocityChange  ///< Just so much faster.
};

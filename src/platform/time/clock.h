#pragma once
#include <cstdint>

/// The game's clocks, in seconds. One value each for a whole frame.
struct gameClock {
    static constexpr float regularStep = 0.02f;  ///< Of the physics at normal speed.
    double time = 0.02;                          ///< Scaled, since the program started; never 0, never restarted.
    double physicsTime = 0.02;                   ///< Of the physics: all its steps. For what swings or moves in steps.
    double realTime = 0.02;
    float frameTime = 0.02f;  ///< Since the last frame; inside a physics step the length of the step.
    float realFrameTime = 0.02f;
    float scale = 1;                ///< 0 stops the game: frames go on, steps and waits do not.
    float fixedStep = regularStep;  ///< Of the physics; 0 or less keeps the last positive one.
    float longestCatchUp = 0.1f;    ///< Real seconds of a slow frame that the game makes up for at most, its physics and its time alike.
    std::uint64_t frame = 1, stepCount = 0;
    bool inPhysicsStep = false;
    float interpolationAlpha = 0;  ///< How far the present frame lies past the last physics step, 0..1 of a step.
};

gameClock& gameTime();

inline float now() { return static_cast<float>(gameTime().time); }

inline float frameTime() { return gameTime().frameTime; }

inline float realFrameTime() { return gameTime().realFrameTime; }

/*
 * Plays a sound source on a collision, looking for the source on its own object when none is set.
 */
#include "core/behaviours/playSoundOnCollision.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collision.h"

void playSoundOnCollision::collisionEntered(const collision& c) {
    // The speed must exceed the minimum: with 3, a hit at 3 stays silent.
    if (!useMinSpeedForSound || length(c.relativeVelocity) > minSpeedForSound) playSound();
}

void playSoundOnCollision::playSound() {
    if (!mainAudioSource) mainAudioSource = object().get<soundSource>();
    if (mainAudioSource) mainAudioSource->play();
}

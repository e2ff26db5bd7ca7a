/*
 * Finds a missing sound source through assignMissing, then plays it once at the start.
 */
#include "core/behaviours/simpleAudioPlay.h"
#include "blocks/assignMissing.h"
#include "platform/audio/soundSource.h"

void simpleAudioPlay::start() {
    assignMissing(object(), mainAudioSource);
    if (mainAudioSource) mainAudioSource->play();
}

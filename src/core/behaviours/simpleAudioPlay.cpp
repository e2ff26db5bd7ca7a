#include "core/behaviours/simpleAudioPlay.h"
#include "blocks/fill.h"
#include "platform/audio/soundSource.h"

void simpleAudioPlay::start() {
    fillFrom(object(), mainAudioSource);
    if (mainAudioSource) mainAudioSource->play();
}

#include "core/behaviours/simpleAudioPlay.h"
#include "platform/audio/soundSource.h"

void simpleAudioPlay::start() { if (mainAudioSource) mainAudioSource->play(); }

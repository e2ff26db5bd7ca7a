#include "core/behaviours/audioClipBip.h"
#include "platform/audio/soundSource.h"

void audioClipBip::start() {
    if (playBipAtStart) intializeBip();
}

void audioClipBip::switchedOn() {
    if (playBipOnEnable) intializeBip();
}

void audioClipBip::intializeBip() {
    if (!mainAudioSource) mainAudioSource = object().get<soundSource>();
    if (originalPlayRate == 0) originalPlayRate = playRate;
    resetBip();
}

void audioClipBip::setPitch(float p) {
    if (mainAudioSource) mainAudioSource->pitch = p;
}

void audioClipBip::resetBip() {
    lastTimePlayed = 0;
    playRate = originalPlayRate;
    totalTimePlayed = now();
    audioPlayed = bipActivated = false;
    setPitch(1);
}

void audioClipBip::increasePlayTime(float extraTime) {
    intializeBip();
    playTime = extraTime;
    bipActivated = true;
}

void audioClipBip::disableBip() {
    bipActivated = false;
    setPitch(1);
    playRate = originalPlayRate;
    lastTimePlayed = 0;
}

void audioClipBip::step() {
    if (audioPlayed || !(bipActivated || playBipAtStart || playBipOnEnable)) return;
    if (now() > lastTimePlayed + playRate) {
        if (mainAudioSource) {
            mainAudioSource->pitch += increasePitchSpeed;
            mainAudioSource->playOnce(soundClip);
        }
        lastTimePlayed = now();
        constexpr float minPlayRate = 0.1f;
        playRate -= increasePlayRateSpeed;
        if (playRate <= 0) playRate = minPlayRate;
    }
    if (now() > totalTimePlayed + playTime) audioPlayed = true;
}

/*
 * Plays a clip when a collider with a listed tag enters, or when playSound is called directly.
 * playingSound blocks further calls until frame sees that the source has gone quiet.
 */
#include "core/behaviours/playSoundOnTriggerEnter.h"
#include "blocks/assignMissing.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static const faults zones[] = {
        {[](const playSoundOnTriggerEnter& zone) { return zone.tagListToCheck.empty() && !zone.useEventTriggerSystem; },
                "nobody sets it off: say tagListToCheck"}};

void playSoundOnTriggerEnter::frame() {
    if (playingSound && !(mainAudioSource && mainAudioSource->isPlaying())) playingSound = false;
}

void playSoundOnTriggerEnter::triggerEntered(ref<collider> c) {
    if (!useEventTriggerSystem && contains(tagListToCheck, c->object().tag())) playSound();
}

void playSoundOnTriggerEnter::playSound() {
    if (playingSound) return;
    assignMissing(object(), mainAudioSource);
    if (mainAudioSource) mainAudioSource->playOnce(soundToPlay);
    // This is set even without a source; the next frame clears it again.
    playingSound = true;
}

/*
 * Plays the switch sound and flips the light, but only with hasLamp set.
 */
#include "devices/core/simpleLamp.h"
#include "platform/audio/soundSource.h"

void simpleLamp::activateDevice() {
    if (!hasLamp) return;
    if (audioSource) audioSource->playOnce(switchSound);
    if (lampLight) lampLight->setActive(!lampLight->isActive());
}

/*
 * Handles a press on a button or a two-state lever: activateDevice decides whether the press
 * counts, runs animation and sound, then reports it by event or by message. A single switch keeps
 * no state, while the other kind flips switchTurnedOn and takes animation direction, action name
 * and event from it. Empty references are filled from the same object on creation, before a press
 * needs them.
 */
#include "devices/core/simpleSwitch.h"
#include "blocks/playForwardOrBack.h"
#include "devices/core/deviceStringAction.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/rules.h"

static const faults switches[] = {
        {[](const simpleSwitch& button) {
             return button.useSingleSwitch && (button.turnOnEvent.hasListener() || button.turnOffEvent.hasListener());
         },
                "a button calls its objectToCallFunctions; its turnOnEvent and turnOffEvent count with \"useSingleSwitch\": false"},
        {[](const simpleSwitch& button) { return !button.useSingleSwitch && button.objectToCallFunctions.hasListener(); },
                "a switch calls its turnOnEvent and turnOffEvent; its objectToCallFunctions count with \"useSingleSwitch\": true"},
        {[](const simpleSwitch& button) {
             return button.buttonUsesAnimation && !button.buttonAnimation && !button.object().get<clipPlayer>();
         },
                "it heeds no press without a clipPlayer: add one, or say \"buttonUsesAnimation\": false"},
};

void simpleSwitch::created() {  // others may use it before it starts
    if (!audioSource) audioSource = object().get<soundSource>();
    if (!buttonAnimation && buttonUsesAnimation && !switchAnimationName.empty()) buttonAnimation = object().get<clipPlayer>();
    if (!deviceStringActionManager) deviceStringActionManager = object().get<deviceStringAction>();
}

// Only a two-state switch that begins turned on needs work here: its action name and pose must
// match switchTurnedOn before the first press. turnOnEvent is not called for it.
void simpleSwitch::start() {
    if (useSingleSwitch || !switchTurnedOn) return;
    setDeviceStringActionState(true);
    if (!buttonUsesAnimation || !buttonAnimation) return;
    playForwardOrBack(*buttonAnimation, switchAnimationName, true);  // a lever that is on lies at its clip's end
    buttonAnimation->setNormalizedTime(switchAnimationName, 0.999f);
}

void simpleSwitch::activateDevice() {
    if (!buttonEnabled) return;
    // If an animation is wanted but there is no clipPlayer, the press is dropped before any state
    // changes, so the play methods below can dereference buttonAnimation.
    if (buttonUsesAnimation && (!buttonAnimation || (notUsableWhileAnimationIsPlaying && buttonAnimation->isPlaying(switchAnimationName))))
        return;
    if (useSingleSwitch) {
        playSingleAnimation();
    } else {
        switchTurnedOn = !switchTurnedOn;
        playDualAnimation(switchTurnedOn);
        setDeviceStringActionState(switchTurnedOn);
    }
    // The user goes first, so that objectToActive has it before the event or message below. This
    // happens with useSignals too.
    if (sendCurrentUser && currentPlayer && objectToActive) objectToActive->send("setCurrentUser", currentPlayer);
    if (useSignals) (useSingleSwitch ? objectToCallFunctions : switchTurnedOn ? turnOnEvent : turnOffEvent)();
    else if (objectToActive) objectToActive->send(activeFunctionName, sendThisButton ? anyValue(ref<sceneObject>(&object())) : anyValue());
}

void simpleSwitch::setDeviceStringActionState(bool state) {
    if (deviceStringActionManager) deviceStringActionManager->changeActionName(state);
}

void simpleSwitch::playSingleAnimation() {
    if (buttonUsesAnimation) {
        buttonAnimation->setSpeed(switchAnimationName, animationSpeed);
        // Rewinds, so a press accepted while the clip still runs starts it over.
        buttonAnimation->setTime(switchAnimationName, 0);
        buttonAnimation->play(switchAnimationName);
    }
    playPressSound();
}

void simpleSwitch::playDualAnimation(bool playForward) {
    // The first animated call passes 0 and later ones 0.3, because exchange clears the flag as it
    // reads it.
    if (buttonUsesAnimation)
        playForwardOrBack(*buttonAnimation, switchAnimationName, playForward, std::exchange(firstAnimationPlay, false) ? 0 : 0.3f);
    playPressSound();
}

void simpleSwitch::playPressSound() {
    if (audioSource) audioSource->playOnce(pressSound);
}

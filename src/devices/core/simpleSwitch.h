#pragma once
#include "platform/scene/component.h"

class clipPlayer;
class deviceStringAction;
class soundClip;
class soundSource;

/// A button or a lever: pressed, it does something; or it is on and off in turn.
class simpleSwitch : public component {
public:
    bool buttonEnabled = true;
    ref<soundClip> pressSound;
    bool sendCurrentUser = false;
    bool notUsableWhileAnimationIsPlaying = true;
    bool useSingleSwitch = true;  ///< A button, not a switch.
    bool buttonUsesAnimation = true;
    std::string switchAnimationName = "simpleSwitch";
    float animationSpeed = 1;
    bool useSignals = true;  ///< By events, not by a message to an object.
    event<> objectToCallFunctions;
    event<> turnOnEvent, turnOffEvent;
    ref<sceneObject> objectToActive;
    std::string activeFunctionName;
    bool sendThisButton = false;
    bool switchTurnedOn = false;
    ref<soundSource> audioSource;
    ref<clipPlayer> buttonAnimation;
    ref<deviceStringAction> deviceStringActionManager;
    ref<sceneObject> currentPlayer;

    void setCurrentUser(ref<sceneObject> newPlayer) { currentPlayer = newPlayer; }

    void setCurrentPlayer(ref<sceneObject> newPlayer) { currentPlayer = newPlayer; }

    void activateDevice();

    void setButtonEnabledState(bool state) { buttonEnabled = state; }

    void setDeviceStringActionState(bool state);
    void playSingleAnimation();
    void playDualAnimation(bool playForward);

    void triggerButtonEventFromEditor() { activateDevice(); }

protected:
    void created() override;
    void start() override;

private:
    void playPressSound();
    bool firstAnimationPlay = true;
};

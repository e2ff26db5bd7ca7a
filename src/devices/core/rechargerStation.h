#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class clipPlayer;
class health;
class otherPowers;
class soundClip;
class soundSource;

/// A booth that refills health and energy of who stands in it and has pressed its button, which is there only for those in need.
class rechargerStation : public component {
public:
    float healSpeed = 0;  ///< In a second.
    std::string animationName;
    ref<soundClip> sound;
    ref<sceneObject> button;
    ref<sceneObject> player;  ///< Whom it serves.
    bool healing = false, fullyHealed = false, inside = false, playingAnimationForward = false;
    float healthAmount = 0, maxHealthAmount = 0, powerAmount = 0, maxPowerAmount = 0;
    ref<otherPowers> powerManager;
    ref<health> currentHealth;
    ref<clipPlayer> mainAnimation;
    ref<soundSource> mainAudioSource;
    ref<collider> buttonCollider;

    void healPlayer();
    void stopHealing();

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    void selectPlayer(const ref<sceneObject>& occupant);
    void handlePlayerLeft(const ref<sceneObject>& occupant);
    bool needsRecharge();  // reads the amounts; true: one is not full
    void continueHealing();
    void offerRecharge();
    occupants zoneOccupants;
};

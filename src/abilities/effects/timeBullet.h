#pragma once
#include "platform/scene/component.h"

class soundSource;

/// Slow motion for the whole scene: by a key, for a while, or for as long as somebody wants it. A pause suspends it.
class timeBullet : public component {
public:
    bool timeBulletEnabled = false;
    bool timeBulletByInputEnabled = true;
    float timeBulletTimeSpeed = 0.1f;  ///< How fast the game goes on when the key begins it, and after a pause.
    bool restoreAudioPitch = false;    ///< All sounds get their own pitch back at each change.
    bool timeBulletActivated = false;
    bool previouslyActivated = false;      ///< A menu suspended it.
    float timeBulletTime = 1;              ///< The time scale that was last wanted.
    std::vector<ref<soundSource>> audios;  ///< Those that got their pitch back.
    float customTimeBulletDuration = 0;    ///< Real seconds.
    event<bool> eventOnToggled;            ///< Toggled on or off; not raised by temporary requests.

    void activateTime();  ///< On or off.
    void inputActivateBulletTime();

    void setTimeBulletByInputEnabledState(bool state) { timeBulletByInputEnabled = state; }

    void setBulletTimeState(bool state, float timeScale);  ///< During a pause it can only end.
    /// The same for one of several players: it lasts until nobody wants it any more.
    void setBulletTimeStateFor(ref<component> requester, bool state, float timeScale);
    void setTimeValues(bool state, float timeScale);
    void disableTimeBullet();  ///< Until `reActivateTime`.
    void disableTimeBulletTotally();
    void reActivateTime();

    void stopReactivateTime() { reactivation.stop(); }

    void activateTimeBulletXSeconds(float timeBulletDuration, float timeScale);
    void activateTimeBulletXSeconds(float timeScale);  ///< For `customTimeBulletDuration`.

    void setCustomTimeBulletDuration(float newValue) { customTimeBulletDuration = newValue; }

    void changeAudioPitch();

protected:
    void switchedOff() override;

private:
    bool isChangeBlocked() const;
    void applyTimeScale(bool state, float timeScale);
    void notifyToggled(bool state);
    bool activationReported = false;
    routine reactivateLater();
    routine activateFor(float duration, float timeScale, bool inRealTime);
    routineSlot reactivation, timedActivation;
    std::vector<ref<component>> requesters;
};

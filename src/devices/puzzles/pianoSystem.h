#pragma once
#include "blocks/timestamp.h"
#include "devices/core/interactiveDevice.h"

class playerController;
class soundClip;
class soundSource;

/// An instrument. Its keys sound while it is in use; it can also play a song by itself.
class pianoSystem : public interactiveDevice {
public:
    struct keyInfo {
        std::string keyName;
        ref<soundClip> keySound;
        ref<transform> keyTransform;  ///< Dips when it is struck; at rest it is not turned.
        routineSlot keyPressRoutine;
    };

    std::vector<shared<keyInfo>> keyInfoList;
    int keyRotationAmount = 30;  ///< Degrees.
    float keyRotationSpeed = 30;
    bool usingPiano = false;
    std::string songToPlay;   ///< Names of keys, with blanks or line breaks between them; two of those are a rest.
    float playRate = 0.3f;    ///< Seconds for a note.
    int songLineLength = 0;   ///< After so many notes …
    float songLineDelay = 0;  ///< … it pauses.
    bool useEventWhenAutoPlaySongEnds = false;
    event<> eventWhenAutoPlaySongEnds;

    void checkPressedKey(const std::string& keyName);

    void autoPlaySong() { playSong(songToPlay); }

    void playSong(const std::string& songNotes) { playSongRoutine = playNotes(songNotes); }

    void startOrStopUsingPiano() { setUsingPianoState(adapterInUse().value_or(!usingPiano)); }  ///< With each use.

    void setUsingPianoState(bool state);  ///< Meanwhile the keyboard's letters play, too.
    void playSound(ref<soundClip> clipSound);
    void rotatePressedKey(shared<keyInfo> currentKeyInfo);

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { setUsingPianoState(false); }

private:
    routine playNotes(std::string songNotes);
    routine animateKey(shared<keyInfo> key);
    routineSlot playSongRoutine;
    ref<soundSource> mainAudioSource;
    ref<playerController> pianist;  // his use key only plays a note
    timestamp useStartedAt;
};

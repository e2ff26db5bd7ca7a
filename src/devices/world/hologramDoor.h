#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class clipPlayer;
class doorSystem;
class soundClip;
class soundSource;
class uiImage;
class uiRawImage;
class uiText;

/// The panel of light before a door. It says whether the door is locked, fades while that stands open, and opens it to who
/// comes near or uses the panel.
class hologramDoor : public component {
public:
    std::string unlockedText, lockedText;
    std::string openText;                      ///< To who stands before it.
    std::string hologramIdle, hologramInside;  ///< Clips: of its pieces while nobody is near, of its rings while somebody is.
    float fadeHologramSpeed = 4;               ///< Fades and tints take 1 / this seconds.
    float openDelay = 0;                       ///< Seconds; a door with a zone of its own doesn't wait for it.
    color lockedColor = color::clear;
    ref<sceneObject> doorToOpen;
    bool openOnTrigger = false;  ///< Otherwise it is used, like any device.
    std::vector<std::string> tagListToOpen;
    ref<soundClip> enterSound, exitSound, lockedSound, openSound;
    bool useEventOnOpen = false;
    event<> eventOnOpen;
    std::vector<ref<uiText>> hologramText;
    std::vector<ref<sceneObject>> holograms, hologramCentralRing;
    ref<doorSystem> doorManager;
    ref<soundSource> audioSource;

    std::vector<ref<uiImage>> otherHologramParts;  ///< Of its pieces, like the next three lists.
    std::vector<ref<uiRawImage>> hologramParts;
    std::vector<color> originalImageColors, originalRawImageColors;
    std::vector<ref<clipPlayer>> hologramsAnimations, hologramsCentralRingAnimations;
    bool insidePlayed = false, doorLocked = false;
    bool inside = false;                                    ///< Somebody who can open it is near.
    bool openingDoor = false;                               ///< It has opened the door and waits until that is closed.
    bool hologramOccupied = false, changingColors = false;  ///< It fades; it takes another tint.
    std::string regularStateText;

    void activateDevice() { openCurrentDoor(); }

    void openCurrentDoor();
    void openHologramDoorByExternalInput();  ///< Opens a closed door and closes an open one.

    bool isAboutToOpen() const { return openDoorRoutine.running(); }

    void lockHologram();
    void unlockHologram();
    void setHologramText(const std::string& newText);
    void setHologramTransparencyAtOnce(bool isTransparent);  ///< True: nothing is seen of it.
    void startChangeTransparencyRoutine(bool fadeOut);
    void startSetHologramColorsRoutine(bool useUnlockedColors);

    void startOpenDoorRoutine() { openDoorRoutine = openDoor(); }

    void stopChangeTransparency();
    void stopSetHologramColors();

    void stopOpenDoor() { openDoorRoutine.stop(); }

    bool checkIfTagCanOpen(const std::string& tagToCheck) const;

    void enteringDoor() { onApproach(openOnTrigger); }

    void exitingDoor();

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    bool isDoorReady() const;
    void onApproach(bool shouldOpen);
    void advanceFade(float time);      // one step of so many seconds
    void advanceTint(float fraction);  // of the way that is left
    void playSound(const ref<soundClip>&);
    routine openDoor();
    routine changeTransparency();
    routine setHologramColors();
    routineSlot openDoorRoutine, changeTransparencyRoutine, setHologramColorsRoutine;
    float fadeTimeLeft = 0;                            // seconds
    bool fadesOut = false, usesUnlockedColors = true;  // the second: not `lockedColor`
    occupants zoneOccupants;
};

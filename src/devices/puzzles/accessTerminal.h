#pragma once
#include "devices/core/interactiveDevice.h"

class hackTerminal;
class soundClip;
class soundSource;
class uiImage;
class uiRect;
class uiScrollBar;
class uiText;

/// A keypad. Whoever types its code unlocks it, and the thing that it belongs to. It may also be hacked.
class accessTerminal : public interactiveDevice {
public:
    bool unlockThisTerminal = false;            ///< Its own screen and nothing else.
    bool disableCodeScreenAfterUnlock = false;  ///< The unlocked screen takes its place.
    ref<sceneObject> codeScreen, unlockedScreen;
    std::string code;     ///< Digits.
    layerMask layer{1};   ///< On which the pointer moves.
    color unlockedColor;  ///< Of wallpaper and state, once it is unlocked.
    bool allowToUseKeyboard = false;
    bool useMoveCameraToDevice = false;            ///< The hack has a second viewpoint.
    float waitDelayAfterUnlock = 0;                ///< Seconds until it is left.
    std::string backgroundPanelName = "terminal";  ///< The element over which the pointer follows the hand.
    ref<soundClip> wrongPassSound, corretPassSound, keyPressSound;
    bool useEventOnDeviceUnlocked = false;
    event<> eventOnDeviceUnlocked;
    ref<uiRect> pointer;
    ref<sceneObject> keys;  ///< Holds the digit keys: images called "0" to "9".
    ref<uiText> currectCode, stateText;
    ref<uiImage> wallPaper;
    ref<sceneObject> hackPanel, hackActiveButton;
    ref<soundSource> audioSource;
    ref<electronicDevice> deviceManager;
    ref<hackTerminal> hackTerminalManager;

    bool usingDevice = false, unlocked = false, hackingTerminal = false;
    ref<sceneObject> currentPlayer;

    void activateTerminal();  ///< With each use.
    void enableTerminal();
    void disableTerminal();
    void getCurrentUser();
    void checkButton(ref<sceneObject> button);
    void checkNumber(const std::string& numberString);
    void setLockedState(bool state);  ///< True unlocks; nothing locks it again.
    void unlockAccessTerminal();
    void showPasswordOnHackPanel();
    void activateHackButton();

    void pressButtonOnScreen() { checkPressedButton = true; }  ///< Whatever the hand is over.

    void setLockState(ref<uiScrollBar> info);  ///< A switch: locked at 0, unlocked at 1.

protected:
    void dataLoaded() override;
    void start() override;
    void frame() override;

    ref<electronicDevice> deviceAdapter() const override { return deviceManager; }

    ref<sceneObject> user() const override { return usingDevice ? currentPlayer : nullptr; }

private:
    bool acceptsDigits() const;
    void handleTouches();
    void handleKeyboard();
    void movePointerTo(vector2 screenPoint);
    void setTypedDigits(const std::string& digits);
    std::string typedDigits, lockedText;
    std::vector<ref<uiImage>> keysList;
    std::vector<ref<sceneObject>> captureRaycastResults;
    int totalKeysPressed = 0;
    bool changedColor = false, checkPressedButton = false;
};

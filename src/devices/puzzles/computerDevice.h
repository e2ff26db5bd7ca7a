#pragma once
#include "blocks/timestamp.h"
#include "devices/core/interactiveDevice.h"

class inputManager;
class playerController;
class soundClip;
class soundSource;
class uiImage;
class uiRect;
class uiText;

/// A computer behind a password, typed on its screen or by the real keyboard. On the screen every image below `keyboard` is a
/// key; its name says which.
class computerDevice : public interactiveDevice {
public:
    bool locked = false;  ///< Otherwise it shows its content from the start.
    std::string code;
    color unlockedColor;                            ///< Of wallpaper and state, once it is unlocked.
    int numberLetterToStartToMovePasswordText = 0;  ///< From so many letters on the line moves to the left …
    float passwordTextMoveDistacePerLetter = 0;     ///< … so far for each.
    bool allowToUseKeyboard = false;
    bool disableUseDeviceActionButton = false;  ///< Its letter is typed, too: another way leads out.
    ref<soundClip> wrongPassSound, corretPassSound, keyPressSound;
    std::vector<std::string> allowedKeysList;  ///< In small letters; no other key does anything.
    std::string passwordText = "Password", unlockedText = "Unlocked";
    std::string leftShiftKey = "leftshift", numberKey = "alpha", spaceKey = "space", deleteKey = "delete", backSpaceKey = "backspace",
                enterKey = "enter", returnKey = "return", capsLockKey = "capslock";
    bool showDebugPrint = false, printKeysPressed = false;  ///< Both: each key in the log.
    bool useEventOnComputerUnlocked = false;
    event<> eventOnComputerUnlocked;
    ref<sceneObject> keyboard;
    ref<uiText> currentCode, stateText;
    ref<sceneObject> computerLockedContent, computerUnlockedContent;
    ref<uiImage> wallPaper;
    ref<soundSource> audioSource;
    ref<electronicDevice> deviceManager;
    ref<inputManager> input;

    bool usingDevice = false, unlocked = false, capsLockActivated = false;

    void activateComputer();  ///< With each use.
    void checkButton(ref<sceneObject> button);
    void checkKeyPressed(const std::string& keyPressed);
    void enableAccessToCompturer();

    void unlockComputer() { changeScreen = true; }  ///< Its content appears once the colours have changed.

    void unlockComputerWithUsb();
    void playSound(ref<soundClip> clipToPlay);

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { setUsing(false); }

    ref<electronicDevice> deviceAdapter() const override { return deviceManager; }

private:
    void setUsing(bool state);
    void handleTouches();
    void handleKeyboard();
    void setTypedCode(const std::string& text);
    void submit();
    void showUnlockedContent();
    std::string typedCode, lockedText;  // `stateText` while it is locked
    std::vector<ref<uiImage>> keysList;
    std::vector<ref<sceneObject>> captureRaycastResults;
    bool changeScreen = false, changedColor = false;
    ref<playerController> currentPlayer;  // whose use key is off meanwhile
    timestamp lastTimeComputerActive;
    ref<uiRect> currentCodeRectTransform;
    vector2 originalCurrentCodePosition;
};

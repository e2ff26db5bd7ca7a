#pragma once
#include "blocks/timestamp.h"
#include "devices/core/interactiveDevice.h"

class clipPlayer;
class moveCameraToDevice;
class texture;
class uiImage;
class uiRawImage;
class uiSlider;
class uiText;

/// A game of quick hands that opens what it guards: directions, to be entered in order before the bar is full, by keys or by
/// swipes. Its owner starts it, and stops it when its player leaves. Its soundSource, if it has one, plays with each right step.
class hackTerminal : public interactiveDevice {
public:
    ref<sceneObject> hackHud;                    ///< Every raw image on it or below it shows one direction.
    std::string hackingAnimation;                ///< Its clip: forward it closes, backward it opens.
    ref<sceneObject> hackText;                   ///< With the line that says how it goes.
    ref<sceneObject> content;                    ///< What slides in …
    ref<transform> hackTerminalTargetTransform;  ///< … to here, in the frame of its parent.
    ref<sceneObject> objectToHack;               ///< With the accessTerminal whose code is hidden.
    ref<uiText> currentPasswordText;
    event<> correctHackedlyFunction, incorrectlyHackedFunction;
    bool resetAfterIncorrectHack = false;  ///< Once it has failed the camera goes back at once.
    ref<uiImage> backGround;
    color hackedColor;
    ref<uiSlider> timeSlider;                      ///< From 0 to as much time as there is.
    std::vector<ref<texture>> icons;               ///< Left, right, up, down, and again from left. As many steps as icons.
    float timerSpeed = 10;                         ///< Of the slider's units, a second.
    float typeTime = 0;                            ///< Seconds for a line.
    float minSwipeDist = 50;                       ///< Pixels.
    ref<sceneObject> electronicDeviceSceneObject;  ///< With the adapter that knows its player.
    ref<moveCameraToDevice> cameraMovementManager;
    bool showGizmo = false;  ///< For tools.

    bool usingPanel = false;  ///< Until all of it has closed.
    bool hacked = false;      ///< For good.

    void activeHack();
    void stopHacking();                 ///< Its player has left: one that runs has failed.
    void moveHackTerminal(bool opens);  ///< Out before the player, or back.
    bool blocksAccessTerminal() const;  ///< It is played, or the camera is still moving: the accessTerminal takes no digits.
    void setTextContent(const std::string& textContent);
    void hasMoveCameraToDevice();         ///< The thing that it belongs to moves the camera, too.
    void checkButton(int pressedButton);  ///< 0 left, 1 right, 2 up, 3 down; -1: too late.

protected:
    void start() override;
    void frame() override;
    ref<electronicDevice> deviceAdapter() const override;

private:
    void getElements();
    bool isCameraBusy() const;
    void getCameraMovementManager();
    void setCurrentPlayer();
    void randomizeSequence();
    bool isHudAnimating() const;
    void animateHud(bool opens);
    void readInput();
    void readSwipes();
    void advanceTimer();
    void updateHudClosing();
    void incorretlyHacked();
    void disableHack(bool delaysReturn);
    void finishHack(const std::string& result);
    void setHackText(const std::string& text);
    void advanceTyping();
    static std::string randomChar();
    routine returnCameraLater();
    routine slide(vector3 hackTerminalTargetPosition, rotation hackTerminaTargetRotation);
    routineSlot cameraReturn, hackTerminalMovementRoutine;

    std::vector<int> order;  // the direction asked at each step
    std::vector<ref<uiRawImage>> iconsImage;
    int currentButtonIndex = 0;
    float hackTimer = 0;
    bool checkHackState = false;                       // input and timer run
    bool setSliderToZero = false, disableHud = false;  // it closes
    bool changeColor = false;
    ref<clipPlayer> hackHudAnimation;

    std::string finalText, randomCharacter;
    int j = 0;  // letters typed
    float typeRate = 0, time = 0, characterChangeRate = 0.1f;
    timestamp characterTime;
    bool hackTextComplete = true;

    static constexpr vector2 heldSinceBefore{1, 1};
    vector2 lastGamepadDirection;  // the stick may roll into the next one without a release
    bool swiping = false;
    int fingerId = -1;  // that swipes
    vector2 swipeStartPos;
    vector3 originalHackTerminalPosition;
    rotation originalHackTerminalRotation;
    bool hackTerminalMoving = false, hackTerminalOpened = false, panelClosed = false;
};

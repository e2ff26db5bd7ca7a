#pragma once
#include "devices/core/interactiveDevice.h"

class examineObjectSystem;
class padlockSystemPlayerManagement;
class playerInputManager;
class soundClip;
class soundSource;

/// A lock with wheels of numbers. They are turned by finger, by the mouse wheel, by the movement keys, or set by number keys.
class padlockSystem : public interactiveDevice {
public:
    struct wheelInfo {
        std::string name;
        int currentNumber = 0;
        ref<transform> wheelTransform;  ///< Turns about its own z; needs a collider to be touched.
        rotation zeroRotation;          ///< Of the transform: wheels may lie or hang overhead.
        bool wheelRotating = false;
        routineSlot turnRoutine;
    };

    std::string correctCode;     ///< A digit for each wheel.
    float rotateWheelSpeed = 0;  ///< Turns to another number, a second; 0 is at once.
    int numbersPerWheel = 0;
    float waitDelayAfterUnlock = 0;          ///< Seconds until it is left.
    bool allowToUseKeyboard = false;         ///< Number keys set one wheel after the other.
    bool useSwipeToRotateWheels = false;     ///< Otherwise a wheel turns while a finger holds it.
    float minSwipeDist = 0;                  ///< Pixels.
    bool useSwipeAndClickForWheels = false;  ///< A tap does it, too.
    bool allowKeyboardControls = false;      ///< Movement keys choose a wheel and turn it.
    bool useMouseWheelToRotateActive = true;
    std::vector<shared<wheelInfo>> wheels;  ///< From left to right.
    bool usingDevice = false;
    ref<sceneObject> resetButton, resolveButton;
    ref<soundClip> corretPassSound, keyPressSound;
    ref<transform> currentWheelMark;  ///< Stands at the chosen wheel.
    vector3 currentWheelMarkOffset;

    std::string currentCodeOnWheels;
    bool unlocked = false;
    int currentWheelIndex = 0;
    ref<sceneObject> currentPlayer;

    void activatePadlock();                                    ///< With each use.
    void checkNumber(shared<wheelInfo> wheel, int newNumber);  ///< Below 0: one step.
    void checkNumberByKeyboard(int number);
    void setCurrentWheelIndex(int amount);  ///< So many wheels further.

    void setNextNumber() { stepWheel(selectedWheel(), -1); }

    void setPreviousNumber() { stepWheel(selectedWheel(), 1); }

    void resetPadLock() { setAllWheels({}); }

    void setCorrectCode() { setAllWheels(correctCode); }

    std::string getCurrentCodeOnWheels() const;
    void setLockedState(bool unlocks);  ///< True opens it; nothing locks it again.
    void checkRotateWheel(int direction, shared<wheelInfo> wheel, int number);
    void inputRotateWheel(bool directionUp);
    void changeExamineObjectState(bool state);  ///< Whether a finger turns the whole lock.

protected:
    void dataLoaded() override;
    void start() override;
    void frame() override;

    ref<sceneObject> user() const override { return usingDevice ? currentPlayer : nullptr; }

private:
    void setUsing(bool state);
    void stepWheel(shared<wheelInfo> wheel, int direction, bool alsoWhileItTurns = false);
    int wheelIndexAt(vector2 pointer);
    void setAllWheels(const std::string& digits);
    void handleTouch(const touchRecord& currentTouch);
    void beginTouch(const touchRecord& currentTouch);
    void endTouch(const touchRecord& currentTouch);
    void handleMovementKeys();
    shared<wheelInfo> selectedWheel() const;
    routine rotateWheel(shared<wheelInfo> wheel, float targetAngle);

    ref<soundSource> audioSource;
    ref<electronicDevice> deviceManager;
    ref<examineObjectSystem> examineObjectManager;
    ref<playerInputManager> playerInput;
    ref<padlockSystemPlayerManagement> currentPadlockSystemPlayerManagement;
    std::vector<ref<sceneObject>> captureRaycastResults;
    vector2 pointerAtSelection{-1, -1};
    shared<wheelInfo> currentWheelInfo;  // under the finger, or turned last by keys
    int anglePerWheel = 0;
    int currentWheelRotationDirection = 1;
    bool touching = false;
    int fingerId = -1;  // that touches it
    vector2 swipeStartPos;
    bool pressingHorizontalRight = false, pressingHorizontalLeft = false, resetingPadlock = false;
};

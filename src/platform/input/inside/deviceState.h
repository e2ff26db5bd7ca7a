#pragma once
#include "platform/input/devices.h"
#include "platform/scene/scene.h"
#include <bitset>

/// What the devices report waits here for the next frame, which sees one state from beginning to end.
class deviceState : public frameSystem {
public:
    static constexpr int maxGamepads = 8, buttonsPerGamepad = 20, maxFingers = 10;
    static constexpr int firstGamepadKey = static_cast<int>(keyCode::Joystick1Button0);
    static constexpr int keyCount = firstGamepadKey + maxGamepads * buttonsPerGamepad;
    deviceState();

    enum padAxis { leftX, leftY, rightX, rightY, leftTrigger, rightTrigger, dpadX, dpadY, padAxisCount };

    // Whoever reports calls these: the window, a script, a recording.
    void setKey(int key, bool down);
    void addMouseMotion(vector2 pixels);  ///< Up is positive.
    void setMousePosition(vector2 fromBottomLeft);

    void addWheelMotion(float notches) { pendingWheel_ += notches; }

    void setTouch(int id, touchPhase, vector2 fromBottomLeft);
    void setGamepadName(int index, std::string name);      ///< Counted from 0; with an empty name it is gone.
    void setGamepadAxis(int index, padAxis, float value);  ///< Right and up are positive, but down on the d-pad.
    void setWindowFocus(bool focused);                     ///< Losing it releases whatever is held.

    void reset() { *this = deviceState(); }  ///< As if nobody had touched anything yet.

    // What the game reads. In a physics step it is what happened since the last step.
    bool isDown(int key);
    bool wentDown(int key);
    bool wentUp(int key);
    bool anyWentDown();

    bool isPressFromLastScene(int key) {
        ensureFrameBegun();
        return pressesFromLastScene_[actualKey(key)] && gameTime().realTime < lastScenePressesEnd_;
    }

    vector2 mouseMotion();
    float wheel();

    vector2 keyAxes(bool raw) {
        ensureFrameBegun();
        return raw ? rawKeyAxes_ : keyAxes_;
    }

    vector2 mousePosition() {
        ensureFrameBegun();
        return mousePosition_;
    }

    float gamepadAxis(int index, padAxis);

    const std::vector<touchRecord>& touches() {
        ensureFrameBegun();
        return touches_;
    }

    const std::vector<std::string>& gamepadNames() {
        ensureFrameBegun();
        return gamepadNames_;
    }

    bool hasFocus() {
        ensureFrameBegun();
        return hasFocus_;
    }

    // Live, not by frame.
    vector2 latestMousePosition{640, 360}, windowPixels{1280, 720}, pixelsPerWindowUnit{1, 1};
    vector3 acceleration;
    bool touchPlatform = false, activeGamepadComesFirst = false;
    /// By scancode from A on: the key on a US keyboard, and what this one has there.
    static constexpr std::string_view usLayout = "abcdefghijklmnopqrstuvwxyz1234567890\r\x1b\b\t -=[]\\\\;'`,./";
    std::string keyboardLayout{usLayout};

private:
    enum keyFlags : std::uint8_t { held = 1, wentDownInFrame = 2, wentUpInFrame = 4, wentDownInStep = 8, wentUpInStep = 16 };

    struct deviceEvent {
        enum kinds : std::uint8_t { key, mouseMove, touch, axis, focus } kind;

        touchPhase phase;
        bool down;
        int id;
        vector2 value;
        int channel() const;  ///< Events of one channel keep their order.
    };

    void startFrame() override { ensureFrameBegun(); }

    void sceneCleared() override;

    /// Others may ask before its turn has come.
    void ensureFrameBegun() {
        if (frame_ != gameTime().frame) beginFrame();
    }

    void beginFrame();
    bool tryApplyEvent(const deviceEvent&);
    bool tryApplyTouch(const deviceEvent&);
    void updateKeyAxes();
    void noteGamepadUse(int index, bool byButton);

    /// For readers the gamepad in use may change places with the first one. All else here numbers them as they came.
    int actualGamepad(int number) const {
        return !activeGamepadComesFirst ? number : number == 0 ? activeGamepad_ : number == activeGamepad_ ? 0 : number;
    }

    int actualKey(int key) const {
        const int button = key - firstGamepadKey;
        return button < 0 ? key
                          : firstGamepadKey + actualGamepad(button / buttonsPerGamepad) * buttonsPerGamepad + button % buttonsPerGamepad;
    }

    std::uint8_t keyFlagsOf(int key);

    bool isFirstStepOfFrame() const { return gameTime().stepCount == stepsBeforeFrame_ + 1; }

    bool isSetNow(std::uint8_t flags, keyFlags inFrame, keyFlags inStep) const {
        return gameTime().inPhysicsStep ? isFirstStepOfFrame() && flags & inStep : flags & inFrame;
    }

    std::vector<deviceEvent> queuedEvents_;
    std::vector<int> delayedChannels_;
    std::uint64_t frame_ = gameTime().frame, stepsBeforeFrame_ = gameTime().stepCount;
    std::array<std::uint8_t, keyCount> keyFlags_{};
    std::uint8_t anyKeyFlags_ = 0;
    static constexpr double lastScenePressSeconds = 0.4;
    std::array<double, keyCount> wentDownAt_{};
    std::bitset<keyCount> pressesFromLastScene_;
    double lastScenePressesEnd_ = 0;
    bool sceneIsNew_ = false;
    vector2 mousePosition_{640, 360}, motion_, pendingMotion_, stepMotion_, keyAxes_, rawKeyAxes_;
    float wheel_ = 0, pendingWheel_ = 0, stepWheel_ = 0;
    bool mouseButtonChanged_ = false, hasFocus_ = true;
    std::vector<touchRecord> touches_;
    std::vector<std::string> gamepadNames_, reportedGamepadNames_;
    float axisValues_[maxGamepads * padAxisCount] = {}, axisValuesBefore_[maxGamepads * padAxisCount] = {};
    int activeGamepad_ = 0;
    double activeGamepadUsedAt_ = 0;
};

deviceState& devices();
/// "Left Trigger 2" is {1, leftTrigger}; the first is -1 for any other text.
std::pair<int, deviceState::padAxis> gamepadAxisNamed(std::string_view);

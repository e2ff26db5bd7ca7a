#pragma once
#include "platform/input/devices.h"
#include "platform/scene/scene.h"
#include <bitset>

/// What the devices report waits here for the next frame, which sees one state from beginning to end.
class deviceState : public frameSystem {
public:
    static constexpr int gamepads = 8, gamepadButtons = 20, fingers = 10;
    static constexpr int firstGamepadKey = static_cast<int>(keyCode::Joystick1Button0);
    static constexpr int keys = firstGamepadKey + gamepads * gamepadButtons;
    deviceState();
    enum padAxis { leftX, leftY, rightX, rightY, leftTrigger, rightTrigger, padX, padY, padAxes };

    // Whoever reports calls these: the window, a script, a recording.
    void key(int key, bool down);
    void mouseMoved(vector2 pixels);                        ///< Up is positive.
    void mousePlaced(vector2 fromBottomLeft);
    void wheelTurned(float notches) { wheelComing_ += notches; }
    void finger(int id, touchPhase, vector2 fromBottomLeft);
    void gamepadCame(int place, std::string name);          ///< Counted from 0; with an empty name it is gone.
    void gamepadMoved(int place, padAxis, float value);     ///< Right and up are positive, but down on the d-pad.
    void focusChanged(bool has);                            ///< Losing it releases whatever is held.
    void beginAnew() { *this = deviceState(); }             ///< As if nobody had touched anything yet.

    // What the game reads. In a physics step it is what happened since the last step.
    bool isDown(int key);
    bool wentDown(int key);
    bool wentUp(int key);
    bool anyWentDown();
    bool isOfLastScene(int key) { takeOver(); return ofLastScene_[placeOfKey(key)] && gameTime().realTime < hasteEnds_; }
    vector2 mouseMotion();
    float wheel();
    vector2 keyAxes(bool raw) { takeOver(); return raw ? rawKeyAxes_ : keyAxes_; }
    vector2 mousePosition() { takeOver(); return mouse_; }
    float gamepadAxis(int place, padAxis);
    const std::vector<touchRecord>& touches() { takeOver(); return touches_; }
    const std::vector<std::string>& gamepadNames() { takeOver(); return gamepadNames_; }
    bool hasFocus() { takeOver(); return focus_; }

    // Live, not by frame.
    vector2 latestMouse{640, 360}, windowSize{1280, 720}, pixelsPerUnit{1, 1};
    vector3 acceleration;
    bool touchPlatform = false, anyGamepadIsFirst = false;
    /// The keys from A on, as the window counts their places, and what stands there on this keyboard.
    static constexpr std::string_view places = "abcdefghijklmnopqrstuvwxyz1234567890\r\x1b\b\t -=[]\\\\;'`,./";
    std::string labels{places};

private:
    enum marks : std::uint8_t { held = 1, down = 2, up = 4, stepDown = 8, stepUp = 16 };
    struct report {
        enum kinds : std::uint8_t { press, place, touch, pad, focus } kind;
        touchPhase phase;
        bool down;
        int id;
        vector2 at;
        int lane() const;                                   ///< Reports of one lane never overtake each other.
    };
    void readInput() override { takeOver(); }
    void sceneCleared() override;
    void takeOver() { if (frame_ != gameTime().frame) beginFrame(); }  ///< Others may ask before its turn has come.
    void beginFrame();
    bool take(const report&);
    bool takeTouch(const report&);
    void moveKeyAxes();
    void gamepadTouched(int place, bool byButton);
    /// The first gamepad and the one in hand change places for whoever reads. All else here counts as they were connected.
    int placeOfGamepad(int number) const { return !anyGamepadIsFirst ? number : number == 0 ? inHand_ : number == inHand_ ? 0 : number; }
    int placeOfKey(int key) const {
        const int button = key - firstGamepadKey;
        return button < 0 ? key : firstGamepadKey + placeOfGamepad(button / gamepadButtons) * gamepadButtons + button % gamepadButtons;
    }
    std::uint8_t marksOf(int key);
    bool firstStep() const { return gameTime().stepCount == stepsBefore_ + 1; }
    bool isNew(std::uint8_t its, marks inFrame, marks inStep) const { return gameTime().inStep ? firstStep() && its & inStep : its & inFrame; }

    std::vector<report> waiting_;
    std::vector<int> lateLanes_;
    std::uint64_t frame_ = gameTime().frame, stepsBefore_ = gameTime().stepCount;
    std::array<std::uint8_t, keys> keys_{};
    std::uint8_t marksOfAll_ = 0;
    static constexpr double haste = 0.4;                    // seconds
    std::array<double, keys> wentDownAt_{};
    std::bitset<keys> ofLastScene_;
    double hasteEnds_ = 0;
    bool sceneIsNew_ = false;
    vector2 mouse_{640, 360}, motion_, motionComing_, stepMotion_, keyAxes_, rawKeyAxes_;
    float wheel_ = 0, wheelComing_ = 0, stepWheel_ = 0;
    bool pointerPressed_ = false, focus_ = true;
    std::vector<touchRecord> touches_;
    std::vector<std::string> gamepadNames_, gamepadsComing_;
    float pads_[gamepads * padAxes] = {}, padsBefore_[gamepads * padAxes] = {};
    int inHand_ = 0;
    double inHandTouchedAt_ = 0;
};
deviceState& devices();
/// "Left Trigger 2" is {1, leftTrigger}; the first is -1 for any other text.
std::pair<int, deviceState::padAxis> gamepadAxisNamed(std::string_view);

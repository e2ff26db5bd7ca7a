#pragma once
#include "platform/input/devices.h"
#include <unordered_map>

/// Hands for tests and recordings: what they do reaches the game in its next frame, like the player's own.
/// Positions are pixels from the bottom left of a window of 1280 × 720.
class scriptedInput {
public:
    scriptedInput() = default;
    scriptedInput(const scriptedInput&) = delete;
    ~scriptedInput();  ///< Lets go of everything.

    void press(keyCode);  ///< Until it is released.
    void release(keyCode);
    void tap(keyCode);  ///< Down in the next frame, up in the one after it.
    void placeMouse(vector2);
    void moveMouse(vector2 pixels);  ///< Up is positive.
    void turnWheel(float notches);
    void placeFinger(vector2, int finger = 0);  ///< Puts the finger down, or moves it there.
    void liftFinger(int finger = 0);
    void connectGamepad(int number = 1, std::string name = "Gamepad");
    void disconnectGamepad(int number = 1);
    void setAxis(std::string_view name, float value);  ///< Of a gamepad: "Left Trigger 1".
    void setWindowFocus(bool);
    void setTouchPlatform(bool);  ///< As if the game ran on a phone.

private:
    std::vector<int> gamepads_;
    std::unordered_map<int, vector2> fingers_;  // that are down, and where
};

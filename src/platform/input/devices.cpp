#include "platform/input/activeGamepad.h"
#include "platform/input/inside/deviceState.h"
#include "platform/input/keyLabels.h"
#include "platform/input/pressFromLastScene.h"
#include "platform/reflection/classInfo.h"

static const reflection::classTable& keyTable() {
    static const auto& t = findClass("keyCode")->table;
    return t;
}

const std::vector<keyCode>& allKeys() {
    static const std::vector<keyCode> all = [] {
        std::vector<keyCode> keys;
        for (int i = 0; i < keyTable().enumeratorCount; ++i) keys.push_back(static_cast<keyCode>(keyTable().enumerators[i].number));
        std::sort(keys.begin(), keys.end());
        return keys;
    }();
    return all;
}

std::string_view keyName(keyCode key) {
    static const std::vector<std::string_view> names = [] {
        std::vector<std::string_view> names(deviceState::keyCount);
        for (int i = 0; i < keyTable().enumeratorCount; ++i) names[keyTable().enumerators[i].number] = keyTable().enumerators[i].name;
        return names;
    }();
    const auto number = static_cast<std::size_t>(key);
    return number < names.size() ? names[number] : std::string_view();
}

std::string_view labelOf(keyCode physicalKey) {
    const auto at = physicalKey <= keyCode::Delete ? deviceState::usLayout.find(static_cast<char>(physicalKey)) : std::string_view::npos;
    return keyName(at == std::string_view::npos ? physicalKey : static_cast<keyCode>(devices().keyboardLayout[at]));
}

const std::string& allKeyLabels() { return devices().keyboardLayout; }

/// "joystick 2 button 13"; asked for many times a frame.
static keyCode gamepadKeyNamed(std::string_view text) {
    int padAndButton[2];
    for (int i = 0; i < 2; ++i) {
        const std::string_view word = i ? " button " : "joystick ";
        if (!text.starts_with(word)) return keyCode::None;
        text.remove_prefix(word.size());
        const std::size_t digitCount = std::min(text.find_first_not_of("0123456789"), text.size());
        if (digitCount < 1 || digitCount > 2) return keyCode::None;
        padAndButton[i] = digitCount == 1 ? text[0] - '0' : (text[0] - '0') * 10 + text[1] - '0';
        text.remove_prefix(digitCount);
    }
    const auto [pad, button] = padAndButton;
    if (!text.empty() || pad < 1 || pad > deviceState::maxGamepads || button >= deviceState::buttonsPerGamepad) return keyCode::None;
    return gamepadButton(pad, button);
}

keyCode keyNamed(std::string_view text) {
    if (text.size() == 1 && text[0] >= '0' && text[0] <= '9')
        return static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + text[0] - '0');
    if (text.starts_with("joystick ")) return gamepadKeyNamed(text);
    static const std::unordered_map<std::string, keyCode> byName = [] {
        std::unordered_map<std::string, keyCode> names;
        for (keyCode k : allKeys()) names.emplace(lowerCase(keyName(k)), k);
        return names;
    }();
    const auto i = byName.find(lowerCase(text));
    return i == byName.end() ? keyCode::None : i->second;
}

bool keyIsDown(keyCode k) { return devices().isDown(static_cast<int>(k)); }

bool keyWentDown(keyCode k) { return devices().wentDown(static_cast<int>(k)); }

bool keyWentUp(keyCode k) { return devices().wentUp(static_cast<int>(k)); }

bool anyKeyWentDown() { return devices().anyWentDown(); }

bool isPressFromLastScene(keyCode k) { return devices().isPressFromLastScene(static_cast<int>(k)); }

namespace {
enum axes { horizontal, vertical, mouseX, mouseY, scrollWheel, firstGamepadAxis };
}

/// Asked for many times a frame.
static int axisNamed(std::string_view name) {
    static constexpr std::string_view desktopAxisNames[] = {"Horizontal", "Vertical", "Mouse X", "Mouse Y", "Mouse ScrollWheel"};
    static constexpr std::string_view gamepadAxisNames[] = {"Horizontal X", "Vertical Y", "Mouse X", "Mouse Y", "Left Trigger ",
            "Right Trigger ", "DPad X", "DPad Y"};  // in the order of padAxis; its number follows
    const auto indexIn = [](const auto& names, std::string_view wanted) {
        const auto i = std::find(std::begin(names), std::end(names), wanted);
        return i == std::end(names) ? -1 : static_cast<int>(i - std::begin(names));
    };
    const int gamepad = name.empty() ? -1 : name.back() - '1';
    if (gamepad < 0 || gamepad >= deviceState::maxGamepads) return indexIn(desktopAxisNames, name);
    const int axis = indexIn(gamepadAxisNames, name.substr(0, name.size() - 1));
    return axis < 0 ? -1 : firstGamepadAxis + gamepad * deviceState::padAxisCount + axis;
}

static std::pair<int, deviceState::padAxis> splitGamepadAxis(int axis) {
    const int a = axis - firstGamepadAxis;
    if (a < 0) return {-1, deviceState::leftX};
    return {a / deviceState::padAxisCount, static_cast<deviceState::padAxis>(a % deviceState::padAxisCount)};
}

std::pair<int, deviceState::padAxis> gamepadAxisNamed(std::string_view name) { return splitGamepadAxis(axisNamed(name)); }

static float readAxis(std::string_view name, bool raw) {
    constexpr float axisPerPixel = 0.05f;
    deviceState& d = devices();
    const int axisIndex = axisNamed(name);
    switch (axisIndex) {
    case -1: return 0;
    case horizontal: return d.keyAxes(raw).x;
    case vertical: return d.keyAxes(raw).y;
    case mouseX: return d.mouseMotion().x * axisPerPixel;
    case mouseY: return d.mouseMotion().y * axisPerPixel;
    case scrollWheel: return d.wheel();
    default: break;
    }
    const auto [gamepad, which] = splitGamepadAxis(axisIndex);
    return d.gamepadAxis(gamepad, which);
}

float axisValue(std::string_view name) { return readAxis(name, false); }

float rawAxisValue(std::string_view name) { return readAxis(name, true); }

vector2 mousePosition() { return devices().mousePosition(); }

const std::vector<touchRecord>& touches() { return devices().touches(); }

touchRecord touchAt(int index) {
    const auto& all = touches();
    return index >= 0 && index < static_cast<int>(all.size()) ? all[index] : touchRecord();
}

bool isTouchPlatform() { return devices().touchPlatform; }

void setActiveGamepadAsFirst(bool state) { devices().activeGamepadComesFirst = state; }

const std::vector<std::string>& gamepadNames() { return devices().gamepadNames(); }

vector3 deviceAcceleration() { return devices().acceleration; }

bool gameHasFocus() { return devices().hasFocus(); }

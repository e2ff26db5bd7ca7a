#include "platform/input/inside/deviceState.h"
#include "platform/scene/ensureInstalled.h"
#include <SDL2/SDL_platform.h>

deviceState& devices() { return ensureInstalled<deviceState>(); }

deviceState::deviceState() {
    const std::string_view platform = SDL_GetPlatform();
    touchPlatform = platform == "Android" || platform == "iOS";
}

static bool isMouseButton(int key) { return key >= static_cast<int>(keyCode::Mouse0) && key <= static_cast<int>(keyCode::Mouse6); }

void deviceState::setKey(int key, bool down) {
    if (key > 0 && key < keyCount) queuedEvents_.push_back({deviceEvent::key, {}, down, key, {}});
}

void deviceState::addMouseMotion(vector2 pixels) { pendingMotion_ += pixels; }

void deviceState::setMousePosition(vector2 fromBottomLeft) {
    latestMousePosition = fromBottomLeft;
    if (!queuedEvents_.empty() && queuedEvents_.back().kind == deviceEvent::mouseMove) queuedEvents_.back().value = fromBottomLeft;
    else queuedEvents_.push_back({deviceEvent::mouseMove, {}, false, 0, fromBottomLeft});
}

void deviceState::setTouch(int id, touchPhase phase, vector2 fromBottomLeft) {
    if (id >= 0 && id < maxFingers) queuedEvents_.push_back({deviceEvent::touch, phase, false, id, fromBottomLeft});
}

void deviceState::setGamepadAxis(int index, padAxis axis, float value) {
    if (index >= 0 && index < maxGamepads) queuedEvents_.push_back({deviceEvent::axis, {}, false, index * padAxisCount + axis, {value, 0}});
}

void deviceState::setGamepadName(int index, std::string name) {
    if (index < 0 || index >= maxGamepads) return;
    if (reportedGamepadNames_.size() <= static_cast<std::size_t>(index)) reportedGamepadNames_.resize(index + 1);
    reportedGamepadNames_[index] = std::move(name);
    if (!reportedGamepadNames_[index].empty()) return;
    for (int b = 0; b < buttonsPerGamepad; ++b) setKey(firstGamepadKey + index * buttonsPerGamepad + b, false);
    for (int a = 0; a < padAxisCount; ++a) setGamepadAxis(index, static_cast<padAxis>(a), 0);
}

void deviceState::setWindowFocus(bool focused) {
    if (!focused) {
        for (int k = 1; k < keyCount; ++k) setKey(k, false);  // whether held or still waiting to be; others ignore it
        for (int f = 0; f < maxFingers; ++f) setTouch(f, touchPhase::Canceled, {});
        for (int p = 0; p < maxGamepads; ++p)
            for (int a = 0; a < padAxisCount; ++a) setGamepadAxis(p, static_cast<padAxis>(a), 0);
    }
    queuedEvents_.push_back({deviceEvent::focus, {}, focused, 0, {}});
}

int deviceState::deviceEvent::channel() const {
    if (kind == mouseMove || (kind == key && isMouseButton(id))) return 0;  // a click hits what was under the pointer
    return kind * 1000 + id;
}

static bool isConfirmKey(int key) {
    const bool isGamepadConfirm =
            key >= deviceState::firstGamepadKey && (key - deviceState::firstGamepadKey) % deviceState::buttonsPerGamepad == 0;
    return isGamepadConfirm || key == static_cast<int>(keyCode::Return) || key == static_cast<int>(keyCode::KeypadEnter)
            || key == static_cast<int>(keyCode::Mouse0);
}

void deviceState::sceneCleared() {
    sceneIsNew_ = true;
    for (int k = 1; k < keyCount; ++k)
        pressesFromLastScene_[k] = isConfirmKey(k) && wentDownAt_[k] > 0 && gameTime().realTime - wentDownAt_[k] < lastScenePressSeconds;
}

void deviceState::beginFrame() {
    const gameClock& clock = gameTime();
    if (std::exchange(sceneIsNew_, false)) lastScenePressesEnd_ = clock.realTime + lastScenePressSeconds;  // loading took its time
    frame_ = clock.frame;
    const bool stepped = clock.stepCount != stepsBeforeFrame_;
    stepsBeforeFrame_ = clock.stepCount;
    const std::uint8_t keptFlags = stepped ? held : held | wentDownInStep | wentUpInStep;
    for (auto& k : keyFlags_) k &= keptFlags;
    anyKeyFlags_ &= keptFlags;
    motion_ = std::exchange(pendingMotion_, {});
    wheel_ = std::exchange(pendingWheel_, 0.f);
    stepMotion_ = stepped ? motion_ : stepMotion_ + motion_;
    stepWheel_ = stepped ? wheel_ : stepWheel_ + wheel_;
    std::erase_if(touches_, [](auto& t) { return t.phase == touchPhase::Ended || t.phase == touchPhase::Canceled; });
    for (auto& t : touches_) t.phase = touchPhase::Stationary;
    std::memcpy(axisValuesBefore_, axisValues_, sizeof axisValues_);
    mouseButtonChanged_ = false;

    // A key that changes twice shows one change in this frame and the other in the next.
    delayedChannels_.clear();
    std::erase_if(queuedEvents_, [this](const deviceEvent& queuedEvent) {
        const int channel = queuedEvent.channel();
        if (std::find(delayedChannels_.begin(), delayedChannels_.end(), channel) != delayedChannels_.end()) return false;
        if (tryApplyEvent(queuedEvent)) return true;
        delayedChannels_.push_back(channel);
        return false;
    });
    updateKeyAxes();
    gamepadNames_.resize(reportedGamepadNames_.size());
    for (std::size_t i = 0; i < gamepadNames_.size(); ++i)
        if (const auto& name = reportedGamepadNames_[actualGamepad(static_cast<int>(i))]; gamepadNames_[i] != name) gamepadNames_[i] = name;
}

/// A gamepad that is put down may lie on its stick or trigger, so only a button makes it the active one, unless that is gone.
/// Some programs show a gamepad a second time: what both press at once was pressed on the active one.
void deviceState::noteGamepadUse(int index, bool byButton) {
    constexpr double idleSeconds = 0.5;
    const double time = gameTime().realTime;
    const auto isConnected = [this](int index) {
        return static_cast<std::size_t>(index) < reportedGamepadNames_.size() && !reportedGamepadNames_[index].empty();
    };
    const auto buttons = keyFlags_.begin() + firstGamepadKey + activeGamepad_ * buttonsPerGamepad;
    const bool hasButtonHeld =
            std::any_of(buttons, buttons + buttonsPerGamepad, [](auto k) { return k & held; });  // or its release would be lost
    const bool isTakenUp = byButton && !hasButtonHeld && time > activeGamepadUsedAt_ + idleSeconds;
    if (isConnected(index) && (isTakenUp || !isConnected(activeGamepad_))) activeGamepad_ = index;
    if (index == activeGamepad_) activeGamepadUsedAt_ = time;
}

/// False: it has to wait for the next frame.
bool deviceState::tryApplyEvent(const deviceEvent& queuedEvent) {
    switch (queuedEvent.kind) {
    case deviceEvent::key: {
        auto& k = keyFlags_[queuedEvent.id];
        if (queuedEvent.down == bool(k & held)) return true;
        if (k & (wentDownInFrame | wentUpInFrame)) return false;
        k = (k ^ held) | (queuedEvent.down ? wentDownInFrame | wentDownInStep : wentUpInFrame | wentUpInStep);
        anyKeyFlags_ |= k;
        if (queuedEvent.down) wentDownAt_[queuedEvent.id] = gameTime().realTime;
        if (queuedEvent.down && queuedEvent.id >= firstGamepadKey)
            noteGamepadUse((queuedEvent.id - firstGamepadKey) / buttonsPerGamepad, true);
        mouseButtonChanged_ |= isMouseButton(queuedEvent.id);
        return true;
    }
    case deviceEvent::mouseMove:
        if (mouseButtonChanged_) return false;
        mousePosition_ = queuedEvent.value;
        return true;
    case deviceEvent::touch: return tryApplyTouch(queuedEvent);
    case deviceEvent::axis: {
        float& current = axisValues_[queuedEvent.id];
        if (queuedEvent.value.x == 0 && current != 0 && axisValuesBefore_[queuedEvent.id] == 0) return false;
        // none rests quite still
        if (std::fabs(queuedEvent.value.x) > 0.2f && std::fabs(queuedEvent.value.x - current) > 0.02f)
            noteGamepadUse(queuedEvent.id / padAxisCount, false);
        current = queuedEvent.value.x;
        return true;
    }
    case deviceEvent::focus: hasFocus_ = queuedEvent.down; return true;
    }
    return true;
}

bool deviceState::tryApplyTouch(const deviceEvent& queuedEvent) {
    const auto t = std::find_if(touches_.begin(), touches_.end(), [&](auto& t) { return t.fingerId == queuedEvent.id; });
    if (queuedEvent.phase == touchPhase::Began) {
        if (t != touches_.end()) return t->phase != touchPhase::Ended && t->phase != touchPhase::Canceled;
        touches_.push_back({touchPhase::Began, queuedEvent.id, queuedEvent.value});
        return true;
    }
    if (t == touches_.end()) return true;
    if (t->phase == touchPhase::Began) return false;
    if (queuedEvent.phase == touchPhase::Moved && t->position == queuedEvent.value) return true;
    t->phase = queuedEvent.phase;
    if (queuedEvent.phase != touchPhase::Canceled) t->position = queuedEvent.value;
    return true;
}

/// The keys' axes glide to where the keys point, within a sixth of a second, and turn round at once.
void deviceState::updateKeyAxes() {
    constexpr float speed = 6;
    const auto pressed = [this](keyCode a, keyCode b) {
        return ((keyFlags_[static_cast<int>(a)] | keyFlags_[static_cast<int>(b)]) & (held | wentDownInFrame)) ? 1.f : 0.f;
    };
    rawKeyAxes_ = {pressed(keyCode::D, keyCode::RightArrow) - pressed(keyCode::A, keyCode::LeftArrow),
            pressed(keyCode::W, keyCode::UpArrow) - pressed(keyCode::S, keyCode::DownArrow)};
    const auto approach = [](float& value, float target) {
        if (value * target < 0) value = 0;
        value = moveToward(value, target, speed * gameTime().realFrameTime);
    };
    approach(keyAxes_.x, rawKeyAxes_.x);
    approach(keyAxes_.y, rawKeyAxes_.y);
}

std::uint8_t deviceState::keyFlagsOf(int key) {
    ensureFrameBegun();
    return key < 0 || key >= keyCount ? 0 : keyFlags_[actualKey(key)];
}

bool deviceState::isDown(int key) { return keyFlagsOf(key) & held || (gameTime().inPhysicsStep && wentDown(key)); }

bool deviceState::wentDown(int key) { return isSetNow(keyFlagsOf(key), wentDownInFrame, wentDownInStep); }

bool deviceState::wentUp(int key) { return isSetNow(keyFlagsOf(key), wentUpInFrame, wentUpInStep); }

bool deviceState::anyWentDown() {
    ensureFrameBegun();
    return isSetNow(anyKeyFlags_, wentDownInFrame, wentDownInStep);
}

vector2 deviceState::mouseMotion() {
    ensureFrameBegun();
    return !gameTime().inPhysicsStep ? motion_ : isFirstStepOfFrame() ? stepMotion_ : vector2();
}

float deviceState::wheel() {
    ensureFrameBegun();
    return !gameTime().inPhysicsStep ? wheel_ : isFirstStepOfFrame() ? stepWheel_ : 0;
}

/// A scaled radial dead zone, so that slow turns keep their direction, and for looking a quadratic response curve, to aim finely.
float deviceState::gamepadAxis(int index, padAxis axis) {
    ensureFrameBegun();
    if (index < 0 || index >= maxGamepads) return 0;
    const float* a = axisValues_ + actualGamepad(index) * padAxisCount;
    const auto rescaled = [](float value, float deadZone) { return clamp01((value - deadZone) / (1 - deadZone)); };
    if (axis == dpadX || axis == dpadY) return a[axis];
    if (axis == leftTrigger || axis == rightTrigger) return rescaled(a[axis], 0.05f);
    const bool isLookStick = axis == rightX || axis == rightY;
    const vector2 stick = isLookStick ? vector2{a[rightX], a[rightY]} : vector2{a[leftX], a[leftY]};
    const float magnitude = rescaled(length(stick), 0.19f);
    const vector2 v = normalized(stick) * (isLookStick ? magnitude * magnitude : magnitude);
    return axis == leftX || axis == rightX ? v.x : v.y;
}

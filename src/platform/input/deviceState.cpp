#include "platform/input/inside/deviceState.h"
#include "platform/scene/installed.h"
#include <SDL2/SDL_platform.h>

deviceState& devices() { return installed<deviceState>(); }
deviceState::deviceState() {
    const std::string_view platform = SDL_GetPlatform();
    touchPlatform = platform == "Android" || platform == "iOS";
}

static bool isMouseButton(int key) { return key >= static_cast<int>(keyCode::Mouse0) && key <= static_cast<int>(keyCode::Mouse6); }

void deviceState::key(int key, bool down) {
    if (key > 0 && key < keys) waiting_.push_back({report::press, {}, down, key, {}});
}
void deviceState::mouseMoved(vector2 pixels) { motionComing_ += pixels; }
void deviceState::mousePlaced(vector2 at) {
    latestMouse = at;
    if (!waiting_.empty() && waiting_.back().kind == report::place) waiting_.back().at = at;
    else waiting_.push_back({report::place, {}, false, 0, at});
}
void deviceState::finger(int id, touchPhase phase, vector2 at) {
    if (id >= 0 && id < fingers) waiting_.push_back({report::touch, phase, false, id, at});
}
void deviceState::gamepadMoved(int place, padAxis axis, float value) {
    if (place >= 0 && place < gamepads) waiting_.push_back({report::pad, {}, false, place * padAxes + axis, {value, 0}});
}
void deviceState::gamepadCame(int place, std::string name) {
    if (place < 0 || place >= gamepads) return;
    if (gamepadsComing_.size() <= static_cast<std::size_t>(place)) gamepadsComing_.resize(place + 1);
    gamepadsComing_[place] = std::move(name);
    if (!gamepadsComing_[place].empty()) return;
    for (int b = 0; b < gamepadButtons; ++b) key(firstGamepadKey + place * gamepadButtons + b, false);
    for (int a = 0; a < padAxes; ++a) gamepadMoved(place, static_cast<padAxis>(a), 0);
}
void deviceState::focusChanged(bool has) {
    if (!has) {
        for (int k = 1; k < keys; ++k) key(k, false);  // whether held or still waiting to be; others ignore it
        for (int f = 0; f < fingers; ++f) finger(f, touchPhase::Canceled, {});
        for (int p = 0; p < gamepads; ++p) for (int a = 0; a < padAxes; ++a) gamepadMoved(p, static_cast<padAxis>(a), 0);
    }
    waiting_.push_back({report::focus, {}, has, 0, {}});
}

int deviceState::report::lane() const {
    if (kind == place || (kind == press && isMouseButton(id))) return 0;  // a click hits what was under the pointer
    return kind * 1000 + id;
}

static bool choosesInMenus(int key) {
    const bool isPad = key >= deviceState::firstGamepadKey && (key - deviceState::firstGamepadKey) % deviceState::gamepadButtons == 0;
    return isPad || key == static_cast<int>(keyCode::Return) || key == static_cast<int>(keyCode::KeypadEnter) || key == static_cast<int>(keyCode::Mouse0);
}
void deviceState::sceneCleared() {
    sceneIsNew_ = true;
    for (int k = 1; k < keys; ++k) ofLastScene_[k] = choosesInMenus(k) && wentDownAt_[k] > 0 && gameTime().realTime - wentDownAt_[k] < haste;
}
void deviceState::beginFrame() {
    const gameClock& clock = gameTime();
    if (std::exchange(sceneIsNew_, false)) hasteEnds_ = clock.realTime + haste;        // loading took its time
    frame_ = clock.frame;
    const bool stepped = clock.stepCount != stepsBefore_;
    stepsBefore_ = clock.stepCount;
    const std::uint8_t kept = stepped ? held : held | stepDown | stepUp;
    for (auto& k : keys_) k &= kept;
    marksOfAll_ &= kept;
    motion_ = std::exchange(motionComing_, {});
    wheel_ = std::exchange(wheelComing_, 0.f);
    stepMotion_ = stepped ? motion_ : stepMotion_ + motion_;
    stepWheel_ = stepped ? wheel_ : stepWheel_ + wheel_;
    std::erase_if(touches_, [](auto& t) { return t.phase == touchPhase::Ended || t.phase == touchPhase::Canceled; });
    for (auto& t : touches_) t.phase = touchPhase::Stationary;
    std::memcpy(padsBefore_, pads_, sizeof pads_);
    pointerPressed_ = false;

    // A key that changes twice shows one change in this frame and the other in the next.
    lateLanes_.clear();
    std::erase_if(waiting_, [this](const report& r) {
        const int lane = r.lane();
        if (std::find(lateLanes_.begin(), lateLanes_.end(), lane) != lateLanes_.end()) return false;
        if (take(r)) return true;
        lateLanes_.push_back(lane);
        return false;
    });
    moveKeyAxes();
    gamepadNames_.resize(gamepadsComing_.size());
    for (std::size_t i = 0; i < gamepadNames_.size(); ++i)
        if (const auto& name = gamepadsComing_[placeOfGamepad(static_cast<int>(i))]; gamepadNames_[i] != name) gamepadNames_[i] = name;
}
/// Another one may lie on its stick or trigger, so only a button says that it was taken up, unless the one in hand is gone.
/// Some programs show a gamepad a second time: what both press at once was pressed on the one in hand.
void deviceState::gamepadTouched(int place, bool byButton) {
    constexpr double rest = 0.5;                            // seconds
    const double time = gameTime().realTime;
    const auto isThere = [this](int place) { return static_cast<std::size_t>(place) < gamepadsComing_.size() && !gamepadsComing_[place].empty(); };
    const auto its = keys_.begin() + firstGamepadKey + inHand_ * gamepadButtons;
    const bool isHeld = std::any_of(its, its + gamepadButtons, [](auto k) { return k & held; });       // nobody would hear the button let go
    const bool isTakenUp = byButton && !isHeld && time > inHandTouchedAt_ + rest;
    if (isThere(place) && (isTakenUp || !isThere(inHand_))) inHand_ = place;
    if (place == inHand_) inHandTouchedAt_ = time;
}

/// False: it has to wait for the next frame.
bool deviceState::take(const report& r) {
    switch (r.kind) {
    case report::press: {
        auto& k = keys_[r.id];
        if (r.down == bool(k & held)) return true;
        if (k & (down | up)) return false;
        k = (k ^ held) | (r.down ? down | stepDown : up | stepUp);
        marksOfAll_ |= k;
        if (r.down) wentDownAt_[r.id] = gameTime().realTime;
        if (r.down && r.id >= firstGamepadKey) gamepadTouched((r.id - firstGamepadKey) / gamepadButtons, true);
        pointerPressed_ |= isMouseButton(r.id);
        return true;
    }
    case report::place:
        if (pointerPressed_) return false;
        mouse_ = r.at;
        return true;
    case report::touch: return takeTouch(r);
    case report::pad: {
        float& now = pads_[r.id];
        if (r.at.x == 0 && now != 0 && padsBefore_[r.id] == 0) return false;
        if (std::fabs(r.at.x) > 0.2f && std::fabs(r.at.x - now) > 0.02f) gamepadTouched(r.id / padAxes, false);     // none rests quite still
        now = r.at.x;
        return true;
    }
    case report::focus: focus_ = r.down; return true;
    }
    return true;
}
bool deviceState::takeTouch(const report& r) {
    const auto t = std::find_if(touches_.begin(), touches_.end(), [&](auto& t) { return t.fingerId == r.id; });
    if (r.phase == touchPhase::Began) {
        if (t != touches_.end()) return t->phase != touchPhase::Ended && t->phase != touchPhase::Canceled;
        touches_.push_back({touchPhase::Began, r.id, r.at});
        return true;
    }
    if (t == touches_.end()) return true;
    if (t->phase == touchPhase::Began) return false;
    if (r.phase == touchPhase::Moved && t->position == r.at) return true;
    t->phase = r.phase;
    if (r.phase != touchPhase::Canceled) t->position = r.at;
    return true;
}

/// The keys' axes glide to where the keys point, within a sixth of a second, and turn round at once.
void deviceState::moveKeyAxes() {
    constexpr float speed = 6;
    const auto pressed = [this](keyCode a, keyCode b) { return ((keys_[static_cast<int>(a)] | keys_[static_cast<int>(b)]) & (held | down)) ? 1.f : 0.f; };
    rawKeyAxes_ = {pressed(keyCode::D, keyCode::RightArrow) - pressed(keyCode::A, keyCode::LeftArrow),
                   pressed(keyCode::W, keyCode::UpArrow) - pressed(keyCode::S, keyCode::DownArrow)};
    const auto glide = [](float& now, float target) {
        if (now * target < 0) now = 0;
        now = moveToward(now, target, speed * gameTime().realFrameTime);
    };
    glide(keyAxes_.x, rawKeyAxes_.x);
    glide(keyAxes_.y, rawKeyAxes_.y);
}

std::uint8_t deviceState::marksOf(int key) {
    takeOver();
    return key < 0 || key >= keys ? 0 : keys_[placeOfKey(key)];
}
bool deviceState::isDown(int key) { return marksOf(key) & held || (gameTime().inStep && wentDown(key)); }
bool deviceState::wentDown(int key) { return isNew(marksOf(key), down, stepDown); }
bool deviceState::wentUp(int key) { return isNew(marksOf(key), up, stepUp); }
bool deviceState::anyWentDown() {
    takeOver();
    return isNew(marksOfAll_, down, stepDown);
}
vector2 deviceState::mouseMotion() {
    takeOver();
    return !gameTime().inStep ? motion_ : firstStep() ? stepMotion_ : vector2();
}
float deviceState::wheel() {
    takeOver();
    return !gameTime().inStep ? wheel_ : firstStep() ? stepWheel_ : 0;
}

/// A scaled radial dead zone, so that slow turns keep their direction, and for looking a quadratic response curve, to aim finely.
float deviceState::gamepadAxis(int place, padAxis axis) {
    takeOver();
    if (place < 0 || place >= gamepads) return 0;
    const float* a = pads_ + placeOfGamepad(place) * padAxes;
    const auto beyond = [](float value, float deadZone) { return clamp01((value - deadZone) / (1 - deadZone)); };
    if (axis == padX || axis == padY) return a[axis];
    if (axis == leftTrigger || axis == rightTrigger) return beyond(a[axis], 0.05f);
    const bool looks = axis == rightX || axis == rightY;
    const vector2 stick = looks ? vector2{a[rightX], a[rightY]} : vector2{a[leftX], a[leftY]};
    const float push = beyond(length(stick), 0.19f);
    const vector2 v = normalized(stick) * (looks ? push * push : push);
    return axis == leftX || axis == rightX ? v.x : v.y;
}

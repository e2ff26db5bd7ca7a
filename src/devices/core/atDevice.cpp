/*
 * Answers for a thing with its own screen who uses it and which keys and touches of that player
 * count. Control starts at `adapter()`: `user()` gives its current player while the device is in
 * use, and the camera, menu and keyboard checks look up that player's parts and refuse when one is
 * missing. `userTouches()` and `consumeUseEnd()` keep what they saw last, so their answers depend
 * on how regularly they are called.
 */
#include "devices/core/atDevice.h"
#include "blocks/pointerTouches.h"
#include "camera/playerCamera.h"
#include "devices/core/keyboardOwner.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "ui/menuPause.h"

bool atDevice::isUsed(bool ownFlag) const {
    const auto device = adapter();
    return device ? device->usingDevice : ownFlag;
}
// True once, on the first call that finds the use over. A use that starts and ends between two
// calls goes unnoticed.
bool atDevice::consumeUseEnd() {
    const bool isNow = isUsed(false);
    return std::exchange(wasUsed_, isNow) && !isNow;
}
ref<sceneObject> atDevice::user() const {
    const auto device = adapter();
    return device && device->usingDevice ? device->currentPlayer : nullptr;
}
ref<camera> atDevice::userCamera() const {
    const auto rig = partOf(user(), &playerComponentsManager::mainPlayerCamera);
    return rig ? rig->getMainCamera() : nullptr;
}

bool atDevice::acceptsInput() const {
    const auto menus = partOf(user(), &playerComponentsManager::mainPauseManager);
    return menus && !menus->needsView() && !menus->isGamePaused();
}
bool atDevice::keyWentDown(keyCode key) const { return ::keyWentDown(key) && acceptsKeys(); }
bool atDevice::digitWentDown(int digit) const {
    const auto went = [&](keyCode zero) { return keyWentDown(static_cast<keyCode>(static_cast<int>(zero) + digit)); };
    return went(keyCode::Alpha0) || went(keyCode::Keypad0);
}
bool atDevice::acceptsKeys() const { return acceptsInput() && ::hasKeyboard(user()); }
bool hasKeyboard(const ref<sceneObject>& player) {
    const auto keys = partOf(player, &playerComponentsManager::mainPlayerInputManager);
    return keys && keys->input && keys->input->isPlayedByKeyboard(keys->useOnlyKeyboard);
}

const std::vector<touchRecord>& atDevice::userTouches() {
    const std::uint64_t frame = gameTime().frame, last = std::exchange(lastPointerFrame_, frame);
    // Later calls in the same frame get the same list; working it out twice would drop the touches
    // that have just ended.
    if (last == frame) return pointers_;
    const auto currentUser = user(), previousUser = std::exchange(pointerUser_, currentUser);
    const bool acceptsTouches = acceptsInput(), isSameUser = acceptsTouches && currentUser == previousUser;
    std::vector<touchRecord> trackedTouches = std::exchange(pointers_, {});
    // Only the list of the frame directly before can be continued. Ended and cancelled touches
    // were reported then, so they aren't reported again.
    std::erase_if(trackedTouches, [&](const touchRecord& one) { return last + 1 != frame || one.phase == touchPhase::Ended || one.phase == touchPhase::Canceled; });
    const auto viewCamera = acceptsTouches ? userCamera() : nullptr;
    const camera::part viewport = viewCamera ? viewCamera->viewport : camera::part();
    for (const touchRecord& currentTouch : ::pointerTouches()) {
        const auto tracked = std::ranges::find(trackedTouches, currentTouch.fingerId, &touchRecord::fingerId);
        const vector2 viewPosition{currentTouch.position.x / screenSize().x - viewport.x, currentTouch.position.y / screenSize().y - viewport.y};
        // The far edges are left out, so a touch in the middle of a screen split at 0.5 belongs to
        // the right view alone.
        const bool isBetweenSides = viewPosition.x >= 0 && viewPosition.x < viewport.width, isInView = viewCamera && isBetweenSides && viewPosition.y >= 0 && viewPosition.y < viewport.height;
        const bool begins = currentTouch.phase == touchPhase::Began && isInView;
        // A touch must begin inside the view, but may then wander out of it while the same user
        // keeps accepting input.
        if (begins || (tracked != trackedTouches.end() && isSameUser)) pointers_.push_back(currentTouch);
        if (tracked != trackedTouches.end() && (begins || isSameUser)) trackedTouches.erase(tracked);
    }
    // What is left has vanished, or its user changed or stopped accepting input: it is cancelled
    // where it was last seen.
    for (const touchRecord& lost : trackedTouches) pointers_.push_back({touchPhase::Canceled, lost.fingerId, lost.position});
    return pointers_;
}

routine atDevice::leaveAfter(float delay) {
    const auto previousUser = user();
    timestamp startTime;
    startTime.setToNow();
    const auto isOver = [&] { return startTime.hasElapsed(delay) || !isUsed(false) || user() != previousUser; };
    co_await until(isOver);
    // The wait also ends when the use does or the user changes, so both are checked again lest the
    // next user be thrown out.
    if (const auto device = adapter(); device && isUsed(false) && user() == previousUser) device->stopUsindDevice();
}

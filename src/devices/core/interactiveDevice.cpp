#include "devices/core/interactiveDevice.h"
#include "blocks/pointerTouches.h"
#include "camera/playerCamera.h"
#include "devices/core/keyboardOwner.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "ui/menuPause.h"

bool interactiveDevice::hasUseJustEnded() {
    const bool isUsedNow = adapterInUse().value_or(false);
    return std::exchange(wasUsed_, isUsedNow) && !isUsedNow;
}

ref<sceneObject> interactiveDevice::user() const {
    const auto device = deviceAdapter();
    return device && device->usingDevice ? device->currentPlayer : nullptr;
}

ref<camera> interactiveDevice::userCamera() const {
    const auto rig = partOf(user(), &playerComponentsManager::mainPlayerCamera);
    return rig ? rig->getMainCamera() : nullptr;
}

bool interactiveDevice::acceptsInput() const {
    const auto menus = partOf(user(), &playerComponentsManager::mainPauseManager);
    return menus && !menus->isAnyMenuOpen() && !menus->isGamePaused();
}

bool interactiveDevice::keyWentDown(keyCode key) const { return ::keyWentDown(key) && acceptsKeys(); }

bool interactiveDevice::digitWentDown(int digit) const {
    const auto digitKeyWentDown = [&](keyCode zero) { return keyWentDown(static_cast<keyCode>(static_cast<int>(zero) + digit)); };
    return digitKeyWentDown(keyCode::Alpha0) || digitKeyWentDown(keyCode::Keypad0);
}

bool interactiveDevice::acceptsKeys() const { return acceptsInput() && ::ownsKeyboard(user()); }

bool ownsKeyboard(const ref<sceneObject>& player) {
    const auto playerInput = partOf(player, &playerComponentsManager::mainPlayerInputManager);
    return playerInput && playerInput->input && playerInput->input->isPlayedByKeyboard(playerInput->useOnlyKeyboard);
}

const std::vector<touchRecord>& interactiveDevice::userTouches() {
    const std::uint64_t frame = gameTime().frame, lastFrame = std::exchange(touchUpdateFrame_, frame);
    if (lastFrame == frame) return userTouches_;
    const auto currentUser = user(), previousUser = std::exchange(touchUser_, currentUser);
    const bool acceptsTouches = acceptsInput(), canContinueTouches = acceptsTouches && currentUser == previousUser;
    std::vector<touchRecord> trackedTouches = std::exchange(userTouches_, {});
    std::erase_if(trackedTouches, [&](const touchRecord& touch) {
        return lastFrame + 1 != frame || touch.phase == touchPhase::Ended || touch.phase == touchPhase::Canceled;
    });
    const auto viewCamera = acceptsTouches ? userCamera() : nullptr;
    const camera::viewportRect viewport = viewCamera ? viewCamera->viewport : camera::viewportRect();
    for (const touchRecord& currentTouch : ::pointerTouches()) {
        const auto tracked = std::ranges::find(trackedTouches, currentTouch.fingerId, &touchRecord::fingerId);
        const vector2 viewPosition{
                currentTouch.position.x / screenSize().x - viewport.x, currentTouch.position.y / screenSize().y - viewport.y};
        const bool isBetweenSides = viewPosition.x >= 0 && viewPosition.x < viewport.width,
                   isInView = viewCamera && isBetweenSides && viewPosition.y >= 0 && viewPosition.y < viewport.height;
        const bool begins = currentTouch.phase == touchPhase::Began && isInView;
        if (begins || (tracked != trackedTouches.end() && canContinueTouches)) userTouches_.push_back(currentTouch);
        if (tracked != trackedTouches.end() && (begins || canContinueTouches)) trackedTouches.erase(tracked);
    }
    for (const touchRecord& lost : trackedTouches) userTouches_.push_back({touchPhase::Canceled, lost.fingerId, lost.position});
    return userTouches_;
}

routine interactiveDevice::waitAndLeave(float delay) {
    const auto initialUser = user();
    timestamp startTime;
    startTime.setToNow();
    const auto isWaitOver = [&] { return startTime.hasElapsed(delay) || !adapterInUse().value_or(false) || user() != initialUser; };
    co_await until(isWaitOver);
    if (const auto device = deviceAdapter(); device && adapterInUse().value_or(false) && user() == initialUser) device->stopUsindDevice();
}

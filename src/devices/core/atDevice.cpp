#include "devices/core/atDevice.h"
#include "blocks/pointers.h"
#include "camera/playerCamera.h"
#include "devices/core/keyboardOwner.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "ui/menuPause.h"

bool atDevice::isUsed(bool ownFlag) const {
    const auto its = adapter();
    return its ? its->usingDevice : ownFlag;
}
bool atDevice::useIsOver() {
    const bool isNow = isUsed(false);
    return std::exchange(wasUsed_, isNow) && !isNow;
}
ref<sceneObject> atDevice::user() const {
    const auto its = adapter();
    return its && its->usingDevice ? its->currentPlayer : nullptr;
}
ref<camera> atDevice::view() const {
    const auto rig = partOf(user(), &playerComponentsManager::mainPlayerCamera);
    return rig ? rig->getMainCamera() : nullptr;
}

bool atDevice::hearsHands() const {
    const auto menus = partOf(user(), &playerComponentsManager::mainPauseManager);
    return menus && !menus->needsView() && !menus->isGamePaused();
}
bool atDevice::keyWentDown(keyCode key) const { return ::keyWentDown(key) && hasKeyboard(); }
bool atDevice::digitWentDown(int digit) const {
    const auto went = [&](keyCode zero) { return keyWentDown(static_cast<keyCode>(static_cast<int>(zero) + digit)); };
    return went(keyCode::Alpha0) || went(keyCode::Keypad0);
}
bool atDevice::hasKeyboard() const { return hearsHands() && ::hasKeyboard(user()); }
bool hasKeyboard(const ref<sceneObject>& player) {
    const auto keys = partOf(player, &playerComponentsManager::mainPlayerInputManager);
    return keys && keys->input && keys->input->isPlayedByKeys(keys->useOnlyKeyboard);
}

const std::vector<touchRecord>& atDevice::pointers() {
    const std::uint64_t frame = gameTime().frame, last = std::exchange(frameOfPointers_, frame);
    if (last == frame) return pointers_;
    const auto who = user(), before = std::exchange(hands_, who);
    const bool hears = hearsHands(), goesOn = hears && who == before;
    std::vector<touchRecord> known = std::exchange(pointers_, {});
    std::erase_if(known, [&](const touchRecord& one) { return last + 1 != frame || one.phase == touchPhase::Ended || one.phase == touchPhase::Canceled; });
    const auto seenBy = hears ? view() : nullptr;
    const camera::part part = seenBy ? seenBy->viewport : camera::part();
    for (const touchRecord& now : ::pointers()) {
        const auto its = std::ranges::find(known, now.fingerId, &touchRecord::fingerId);
        const vector2 place{now.position.x / screenSize().x - part.x, now.position.y / screenSize().y - part.y};
        const bool isBetweenSides = place.x >= 0 && place.x < part.width, isInView = seenBy && isBetweenSides && place.y >= 0 && place.y < part.height;
        const bool begins = now.phase == touchPhase::Began && isInView;
        if (begins || (its != known.end() && goesOn)) pointers_.push_back(now);
        if (its != known.end() && (begins || goesOn)) known.erase(its);
    }
    for (const touchRecord& gone : known) pointers_.push_back({touchPhase::Canceled, gone.fingerId, gone.position});
    return pointers_;
}

routine atDevice::leaveAfter(float delay) {
    const auto who = user();
    moment since;
    since.set();
    const auto isOver = [&] { return since.isOver(delay) || !isUsed(false) || user() != who; };
    co_await until(isOver);
    if (const auto its = adapter(); its && isUsed(false) && user() == who) its->stopUsindDevice();
}

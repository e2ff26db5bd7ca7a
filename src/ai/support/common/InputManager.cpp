#include "ai/support/common/InputManager.h"

namespace PlixModules::PlixCommonGameLibrary::Input {

static void removeFirst(auto& list, const auto& lock) {
    if (const auto at = std::find(list.begin(), list.end(), lock); at != list.end()) list.erase(at);
}

static bool isLocked(const auto& locks, auto... button) {
    return std::any_of(locks.begin(), locks.end(), [&](const auto& lock) {
        bool locked = false;
        lock(button..., locked);
        return locked;
    });
}

void InputManager::RemoveKeyboardLock(const keyboardLock& lock) { removeFirst(keyboardLocks, lock); }

void InputManager::RemoveMouseButtonLock(const mouseButtonLock& lock) { removeFirst(mouseButtonLocks, lock); }

bool InputManager::MouseButtonLocked(int button) const { return isLocked(mouseButtonLocks, button); }

bool InputManager::KeyboardLocked() const { return !isLocked(keyboardLocks); }

}

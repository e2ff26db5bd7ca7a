#pragma once
#include "ai/support/tools/SceneSingleton.h"
#include "platform/reflection/event.h"

namespace PlixModules::PlixCommonGameLibrary::Input {

/// Asks whoever may need the keys or the mouse for himself. A lock answers by setting the flag that it is given.
class InputManager : public PlixUtilities::SceneSingleton<InputManager> {
public:
    using keyboardLock = delegate<bool&>;
    using mouseButtonLock = delegate<int, bool&>;

    void AddKeyboardLock(const keyboardLock& lock) { keyboardLocks.push_back(lock); }

    void RemoveKeyboardLock(const keyboardLock&);  ///< The first like it.

    void AddMouseButtonLock(const mouseButtonLock& lock) { mouseButtonLocks.push_back(lock); }

    void RemoveMouseButtonLock(const mouseButtonLock&);
    bool MouseButtonLocked(int button) const;
    bool KeyboardLocked() const;  ///< The reverse of its name: true while nobody needs the keys.

private:
    std::vector<keyboardLock> keyboardLocks;
    std::vector<mouseButtonLock> mouseButtonLocks;
};

}

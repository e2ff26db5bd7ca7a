#pragma once
#include "ui/menuPause.h"

/// Only for tests: opens and closes a menu as its owner would.
class menuOwner : public component {
public:
    ref<menuPause> menus;
    std::string name;

    void toggle() {
        const bool opens = !menus->isIngameMenuOpened(name);
        if (!opens || !menus->playerMenuActive) menus->openOrCloseIngameMenu(name, opens, {}, false, true);
    }
};

#include "inventory/inventoryMenuIconElement.h"
#include "platform/ui/uiRect.h"
#include "tests/inventory/pocketTest.h"
#include "ui/menuPause.h"
#include <iostream>

class pocketsScreensTests : public pocketTest {};

TEST_F(pocketsScreensTests, the_backdrop_comes_back_whole_for_the_next_menu) {
    makePlayer();
    const auto menus = world().find("player/menus")->get<menuPause>();
    const auto blur = menus->blurUIPanel;
    const auto say = [&](const char* w) { const auto p = blur->transform.position(), l = blur->transform.localPosition(); std::cout << w << " " << blur->parent()->name << " " << p.x << " " << p.y << " local " << l.x << " " << l.y << " anch " << blur->get<uiRect>()->anchoredPosition().x << "\n"; };
    say("start");
    pockets->openOrCloseInventory(true); say("open0"); seconds(0.5f); say("open");
    pockets->openOrCloseInventory(false); say("close0"); frames(1); say("close1"); seconds(0.5f); say("close");
    menus->pauseGame(); say("pause0"); seconds(0.5f); say("pause");
}

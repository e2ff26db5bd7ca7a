#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/touch/touchJoystick.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "npc/brain/friendListManager.h"
#include "platform/graphics/font.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapSystem.h"
#include "world/missions/objectiveLogSystem.h"

/// On a phone whatever can be pressed is hit within a fingertip of its middle, and nothing else is; and whatever is written can be read.
class thumbs : public testScene {
protected:
    scriptedInput hands;

    void start(const char* scene) {
        hands.setTouchPlatform(true);
        setScreenSize(1280, 720);
        loadScene(findOrListScene(scene));
        seconds(1);
    }

    static ref<sceneObject> player(const std::string& part) { return world().find("players/Player 1/" + part); }

    static ref<uiControl> pressedAt(vector2 at) {
        const auto there = elementsAt(snapTouchToControl(at));
        return there.empty() ? nullptr : there.front()->getAbove<uiControl>();
    }

    /// Lists are moved by what they hold.
    static bool onlyScrolls(const uiControl& control) {
        return control.object().get<uiScrollBar>() && control.object().parent()->getBelow<uiScrollView>();
    }

    /// Another sheet lies over the whole of it.
    static bool isCovered(const uiRect& rect) {
        for (const vector2 part : {vector2{0.5f, 0.5f}, {0.05f, 0.1f}, {0.95f, 0.1f}, {0.05f, 0.9f}, {0.95f, 0.9f}}) {
            const vector3 at = rect.object().transform.pointToWorld({(part.x - rect.pivot().x) * rect.width(),
                    (part.y - rect.pivot().y) * rect.height(), 0});
            if (const auto there = elementsAt({at.x, at.y});
                    !there.empty() && there.front()->transform.isSameOrBelow(&rect.object().transform))
                return false;
        }
        return true;
    }

    void checkPage(const std::string& page) {
        seconds(0.5f);
        int found = 0;
        for (const auto& control : world().all<uiControl>()) {
            const auto rect = control->object().get<uiRect>();
            const auto sheet = rect->canvas();
            if (!sheet || sheet->kind == canvas::kinds::world || !control->canBeUsed() || onlyScrolls(*control)) continue;
            const auto view = control->object().getAbove<uiScrollView>();
            const vector2 whole = rect->actualSize();
            const vector3 middle =
                    control->object().transform.pointToWorld({(0.5f - rect->pivot().x) * whole.x, (0.5f - rect->pivot().y) * whole.y, 0});
            const auto isSeen = [&](vector2 at) {
                return at.x >= 0 && at.y >= 0 && at.x < 1280 && at.y < 720 && (!view || view->object().get<uiRect>()->contains(at));
            };
            if (!isSeen({middle.x, middle.y}) || isCovered(*rect)) continue;
            ++found;
            const float reach = minTouchSize() * 0.49f;
            for (const vector2 aside : {vector2{0, 0}, {reach, 0}, {-reach, 0}, {0, reach}, {0, -reach}})
                if (const vector2 at{middle.x + aside.x, middle.y + aside.y}; isSeen(at))
                    if (const auto hit = pressedAt(at); hit != control)
                        ADD_FAILURE() << page << ": " << control->object().path() << " at " << at.x << " " << at.y
                                      << (hit ? " is " + hit->object().path() : " misses");
        }
        EXPECT_GT(found, 0) << page;
        for (const auto& text : world().all<uiText>())  // whose box leaves them no room shrink
            if (const auto sheet = text->rect()->canvas();
                    sheet && sheet->kind != canvas::kinds::world && text->object().isActiveInScene() && !text->text().empty())
                EXPECT_GE(text->preferredSize().y * sheet->scale(), font::named("sans").lineHeight(15) - 1)
                        << page << ": too small to read: " << text->object().path() << ": " << text->text();
    }
};

TEST_F(thumbs, hitWhatTheyPressInTheHomeMenu) {
    start("home");
    checkPage("home");
    for (const char* page : {"scenes", "options", "saves"}) {
        for (const char* other : {"first", "scenes", "options", "saves"})
            world().find(std::string("menu/") + other)->setActive(std::string_view(other) == page);
        checkPage(page);
    }
    world().find("menu/first")->setActive(true), world().find("menu/saves")->setActive(false);
    for (const char* entry : {"continue", "load"}) world().find(std::string("menu/first/entries/") + entry)->setActive(true);
    checkPage("home with saved games");
}

TEST_F(thumbs, hitWhatTheyPressInEveryMenuOfAGame) {
    start("playground");
    EXPECT_LT(player("hud/info/bars/health")->get<uiRect>()->height(), 40) << "nobody presses that";
    const auto menus = player("menus")->get<menuPause>();
    menus->pauseGame(), checkPage("pause");
    for (const char* page : {"Options", "Saved Games", "Photographs", "Start Again", "Go Home", "Quit", "Move The Controls"})
        menus->openPauseMenuByName(page), checkPage(page);
    menus->openPauseMenuByName("Pause Menu"), menus->pauseGame(), seconds(0.5f);

    const auto body = player("body");
    const auto pockets = player("pockets")->get<inventoryManager>();
    const auto slot = [&] { return world().all<inventoryQuickAccessSlotElement>().front()->object().get<uiRect>(); };
    const auto isHitAbove = [&](const ref<uiRect>& r) {
        const vector3 middle =
                r->object().transform.pointToWorld({(0.5f - r->pivot().x) * r->width(), (0.5f - r->pivot().y) * r->height(), 0});
        const auto there = elementsAt(snapTouchToControl({middle.x, middle.y + minTouchSize() * 0.49f}));
        return !there.empty() && there.front()->transform.isSameOrBelow(&r->object().transform);
    };
    pockets->openOrCloseInventory(true), checkPage("pockets");
    EXPECT_TRUE(isHitAbove(slot())) << "in the pockets";
    player("pockets/panel/sure")->setActive(true), seconds(0.5f), checkPage("destroying"), player("pockets/panel/sure")->setActive(false);
    pockets->openOrCloseInventory(false), seconds(0.5f);

    for (const auto& counter : world().all<inventoryBankSystem>())
        counter->useAsVendorSystem ? pockets->setCurrentVendorSystem(&counter->object())
                                   : pockets->setCurrentInventoryBankSystem(&counter->object());
    const auto shop = player("shop")->get<vendorUISystem>();
    shop->openOrCloseVendorMenu(true), checkPage("shop"), shop->openOrCloseVendorMenu(false), seconds(0.5f);
    const auto bank = player("bank")->get<inventoryBankUISystem>();
    bank->openOrCloseInventoryBankMenu(true), checkPage("bank"), player("bank/panel/howMany")->setActive(true), checkPage("how many"),
            bank->openOrCloseInventoryBankMenu(false), seconds(0.5f);
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true), checkPage("map"), map->changeMapIndexWindowState(), checkPage("kinds on the map"),
            map->openOrCloseMap(false), seconds(0.5f);

    body->get<playerExperienceSystem>()->openOrCloseExperienceMenu(true), checkPage("skills"), player("growth/panel/sure")->setActive(true),
            checkPage("learning"), player("growth/panel/sure")->setActive(false),
            body->get<playerExperienceSystem>()->openOrCloseExperienceMenu(false), seconds(0.5f);
    body->get<playerAbilitiesUISystem>()->selectAbilitySlots(true), checkPage("abilities"),
            body->get<playerAbilitiesUISystem>()->selectAbilitySlots(false), seconds(0.5f);
    body->get<objectiveLogSystem>()->openOrCloseObjectiveMenu(true), checkPage("missions"),
            body->get<objectiveLogSystem>()->openOrCloseObjectiveMenu(false), seconds(0.5f);
    body->get<friendListManager>()->inputOpenOrCloseFriendListMenu(), checkPage("friends"),
            body->get<friendListManager>()->closeFriendMenu(), seconds(0.5f);
    body->get<health>()->killByButton(), seconds(5), checkPage("death");
}

/// Such a phone is the lowest for its length: letters take most of a slot there.
TEST_F(thumbs, readTheLongestNamesOnTheLongestPhone) {
    start("playground");
    setScreenSize(1680, 720);
    const auto pockets = player("pockets")->get<inventoryManager>();
    pockets->addObjectAmountToInventoryByName("Smartphone", 2);  // at the bank the second one is beside the scroll bar
    const auto look = [&](const char* list) {
        seconds(0.5f);
        int found = 0;
        for (const auto& name : player(list)->allBelow<uiText>())
            if (name->text() == "Smartphone") {
                ++found;
                EXPECT_GE(name->preferredSize().y * name->rect()->canvas()->scale(), font::named("sans").lineHeight(19) - 1) << list;
                for (const float side : {-0.5f, 0.5f}) {
                    const vector3 end = name->object().transform.pointToWorld({name->preferredSize().x * side, 0, 0});
                    EXPECT_TRUE(player(list)->get<uiRect>()->contains({end.x, end.y})) << list << " cuts it off";
                }
            }
        EXPECT_EQ(found, 2) << list;
    };
    pockets->openOrCloseInventory(true), look("pockets/panel/grid/view"), pockets->openOrCloseInventory(false);
    player("bank")->get<inventoryBankUISystem>()->setCurrentInventoryBankSystem(world().find("market/bank"));
    player("bank")->get<inventoryBankUISystem>()->openOrCloseInventoryBankMenu(true), look("bank/panel/mine/view");
}

TEST_F(thumbs, findAllPlacesOfABarThatIsHiddenInPlay) {
    start("playground");
    const auto bar = player("pockets")->get<inventoryQuickAccessSlotsSystem>();
    bar->showQuickAccessSlotsAlways = bar->showQuickAccessSlotsWhenChangingSlot = false, bar->moveQuickAccessSlotsToInventory();
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(true);
    EXPECT_TRUE(bar->quickAccessSlotInfoList.back()->slot->isActiveInScene());
}

/// Up on the left of the stick's ring they threw the hook, and he flew among his foes.
TEST_F(thumbs, walkWhereverTheStickIsSeen) {
    start("arena");
    const auto ring = player("controls/panel/movement/stick/base")->get<uiRect>();
    const vector3 middle = ring->position();
    for (int angle = 0; angle < 360; angle += 15) {
        const vector3 way = rotation::about({0, 0, 1}, float(angle)) * vector3{ring->width() * 0.49f, 0, 0};
        const auto there = elementsAt(snapTouchToControl({middle.x + way.x, middle.y + way.y}));
        ASSERT_FALSE(there.empty());
        EXPECT_TRUE(there.front()->getAbove<touchJoystick>()) << there.front()->path() << " at " << angle;
    }
}

TEST_F(thumbs, hitTheKeysOfAbilitiesThoughTheStickReachesBelowThem) {
    start("arena");
    const vector3 middle = player("abilities/keys/current")->transform.position();
    for (const char* way : {"left", "right", "down"}) {
        const auto key = player(std::string("abilities/keys/") + way);
        const vector3 at = key->transform.position() + normalized(key->transform.position() - middle) * (minTouchSize() * 0.49f);
        EXPECT_EQ(elementsAt(snapTouchToControl({at.x, at.y})).front(), key) << way;
    }
}

/// They said "Fire" and "Aim" until his first blow.
TEST_F(thumbs, readOnTheirButtonsWhatTheseDoOnceTheGunIsAway) {
    start("playground");
    const auto button = [](const char* name) { return player("controls/panel/actions/" + std::string(name)); };
    const auto says = [&](const char* name) { return button(name)->getBelow<uiText>()->text(); };
    const auto saysAll = [&] { return says("Fire") + says("Zoom") + says("Reload"); };
    const auto tap = [&](const char* name, float wait = 2.5f) {
        const vector3 at = button(name)->transform.position();
        hands.placeFinger({at.x, at.y}), seconds(0.1f), hands.liftFinger(), seconds(wait);
    };
    tap("Draw Weapon");
    EXPECT_EQ(says("Fire"), "Fire");
    tap("Zoom"), tap("Next Weapon");
    EXPECT_TRUE(player("body")->get<playerWeaponsManager>()->isAimingWeapons()) << "who aims goes on with the next one";
    tap("Draw Weapon");
    EXPECT_EQ(saysAll(), "StrikeZoomKick");
    tap("Fire");
    EXPECT_EQ(saysAll(), "StrikeBlockKick");
    seconds(6);
    EXPECT_EQ(saysAll(), "StrikeZoomKick") << "his fists are down";
    tap("Fire", 0.5f);
    player("body")->transform.setPosition(world().find("range/rifle")->transform.position());
    seconds(8);
    EXPECT_EQ(saysAll(), "FireAimReload") << "he has the lane's rifle";
    player("body")->transform.setPosition({0, 0.05f, 0});
    seconds(1);
    EXPECT_EQ(saysAll(), "StrikeZoomKick");
    tap("Draw Weapon"), tap("Next Weapon", 0);
    player("body")->get<playerWeaponsManager>()->checkIfKeepSingleOrDualWeapon();
    seconds(2.5f);
    EXPECT_EQ(saysAll(), "StrikeZoomKick") << "the next one didn't come";
    const auto modes = player("body")->get<playerStatesManager>();
    modes->setPlayerModeByName("Powers"), seconds(0.1f);
    EXPECT_EQ(saysAll() + says("Next Weapon"), "PowerAimOtherNext");
    modes->setPlayerModeByName("Weapons"), seconds(0.1f);
    EXPECT_EQ(saysAll() + says("Next Weapon"), "StrikeZoomKickWeapon");
    tap("Draw Weapon");
    player("body")->get<health>()->killByButton(), seconds(1);
    player("body")->get<ragdollActivator>()->quickGetUp(), seconds(1);
    EXPECT_EQ(saysAll(), "FireAimKick") << "back at a checkpoint, his next shot draws the gun";
}

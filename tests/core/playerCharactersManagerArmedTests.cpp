#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerCharactersManager.h"
#include "core/playerStatesManager.h"
#include "damage/breaking/dissolveObject.h"
#include "damage/health.h"
#include "npc/brain/friendListManager.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
using enum keyCode;

/// What the keys do as weapons, fists and characters change. Players stand on a wide floor, each with a rifle.
class armedPlayers : public testScene {
protected:
    void begin(const std::string& manager = "", int count = 1) {
        std::string people;
        for (int i = 0; i < count; ++i)
            people += (i ? ", " : "") + (R"({ "template": "armedPlayer", "localPosition": [)" + std::to_string(4 * i) + ", 0, 0] }");
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [90, 1, 90] } }, { "template": "input/actions" },
            { "name": "players", "children": [ )"
                + people + R"( ], "playerCharactersManager": { "searchPlayersAtStart": true)" + manager + " } } ]");
        seconds(0.5f);
    }

    static playerCharactersManager& all() { return *world().first<playerCharactersManager>(); }

    static transform& body(int who) { return all().playerList[who]->playerControllerSceneObject->transform; }

    static playerWeaponsManager& weapons(int who = 0) { return *body(who).object().get<playerWeaponsManager>(); }

    static int rounds(int who = 0) { return weapons(who).currentWeaponSystem->weaponSettings.clipSize; }

    float walked(int who) {
        const vector3 before = body(who).position();
        hands.press(W);
        seconds(1);
        hands.release(W);
        seconds(0.3f);
        return distance(before, body(who).position());
    }

    void tap(keyCode key, float wait = 1.5f) {
        hands.tap(key);
        seconds(wait);
    }

    scriptedInput hands;
};

TEST_F(armedPlayers, onlyTheChosenCharacterHeedsTheKeysAndIsSeen) {
    begin(R"(, "setCurrentCharacterToControlAndAIAtStart": true)", 2);
    tap(G);
    hands.press(Mouse0);
    seconds(0.5f);
    tap(F3, 0.3f);  // on to the other one, in the middle of a burst
    const int left = rounds(0);
    seconds(1);
    EXPECT_EQ(rounds(0), left);
    hands.release(Mouse0);
    EXPECT_LT(walked(0), 0.1f);
    EXPECT_GT(walked(1), 3);
    for (int who : {0, 1}) {
        EXPECT_EQ(all().playerList[who]->playerCameraManager->mainCamera->isEnabled(), who == 1);
        for (const auto& sheet : all().playerList[who]->pauseManager->canvasInfoList)
            EXPECT_EQ(sheet->mainCanvas->isEnabled(), who == 1) << sheet->Name;
    }
}

TEST_F(armedPlayers, aFriendWhoIsAPlayersCharacterCanBeTakenOver) {
    begin(R"(, "setCurrentCharacterToControlAndAIAtStart": true)", 2);
    const auto friends = all().playerList[0]->mainFriendListManager;
    friends->addFriend(all().playerList[1]->playerControllerSceneObject);
    friends->openOrCloseFriendMenu(true);
    friends->setIndividualOrder(friends->friendsList[0]->switchCharacterButton);
    seconds(0.5f);
    EXPECT_FALSE(friends->menuOpened);
    EXPECT_LT(walked(0), 0.1f);
    EXPECT_GT(walked(1), 3);
}

TEST_F(armedPlayers, whoTakesTheirPlaceStandsOnTheirWallToo) {
    begin("", 2);
    all().playerList[1]->playerParentSceneObject->setActive(false);
    build(R"({ "name": "wall", "localPosition": [0, 10, 6], "boxCollider": { "size": [30, 40, 1] } })");
    body(0).setPose({0, 8, 5.5f}, rotation::fromEuler(-90, 0, 0));
    body(0).object().get<gravitySystem>()->changeGravityDirectionDirectly({0, 0, -1}, true);
    seconds(0.5f);
    all().setAsCurrentPlayerActive("Player 2");
    seconds(0.5f);
    EXPECT_GT(walked(1), 3);
}

/// Letters: a change to the other character, or one body in the place of the other.
TEST_F(armedPlayers, whoeverIsPlayedIsSeenHoweverHeWasChosen) {
    for (const std::string changes : {"cs", "csc", "css", "sc", "ssc", "scs", "ccsc"}) {
        SCOPED_TRACE(changes);
        world().clear(true);
        begin(R"(, "setCurrentCharacterToControlAndAIAtStart": true)", 2);
        int played = 0;
        for (const char change : changes) {
            const std::string next = all().playerList[played = 1 - played]->Name;
            change == 'c' ? all().setAsCurrentCharacterToControlByName(next) : all().setAsCurrentPlayerActive(next);
            seconds(1);
            EXPECT_GT(walked(played), 2);
            EXPECT_TRUE(all().playerList[played]->playerCameraManager->mainCamera->isEnabled());
        }
    }
}

TEST_F(armedPlayers, raisedFistsGoDownForAFirearm) {
    for (const keyCode raises : {Mouse0, F4}) {
        loadScene(findOrListScene("playground"));
        seconds(1);
        tap(raises);
        ASSERT_EQ(world().first<playerStatesManager>()->currentPlayersModeName, "Close Combat");
        tap(G);
        EXPECT_TRUE(world().first<playerWeaponsManager>()->carryingWeaponInThirdPerson);
    }
}

TEST_F(armedPlayers, whoChangesWeaponsHasNoHandFreeForABlow) {
    const struct {
        bool throughTheEyes;
        keyCode next, blow;
    } cases[] = {{true, Alpha2, Mouse0}, {true, Y, F4}, {false, Y, T}};

    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        loadScene(findOrListScene("playground"));
        seconds(0.5f);
        tap(G);
        if (c.throughTheEyes) tap(V);
        tap(c.next, 0.2f);
        tap(c.blow, 3);
        EXPECT_EQ(world().first<playerStatesManager>()->currentPlayersModeName, "Weapons");
        EXPECT_TRUE(weapons().isUsingWeapons());
        EXPECT_EQ(world().first<playerCamera>()->firstPersonActive, c.throughTheEyes);
    }
}

TEST_F(armedPlayers, whoHasChosenAWeaponDrawsItByTheTriggerOrByAiming) {
    for (const keyCode key : {Mouse0, Mouse1})
        for (const bool chooses : {true, false}) {
            SCOPED_TRACE(keyName(key));
            loadScene(findOrListScene("playground"));
            seconds(0.5f);
            if (chooses) tap(Alpha2, 1);
            tap(key, 2);
            EXPECT_EQ(weapons().isUsingWeapons(), chooses);
        }
}

TEST_F(armedPlayers, theKeyForFistsRaisesThemOnceTheHandsAreFree) {
    begin();
    for (const keyCode key : {G, F4, G, F4}) tap(key);  // the first time the rifle was in the way
    EXPECT_EQ(world().first<playerStatesManager>()->currentPlayersModeName, "Close Combat");
}

TEST_F(armedPlayers, whoIsSwitchedOffHeedsNoKeys) {
    begin();
    tap(G);
    const int before = rounds();
    const vector3 place = body(0).position();
    world().first<playerStatesManager>()->setAllControllerComponentsState(false);
    for (const keyCode key : {Mouse0, LeftControl, G}) {
        hands.press(key);
        seconds(0.5f);
        hands.release(key);
        seconds(1);
    }
    EXPECT_EQ(rounds(), before);
    EXPECT_NEAR(distance(place, body(0).position()), 0, 0.1f);
    EXPECT_TRUE(weapons().carryingWeaponInThirdPerson);
    world().first<playerStatesManager>()->setAllControllerComponentsState(true);
    EXPECT_GT(walked(0), 3);
}

TEST_F(armedPlayers, whoDissolvesWhileTheGameLeadsHimDiesButIsNotGone) {
    begin(R"(, "setCurrentCharacterToControlAndAIAtStart": true)", 2);
    seconds(1);
    const ref<sceneObject> first = &body(0).object();
    first->getOrAdd<dissolveObject>()->activateDissolve(first);
    tap(F3);
    ASSERT_TRUE(first);
    EXPECT_TRUE(first->get<health>()->dead && weapons(0).checkIfWeaponsAvailable());
}

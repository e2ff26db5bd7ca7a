#include "core/playerCharactersManager.h"
#include "damage/applyDamage.h"
#include "npc/brain/friendListManager.h"
#include "platform/ui/uiButton.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class friendOrders : public testScene {};

TEST_F(friendOrders, aPlayerGoesOnAsAnotherOfHisCharacters) {
    const struct {
        const char* how;
        void (*asks)(friendListManager&, ref<sceneObject> mate);
    } cases[] = {
            {"by key, once the first is dead",
                    [](friendListManager& its, ref<sceneObject>) {
                        applyDamage::killCharacter(&its.object());
                        its.inputSwitchToNextCharacter();
                    }},
            {"by the button in the list",
                    [](friendListManager& its, ref<sceneObject> mate) {
                        its.addFriend(mate);
                        its.setIndividualOrder(its.friendsList.front()->switchCharacterButton);
                    }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.how);
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" }, { "name": "players",
            "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "one" }, "children": [ { "name": "one", "template": "character" }, { "name": "other", "template": "character", "localPosition": [3, 0, 0] } ] } ])");
        seconds(1.5f);
        const auto all = world().first<playerCharactersManager>();
        const auto first = all->playerList[0], second = all->playerList[1];
        all->setAsCurrentCharacterToControlByName(std::string(first->Name));
        c.asks(*first->mainFriendListManager, second->playerControllerSceneObject);
        EXPECT_TRUE(all->currentPlayeraInfoActive == second);
        world().clear(true);
    }
}

TEST_F(friendOrders, anOrderReachesAllThoughOneLeavesOverIt) {
    build(R"([ { "name": "player", "friendListManager": { "waitButton": "wait" }, "children": [ { "name": "wait", "uiButton": {} } ] },
        { "name": "proud", "remoteEventSystem": { "eventInfoList": [ { "Name": "Waiting", "useTransformOnEvent": true, "eventToActiveTransform": [ { "on": "scene:player", "call": "removeFriend", "with": "." } ] } ] } },
        { "name": "patient", "witness": {}, "remoteEventSystem": { "eventInfoList": [ { "Name": "Waiting", "useTransformOnEvent": true, "eventToActiveTransform": [ { "call": "hear", "with": "wait" } ] } ] } } ])");
    const auto list = world().find("player")->get<friendListManager>();
    frames(1);
    for (const char* who : {"proud", "patient"}) list->addFriend(world().find(who));
    list->setGeneralOrder(list->waitButton);
    EXPECT_EQ(list->friendsList.size(), 1u);
    EXPECT_EQ(world().find("patient")->get<witness>()->take(), "wait");
}

TEST_F(friendOrders, whoeverComesAlongIsListedByAName) {
    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character" }, { "name": "ally", "template": "npc/withRifle", "localPosition": [3, 0, 0] } ])");
    const auto list = world().find("player/body")->get<friendListManager>();
    list->addFriend(world().find("ally/body"));
    EXPECT_NE(list->friendsList.front()->Name, "");
}

TEST_F(friendOrders, friendsHideAtTheNearestPlaceWhicheverListNamesIt) {
    build(R"([ { "name": "player", "friendListManager": {} }, { "name": "ally", "localPosition": [0, 0, 50] },
        { "name": "camp", "AIHidePositionsManager": { "hidePositionList": ["."] } }, { "name": "market", "localPosition": [0, 0, 60], "AIHidePositionsManager": { "hidePositionList": ["."] } } ])");
    EXPECT_EQ(world().find("player")->get<friendListManager>()->getClosestHidePosition(&world().find("ally")->transform),
            &world().find("market")->transform);
}

#include "abilities/abilities/playerAbilitiesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/simpleEventSystem.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/world/doorSystem.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSystem.h"
#include "tests/save/playedWays.h"
#include "world/missions/objectiveEventSystem.h"
#include <gmock/gmock.h>

/// Whoever leaves the game anywhere on his way goes on from there, and can.
class theWorldRemembers : public playedWays {
protected:
    static ref<playerController> body(int number) { return his<saveGameSystem>(number)->mainPlayerController; }  // a lift carries him off

    static vector3 place(int number) { return body(number)->object().transform.position(); }

    /// They would fell him.
    static void sendFoesAway() {
        for (const char* foes : {"campFoes", "marketFoes", "towerFoes"})
            if (const auto them = world().find(foes)) them->setActive(false);
    }

    /// He walks wherever his camera looks, so all four ways are tried.
    float walked(int number) {
        float furthest = 0;
        for (const keyCode key : {keyCode::W, keyCode::S, keyCode::A, keyCode::D}) {
            if (furthest > 0.7f) break;
            const vector3 before = place(number);
            hands.press(key), seconds(0.6f), hands.release(key), seconds(0.2f);
            furthest = std::max(furthest, distance(place(number), before));
        }
        return furthest;
    }
};

TEST_F(theWorldRemembers, whereSomebodyStood) {
    const struct {
        const char* what;
        const char* scene;
        vector3 at, returns = {};
        rotation stands = {};
    } cases[] = {{"the camp", "arena", {0, 0.1f, 20}, {0, 0, -2}}, {"at the lever", "arena", {14, 0.1f, 42.5f}, {0, 0, -2}},
            {"at the closed gate", "arena", {0, 0.1f, 47.8f}, {0, 0, -2}}, {"in the gate", "arena", {0, 0.1f, 49}},
            {"the market", "arena", {0, 0.1f, 56}}, {"at the market's gate", "arena", {0, 0.1f, 84}},
            {"the tower's foot", "arena", {0, 0.1f, 90}},
            {"up its wall", "arena", {4, 20, 100.9f}, {0, 0, 88}, rotation::fromEuler(-90, 0, 0)},
            {"the tower's top", "arena", {4, 26.05f, 108}}, {"the village", "valley", {0, 0.1f, 4}}, {"the road", "valley", {0, 0.1f, 100}},
            {"before the gorge", "valley", {0, 0.1f, 205}}, {"beyond it", "valley", {0, 0.1f, 240}},
            {"the locked house", "valley", {2.5f, 0.1f, 316}}, {"its lift", "valley", {0, 0.3f, 317}},
            {"above it", "valley", {0, 12.1f, 321}}, {"the islet", "valley", {0, 12.1f, 335}},
            {"the first riddle", "playground", {-10.8f, 0.1f, -36.8f}}, {"a door of the row", "playground", {-20.8f, 0.1f, -36.8f}},
            {"the computer's room", "playground", {-18.8f, 0.1f, -36.8f}}, {"the gun's room", "playground", {-38, 0.1f, -38}}};

    std::string entered;
    for (const int players : {1, 2})
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(c.what) + ", " + toText(players));
            const std::string scene = players > 1 ? std::string(c.scene) + "ForTwo" : c.scene;
            if (std::exchange(entered, scene) != scene) gameManager::forgetHandOff(), enter(scene.c_str());
            sendFoesAway();
            for (int number = 1; number <= players; ++number)
                gameManager::teleport(&body(number)->object(), c.at + c.stands * vector3{0, 0, number > 1 ? 0.9f : 0}, c.stands);
            seconds(1);
            const vector3 stood = length(c.returns) > 0 ? c.returns : place(1);  // never among guards
            goHomeAndContinue();
            sendFoesAway();
            seconds(0.5f);
            for (int number = 1; number <= players; ++number) {
                EXPECT_LT(distance(place(number), stood), 4) << number << ": who rode comes back beside the lift, his friend beside him";
                EXPECT_TRUE(body(number)->isPlayerOnGround()) << number;
                for (const auto& near : overlapSphere(place(number) + body(number)->object().transform.up() * 0.9f, 0.15f))
                    EXPECT_TRUE(near->isTrigger() || near->object().getAbove<playerController>())
                            << number << " in " << near->object().name;
            }
            EXPECT_GT(walked(1), 0.7f);
        }
}

TEST_F(theWorldRemembers, whatIsToDoWhereSomebodyStood) {
    const auto standsAt = [&](vector3 at, const char* task) {
        SCOPED_TRACE(at.z);
        gameManager::teleport(&body(1)->object(), at, {}), seconds(1);
        goHomeAndContinue();
        sendFoesAway();
        seconds(0.5f);
        EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::HasSubstr(task));
    };
    for (const std::string players : {"", "ForTwo"}) {
        SCOPED_TRACE(players);
        gameManager::forgetHandOff();
        enter(("valley" + players).c_str());
        standsAt({0, 0.1f, 47}, "Take the car"), standsAt({0, 0.1f, 130}, "to the gorge");
        EXPECT_LT(distance(world().find("village/car/body")->transform.position(), player()->transform.position()), 5)
                << "he has driven here";
        gameManager::teleport(player(), {20, -7, 268}, {}), seconds(3);
        EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("to the gorge"))
                << "who fell has his car still";
        standsAt({0, 0.1f, 312}, "old stone");
        const int count = players.empty() ? 1 : 2;
        for (int number = 1; number <= count; ++number)
            gameManager::teleport(player("body", number), {-2.6f, 0.1f, 293.8f}, {}), seconds(0.5f);
        standsAt({1.5f, 0.1f, 314.5f}, "lift"), standsAt({0, 0.1f, 300}, "You can leap");
        for (int number = 1; number <= count; ++number)
            EXPECT_TRUE(his<playerAbilitiesSystem>(number)->getAbilityByName("Teleport")->abilityEnabled) << number;
        standsAt({0, 12.1f, 320}, "islet"), standsAt({0, 29.1f, 356}, "lantern");
        EXPECT_TRUE(his<playerAbilitiesSystem>(1)->getAbilityByName("Teleport")->abilityEnabled) << "on the moon";
        gameManager::teleport(player(), {0, 0.1f, 310}, {}), seconds(0.5f);
        EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::Not(testing::HasSubstr("code")))
                << "who fell from up there has been through the door";
    }
}

/// It was the village, however far he had come, with his task at the far end of the valley.
TEST_F(theWorldRemembers, whereWhoFallsBeginsAgain) {
    for (const bool hasTouchedTheStone : {false, true})
        for (const vector3 at : {vector3{0, 0.1f, 254}, {0, 0.1f, 300}, {12, 0.1f, 318}, {0, 29.1f, 356}}) {
            SCOPED_TRACE(at.z);
            gameManager::forgetHandOff();
            enter("valley");
            const auto before = player();
            if (hasTouchedTheStone) gameManager::teleport(before, {-2.6f, 0.1f, 293.8f}, {}), seconds(0.5f);
            gameManager::teleport(before, at, {}), seconds(1);
            goHomeAndContinue();
            const auto he = player();
            gameManager::teleport(he, {20, -7, 268}, {}), seconds(3);
            EXPECT_LT(distance(he->transform.position(), at), 30);
        }
}

/// A friend who goes back to the village and talks there sends nobody back who waits at the gorge.
TEST_F(theWorldRemembers, whoHasBeenOnTheRoad) {
    enter("valleyForTwo");
    for (int number : {1, 2}) gameManager::teleport(&body(number)->object(), {0, 0.1f, 236}, {});
    seconds(0.5f), goHomeAndContinue();
    world().find("village/elder/told")->get<simpleEventSystem>()->callEvent();
    for (const char* guide : {"story", "guideOfSecond"})
        EXPECT_THAT(world().find(std::string(guide) + "/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("hover bike"));
}

/// The other one has not seen the moon yet.
TEST_F(theWorldRemembers, whoWaitsAtTheLantern) {
    for (const int first : {1, 2}) {
        gameManager::forgetHandOff(), enter("valleyForTwo");
        for (const vector3 at : {vector3{0, 12.2f, 320.6f}, vector3{0, 27.4f, 360.5f}})
            gameManager::teleport(&body(first)->object(), at, {}), seconds(1);  // the last ring, and the lantern
        goHomeAndContinue(), seconds(4);
        EXPECT_FALSE(world().find("story/screen/end")->isActiveInScene());
        for (int number : {1, 2}) EXPECT_LT(distance(place(number), {0, 12, 335}), 3);
    }
}

TEST_F(theWorldRemembers, whatSomebodyOpened) {
    const auto isOpen = [](const char* door) { return world().find(door)->get<doorSystem>()->isDoorOpened(); };
    for (const std::string players : {"", "ForTwo"}) {
        SCOPED_TRACE(players);
        gameManager::forgetHandOff();
        enter(("arena" + players).c_str());
        const auto standsAt = [&](float z, const char* task) {
            SCOPED_TRACE(z);
            sendFoesAway();
            gameManager::teleport(&body(1)->object(), {0, 0.1f, z}, {}), seconds(1.5f);
            goHomeAndContinue();
            seconds(1.5f);
            EXPECT_NEAR(place(1).z, z, 1);
            EXPECT_TRUE(isOpen("story/campGate"));
            EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::HasSubstr(task));
            EXPECT_GT(world().find("story/back")->transform.position().z, z - 51) << "where who dies begins again";
            if (!players.empty()) EXPECT_LT(distance(place(2), place(1)), 3);
            EXPECT_FALSE(world().find("campFoes")->isActive()) << "who has opened their gate is done with them";
        };
        gameManager::teleport(player(), {0, 0.1f, 16}, {}), seconds(0.5f);
        world().find("story/lever")->send("activateDevice"), seconds(0.5f);
        standsAt(16, "through to the market");
        EXPECT_TRUE(world().find("marketFoes/people")->isActiveInScene()) << "one sees them through the gate";
        standsAt(48.6f, "through to the market"), standsAt(56, "cross the market"), standsAt(84.4f, "Raiders"),
                standsAt(90, "tower's wall");

        gameManager::teleport(&body(1)->object(), {3, 0.1f, 70}, {}), seconds(0.5f);
        for (const char* who : {"first", "second", "third", "fourth"})
            world().find("marketFoes/raiders/" + std::string(who) + "/body")->get<health>()->killByButton(), seconds(0.1f);
        standsAt(70, "go to the tower");
        EXPECT_TRUE(isOpen("story/marketGate"));
        EXPECT_FALSE(world().find("marketFoes")->isActive());
        EXPECT_TRUE(world().find("towerFoes/people")->isActiveInScene());
        standsAt(85, "go to the tower"), standsAt(30, "go to the tower");

        gameManager::teleport(&body(1)->object(), {0, 0.1f, 90}, {}), seconds(0.5f);
        for (const char* who : {"wallA", "wallB"})
            world().find("towerFoes/people/" + std::string(who) + "/body")->get<health>()->killByButton(), seconds(0.1f);
        standsAt(90, "way up is free"), standsAt(30, "way up is free");
        EXPECT_FALSE(world().find("towerFoes/net")->isActive());

        gameManager::forgetHandOff();
        enter(("valley" + players).c_str());
        world().find("far/tower/house/keypad")->get<accessTerminal>()->unlockAccessTerminal(), seconds(2.5f);
        ASSERT_TRUE(isOpen("far/tower/house/door"));
        for (const vector3 at : {vector3{-2.6f, 0.1f, 293.8f}, {0, 0.1f, 305}}) gameManager::teleport(player(), at, {}), seconds(0.5f);
        goHomeAndContinue();
        seconds(2.5f);
        EXPECT_TRUE(isOpen("far/tower/house/door"));
        EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("lift"))
                << "nobody types the code again";
    }
}

/// One goes back for bread, or falls off the tower, while his friend fights the captain.
TEST_F(theWorldRemembers, howFarTheFirstOfTwoIs) {
    enter("arenaForTwo");
    for (const char* done : {"story/pulled", "story/beaten"})
        world().find(done)->get<objectiveEventSystem>()->addSubObjectiveComplete("done");
    const auto goes = [](int number, vector3 where) { gameManager::teleport(&body(number)->object(), where, {}); };
    const auto goOnAt = [&](vector3 where) {
        for (int number : {1, 2}) goes(number, where);
        seconds(0.5f), goHomeAndContinue(), sendFoesAway();
    };
    const auto goesBackTo = [&](vector3 where) {
        goes(2, where), seconds(0.5f);
        EXPECT_THAT(world().find("story/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("captain")) << where.z;
        EXPECT_GT(world().find("story/back")->transform.position().y, 20) << where.z;
    };
    constexpr vector3 foot{0, 0.1f, 94}, top{0, 26.2f, 105.6f};
    goOnAt(foot);
    goes(1, top), seconds(0.5f);
    for (const float z : {80.f, 30.f}) goesBackTo({0, 0.1f, z});
    goOnAt(top);
    goesBackTo(foot);
    EXPECT_FALSE(world().find("towerFoes/net")->isActive()) << "he can fly up again";
}

/// A ring saves nobody while somebody lies dead.
TEST_F(theWorldRemembers, whoPassedARingWhileHisFriendLay) {
    enter("valleyForTwo");
    gameManager::teleport(&body(2)->object(), {0, 0.1f, 29}, {}), seconds(0.5f);
    body(2)->object().get<health>()->killByButton(), seconds(5);
    gameManager::teleport(&body(1)->object(), {0, 0.1f, 240}, {}), seconds(0.5f);
    goHomeAndContinue();
    for (int number : {1, 2}) EXPECT_NEAR(place(number).z, 240, 3);
}

/// Nobody was saved then, and of two one read that his friend was dead.
TEST_F(theWorldRemembers, whoLeftAsSomebodyWasStruckDown) {
    for (const int players : {1, 2})
        for (const auto phase : {ragdollActivator::ragdollState::ragdolled, ragdollActivator::ragdollState::blendToAnim}) {
            gameManager::forgetHandOff(), enter(players > 1 ? "arenaForTwo" : "arena");
            gameManager::teleport(&body(1)->object(), {0, 0.1f, 7}, {}), seconds(0.5f);
            const auto his = body(players)->object().get<ragdollActivator>();
            his->pushCharacterWithoutForce();
            for (int i = 0; i < 500 && his->currentState != phase; ++i) frames(1);
            goHomeAndContinue();
            EXPECT_NEAR(place(1).z, 7, 1);
        }
}

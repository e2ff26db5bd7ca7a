#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/paragliderSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "character/traversal/swimSystem.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/material.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/collider.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/missions/objectiveLogSystem.h"

/// Plays the arena through. What needs skill is done by calls: foes die, and the player is set down where he has to go.
class arena : public testScene {
protected:
    void SetUp() override {
        loadScene(findOrListScene("arena"));
        seconds(1);
        body = world().find("players/Player 1/body");
        body->get<health>()->setInvincibleState(true);
    }

    std::string task() { return world().find("story/screen/task/text")->get<uiText>()->text; }

    float height(const char* thing) { return world().find(thing)->transform.position().y; }

    vector3 place() { return body->transform.position(); }

    /// Whoever was hit on the way stands up first.
    void goTo(vector3 where) {
        body->get<ragdollActivator>()->quickGetUp();
        seconds(0.5f);
        body->transform.setPosition(where);
        seconds(0.5f);
    }

    /// From its foot, so far from its middle.
    void climbTower(float x) {
        goTo({x, 0.05f, 96});
        for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.5f);
        hands.press(keyCode::W);
        for (int i = 0; i < 70 && place().z < 103; ++i) seconds(0.2f);
        hands.release(keyCode::W);
        seconds(2);
        EXPECT_NEAR(place().y, 26, 0.5f) << x;
        EXPECT_GT(body->transform.up().y, 0.99f) << x;
    }

    void dieAndGoOn() {
        body->get<health>()->setInvincibleState(false);
        body->get<health>()->killByButton();
        seconds(4);
        const auto again = world().find("players/Player 1/menus/death/entries/goOn")->get<uiButton>();
        again->onClick(again);
        seconds(1);
    }

    void kill(const std::string& who) { world().find(who)->get<health>()->killByButton(); }

    void killRaiders() {
        for (const char* who : {"first", "second", "third", "fourth"})
            kill("marketFoes/raiders/" + std::string(who) + "/body"), seconds(0.1f);
    }

    bool isShown(const char* thing) { return world().find(thing)->isActiveInScene(); }

    ref<sceneObject> body;
    scriptedInput hands;
};

/// Its line of keys says so, and he sees from afar who comes.
TEST_F(arena, bareHandsBlockBeforeAnybodyIsNear) {
    scriptedInput hands;
    hands.press(keyCode::Mouse1);
    seconds(0.5f);
    EXPECT_TRUE(body->get<closeCombatSystem>()->blockActive);
    EXPECT_FALSE(world().find("players/Player 1/rig")->get<playerCamera>()->isUsingZoom());
}

TEST_F(arena, whoCrouchesSeesNoNearerWithTheKeyThatBlocks) {
    scriptedInput hands;
    hands.tap(keyCode::C), seconds(1);
    const auto eye = world().find("players/Player 1/rig")->get<playerCamera>()->mainCamera;
    const float width = eye->fieldOfView;
    hands.press(keyCode::Mouse1), seconds(0.5f);
    EXPECT_EQ(eye->fieldOfView, width);
}

TEST_F(arena, guardsStayAwakeWhileTheyHaveAFoe) {
    goTo({0, 0.05f, 18});
    const auto fighting = world().find("campFoes/people/frontPatrol"), away = world().find("campFoes/people/behindTheWagon");
    const auto mind = fighting->getBelow<findObjectivesSystem>();
    for (int i = 0; i < 50 && !mind->isOnSpotted(); ++i) seconds(0.2f);
    ASSERT_TRUE(mind->isOnSpotted());
    mind->object().transform.setPosition({0, 0.05f, 81});  // he has come after him, beyond the camp
    body->transform.setPosition({0, 0.05f, 83});
    seconds(0.1f);
    EXPECT_TRUE(fighting->isActiveInScene());
    EXPECT_FALSE(away->isActiveInScene());
    kill("campFoes/people/frontPatrol/body");
    for (int i = 0; i < 20 && fighting->isActiveInScene(); ++i) seconds(1);
    EXPECT_FALSE(fighting->isActiveInScene()) << "it is settled";
    goTo({0, 0.05f, 18});
    EXPECT_TRUE(fighting->isActiveInScene());
    EXPECT_TRUE(away->isActiveInScene());
}

/// There he learns it. The sleeper sees nobody, and wakes from what he hears.
TEST_F(arena, inTheYardOneTriesAPistolInPeace) {
    world().find("players/Player 1/pockets")->get<inventoryManager>()->tryToPickUpObjectByName("Pistol", 1);
    hands.tap(keyCode::Alpha1), seconds(1.5f);
    const auto sleeper = world().find("campFoes/people/sleeper")->getBelow<findObjectivesSystem>();
    for (const auto& [where, isHeard] : {std::pair{vector3{7, 0.05f, 10}, false}, {{7, 0.05f, 14}, true}}) {
        body->transform.setPosition(where), seconds(0.5f);
        hands.tap(keyCode::Mouse0), seconds(1);
        EXPECT_EQ(sleeper->checkingNoiseActive || sleeper->isOnSpotted(), isHeard) << where.z;
    }
}

TEST_F(arena, nobodyIsSentBackWhoPullsTheLeverLate) {
    goTo({0, 0.05f, 18});
    goTo({0, 0.05f, 56});
    world().find("story/lever")->send("activateDevice");
    seconds(1);
    EXPECT_THAT(task(), testing::HasSubstr("cross the market"));
}

/// The stone in the valley teaches it. The key of abilities threw whoever tried it into the camp, or over a gate.
TEST_F(arena, nobodyLeapsYet) {
    hands.press(keyCode::B), seconds(0.6f), hands.release(keyCode::B), seconds(1);
    EXPECT_LT(place().z, 1);
}

/// One of his powers did, and he fell past the whole camp. In the valley his car fell into the sea.
TEST_F(arena, noPowerTurnsTheWorld) {
    goTo({6, 0.05f, 9});  // a wall stands before him
    hands.tap(keyCode::F4), seconds(0.5f), hands.tap(keyCode::F4), seconds(0.5f);
    const auto powers = body->get<otherPowers>();
    std::set<std::string> tried;
    for (int i = 0; i < 9; ++i) {
        hands.tap(keyCode::Y), seconds(0.2f), hands.tap(keyCode::R), seconds(0.2f);
        tried.insert(powers->currentPowerName);
        EXPECT_LT(worldGravity().y, -9) << powers->currentPowerName;
    }
    EXPECT_EQ(tried.size(), 8);
}

/// All guards of the camp were back, and fell upon him from behind while his friend waited in the yard.
TEST_F(arena, goesOnPastTheCampWithAFriendAndWithoutItsGuards) {
    goTo({0, 0.05f, 18});
    world().find("story/lever")->send("activateDevice");
    seconds(1);
    goTo({0, 0.05f, 52});
    const auto goOn = [this] {
        loadScene(findOrListScene("home"));
        seconds(0.5f);
        world().first<saveGameSystem>()->continueGame();
        seconds(1);
    };
    const auto howFar = [] {
        return distance(world().find("things/friend/body")->transform.position(),
                world().find("players/Player 1/body")->transform.position());
    };
    goOn();
    EXPECT_FALSE(isShown("campFoes"));
    EXPECT_TRUE(isShown("story/goal") && !isShown("story/bench")) << "it leads on, not back";
    EXPECT_LT(howFar(), 5);
    world().find("players/Player 1/body")->transform.setPosition({0, 0.05f, 80}), seconds(0.1f);
    world().first<gameManager>()->saveGameWhenReturningHomeMenu();
    goOn();
    world().find("marketFoes")->setActive(false), seconds(10);
    EXPECT_LT(howFar(), 6) << "he runs after who left far from a gate";
}

/// Who had flown past the tower and went on there in a saved game was sent back to the bench.
TEST_F(arena, knowsWhoIsAtTheTowerUpToTheNet) {
    goTo({-24.2f, 0.05f, 117.7f});
    EXPECT_THAT(task(), testing::HasSubstr("tower's wall"));
}

TEST_F(arena, goesOnAheadAlsoForWhoCameThroughTheGateBackwards) {
    seconds(1);  // its ring does not listen before
    gameManager::teleport(body, {1, 0.05f, 13}, rotation::fromEuler(0, 180, 0));
    seconds(0.5f);
    ASSERT_LT(world().first<camera>()->object().transform.forward().z, -0.5f);
    loadScene(findOrListScene("home"));
    seconds(0.5f);
    world().first<saveGameSystem>()->continueGame();
    seconds(1);
    EXPECT_GT(world().find("players/Player 1/body")->transform.forward().z, 0.9f);
    EXPECT_GT(world().first<camera>()->object().transform.forward().z, 0.9f);
}

TEST_F(arena, leadsFromTheYardToTheCaptain) {
    EXPECT_THAT(task(), testing::HasSubstr("bench"));
    for (const keyCode key : {keyCode::LeftControl, keyCode::F}) hands.tap(key), seconds(1.5f);
    EXPECT_LT(place().y, 0.5f) << "nobody has shown him how to fly";
    goTo({0, 0.05f, 18});
    EXPECT_THAT(task(), testing::HasSubstr("lever"));
    goTo({14, 0.05f, 42.9f});
    hands.tap(keyCode::E);
    seconds(4);
    EXPECT_LT(height("story/campGate/leaf"), -1.9f);
    hands.tap(keyCode::E);  // it stays open
    seconds(3);
    EXPECT_LT(height("story/campGate/leaf"), -1.9f);

    goTo({0, 0.05f, 56});
    EXPECT_THAT(task(), testing::HasSubstr("market"));
    goTo({3, 0.05f, 70});
    EXPECT_THAT(task(), testing::HasSubstr("Raiders"));
    seconds(1);
    EXPECT_GT(height("story/marketGate/leaf"), 1.9f);
    killRaiders();
    seconds(4);
    EXPECT_LT(height("story/marketGate/leaf"), -1.9f);

    world().find("marketFoes")->setActive(false);
    goTo({0, 0.05f, 96});
    EXPECT_THAT(task(), testing::HasSubstr("wall"));
    body->transform.setRotation(rotation::fromEuler(0, 90, 0));  // he only looks there
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.5f);
    EXPECT_TRUE(isShown("towerFoes/net")) << "nobody runs past its guards";
    const auto rig = body->get<playerController>()->getPlayerCameraSceneObject()->get<playerCamera>();
    rig->setLookAtTargetStateManual(true, &world().find("towerFoes/people/wallB/body")->transform);
    for (const char* guard : {"wallA", "wallB"}) kill("towerFoes/people/" + std::string(guard) + "/body");
    seconds(0.1f);
    EXPECT_FALSE(rig->lookingAtTarget) << "the turret holds nobody's look";
    EXPECT_FALSE(isShown("towerFoes/net"));
    EXPECT_THAT(task(), testing::HasSubstr("free"));
    hands.press(keyCode::W);
    for (int i = 0; i < 14 && place().z < 103.5f; ++i) seconds(1);
    hands.release(keyCode::W);
    EXPECT_GT(place().y, 25.9f);
    EXPECT_THAT(task(), testing::HasSubstr("captain"));
    kill("towerFoes/people/captain/body");
    EXPECT_EQ(world().find("story/music")->get<soundSource>()->volume, 0);
    seconds(4);
    EXPECT_TRUE(isShown("story/screen/end"));
    const std::string time = world().find("story/screen/end/entries/time/amount")->get<uiText>()->text;
    EXPECT_THAT(time, testing::MatchesRegex("[0-9]:[0-9][0-9]"));
    seconds(2);
    EXPECT_EQ(world().find("story/screen/end/entries/time/amount")->get<uiText>()->text(), time);
    EXPECT_TRUE(isShown("story/screen/end/entries/goOn"));
    EXPECT_EQ(selectedElement(), world().find("story/screen/end/entries/goOn")) << "nobody begins again by a hasty press";
    world().find("story/screen/end/entries/again")->get<uiButton>()->click();
    seconds(1);
    EXPECT_THAT(task(), testing::HasSubstr("bench"));
}

/// Both pages stayed empty to the end. A task that was given up is done all the same, and a loaded game teaches nothing twice.
TEST_F(arena, whatHeIsToDoStandsAmongHisMissionsAndTeaches) {
    const auto tasks = [this] {
        std::string all;
        for (const auto& its : body->get<objectiveLogSystem>()->objectiveSlotInfoList)
            all += its->objectiveName + (its->missionComplete ? " done, " : its->missionInProcess ? ", " : " left, ");
        return all;
    };
    const auto learnt = [this] { return body->get<playerExperienceSystem>()->totalExperienceAmount; };
    EXPECT_EQ(tasks(), "Arm yourself, ");
    goTo({0, 0.05f, 18});
    EXPECT_EQ(tasks(), "Arm yourself done, Through the camp, ");
    for (const char* guard : {"sleeper", "byTheTents", "atTheLever", "atTheFire"})
        world().find("campFoes/people/" + std::string(guard) + "/body")->get<health>()->setDamage({.damageAmount = 1000, .attacker = body});
    for (const char* other : {"things/friend/body", "marketFoes/people/baker/body"})
        world().find(other)->get<health>()->setDamage({.damageAmount = 1000, .attacker = body});
    EXPECT_EQ(learnt(), 40) << "guards teach, a friend and a citizen don't";
    body->get<objectiveLogSystem>()->cancelPreviousObjective();
    world().find("story/lever")->send("activateDevice"), seconds(0.5f);
    goTo({0, 0.05f, 52});
    const std::string before = "Arm yourself done, Through the camp done, Across the market, ";
    EXPECT_EQ(tasks(), before);
    loadScene(findOrListScene("home")), seconds(0.5f);
    world().find("menu/first/entries/continue")->get<uiButton>()->click(), seconds(1.5f);
    body = world().find("players/Player 1/body");
    EXPECT_EQ(tasks(), before);
    EXPECT_EQ(learnt(), 65);
    EXPECT_EQ(body->get<playerExperienceSystem>()->totalExperiencePoints, 1) << "the first skill";
    EXPECT_FALSE(isShown("players/Player 1/hud/objective")) << "the task stands at the top already";
}

TEST_F(arena, leadsOnToTheValley) {
    hands.connectGamepad(), hands.tap(gamepadButton(1, 0)), seconds(1);
    body->transform.find("../pockets")->object().get<inventoryManager>()->tryToPickUpObjectByName("Apple", 2);
    const auto isOffered = [&] { return isShown("players/Player 1/overTargets/use") || isShown("players/Player 1/overTargets/take"); };
    goTo({-4.5f, 0.05f, 3.3f});
    EXPECT_TRUE(isOffered());
    world().find("story/end")->send("activateDevice");
    seconds(4);
    EXPECT_FALSE(isOffered()) << "the key does nothing now";
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(0.5f);
    EXPECT_FALSE(body->transform.find("../pockets")->object().get<inventoryManager>()->isInventoryMenuOpened())
            << "nor do his pockets open over the end screen";
    hands.tap(gamepadButton(1, 0));
    seconds(1);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("valley"));
    body = world().find("players/Player 1/body");
    EXPECT_LT(length(place()), 1);
    EXPECT_EQ(body->transform.find("../pockets")->object().get<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 2);
    EXPECT_THAT(task(), testing::HasSubstr("old woman"));
    const vector3 before = place();
    hands.press(keyCode::W), seconds(1), hands.release(keyCode::W);
    EXPECT_GT(length(place() - before), 1) << "the end has let go of him";
}

TEST_F(arena, theBenchSaysWhatToPressForEachThing) {
    goTo({-4.5f, 0.05f, 3.3f});
    for (const char* thing : {"shield", "sword"}) {
        EXPECT_TRUE(isShown("players/Player 1/overTargets/use") || isShown("players/Player 1/overTargets/take")) << thing;
        hands.tap(keyCode::E);
        seconds(1);
    }
    EXPECT_TRUE(body->get<grabObjects>()->isCarryingMeleeWeapon());
    EXPECT_FALSE(isShown("players/Player 1/overTargets/take"));
}

/// The sword goes into the hand, shield and pistol into the pockets.
TEST_F(arena, theBenchOutlinesOnlyWhatIsTakenTheNearest) {
    const struct {
        const char* thing;
        vector3 from;
    } cases[] = {{"things/shield", {-3.1f, 0.05f, 2.7f}}, {"things/sword", {-4, 0.05f, 2.9f}}};

    for (const auto& [thing, from] : cases) {
        goTo(from);
        std::vector<std::string> outlined;
        for (const auto& outline : world().all<outlineObjectSystem>())
            if (outline->isOutlineActive()) outlined.push_back(outline->object().path());
        EXPECT_THAT(outlined, testing::ElementsAre(testing::StartsWith(thing)));
    }
}

TEST_F(arena, nobodyIsAskedToCarryTheFallen) {
    const auto guard = world().find("campFoes/people/sleeper/body");
    kill("campFoes/people/sleeper/body");
    seconds(2);
    goTo(guard->transform.find("gravityCenter/COM/model/hips")->position() + vector3(0, 0.1f, -0.8f));
    EXPECT_FALSE(isShown("players/Player 1/overTargets/take"));
}

TEST_F(arena, theFallenLeaveRoundsForWhoeverStepsThere) {
    const auto rounds = [] {
        return world().find("players/Player 1/pockets")->get<inventoryManager>()->getInventoryObjectAmountByName("Pistol Ammo");
    };
    goTo({0, 0.05f, 18});
    const vector3 post = world().find("campFoes/people/byTheTents/body")->transform.position();
    kill("campFoes/people/byTheTents/body");
    seconds(2);
    const int before = rounds();
    goTo(post + vector3{0, 0.1f, -0.5f});
    EXPECT_EQ(rounds(), before + 8);
}

TEST_F(arena, eachPunchStaggersWhoHoldsARifle) {
    const auto guard = world().find("campFoes/people/atTheGate/body");
    goTo({0, 0.05f, 18});
    goTo(guard->transform.position() + guard->transform.forward() * 1.2f);
    body->transform.setRotation(rotation::looking(-guard->transform.forward()));
    const auto acts = guard->get<playerActionSystem>();
    for (int blow = 0; blow < 3; ++blow) {
        const float life = guard->get<health>()->healthAmount;
        hands.tap(keyCode::Mouse0);
        bool staggers = false;
        for (int i = 0; i < 20; ++i) seconds(0.02f), staggers |= acts->getCurrentActionName().starts_with("Hit From");
        EXPECT_LT(guard->get<health>()->healthAmount, life);
        EXPECT_TRUE(staggers) << "by blow " << blow;
        seconds(0.5f);
    }
}

TEST_F(arena, whoDiesBeginsThePlaceAgain) {
    goTo({3, 0.05f, 70});
    body->get<health>()->setInvincibleState(false);
    body->get<health>()->killByButton();
    seconds(8);
    ASSERT_TRUE(isShown("players/Player 1/menus/death"));
    EXPECT_EQ(world().find("story/deaths")->get<health>()->healthAmount, 1);
    world().find("players/Player 1/menus/death/entries/goOn")->get<uiButton>()->click();
    seconds(0.5f);
    EXPECT_LT(length(place() - vector3{0, 0, 52}), 1);
    EXPECT_LT(distance(place(), body->get<playerController>()->playerCameraManager->object().transform.position()), 1);
    EXPECT_FALSE(body->get<health>()->dead);
    EXPECT_FALSE(isShown("players/Player 1/menus/death"));
    const vector3 before = place();
    hands.press(keyCode::W);
    seconds(1);
    EXPECT_GT(length(place() - before), 1);
}

/// At the ring the next guard on his round came upon him, and the others after that one.
TEST_F(arena, whoDiedInTheCampHasTimeToThink) {
    goTo({0, 0.05f, 30});
    dieAndGoOn();
    const auto guard = world().find("campFoes/people/frontPatrol/body");
    for (int i = 0; i < 30; ++i) {
        seconds(1);
        ASSERT_GT(distance(guard->transform.position(), place()), 8) << i;
    }
}

TEST_F(arena, nobodyWakesBehindWhoBeginsAtAGate) {
    for (const auto& [gate, before] : {std::pair{"market", "campFoes/people"}, {"tower", "marketFoes/people"}}) {
        world().find(before)->setActive(false);
        goTo(world().find("story/checkpoints/" + std::string(gate))->transform.position());
        EXPECT_FALSE(isShown(before)) << gate;
    }
}

/// He fell unnoticed, and lay there until the player died, too.
TEST_F(arena, theFriendHealsAndStandsAgainAtTheNextGate) {
    const auto friend_ = world().find("things/friend/body");
    const auto his = friend_->get<health>();
    goTo({3, 0.05f, 5});
    his->takeConstantDamage(60);
    seconds(17);
    EXPECT_EQ(his->healthAmount, 200);
    his->killByButton();
    const auto& news = body->get<pickUpsScreenInfo>()->textList;
    ASSERT_FALSE(news.empty());
    EXPECT_THAT(news.back()->pickupText->object().getBelow<uiText>()->text(), testing::HasSubstr("friend"));
    for (const char* foes : {"campFoes", "marketFoes"}) world().find(foes)->setActive(false);
    seconds(3);
    goTo({0, 0.05f, 52});
    EXPECT_FALSE(his->dead);
    EXPECT_LT(distance(friend_->transform.position(), place()), 3);
}

TEST_F(arena, theFriendWhoFellStandsBesideWhoBeginsAgain) {
    const auto friend_ = world().find("things/friend/body");
    goTo({3, 0.05f, 5});
    goTo({3, 0.05f, 56});
    for (const char* foes : {"campFoes", "marketFoes"}) world().find(foes)->setActive(false);  // he would fight them first
    friend_->transform.setPosition({5, 0.05f, 56});
    seconds(1);
    friend_->get<health>()->killByButton();
    seconds(3);
    body->get<health>()->setInvincibleState(false);
    body->get<health>()->killByButton();
    seconds(8);
    world().find("players/Player 1/menus/death/entries/goOn")->get<uiButton>()->click();
    seconds(0.5f);
    EXPECT_FALSE(friend_->get<health>()->dead);
    EXPECT_EQ(friend_->get<health>()->healthAmount, friend_->get<health>()->maxHealthAmount);
    EXPECT_LT(distance(friend_->transform.position(), place()), 2);
    body->get<health>()->setInvincibleState(true);
    hands.press(keyCode::W);
    seconds(3);
    hands.release(keyCode::W);
    const auto isNear = [&] { return distance(friend_->transform.position(), place()) < 5; };
    for (int i = 0; i < 10 && !isNear(); ++i) seconds(1);
    EXPECT_GT(place().z, 57);
    EXPECT_TRUE(isNear()) << "he comes along";
}

/// He stood for good where his friend had died.
TEST_F(arena, theFriendWhoLivesComesToWhoBeginsAgain) {
    const auto friend_ = world().find("things/friend/body");
    world().find("campFoes")->setActive(false);
    friend_->transform.setPosition({24, 0.05f, 10}), goTo({23, 0.05f, 12}), seconds(1);
    dieAndGoOn(), seconds(12);
    EXPECT_LT(distance(friend_->transform.position(), place()), 6);
}

TEST_F(arena, whoCreepsThroughTheGrassOpensTheGateUnseen) {
    world().find("things/friend")->setActive(false);
    goTo({23, 0.05f, 16});
    hands.tap(keyCode::C);
    const auto rig = world().find("players/Player 1/rig");
    const auto creep = [&](float way, auto isThere) {
        rig->transform.setRotation(rotation::fromEuler(0, way, 0));
        rig->get<playerCamera>()->setLookAngleValue({});
        hands.press(keyCode::W);
        for (int i = 0; i < 200 && !isThere(); ++i) seconds(0.1f);
        hands.release(keyCode::W);
        frames(5);
    };
    creep(0, [&] { return place().z > 42.8f; });
    creep(270, [&] { return place().x < 14.2f; });
    hands.tap(keyCode::E);
    seconds(3);
    EXPECT_LT(height("story/campGate/leaf"), -1.9f);
    for (const auto& guard : world().find("campFoes")->allBelow<findObjectivesSystem>())
        EXPECT_FALSE(guard->onSpotted) << guard->object().path();
}

TEST_F(arena, theRaidersComeDownFromTheRoofs) {
    goTo({0, 0.05f, 71});
    for (const char* who : {"first", "third"}) EXPECT_GT(height(("marketFoes/raiders/" + std::string(who) + "/body").c_str()), 3);
    seconds(12);
    for (const char* who : {"first", "second", "third", "fourth"})
        EXPECT_LT(height(("marketFoes/raiders/" + std::string(who) + "/body").c_str()), 1) << who;
}

TEST_F(arena, theRaidersFindWhoHidesFromThem) {
    world().find("story/campGate")->send("openDoors");
    goTo({0, 0.05f, 71});
    for (const char* others : {"campFoes", "marketFoes/people", "things/friend"}) world().find(others)->setActive(false);
    goTo({12, 0.05f, 20});
    for (const char* who : {"first", "second", "third", "fourth"}) {
        const auto isThere = [&] {
            return distance(world().find("marketFoes/raiders/" + std::string(who) + "/body")->transform.position(), place()) < 4;
        };
        for (int i = 0; i < 60 && !isThere(); ++i) seconds(0.5f);
        EXPECT_TRUE(isThere()) << who;
    }
}

TEST_F(arena, theCampsGuardsStayAwakeForWhoRunsBackIntoTheYard) {
    const auto people = world().find("campFoes/people");
    EXPECT_TRUE(people->isActiveInScene()) << "one sees into the camp";
    goTo({0, 0.05f, 18});
    goTo({0, 0.05f, 2});
    EXPECT_TRUE(people->isActiveInScene());
    goTo({0, 0.05f, 88});
    EXPECT_FALSE(people->isActiveInScene());
}

TEST_F(arena, whoFliesAgainstTheNetRoundTheWorldFallsBackIntoIt) {
    world().find("towerFoes")->setActive(false);
    goTo({0, 0.05f, 92});
    const auto rig = world().find("players/Player 1/rig");
    for (const float steepness : {0.f, 60.f}) {
        goTo({20, 0.05f, 96});
        rig->transform.setRotation(rotation::fromEuler(0, 90, 0));
        rig->get<playerCamera>()->setLookAngleValue({0, -steepness});
        for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.2f);
        seconds(6);
        EXPECT_GT(place().x, 24);
        EXPECT_LT(place().y, 0.2f);
        EXPECT_GT(body->transform.up().y, 0.99f);
        EXPECT_FALSE(body->get<gravitySystem>()->isPlayerSearchingGravitySurface());
    }
}

/// It fell down from where he was held up, and he stood before the next guard with bare hands.
TEST_F(arena, whoFliesAgainstTheNetKeepsHisSword) {
    goTo({-4, 0.05f, 2.9f});
    hands.tap(keyCode::E), seconds(1);
    for (const vector3 next : {vector3{0, 0.05f, 92}, {14, 0.05f, 100}}) goTo(next);
    world().find("players/Player 1/rig")->get<playerCamera>()->setLookAngleValue({0, -45});
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.2f);
    seconds(3);
    EXPECT_GT(place().z, 119);
    EXPECT_TRUE(body->get<grabObjects>()->isCarryingMeleeWeapon());
}

/// A sky that lets go of him ended right before them, and he fell down at their foot.
TEST_F(arena, whoFliesToTheWallBesideAGateStandsOnIt) {
    world().find("towerFoes")->setActive(false);
    goTo({0, 0.05f, 92});
    const auto rig = world().find("players/Player 1/rig");
    for (const float distance : {5.f, 9.f}) {
        goTo({9, 0.05f, 85.4f + distance});
        rig->transform.setRotation(rotation::fromEuler(0, 180, 0));
        rig->get<playerCamera>()->setLookAngleValue({0, 20});
        for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.2f);
        seconds(2);
        EXPECT_GT(body->transform.up().z, 0.99f) << "from " << distance << " m";
        hands.tap(keyCode::H), seconds(2);
    }
}

TEST_F(arena, theTowerIsClimbedAtItsSidesToo) {
    world().find("towerFoes")->setActive(false);
    for (const float x : {0.f, 6.5f}) {
        goTo({0, 0.05f, 89});
        climbTower(x);
    }
}

TEST_F(arena, whoFellOffTheTowerComesToTheCaptainASecondTime) {
    world().find("towerFoes")->setActive(false);
    goTo({0, 0.05f, 89});
    for (int time = 1; time <= 2; ++time) {
        SCOPED_TRACE(time);
        climbTower(0);
        EXPECT_EQ(task(), "Beat the captain");
        EXPECT_TRUE(isShown("story/music"));
        for (const float z : {102.f, 108.f, 98.f}) goTo({0, 26.05f, z});  // to the brim, back, and off
        seconds(3);
        EXPECT_THAT(task(), testing::HasSubstr("Fly up"));
        EXPECT_FALSE(isShown("story/music"));
    }
}

TEST_F(arena, theGuardsOnTheWallAnswerWhoShootsFromFarBelow) {
    goTo({0, 0.05f, 89});
    goTo({3, 0.05f, 96});
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.5f);
    for (const char* other : {"wallA", "turret"}) world().find("towerFoes/people/" + std::string(other))->setActive(false);
    body->get<health>()->setInvincibleState(false);
    body->transform.setPosition({3, 6, 101});
    seconds(5);
    EXPECT_LT(body->get<health>()->healthAmount, 95);
}

/// The view ended below him: all shots went under his feet.
TEST_F(arena, theUpperGuardOnTheWallIsHitFromBelow) {
    goTo({-2.3f, 0.05f, 3});
    hands.tap(keyCode::E), seconds(1.5f);
    goTo({3, 0.05f, 93});
    for (const char* other : {"wallA", "turret"}) world().find("towerFoes/people/" + std::string(other))->setActive(false);
    hands.moveMouse({0, 500}), seconds(0.3f);
    hands.tap(keyCode::Tab), seconds(1);
    const auto guard = world().find("towerFoes/people/wallB/body")->get<health>();
    for (const bool aims : {false, true}) {
        if (aims) hands.press(keyCode::Mouse1), seconds(1);
        const float before = guard->healthAmount = guard->maxHealthAmount;
        for (int shot = 0; shot < 8; ++shot) hands.tap(keyCode::Mouse0), seconds(0.4f);
        EXPECT_LT(guard->healthAmount, before - 20) << aims;
    }
}

TEST_F(arena, theCaptainComesOnThroughShots) {
    goTo({-2.3f, 0.05f, 3});
    hands.tap(keyCode::E), seconds(1.5f);
    goTo({0, 26.1f, 104});
    world().find("towerFoes/people/squire")->setActive(false);
    const auto captain = world().find("towerFoes/people/captain/body");
    body->get<health>()->setInvincibleState(false);
    hands.tap(keyCode::Tab), hands.press(keyCode::Mouse1), seconds(0.5f);
    const auto aimedAt = world().find("players/Player 1/rig")->get<playerCamera>()->targetToLook;
    ASSERT_TRUE(aimedAt);
    EXPECT_NEAR(captain->transform.pointToLocal(aimedAt->position()).y, 1.2f, 0.1f) << "who locks on to him aims at his body, not his head";
    float nearest = 99;
    for (int shot = 0; shot < 24; ++shot) {
        hands.tap(keyCode::Mouse0), seconds(0.36f);
        nearest = std::min(nearest, distance(captain->transform.position(), place()));
    }
    EXPECT_LT(nearest, 2.5f);
    EXPECT_LT(body->get<health>()->healthAmount, 80) << "no row of shots keeps him from striking";
}

TEST_F(arena, whoBeginsAgainLeavesTheBladesWhereHeDied) {
    goTo({0, 0.05f, 20});
    const auto blade = build(R"({ "template": "blades/sword" })");
    blade->transform.setPosition(place() + vector3{0.4f, 0.3f, 0.4f});
    seconds(1);
    const auto hands_ = body->get<grabObjects>();
    ASSERT_TRUE(hands_->currentPhysicalObjectToGrabFound);
    dieAndGoOn();
    EXPECT_LT(place().z, 14);
    EXPECT_FALSE(hands_->currentPhysicalObjectToGrabFound);
}

/// The bar still showed his pistol, and his trigger struck with the fists.
TEST_F(arena, whoDiedWithAPistolBeginsAgainWithIt) {
    build(R"({ "template": "weapons/pistolDropped" })")->transform.setPosition(place() + vector3{0, 0.3f, 0.8f});
    seconds(0.5f);
    hands.tap(keyCode::E), seconds(1);
    const auto guns = body->get<playerWeaponsManager>();
    ASSERT_TRUE(guns->isUsingWeapons());
    dieAndGoOn();
    hands.tap(keyCode::Mouse0), seconds(1);
    EXPECT_TRUE(guns->isUsingWeapons());
}

TEST_F(arena, aPistolPutDownCanBeTakenAgain) {
    build(R"({ "template": "weapons/pistolDropped" })")->transform.setPosition(place() + vector3{0, 0.3f, 0.8f});
    seconds(0.5f);
    const auto guns = body->get<playerWeaponsManager>();
    for (const keyCode key : {keyCode::E, keyCode::N, keyCode::E}) {
        hands.tap(key), seconds(1);
        EXPECT_EQ(guns->isUsingWeapons(), key == keyCode::E);
    }
}

/// It fell into the sea for ever, and into the gorge.
TEST_F(arena, whoNeedsBothHandsWearsHisBlade) {
    const auto hands = body->get<grabObjects>();
    hands->grabPhysicalObjectExternally(world().find("things/sword"));
    seconds(1);
    const std::function<void()> needs[] = {[&] { body->get<paragliderSystem>()->eventOnStateEnabled(); },
            [&] { body->get<swimSystem>()->eventOnStateEnabled(); },
            [&] { body->get<playerLadderSystem>()->eventOnLocatedLadderOnThirdPerson(); }};
    for (const auto& begins : needs) {
        ASSERT_TRUE(hands->isCarryingMeleeWeapon());
        begins();
        EXPECT_FALSE(hands->isCarryingMeleeWeapon());
        body->get<meleeWeaponsGrabbedManager>()->inputDrawOrKeepMeleeWeapon();
        seconds(1);
    }
}

/// They hid whoever fought before them up to his chest.
TEST_F(arena, brimAndTentsFadeBeforeTheCamera) {
    const struct {
        const char* thing;
        vector3 before;
    } cases[] = {{"campGround/tents/d/left", {8.1f, 0.05f, 43.5f}}, {"towerGround/battlements/front/wall", {0, 26.1f, 102}}};

    for (const auto& c : cases) {
        const auto shown = world().find(c.thing)->get<meshRenderer>();
        const auto look = [&] { return shown->materialOf(0)->mainColor().a; };
        EXPECT_EQ(look(), 1) << c.thing;
        goTo(c.before), seconds(1);
        EXPECT_LT(look(), 0.5f) << c.thing;
    }
}

TEST_F(arena, theCameraStaysOutOfTheTents) {
    goTo({8.12f, 0.05f, 41.18f});
    hands.moveMouse({180, 0}), seconds(1);
    const auto tent = world().find("campGround/tents/d");
    const vector3 eye =
            tent->transform
                    .pointToLocal(world().find("players/Player 1/rig")->get<playerCamera>()->mainCamera->object().transform.position());
    EXPECT_GT(std::fabs(eye.z), 1.4f);
}

/// He stood beside the player all the time, where the captain's blade would have hit him: that one waited, up to half a minute.
TEST_F(arena, theSquireLeavesTheCaptainRoomToStrike) {
    goTo({0, 26.1f, 104});
    const auto blade = world().find("towerFoes/people/captain/body")->get<grabbedObjectMeleeAttackSystem>();
    int blows = 0;
    bool strikes = false;
    for (const vector3 at : {vector3{6.2f, 26.1f, 114.2f}, {6.2f, 26.1f, 108}}) {
        goTo(at);
        for (int i = 0; i < 2000; ++i, frames(1)) {
            const bool struck = std::exchange(strikes, blade->attackInProcess);
            blows += strikes && !struck;
        }
    }
    EXPECT_GT(blows, 22);
}

/// For a second after he has got up a stroke does nothing to him.
TEST_F(arena, theCaptainIsPaleWhileNothingHurtsHim) {
    goTo({0, 26.1f, 104});
    const auto captain = world().find("towerFoes/people/captain/body");
    const auto& looks = *captain->transform.find("gravityCenter/COM/model/body")->object().get<renderer>();
    const color usual = looks.color;
    for (const bool spared : {true, false}) {
        if (spared) captain->get<health>()->setInvincibleStateDuration(1);
        seconds(spared ? 0.5f : 1);
        EXPECT_EQ(looks.color == usual, !spared);
    }
}

/// He struck on behind the end's panel.
TEST_F(arena, theSquireGivesUpWithHisCaptain) {
    goTo({0, 26.1f, 104});
    const auto mind = world().find("towerFoes/people/squire/body")->get<findObjectivesSystem>();
    for (int i = 0; i < 50 && !mind->isOnSpotted(); ++i) seconds(0.1f);
    ASSERT_TRUE(mind->isOnSpotted());
    kill("towerFoes/people/captain/body");
    seconds(0.5f);
    EXPECT_FALSE(mind->isOnSpotted());
}

TEST_F(arena, whatThePocketsSayStandsBelowTheTask) {
    const auto said = world().find("players/Player 1/pockets/told/message"), task = world().find("story/screen/task");
    said->setActive(true);
    for (const bool afterwards : {false, true}) {
        if (afterwards)
            for (int i = 0; i < 2; ++i) hands.tap(keyCode::I), frames(20);
        const float under = task->transform.pointToWorld({0, -task->get<uiRect>()->height(), 0}).y
                - said->transform.pointToWorld({0, said->get<uiRect>()->height() / 2, 0}).y;
        EXPECT_GT(under, 0);
        EXPECT_LT(under, 50);
    }
}

TEST_F(arena, hintsNameTheKeysWhenTheGamepadIsGone) {
    hands.connectGamepad(), seconds(1.5f);
    hands.setAxis("Vertical Y1", 1), seconds(0.2f), hands.setAxis("Vertical Y1", 0);
    EXPECT_TRUE(isShown("story/screen/hints/onFoot/gamepad"));
    hands.disconnectGamepad(), seconds(1.5f);
    EXPECT_TRUE(isShown("story/screen/hints/onFoot/keys") && !isShown("story/screen/hints/onFoot/gamepad"));
}

TEST_F(arena, nobodyIsSafeOnACrate) {
    const auto life = body->get<health>();
    life->setInvincibleState(false);
    for (const char* others : {"campFoes", "marketFoes", "things/friend"}) world().find(others)->setActive(false);
    for (const char* ground : {"campGround/cover", "marketGround/cover"})
        for (transform* crate : world().find(ground)->transform.children()) {
            SCOPED_TRACE(crate->object().path());
            const vector3 top = crate->object().get<collider>()->box().high();
            const auto guard = build(R"({ "template": "npc/withFists", "localRotation": [0, 270, 0] })");
            guard->transform.setPosition(crate->position() + vector3{2, 0.05f - crate->position().y, 0});
            life->setHealthAmountOnMaxValue();
            body->transform.setPosition({crate->position().x, top.y, crate->position().z});
            for (int i = 0; i < 20 && life->getCurrentHealthAmount() >= 100; ++i) seconds(1);
            EXPECT_LT(life->getCurrentHealthAmount(), 100);
            world().destroyNow(guard);
        }
}

TEST_F(arena, tellsOfTheSwordAsOfOtherWeapons) {
    const auto news = [&] {
        std::string all;
        for (const auto& line : world().find("players/Player 1")->getBelow<pickUpsScreenInfo>(true)->textList)
            all += line->pickupText->object().getBelow<uiText>()->text() + ";";
        return all;
    };
    goTo({-3.1f, 0.05f, 2.7f});
    hands.tap(keyCode::E), seconds(0.5f);
    EXPECT_EQ(news(), "Shield Picked;") << "and not of the empty hand beside it";
    seconds(6);
    body->get<grabObjects>()->grabPhysicalObjectExternally(world().find("things/sword"));
    seconds(0.5f);
    EXPECT_EQ(news(), "Sword Picked;");
    hands.tap(keyCode::Alpha3), seconds(1.5f);
    hands.tap(keyCode::Alpha3), seconds(1);
    EXPECT_THAT(news(), testing::AnyOf("", "Sword Picked;")) << "not when he draws it";
}

TEST_F(arena, whoRunsOffTheTowersWallComesBackToTheGround) {
    world().find("towerFoes")->setActive(false);
    goTo({0, 0.05f, 92});
    for (const keyCode aside : {keyCode::A, keyCode::D}) {
        goTo({0, 0.05f, 96});
        for (int i = 0; i < 2; ++i) hands.tap(keyCode::F), seconds(1.2f);
        seconds(1);
        ASSERT_LT(body->transform.up().z, -0.99f);
        hands.press(aside);
        seconds(4);
        hands.release(aside);
        seconds(6);
        EXPECT_LT(place().y, 0.2f);
        EXPECT_GT(body->transform.up().y, 0.99f);
    }
}

/// Before the sword, but with the shield in the middle of his view, as far down as that goes.
TEST_F(arena, whoLooksDownAtTheShieldIsOfferedIt) {
    goTo({-3.95f, 0.05f, 3.3f});
    const auto shield = world().find("things/shield");
    const transform& eye = body->get<playerController>()->getPlayerCameraSceneObject()->get<playerCamera>()->mainCamera->object().transform;
    for (int i = 0; i < 100; ++i) {
        const vector3 seen = eye.pointToLocal(shield->transform.position());
        hands.moveMouse(vector2{seen.x, seen.y} * 20), frames(1);
    }
    EXPECT_EQ(body->get<usingDevicesSystem>()->objectToUse, shield);
}

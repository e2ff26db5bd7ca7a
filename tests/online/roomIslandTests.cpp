#include "abilities/effects/timeBullet.h"
#include "abilities/powers/pushObjectsPower.h"
#include "blocks/timeScale.h"
#include "camera/playerCamera.h"
#include "core/gameManager.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "input/inputManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/currencySystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "online/MultiplayerCheck.h"
#include "online/MultiplayerManager.h"
#include "online/RandomEnemySpawnerManager.h"
#include "online/commonTask.h"
#include "online/roomEnemy.h"
#include "online/weaponInHands.h"
#include "platform/animation/animator.h"
#include "platform/animation/limbReach.h"
#include "platform/audio/soundSource.h"
#include "platform/input/scriptedInput.h"
#include "platform/network/inside/packets.h"
#include "platform/network/inside/poses.h"
#include "platform/network/inside/roomLink.h"
#include "platform/network/room.h"
#include "platform/network/roomServer.h"
#include "platform/network/sharedObject.h"
#include "platform/physics/queries.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "ui/targets/healthBarManagementSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/decalManager.h"

using namespace network;

/// The island on which players meet, with a server beside it.
class roomIsland : public testScene {
protected:
    void SetUp() override {
        setenv("ANTIPODE_ROOMS", ("127.0.0.1:" + std::to_string(server.port())).c_str(), 1);
        loadScene(findOrListScene("room"));
        play(0.2f);
        manager()->Connect();
        ASSERT_TRUE(until([] { return own(); }));
    }

    void TearDown() override {
        world().clear(true);
        unsetenv("ANTIPODE_ROOMS");
        testScene::TearDown();
    }

    template <class F>
    bool until(F isSo, int most = 3000) {
        for (; most > 0; --most) {
            if (isSo()) return true;
            server.serve(1);
            frames(1);
            other.poll([this](std::string_view m) {
                if (m[0] == static_cast<char>(messageType::joined)) otherIsIn = true;
                if (m[0] == static_cast<char>(messageType::call)) ++callsHeard;
            });
        }
        return false;
    }

    void play(float time) {
        until([] { return false; }, roundToInt(time / 0.02f));
    }

    void letOtherIn() {
        other.connect("127.0.0.1:" + std::to_string(server.port()));
        ASSERT_TRUE(until([&] { return other.state() == roomLink::connected; }));
        other.send(packetWriter(messageType::hello)
                           .put(magic)
                           .put(protocolVersion)
                           .putText(MultiplayerManager::newestVersion)
                           .putText("scenes/room.json"));
        other.send(packetWriter(messageType::joinRandom));
        ASSERT_TRUE(until([&] { return otherIsIn; }));
        tellOfThing(1 << 12, "PlayerManager_NetView", {3, 0, 3}, false);
        ASSERT_TRUE(until([] { return world().allWithTag("friend").size() > 0; }));
    }

    void tellOfPose(messageType kind, std::uint16_t number, std::uint32_t at,
            std::vector<std::pair<std::uint8_t, std::int32_t>> values = {}) {
        packetWriter told(kind);
        pose its;
        its.objectNumber = number;
        its.position = {3, 0, 1};
        its.animatorValues = std::move(values);
        its.write(told.put(at));
        other.send(told);
    }

    void tellOfThing(std::uint16_t number, const std::string& name, vector3 place, bool ofRoom) {
        objectInfo c;
        c.number = number;
        c.templateName = "NetObjects/" + name;
        c.position = place;
        c.state = lastState.write();
        if (name.starts_with("Enemies")) c.calls = {"RPCDamage", "RPCBlow"};
        packetWriter made(messageType::createObject);
        made.put(static_cast<std::uint8_t>(ofRoom));
        c.write(made);
        other.send(made);
    }

    /// The other one is master of a room in which there is one thing, and the player comes to him.
    void visitOther(const std::string& thing, vector3 place) {
        loadScene(findOrListScene("home"));
        ASSERT_TRUE(until([&] { return server.guestCount() == 0; }, 100));
        other.connect("127.0.0.1:" + std::to_string(server.port()));
        ASSERT_TRUE(until([&] { return other.state() == roomLink::connected; }));
        other.send(packetWriter(messageType::hello)
                           .put(magic)
                           .put(protocolVersion)
                           .putText(MultiplayerManager::newestVersion)
                           .putText("scenes/room.json"));
        other.send(packetWriter(messageType::openRoom).putText("his").put(std::uint8_t{5}));
        ASSERT_TRUE(until([&] { return otherIsIn; }));
        tellOfThing(0, thing, place, true);
        play(0.2f);
        loadScene(findOrListScene("room"));
        play(0.2f);
        manager()->Connect();
        ASSERT_TRUE(until([] { return own(); }));
    }

    static ref<MultiplayerManager> manager() { return world().findByName("MultiplayerManager")->get<MultiplayerManager>(); }

    ref<roomEnemy> guard() {
        EXPECT_TRUE(until([] { return bool(world().first<roomEnemy>()); }));
        play(1);
        return world().first<roomEnemy>();
    }

    static ref<sceneObject> own() { return world().findByTag("Player"); }

    roomServer server{{0, true, MultiplayerManager::newestVersion}};
    roomLink other;
    sharedState lastState;  // of what the other one has
    bool otherIsIn = false;
    int callsHeard = 0;  // by the other one
};

TEST_F(roomIsland, showsStrangersAsDolls) {
    EXPECT_FALSE(manager()->controlPanel->isActive());
    const ref<objectBase> guard = manager();
    const auto expectDoll = [this] {
        play(1);
        EXPECT_EQ(world().allWithTag("Player").size(), 1u);
        ASSERT_EQ(world().allWithTag("friend").size(), 1u);
        const auto stranger = world().allWithTag("friend")[0]->parent();
        EXPECT_EQ(stranger->transform.childCount(), 1);
        EXPECT_EQ(stranger->components().size(), 3u);  // what it shares, the check, and his weapon
    };
    const auto whole = templateNamed("NetObjects/PlayerManager_NetView")->get<sharedObject>();
    const auto seen = std::exchange(whole->forOthers, {});
    letOtherIn();
    whole->forOthers = seen;
    expectDoll();  // his checks leave it
    other.send(packetWriter(messageType::destroyObject).put(std::uint16_t{1 << 12}));
    tellOfThing(1 << 12, "PlayerManager_NetView", {3, 0, 3}, false);
    expectDoll();
    holdTimeScale(0, guard, "a menu");
    EXPECT_EQ(gameTime().scale, 1);  // nobody stops the time for others
    other.disconnect();
    EXPECT_TRUE(until([] { return world().allWithTag("friend").empty(); }));
    play(0.1f);
    EXPECT_EQ(gameTime().scale, 0);  // alone, he may
    letGoTimeScale(guard);
}

TEST_F(roomIsland, showsWhatOthersHoldInTheirHands) {
    const auto mine = world().first<weaponInHands>();
    play(1);
    EXPECT_EQ(mine->held, "");
    scriptedInput hands;
    hands.tap(keyCode::G);
    EXPECT_TRUE(until([&] { return mine->held == "Rifle"; }, 150));
    play(1);
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::Mouse0), play(1);
    EXPECT_EQ(mine->shots, 2);

    lastState.fields = {std::string("Rifle"), true, 5};
    letOtherIn();
    play(1);
    const auto his = world().allWithTag("friend")[0]->parent()->get<weaponInHands>();
    const auto& rifle = his->models[0];
    EXPECT_LT(distance(rifle.model->position(), rifle.aimed->position()), 0.02f);
    const auto& chest = *his->rightHand->object().transform.find("hips/spine/chest");
    EXPECT_LT(distance(chest.find("rightShoulder/rightUpperArm/rightLowerArm/rightHand")->position(), rifle.rightHand->position()), 0.05f);
    EXPECT_LT(distance(chest.find("leftShoulder/leftUpperArm/leftLowerArm/leftHand")->position(), rifle.leftHand->position()), 0.05f);
    EXPECT_LT(distance(his->models[1].model->position(), his->models[1].kept->position()), 0.02f);
    EXPECT_FALSE(rifle.sound->isPlaying()) << "those five were before";
    other.send(packetWriter(messageType::state)
                       .put(std::uint16_t{1 << 12})
                       .putText(sharedState{true, {std::string("Rifle"), true, 6}}.write()));
    EXPECT_TRUE(until([&] { return rifle.sound->isPlaying(); }, 30));
}

/// They think in the master's game, and came only for him.
TEST_F(roomIsland, guardsHearGuestsShoot) {
    const auto mind = guard()->object().get<sharedObject>()->moving->get<findObjectivesSystem>();
    letOtherIn();
    play(2.5f);  // whoever has just woken looks round first
    gameManager::teleport(&mind->object(), {3, 0.05f, 33}, {});
    mind->checkNoisePosition({3, 0.05f, -2}, 100);
    ASSERT_FALSE(mind->checkingNoiseActive) << "on his way there he would turn back";
    other.send(packetWriter(messageType::state)
                       .put(std::uint16_t{1 << 12})
                       .putText(sharedState{true, {std::string("Rifle"), true, 1}}.write()));
    EXPECT_TRUE(until([&] { return mind->checkingNoiseActive; }, 60));
}

/// And goes on when it is back.
TEST_F(roomIsland, showsWhoseLineIsGoneStandingStill) {
    letOtherIn();
    const auto moves = world().allWithTag("friend")[0]->get<animator>();
    tellOfPose(messageType::poses, 1 << 12, 1000);
    EXPECT_TRUE(until([&] { return moves->speed == 0; }));
    tellOfPose(messageType::reliablePoses, 1 << 12, 1100);
    EXPECT_TRUE(until([&] { return moves->speed == 1; }));
    EXPECT_FALSE(until([&] { return moves->speed == 0; }, 500)) << "he rests";
}

TEST_F(roomIsland, showsEnemiesStandingStillWhenTheirMastersLineIsGone) {
    visitOther("Enemies/Guard", {0, 0.05f, 12});
    const auto moves = world().first<roomEnemy>()->object().get<sharedObject>()->doll->get<animator>();
    tellOfPose(messageType::poses, 0, 1000);
    EXPECT_TRUE(until([&] { return moves->speed == 0; }));
    world().first<roomEnemy>()->RPCDamage(60);
    play(0.1f);
    EXPECT_EQ(moves->speed, 1) << "it falls";
}

/// It has no doll, so it is the thing itself that others see.
TEST_F(roomIsland, movesWhatItsLastMasterLeftStandingStill) {
    const auto added = templateNamed("NetObjects/GameWorldManagers/RandomEnemySpawners")->add<animator>();
    visitOther("GameWorldManagers/RandomEnemySpawners", {});
    world().destroyNow(added);
    const auto moves = world().first<RandomEnemySpawnerManager>()->object().get<animator>();
    tellOfPose(messageType::poses, 0, 1000);
    ASSERT_TRUE(until([&] { return moves->speed == 0; }));
    other.disconnect();
    ASSERT_TRUE(until([] { return room::isMaster(); }));
    EXPECT_EQ(moves->speed, 1);
}

/// His body falls by itself; others see the clip.
TEST_F(roomIsland, tellsOthersThatOneLiesThere) {
    play(0.5f);
    applyDamage::pushCharacterWithoutForce(own());
    play(0.5f);
    EXPECT_TRUE(own()->get<animator>()->isInState("Limp"));
    EXPECT_TRUE(until([] { return own()->get<animator>()->isInState("Grounded"); }, 400));
}

/// They see his body, though he does not: it slid about upright. And it strikes where he looks.
TEST_F(roomIsland, tellsOthersHowOneMovesByHisOwnEyes) {
    scriptedInput hands;
    play(1);
    hands.tap(keyCode::V), play(0.5f);
    const vector3 before = own()->transform.forward();
    hands.moveMouse({360, 0}), play(0.1f);
    EXPECT_NEAR(angleBetween(before, own()->transform.forward()), 90, 5);
    hands.tap(keyCode::C);
    EXPECT_TRUE(until([] { return own()->get<animator>()->isInState("Crouch Strafe"); }, 50));
}

TEST_F(roomIsland, givesTheDeadAnotherBody) {
    const auto first = own();
    applyDamage::killCharacter(first);
    play(4);
    ASSERT_TRUE(first);
    EXPECT_TRUE(first->get<animator>()->getBool("Dead"));  // so the others see it
    EXPECT_TRUE(until([&] { return !first && own(); }, 300));
    play(0.5f);
    EXPECT_EQ(world().allWithTag("Player").size(), 1u);
    EXPECT_FALSE(applyDamage::checkIfDead(own()));
    EXPECT_TRUE(!cursorIsVisible() && currentCursorMode() == cursorMode::locked);  // he looks around at once
}

/// The key that he took lies nowhere any more.
TEST_F(roomIsland, leavesEachNewBodyWhatTheLastOneHad) {
    const auto pockets = [] { return own()->parent()->getBelow<inventoryManager>(true); };
    play(0.5f);
    const auto amountOf = [&](const char* thing) { return pockets()->getInventoryObjectAmountByName(thing); };
    const int rounds = amountOf("Rifle Ammo"), coins = own()->get<currencySystem>()->currentMoneyAmount;
    pockets()->removeObjectAmountFromInventoryByName("Pistol Ammo", 40);
    own()->get<currencySystem>()->increaseTotalMoneyAmount(30);
    pockets()->tryToPickUpObjectByName("Machine Pistol", 1);
    own()->get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword" })"));
    int keys = 0;
    for (const std::string end : {"dies", "leaves", "loses the connection"}) {
        SCOPED_TRACE(end);
        pockets()->tryToPickUpObjectByName("Key", 1);
        own()->get<meleeWeaponsGrabbedManager>()->checkMeleeWeaponToUse("Sword", true);
        play(0.5f);
        ASSERT_TRUE(own()->get<grabObjects>()->isGrabbedObject());
        const auto last = own();
        if (end == "dies") applyDamage::killCharacter(last);
        else if (end == "leaves")  // in the middle of a frame, as buttons do it
            build(R"({ "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false,
                "regularEventToCall": [ { "on": "scene:MultiplayerManager", "call": "MineDisconnect" } ] } })");
        else room::disconnect();
        if (end != "dies") play(0.2f), manager()->Connect();
        ASSERT_TRUE(until([&] { return !last && own(); }));
        play(0.5f);
        EXPECT_EQ(amountOf("Key"), ++keys);
        EXPECT_EQ(amountOf("Rifle"), 1);
        EXPECT_EQ(amountOf("Rifle Ammo"), rounds);
        EXPECT_EQ(amountOf("Pistol Ammo"), 48) << "as everybody begins";
        EXPECT_EQ(own()->get<currencySystem>()->currentMoneyAmount, coins + 30);
        for (const char* weapon : {"Sword", "Machine Pistol"}) EXPECT_TRUE(pockets()->checkIfInventoryObjectEquipped(weapon)) << weapon;
    }
}

TEST_F(roomIsland, tellsWhyOneIsBackAtTheMenu) {
    const auto isTold = [](const std::string& what) {
        return world().findByName("warnings")->transform.find("screen/" + what)->object().isActive();
    };
    const auto isAtMenu = [] { return manager()->joiningButtonsPanel->isActiveInScene(); };
    manager()->MineDisconnect();
    ASSERT_TRUE(until(isAtMenu));
    EXPECT_FALSE(isTold("lost") || isTold("noServer")) << "he has wished it";

    auto mortal = std::make_unique<roomServer>(roomServer::settings{0, true, MultiplayerManager::newestVersion});
    setenv("ANTIPODE_ROOMS", ("127.0.0.1:" + std::to_string(mortal->port())).c_str(), 1);
    manager()->Connect();
    ASSERT_TRUE(until([&] {
        mortal->serve(0);
        return own();
    }));
    scriptedInput().tap(keyCode::Escape), play(0.3f);
    ASSERT_TRUE(world().first<menuPause>()->isGamePaused());
    mortal.reset();
    ASSERT_TRUE(until(isAtMenu));
    EXPECT_TRUE(isTold("lost"));
    play(0.1f);
    EXPECT_TRUE(selectedElement()) << "the entry that was lit in the pause has gone, and keys and gamepads found no other";

    mortal = std::make_unique<roomServer>(roomServer::settings{0, true, "an older one"});
    setenv("ANTIPODE_ROOMS", ("127.0.0.1:" + std::to_string(mortal->port())).c_str(), 1);
    expectLog("it plays version");
    selectedElement()->get<uiButton>()->click();
    EXPECT_FALSE(isTold("lost")) << "it stood over the game that he had joined again";
    ASSERT_TRUE(until([&] {
        mortal->serve(0);
        return isAtMenu();
    }));
    EXPECT_TRUE(isTold("otherVersion") && !isTold("lost"));

    expectLog("is no address");
    setenv("ANTIPODE_ROOMS", "nowhere:0", 1);
    manager()->Connect();
    ASSERT_TRUE(until(isAtMenu));
    EXPECT_TRUE(isTold("noServer") && !isTold("lost"));
    play(4.5f);
    EXPECT_FALSE(isTold("noServer"));
}

/// Time goes on in a pause here, and a player's keys must know that he has one.
TEST_F(roomIsland, letsPausedPlayersDoNothing) {
    const auto slow = world().first<timeBullet>();
    slow->inputActivateBulletTime();
    letOtherIn();
    play(0.5f);
    EXPECT_FALSE(slow->timeBulletActivated) << "nor slows it";
    slow->inputActivateBulletTime();
    EXPECT_FALSE(slow->timeBulletActivated);
    scriptedInput hands;
    const auto menus = world().first<menuPause>();
    const auto draws = [&](int frames) {
        for (int i = 0; i < 2; ++i) {  // chosen, then drawn
            hands.tap(keyCode::Alpha1);
            play(0.3f);
        }
        return until([] { return own()->get<playerWeaponsManager>()->isCarryingWeaponInThirdPerson(); }, frames);
    };
    menus->pauseGame();
    EXPECT_FALSE(draws(50));
    const vector3 before = own()->transform.position();
    hands.press(keyCode::W), play(1), hands.release(keyCode::W);
    EXPECT_LT(distance(own()->transform.position(), before), 0.1f);
    menus->pauseGame(), play(0.1f);
    EXPECT_TRUE(draws(150));
    menus->pauseGame();
    EXPECT_TRUE(menus->gamePaused);
    applyDamage::killCharacter(own());
    EXPECT_TRUE(until([&] { return !menus->gamePaused; }, 150));  // or it would lie below the countdown
}

TEST_F(roomIsland, letsNobodyWalkWhoHadPausedBeforeOthersCame) {
    world().first<menuPause>()->pauseGame();
    letOtherIn();
    const vector3 before = own()->transform.position();
    scriptedInput().press(keyCode::W), play(1);
    EXPECT_LT(distance(own()->transform.position(), before), 0.1f);
}

/// The buttons on the screen come with the player, and again with his next body.
TEST_F(roomIsland, isPlayedByFingers) {
    scriptedInput hands;
    hands.setTouchPlatform(true);
    loadScene(findOrListScene("home"));
    play(0.1f);
    loadScene(findOrListScene("room"));
    play(0.2f);
    manager()->Connect();
    for (int life = 0; life < 2; ++life) {
        ASSERT_TRUE(until([] { return own(); }));
        play(0.5f);
        const vector3 before = own()->transform.position();
        hands.placeFinger({190, 180}, 1);
        play(0.1f);
        hands.placeFinger({190, 250}, 1);
        play(0.5f);
        EXPECT_GT(distance(own()->transform.position(), before), 0.3f);
        hands.liftFinger(1);
        manager()->Respawn(own()->parent()->parent(), {});
        play(0.1f);
    }
}

/// The second click finds nothing to press in the menu that comes then.
TEST_F(roomIsland, isJoinedByADoubleClick) {
    manager()->MineDisconnect();
    play(1);
    const vector3 at = world().find("online/screen/join/entries/play")->transform.position();
    scriptedInput hands;
    hands.placeMouse({at.x, at.y});
    for (int click = 0; click < 2; ++click) hands.tap(keyCode::Mouse0), play(0.1f);
    EXPECT_TRUE(until([] { return own(); }, 300));
}

/// Nor does anybody fly out of it: below the sea one falls for ever.
TEST_F(roomIsland, isSurroundedUpToTheSky) {
    const layerMask edges{1u << 9};
    EXPECT_TRUE(castRay({0, 30, 0}, vector3::up, 60, edges));
    for (float angle = 0; angle < 360; angle += 15)
        for (const float height : {1.f, 30.f, 60.f})
            EXPECT_TRUE(castRay({0, height, 0}, rotation::fromEuler({0, angle, 0}) * vector3::forward, 60, edges))
                    << angle << " degrees, " << height << " m";
}

TEST_F(roomIsland, hasEnemiesWhomAllHurtTogether) {
    ASSERT_TRUE(until([] { return world().first<roomEnemy>(); }));
    const auto enemy = world().first<roomEnemy>();
    letOtherIn();
    play(0.5f);
    const auto number = std::uint16_t{1};
    other.send(packetWriter(messageType::call).put(number).putText("RPCDamage").putAnyValue(20));
    other.send(packetWriter(messageType::call).put(number).putText("RPCDamage").putAnyValue(-900));
    other.send(packetWriter(messageType::call).put(number).putText("RPCDamage").putAnyValue(std::string("all")));
    EXPECT_TRUE(until([&] { return enemy->healthAmount == 40; }));
    const auto body = enemy->object().get<sharedObject>()->moving;
    hitInfo hit;
    hit.damageAmount = 40;
    applyDamage::checkHealth(body, hit);
    EXPECT_TRUE(until([&] { return enemy->healthAmount == 0; }));
    play(0.3f);
    EXPECT_FALSE(body->isActiveInScene());  // its doll lies there
    EXPECT_TRUE(enemy->object().get<sharedObject>()->doll->isActive());
    play(5);
    EXPECT_TRUE(!enemy || !enemy->object().isActive());
}

TEST_F(roomIsland, countsWhomAllHaveBeatenTogether) {
    guard();
    const auto task = world().first<commonTask>();
    const int before = task->beaten;
    letOtherIn();
    other.send(packetWriter(messageType::call).put(std::uint16_t{1}).putText("RPCDamage").putAnyValue(60));
    EXPECT_TRUE(until([&] { return task->beaten == before + 1; }, 200));
    play(1);
    EXPECT_EQ(task->beaten, before + 1) << "each once";
    EXPECT_NE(task->shown->text().find(toText(before + 1) + " of"), std::string::npos);
    task->beaten = task->wanted;
    play(1);
    EXPECT_EQ(task->shown->text(), task->praise);
    const auto fanfare = task->object().get<soundSource>();
    EXPECT_TRUE(fanfare->isPlaying());
    const float heard = fanfare->time();
    for (const int told : {task->wanted - 1, task->wanted}) task->beaten = told, play(0.1f);
    EXPECT_GT(fanfare->time(), heard) << "it goes on, whatever another game tells";
    play(task->timeOfPraise);
    EXPECT_EQ(task->beaten, 0);
}

TEST_F(roomIsland, countsWhomAllHaveBeatenWhileItsMastersLineWasGone) {
    visitOther("GameWorldManagers/RandomEnemySpawners", {});
    for (std::uint16_t n : {1, 2}) tellOfThing(n, "Enemies/Guard", {0, 0.05f, 24}, true);
    ASSERT_TRUE(until([] { return world().all<roomEnemy>().size() == 2; }));
    const auto enemies = world().all<roomEnemy>();
    for (const auto& enemy : enemies) enemy->object().get<sharedObject>()->callEverywhere("RPCDamage", 60);
    // this one he had counted
    other.send(packetWriter(messageType::state).put(std::uint16_t{1}).putText(sharedState{true, {anyValue(0), anyValue(true)}}.write()));
    play(enemies[0]->timeToLie);
    other.disconnect();
    const auto task = world().first<commonTask>();
    EXPECT_TRUE(until([&] { return task->beaten > 0; }));
    play(0.5f);
    EXPECT_EQ(task->beaten, 1);
}

/// Whoever comes back to life there finds nobody waiting.
TEST_F(roomIsland, sendsGuardsHomeBeforeTheyReachTheStart) {
    const auto enemy = guard();
    const auto fighter = enemy->object().get<sharedObject>()->moving;
    const auto player = own();
    player->get<health>()->setInvincibleState(true);
    gameManager::teleport(player, {0, 0.05f, 17}, {});
    gameManager::teleport(fighter, {0, 0.05f, 14}, {});
    ASSERT_TRUE(until([&] { return fighter->get<findObjectivesSystem>()->isOnSpotted(); }, 300));
    float nearest = 100;
    for (int i = 0; i < 30; ++i) {
        gameManager::teleport(player, {0, 0.05f, std::max(17.f - 3 * static_cast<float>(i), -12.f)}, {});  // he runs, and is followed
        play(1);
        if (i > 9)
            for (const auto& e : world().all<roomEnemy>())
                nearest = std::min(nearest,
                        distance(e->object().get<sharedObject>()->moving->transform.position(), player->transform.position()));
    }
    EXPECT_GT(nearest, 7);
    EXPECT_GT(fighter->transform.position().z, 12);
    for (int i = 0; i < 20; ++i) {  // he shoots from there, and is heard
        for (const auto& e : world().all<roomEnemy>())
            e->object().get<sharedObject>()->moving->get<findObjectivesSystem>()->checkNoisePosition(player->transform.position(), 100);
        play(1);
        for (const auto& e : world().all<roomEnemy>()) EXPECT_GT(e->object().get<sharedObject>()->moving->transform.position().z, -3);
    }
}

/// Where they turn back is no place at which one fights.
TEST_F(roomIsland, letsGuardsFightWhoeverStandsBeforeTheCamp) {
    const auto fighter = guard()->object().get<sharedObject>()->moving;
    const auto player = own();
    player->get<health>()->setInvincibleState(true);
    const auto isFought = [&] {
        return fighter->get<findObjectivesSystem>()->isOnSpotted()
                && distance(fighter->transform.position(), player->transform.position()) < 3;
    };
    for (const float place : {8.f, 12.f}) {
        gameManager::teleport(player, {0, 0.05f, place}, {});
        gameManager::teleport(fighter, {0, 0.05f, place + 5}, rotation::fromEuler({0, 180, 0}));
        EXPECT_TRUE(until(isFought, 400)) << place;
        play(4);
        EXPECT_TRUE(isFought()) << place;
    }
}

/// From beside the wall and from the little planet he sees them all.
TEST_F(roomIsland, letsGuardsHearWhoShootsThemFromAfar) {
    const auto mind = guard()->object().get<sharedObject>()->moving->get<findObjectivesSystem>();
    scriptedInput hands;
    hands.tap(keyCode::G);
    play(2);
    for (const vector3 place : {vector3{22, 0.05f, 8}, vector3{-22, 7.9f, 6}}) {
        gameManager::teleport(own(), place, {});
        play(0.5f);
        mind->resetCheckingNoiseState();
        hands.tap(keyCode::Mouse0);
        EXPECT_TRUE(until([&] { return mind->checkingNoiseActive; }, 60)) << place.x;
    }
}

/// An arrow makes no noise. A friend who lies dead beside them has not shot it, nor has one behind their wall.
TEST_F(roomIsland, turnsGuardsOnWhoeverHitsThem) {
    const auto enemy = guard();
    const auto mind = enemy->object().get<sharedObject>()->moving->get<findObjectivesSystem>();
    const vector3 home = mind->object().transform.position();
    letOtherIn();
    const auto friendsDoll = world().allWithTag("friend")[0];
    for (const bool isDead : {true, false}) {
        friendsDoll->get<animator>()->setBool("Dead", isDead);
        friendsDoll->transform.setPosition(isDead ? home + vector3{2, 0, 0} : vector3{home.x, 0, 18});
        gameManager::teleport(own(), {20, 0.05f, 24}, {});
        gameManager::teleport(&mind->object(), home, {});
        mind->resetAITargets();
        play(0.5f);
        mind->resetCheckingNoiseState();
        ASSERT_FALSE(mind->isOnSpotted());
        enemy->RPCDamage(20);
        EXPECT_TRUE(until([&] { return mind->isOnSpotted() && mind->getCurrentTargetToAttack() == own(); }, 60)) << isDead;
    }
}

/// He could shoot them all, and they would stand there.
TEST_F(roomIsland, hidesGuardsFromWhomTheyLetAlone) {
    const float stroll = guard()->object().get<sharedObject>()->moving->get<findObjectivesSystem>()->maxDistanceToWanderFromInitialPosition;
    std::vector<vector3> places{{-28, 0, 1}, {28, 0, 1}};  // who flees from them turns round there
    for (const auto& start : manager()->playerPositions) places.push_back(start->position());
    for (const vector3 place : places)
        for (const transform* point : world().first<RandomEnemySpawnerManager>()->spawnPointsParent->transform.children())
            for (const float side : {-stroll, 0.f, stroll}) {
                const vector3 eye = place + vector3{0, 1.8f, 0}, way = point->position() + vector3{side, 1.5f, 0} - eye;
                rayHit hit;
                EXPECT_TRUE(findSolid(eye, way, hit, length(way) - 1))
                        << side << " m beside " << point->object().name << " from " << place.x << ' ' << place.z;
            }
}

/// Each fight takes more rounds than one brings along.
TEST_F(roomIsland, givesRoundsWhereOneBegins) {
    const auto box = world().findByName("rounds");
    play(1);
    const auto rifle = own()->get<playerWeaponsManager>()->getIKWeaponSystem("Rifle")->weaponSystemManager;
    for (int time = 0; time < 2; ++time) {
        const int before = rifle->weaponSettings.remainAmmo;
        gameManager::teleport(own(), box->transform.position(), {});
        play(1);
        EXPECT_EQ(rifle->weaponSettings.remainAmmo, before + 60);
        gameManager::teleport(own(), {3, 0.05f, -3}, {});
        play(8);
    }
}

/// However many parts of him it meets.
TEST_F(roomIsland, hurtsAnEnemyOnceByEachBurst) {
    const auto enemy = guard();
    const auto fighter = enemy->object().get<sharedObject>()->moving;
    applyDamage::explosion burst;
    burst.explosionPosition = fighter->transform.position() + vector3{0.5f, 0.5f, 0};
    burst.explosionRadius = 2.5f;
    burst.explosionDamage = 5;
    burst.explosionOwner = own();
    burst.projectileSceneObject = world().create("bomb");
    applyDamage::setExplosion(burst);
    play(0.3f);
    EXPECT_EQ(enemy->healthAmount, 55);
}

TEST_F(roomIsland, killsNobodyWhoLiesThereByAPush) {
    const auto enemy = guard();
    const auto fighter = enemy->object().get<sharedObject>()->moving;
    applyDamage::pushCharacterWithoutForce(fighter);
    play(1);
    gameManager::teleport(own(), fighter->transform.position() + vector3{0, 0.05f, -1.8f}, {});
    play(0.1f);
    own()->get<pushObjectsPower>()->activatePower();
    play(0.3f);
    EXPECT_GE(enemy->healthAmount, 55);
}

/// And he can be used again.
TEST_F(roomIsland, countsAnEnemyWhoDiesOfAFallAsDead) {
    const auto enemy = guard();
    const auto fighter = enemy->object().get<sharedObject>()->moving;
    gameManager::teleport(fighter, fighter->transform.position() + vector3{0, 35, 0}, {});
    ASSERT_TRUE(until([&] { return enemy->healthAmount == 0; }, 300));
    ASSERT_TRUE(until([&] { return !enemy->object().isActive(); }, 300)) << "nobody takes his place";
    enemy->object().transform.setPosition({10, 0.05f, 10});
    enemy->object().setActive(true);
    play(1);
    EXPECT_EQ(enemy->healthAmount, 60);
    EXPECT_FALSE(applyDamage::checkIfDead(fighter));
    EXPECT_TRUE(fighter->isActiveInScene());
    EXPECT_LT(distance(fighter->transform.position(), {10, 0, 10}), 1.5f);
}

/// Who has flown, walked up a wall or ridden on something no longer hangs below what the room takes away.
TEST_F(roomIsland, takesAwayTheWholeBodyOfWhoHasFlown) {
    const auto flies = [this] {
        play(1);
        scriptedInput().tap(keyCode::F), play(1);
        scriptedInput().tap(keyCode::H), play(2);
    };
    const auto bodies = [] { return world().allWithTag("Player").size(); };
    flies();
    applyDamage::killCharacter(own());
    play(10);
    EXPECT_EQ(bodies(), 1u) << "he is back, and his old body lies there";
    flies();
    manager()->MineDisconnect();
    play(1);
    EXPECT_EQ(bodies(), 0u) << "he has left";
    EXPECT_EQ(world().all<playerCamera>().size(), 0u);
}

/// It drew them up head first in the middle of a fight.
TEST_F(roomIsland, leavesGuardsBesideTheLittlePlanetOnTheirFeet) {
    const auto fighter = guard()->object().get<sharedObject>()->moving;
    gameManager::teleport(fighter, {-21, 0.05f, 8}, {});
    play(1);
    EXPECT_GT(fighter->transform.up().y, 0.9f);
    play(4);
    EXPECT_TRUE(fighter);
}

TEST_F(roomIsland, bringsWhoDiesInSlowMotionBackAsSoon) {
    const ref<sceneObject> first = own();
    world().first<timeBullet>()->inputActivateBulletTime();
    applyDamage::killCharacter(first);
    EXPECT_TRUE(until([&] { return !first && own(); }, 20 * 50)) << "20 seconds";
}

TEST_F(roomIsland, usesAnEnemyAgain) {
    ASSERT_TRUE(until([] { return world().first<roomEnemy>(); }));
    const auto enemy = world().first<roomEnemy>();
    const auto fighter = enemy->object().get<sharedObject>()->moving;
    play(1);
    enemy->RPCDamage(30);
    play(0.2f);
    EXPECT_EQ(fighter->get<health>()->healthAmount, 31);
    enemy->object().setActive(false);
    enemy->object().transform.setPosition({10, 0.05f, 10});
    enemy->object().setActive(true);
    play(0.2f);
    EXPECT_EQ(enemy->healthAmount, 60);
    EXPECT_TRUE(fighter->isActiveInScene());
    EXPECT_EQ(fighter->get<health>()->healthAmount, 61);
    EXPECT_LT(distance(fighter->transform.position(), {10, 0, 10}), 0.5f);
}

TEST_F(roomIsland, isLeftAndEnteredAgain) {
    for (int round = 0; round < 3; ++round) {
        loadScene(findOrListScene("home"));
        EXPECT_TRUE(until([&] { return server.guestCount() == 0; }, 100));  // he says goodbye: nobody sees a statue
        EXPECT_EQ(server.objectCount(), 0);
        loadScene(findOrListScene("room"));
        play(0.2f);
        manager()->playerPositions[0]->setPosition({0, 0.05f, 0});  // where the room's own things are made, too
        manager()->Connect();
        ASSERT_TRUE(until([] { return own(); }));
        EXPECT_LT(length(own()->transform.position()), 1);
        play(0.5f);
        EXPECT_EQ(world().allWithTag("Player").size(), 1u);
        EXPECT_EQ(server.guestCount(), 1);
    }
}

/// By an event that starts before the manager.
TEST_F(roomIsland, isJoinedAsItsSceneStarts) {
    loadScene(findOrListScene("room"));
    frames(1);
    manager()->Connect();
    EXPECT_TRUE(until([] { return own(); }, 300));
    manager()->MineDisconnect(), manager()->Connect();
    EXPECT_TRUE(until([] { return !own(); }, 10) && until([] { return own(); }, 300)) << "and again at once";
}

/// A saved room would take the place of a game that one can go on with.
TEST_F(roomIsland, offersNoSavedGames) {
    play(1);
    scriptedInput().tap(keyCode::Escape), play(0.3f);
    const auto entry = [](const char* name) {
        return world().find(std::string("PlayerManager_NetView(Clone)/Player 1/menus/pause/menu/entries/") + name)->isActiveInScene();
    };
    EXPECT_TRUE(entry("resume") && !entry("saves"));
}

/// He is told what there is before he is in the room: nothing of it takes him for its master meanwhile.
TEST_F(roomIsland, getsNoEnemiesOfItsOwnAsAGuest) {
    visitOther("GameWorldManagers/RandomEnemySpawners", {});
    play(4);
    EXPECT_TRUE(world().first<RandomEnemySpawnerManager>());
    EXPECT_FALSE(world().first<roomEnemy>());
}

/// The first player left their place asleep, and out of the world.
TEST_F(roomIsland, hasEnemiesWhateverItsLastMasterDid) {
    lastState.active = false;
    visitOther("GameWorldManagers/RandomEnemySpawners", {900, 0, 900});
    play(1);
    EXPECT_FALSE(world().first<RandomEnemySpawnerManager>());
    other.disconnect();
    const auto enemy = guard();
    ASSERT_TRUE(enemy);
    EXPECT_LT(distance(enemy->fighter->transform.position(), {}), 60);
}

/// What he can stand is said once: his fighter died before him.
TEST_F(roomIsland, mayHaveStrongerGuards) {
    const auto strong =
            build(R"({ "template": "NetObjects/Enemies/Guard", "localPosition": [0, 0.05, 30], "roomEnemy": { "healthAmount": 200 } })")
                    ->get<roomEnemy>();
    const auto body = strong->fighter->getBelow<health>();
    play(0.5f);
    strong->damage(150, roomEnemy::attackerKind::player, {}, 0, false);
    play(0.5f);
    EXPECT_FALSE(body->isDead());
    strong->damage(50, roomEnemy::attackerKind::player, {}, 0, false);
    play(0.5f);
    EXPECT_FALSE(strong->fighter->isActive());
}

/// Another level brings its own, whatever its manager is called.
TEST_F(roomIsland, hasWhatItsSceneNames) {
    const auto its = manager();
    its->MineDisconnect();
    ASSERT_TRUE(until([] { return !own(); }));
    its->object().name = "rooms";
    its->roomTemplate = "NetObjects/Enemies/Guard";
    its->Connect();
    ASSERT_TRUE(until([] { return own(); }));
    play(1.5f);
    EXPECT_EQ(world().all<roomEnemy>().size(), 1u);
    EXPECT_FALSE(world().first<RandomEnemySpawnerManager>());
    const auto first = own();
    applyDamage::killCharacter(first);
    EXPECT_TRUE(until([&] { return !first && own(); }, 600));
}

/// Whose body is told to stand in the player's own would push him through walls.
TEST_F(roomIsland, isPushedByNobodyWhoStandsInHim) {
    letOtherIn();
    own()->transform.setPosition({3, 0, 1});
    play(0.3f);
    const vector3 before = own()->transform.position();
    for (std::uint32_t at = 1000; at < 3000; at += 50) tellOfPose(messageType::poses, 1 << 12, at), play(0.05f);
    EXPECT_LT(distance(own()->transform.position(), before), 0.5f);
}

TEST_F(roomIsland, isPushedByNoEnemyThatComesWithinHim) {
    visitOther("Enemies/Guard", {0, 0.05f, 24});
    play(0.5f);
    const vector3 before = own()->transform.position();
    for (std::uint16_t n = 1; n < 12; ++n) tellOfThing(n, "Enemies/Guard", before + vector3{0, 0, 0.2f}, true), play(0.1f);
    EXPECT_LT(distance(own()->transform.position(), before), 0.05f);
}

/// Its master told of it before the last shot had reached him.
TEST_F(roomIsland, seesNoWoundHealThatIsNewsToTheMaster) {
    visitOther("Enemies/Guard", {0, 0.05f, 24});
    const auto enemy = world().first<roomEnemy>();
    for (int shot = 0; shot < 2; ++shot) enemy->object().get<sharedObject>()->callEverywhere("RPCDamage", 20);
    ASSERT_TRUE(until([&] { return enemy->healthAmount == 20; }, 100));
    for (const int told : {40, 60}) {
        other.send(packetWriter(messageType::state)
                           .put(std::uint16_t{0})
                           .putText(sharedState{true, {anyValue(told), anyValue(false)}}.write()));
        play(0.2f);
        EXPECT_EQ(enemy->healthAmount, told == 40 ? 20 : 60) << "only another life begins whole";
    }
}

/// Any player may say that an enemy strikes, but it has only two fists.
TEST_F(roomIsland, isStruckNoFasterThanEnemiesCan) {
    visitOther("Enemies/Guard", {0, 0.05f, 0});
    play(0.5f);
    const auto enemy = world().first<roomEnemy>();
    ASSERT_TRUE(enemy);
    const transform& its = enemy->object().get<sharedObject>()->doll->transform;
    own()->transform.setPosition(its.position() + its.forward());
    const auto body = own()->get<health>();
    const float before = body->healthAmount;
    for (int i = 0; i < 12; ++i) other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCBlow").putAnyValue({}));
    play(0.2f);
    EXPECT_EQ(body->healthAmount, before) << "what he sees of it comes later than the call";
    EXPECT_TRUE(until([&] { return its.object().get<soundSource>()->isPlaying(); }, 100)) << "his fists are heard";
    play(0.3f);
    EXPECT_LT(body->healthAmount, before);
    EXPECT_GE(body->healthAmount, before - enemy->blowDamage);
    play(1);
    const float left = body->healthAmount;
    other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCBlow").putAnyValue({}));
    other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCDamage").putAnyValue(60));
    play(0.6f);
    EXPECT_GE(body->healthAmount, left) << "he died before his fist had come";
}

/// They were hurt as a combo began, long before the fist.
TEST_F(roomIsland, strikesGuestsWhenItsFistsHurt) {
    letOtherIn();
    const auto fists = guard()->fists;
    fists->setCurrentPlayerMode(true);
    callsHeard = 0;
    fists->useAttack("Kicks");
    ASSERT_TRUE(until([&] { return fists->hasActiveHitbox(); }, 50));
    EXPECT_EQ(callsHeard, 0);
    EXPECT_TRUE(until([&] { return callsHeard == 1; }, 5));
}

/// Enemies turn back before they come there, whatever another game says.
TEST_F(roomIsland, isSafeWherePlayersBegin) {
    visitOther("Enemies/Guard", {0, 0.05f, -14});
    play(0.5f);
    const transform& its = world().first<roomEnemy>()->object().get<sharedObject>()->doll->transform;
    own()->transform.setPosition(its.position() + its.forward());
    const float before = own()->get<health>()->healthAmount;
    other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCBlow").putAnyValue({}));
    play(0.8f);
    EXPECT_EQ(own()->get<health>()->healthAmount, before);
}

/// As many as there may be sleep, and nobody has told who counts them.
TEST_F(roomIsland, getsEnemiesAfterWhoeverLeftNone) {
    lastState.active = false;
    visitOther("Enemies/Guard", {0, 0.05f, 24});
    for (std::uint16_t n = 1; n < 12; ++n) tellOfThing(n, "Enemies/Guard", {0, 0.05f, 24}, true);
    play(0.5f);
    other.disconnect();
    EXPECT_TRUE(until([] { return bool(world().first<roomEnemy>()); }));
}

/// They stand behind the island's edge, where no shot arrives.
TEST_F(roomIsland, getsEnemiesAfterWhoeverLeftThemOutOfReach) {
    visitOther("Enemies/Guard", {-38, 0.05f, 34});
    for (std::uint16_t n = 1; n < 12; ++n) tellOfThing(n, "Enemies/Guard", {-38, 0.05f, 34}, true);
    play(0.5f);
    rayHit hit;
    EXPECT_TRUE(findSolid({-25, 1, 26}, {-13, 0, 8}, hit, 14));
    other.disconnect();
    EXPECT_TRUE(until([] {
        const auto enemies = world().all<roomEnemy>();
        return std::ranges::any_of(enemies,
                [](const auto& e) { return e->object().template get<sharedObject>()->moving->transform.position().x > -20; });
    }));
}

TEST_F(roomIsland, keepsAnEnemyWhoHasGoneFar) {
    letOtherIn();
    const auto enemy = guard();
    ASSERT_TRUE(enemy);
    enemy->object().get<sharedObject>()->moving->transform.setPosition({30, 0.05f, -25});
    play(4);
    EXPECT_TRUE(enemy);
}

/// Each guard strikes no faster than he can, but another game may have all of them beside him.
TEST_F(roomIsland, isStruckByOneEnemyAtATime) {
    visitOther("Enemies/Guard", {0, 0.05f, 24});
    for (std::uint16_t n = 1; n < 12; ++n) tellOfThing(n, "Enemies/Guard", {0, 0.05f, 24}, true);
    play(0.5f);
    const auto enemy = world().first<roomEnemy>();
    const transform& its = enemy->object().get<sharedObject>()->doll->transform;
    own()->transform.setPosition(its.position() + its.forward());
    const float before = own()->get<health>()->healthAmount;
    for (std::uint16_t n = 0; n < 12; ++n) other.send(packetWriter(messageType::call).put(n).putText("RPCBlow").putAnyValue({}));
    play(0.8f);
    EXPECT_EQ(own()->get<health>()->healthAmount, before - enemy->blowDamage);
}

/// The island is there before any player, whose templates bring the kinds of surfaces elsewhere.
TEST_F(roomIsland, soundsLikeWhatIsHit) {
    letOtherIn();
    const auto kinds = world().first<decalManager>();
    ASSERT_TRUE(kinds);
    const auto kindOf = [&](const ref<sceneObject>& hit) {
        return kinds->impactListInfo.at(decalManager::checkIfHasDecalImpact(hit))->name;
    };
    const auto friendsDoll = world().allWithTag("friend")[0];
    EXPECT_EQ(kindOf(world().find("island/solid")), "Earth");
    EXPECT_EQ(kindOf(friendsDoll), "Flesh");
    EXPECT_EQ(friendsDoll->get<meleeAttackSurfaceInfo>()->getSurfaceName(), "Flesh") << "or fists sound as if they had missed";
}

/// A guest aims at enemies and sees how strong they are, as the master does.
TEST_F(roomIsland, showsGuestsWhomTheyFight) {
    visitOther("Enemies/Guard", {0, 0.05f, 12});
    play(0.5f);
    const auto bars = world().first<healthBarManagementSystem>();
    ASSERT_EQ(bars->healthSliderInfoList.size(), 1u);
    other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCDamage").putAnyValue(20));
    EXPECT_TRUE(until([&] { return bars->healthSliderInfoList[0]->healthAmount == 40; }, 100));
    EXPECT_TRUE(until(
            [] {
                for (const auto& t : world().all<uiText>())
                    if (t->object().isActiveInScene() && t->text() == "20") return true;
                return false;
            },
            10))
            << "what the hit took from him";
    scriptedInput hands;
    hands.tap(keyCode::Tab);
    EXPECT_TRUE(until([] { return world().first<playerCamera>()->isPlayerLookingAtTarget(); }, 100));
    other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCDamage").putAnyValue(40));
    EXPECT_TRUE(until([&] { return bars->healthSliderInfoList.empty() && !world().first<playerCamera>()->isPlayerLookingAtTarget(); },
            200));
    const auto doll = world().first<roomEnemy>()->object().get<sharedObject>()->doll;
    gameManager::teleport(own(), doll->transform.position() + vector3{1, 0, 0}, {});
    other.send(packetWriter(messageType::state).put(std::uint16_t{0}).putText(sharedState{false, {anyValue(0), anyValue(true)}}.write()));
    ASSERT_TRUE(until([&] { return !doll->isActiveInScene(); }));
    EXPECT_TRUE(bars->healthSliderInfoList.empty());
    EXPECT_FALSE(contains(own()->get<matchPlayerToTargetSystem>()->charactersAround, ref<transform>(&doll->transform)))
            << "he struck at the air where one had lain";
}

/// In their game no guard thinks. His doll draws fists no longer when he stands there himself.
TEST_F(roomIsland, bringsGuestsUpToWhomTheyStrike) {
    visitOther("Enemies/Guard", {0, 0.05f, 12});
    play(0.5f);
    const auto doll = world().first<roomEnemy>()->object().get<sharedObject>()->doll;
    const auto away = [&] { return distance(own()->transform.position(), doll->transform.position()); };
    gameManager::teleport(own(), doll->transform.position() + vector3{3, 0, 0}, {});
    scriptedInput().tap(keyCode::Mouse0);
    EXPECT_TRUE(until([&] { return away() < 1.5f; }, 50)) << away();
    for (int i = 0; i < 4; ++i) play(0.7f), scriptedInput().tap(keyCode::Mouse0);
    EXPECT_GT(away(), 0.7f) << "up to him, not into him, where fists miss";
    other.disconnect();
    ASSERT_TRUE(until([] { return room::isMaster(); }));
    play(0.1f);
    EXPECT_FALSE(contains(own()->get<matchPlayerToTargetSystem>()->charactersAround, ref<transform>(&doll->transform)));
}

/// Nobody tells them whether he comes for them, and the view spun round to who slept 20 m behind.
TEST_F(roomIsland, turnsNoGuestToWhoIsFarBehind) {
    visitOther("Enemies/Guard", {0, 0.05f, 12});
    play(0.5f);
    const vector3 guard = world().first<roomEnemy>()->object().get<sharedObject>()->doll->transform.position();
    for (const float far : {6.f, 20.f}) {
        gameManager::teleport(own(), guard + vector3{0, 0.1f, -far}, rotation::fromEuler(0, 180, 0));
        play(1);
        scriptedInput().tap(keyCode::Tab), play(0.1f);
        EXPECT_EQ(world().first<playerCamera>()->isPlayerLookingAtTarget(), far < 10);
        scriptedInput().tap(keyCode::Tab), play(0.5f);
    }
}

/// What its master told before the last blow reached him comes after it.
TEST_F(roomIsland, seesTheDeadLieWhateverComesLate) {
    visitOther("Enemies/Guard", {0, 0.05f, 20});
    play(0.2f);
    const auto enemy = world().first<roomEnemy>();
    const auto moves = enemy->object().get<sharedObject>()->doll->get<animator>();
    const auto counts = world().create("counts")->add<roomEnemy>();
    ASSERT_TRUE(enemy->eventOnDeath.bindWithArgument(counts, "RPCDamage", 1));
    const auto hit = [&] { other.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("RPCDamage").putAnyValue(30)); };
    const auto tell = [&](int health) {
        other.send(packetWriter(messageType::state).put(std::uint16_t{0}).putText(sharedState{true, {anyValue(health)}}.write()));
    };
    // he flinches when the last shot comes
    tellOfPose(messageType::reliablePoses, 0, 1000, {{pose::firstLayerKey, animatorName("Hit From Front").id}});
    ASSERT_TRUE(until([&] { return moves->isInState("Hit From Front"); }));
    hit(), hit();
    ASSERT_TRUE(until([&] { return moves->getBool("Dead"); }));
    play(0.5f);
    EXPECT_FALSE(until([&] { return !moves->isInState("Dead"); }, 100));
    tell(30);
    EXPECT_FALSE(until([&] { return !moves->getBool("Dead"); }, 30));
    tell(30), hit();
    play(0.2f);
    EXPECT_EQ(counts->healthAmount, 99);  // once
    tell(60);                             // another life
    EXPECT_TRUE(until([&] { return !moves->getBool("Dead"); }, 100));
}

/// Who came in the middle of the fight knows how strong an enemy was at first, should he become the master.
TEST_F(roomIsland, givesEnemiesTheirFullHealthAgainAfterComingLate) {
    lastState.fields = {anyValue(0)};
    visitOther("Enemies/Guard", {0, 0.05f, 20});
    const auto enemy = world().first<roomEnemy>();
    EXPECT_EQ(enemy->healthAmount, 0);
    other.disconnect();
    ASSERT_TRUE(until([&] { return !enemy->object().isActive(); }));  // it has lain there long enough
    EXPECT_EQ(enemy->healthAmount, 60);
}

/// Whatever he was told of it, and though it slept when he came.
TEST_F(roomIsland, givesEnemiesTheHealthThatTheyCanHave) {
    lastState = {false, {anyValue(std::numeric_limits<int>::min())}};
    visitOther("Enemies/Guard", {0, 0.05f, 20});
    const auto enemy = world().find("Guard(Clone)")->get<roomEnemy>();
    const auto become = [&](int told) {
        other.send(packetWriter(messageType::state).put(std::uint16_t{0}).putText(sharedState{true, {anyValue(told)}}.write())), play(0.2f);
    };
    become(std::numeric_limits<int>::min());
    EXPECT_EQ(enemy->healthAmount, 0);
    become(std::numeric_limits<int>::max());
    EXPECT_EQ(enemy->healthAmount, 60);
}

/// Nobody wakes for his next life any more, not even who died before one was the master.
TEST_F(roomIsland, endsQuietlyWhileTheDeadLieThere) {
    lastState.fields = {anyValue(0)};
    visitOther("Enemies/Guard", {0, 0.05f, 20});
    play(0.5f);
    other.disconnect();
    ASSERT_TRUE(until([] { return room::isMaster(); }));
    world().clear(true);
}

/// Enemies and their spawner are the room's: a stranger brings none of his own along, nor a second body.
TEST_F(roomIsland, spawnsNothingForStrangers) {
    letOtherIn();
    expectLog("nothing that players share");
    tellOfThing((1 << 12) + 1, "GameWorldManagers/RandomEnemySpawners", {}, false);
    tellOfThing((1 << 12) + 2, "Enemies/Guard", {}, false);
    tellOfThing((1 << 12) + 3, "PlayerManager_NetView", {}, false);
    play(1);
    EXPECT_EQ(world().allWithTag("friend").size(), 1u);
    EXPECT_EQ(world().all<RandomEnemySpawnerManager>().size(), 1u);
    for (const auto& enemy : world().all<roomEnemy>()) EXPECT_TRUE(enemy->object().get<sharedObject>()->isMine());
    expectLog("as its \"most\" allows");
    EXPECT_FALSE(room::spawn("NetObjects/PlayerManager_NetView", {})) << "nor has the player two";
}

TEST_F(roomIsland, isLeftAloneWhenTheServerGoes) {
    room::disconnect();
    play(0.2f);
    EXPECT_TRUE(manager()->controlPanel->isActive() && manager()->joiningButtonsPanel->isActive());
    EXPECT_TRUE(cursorIsVisible() && currentCursorMode() == cursorMode::free);  // for that menu
    EXPECT_TRUE(world().all<sharedObject>().empty());
    EXPECT_TRUE(MultiplayerCheck::staticIsMultiplayer);
    world().clear();
    EXPECT_FALSE(MultiplayerCheck::staticIsMultiplayer);
}

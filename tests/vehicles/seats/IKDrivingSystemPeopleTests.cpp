#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabObjects.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "npc/turrets/manageAITarget.h"
#include "platform/animation/animator.h"
#include "platform/scene/loading.h"
#include "tests/vehicles/vehicleScene.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"

/// Several of them and one car: the characters of one player, two players, a friend.
class aboard : public vehicleScene {
protected:
    void find(const std::string& its) {
        car = world().find(its);
        hub = car->get<vehicleHUDManager>();
        seats = hub->IKDrivingManager;
        all = world().first<playerCharactersManager>();
        for (const int who : {0, 1}) people[who] = all->playerList[who]->playerControllerSceneObject;
        body = people[0];
        player = all->playerList[0]->playerParentSceneObject;
    }

    /// From beside the car, on his own side.
    void use(int who, float wait = 1) {
        if (!seats->isAboard(people[who])) people[who]->transform.setPosition(car->transform.pointToWorld({who ? 1.8f : -1.8f, -0.5f, 0}));
        people[who]->get<usingDevicesSystem>()->useCurrentDevice(car);
        seconds(wait);
    }

    const playerCharactersManager::playerInfo& info(int who) const { return *all->playerList[who]; }

    bool sees(int who) const { return info(who).playerCameraManager->mainCamera->isEnabled(); }

    bool hasInstruments(int who) const {
        return info(who).mainPlayerComponentsManager->mainPlayerHUDManager->vehicleHUD->isActiveInScene();
    }

    /// How far his picture is from him.
    float away(int who) const {
        return distance(info(who).playerCameraManager->mainCamera->object().transform.position(), people[who]->transform.position());
    }

    ref<playerCharactersManager> all;
    ref<sceneObject> people[2];
};

TEST_F(aboard, whoTakesOverAnotherOneFindsHimWhereHeSits) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [300, 1, 300] } }, { "template": "input/actions" }, { "name": "it", "template": "vehicles/car", "localPosition": [2.2, 0.7, 0] },
        { "name": "players", "children": [ { "name": "a", "template": "character" }, { "name": "b", "template": "character", "localPosition": [4.5, 0, 0] } ],
          "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true } } ])");
    seconds(1);
    find("it/body");
    const auto change = [&] { all->setNextCharacterToControl(), seconds(1); };
    const auto drives = [&] {
        const vector3 before = car->transform.position();
        hold({keyCode::W}, 1.5f);
        return distance(before, car->transform.position()) > 4;
    };
    use(0), use(1);
    ASSERT_TRUE(seats->driver() == people[0] && seats->isAboard(people[1]));
    change();  // to who sits beside him
    EXPECT_TRUE(sees(1) && !sees(0) && !hasInstruments(0) && !hasInstruments(1) && away(1) > 5);
    change();
    EXPECT_TRUE(sees(0) && !sees(1) && hasInstruments(0) && drives());
    change();
    use(1, 4);
    EXPECT_FALSE(seats->isAboard(people[1]));
    EXPECT_TRUE(seats->driver() == people[0] && away(1) < 5);
    change();
    EXPECT_TRUE(drives());
    use(0, 4);
    expectFree();
}

TEST_F(aboard, twoPlayersShareACar) {
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    find("yard/roads/car/body");
    use(0), use(1);
    ASSERT_EQ(seats->driver(), people[0]);
    EXPECT_TRUE(hasInstruments(0) && !hasInstruments(1) && away(0) > 5 && away(1) > 5);
    const transform& eye = info(1).playerCameraManager->mainCamera->object().transform;
    const vector3 ahead = eye.forward();
    hands.setAxis("Mouse X1", 1), seconds(0.3f), hands.setAxis("Mouse X1", 0);
    EXPECT_GT(angleBetween(ahead, eye.forward()), 20);  // he looks around, and the driver ahead
    EXPECT_LT(angleBetween(car->transform.forward(), info(0).playerCameraManager->mainCamera->object().transform.forward()), 20);
    use(0);
    EXPECT_TRUE(!seats->driver() && seats->isAboard(people[1]) && !hasInstruments(0));
    use(1);
    use(1);
    EXPECT_TRUE(seats->driver() == people[1] && hasInstruments(1) && !hasInstruments(0));
}

TEST_F(aboard, nobodyIsOfferedATakenSeat) {
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    find("yard/roads/flyer/body");
    const auto isOffered = [&] { return people[1]->get<usingDevicesSystem>()->existInDeviceList(car); };
    people[1]->transform.setPosition(car->transform.pointToWorld({1.5f, -0.4f, 0}));
    seconds(0.2f);
    EXPECT_TRUE(isOffered());
    use(0);
    EXPECT_FALSE(isOffered());
    people[1]->transform.setPosition({}), seconds(0.2f);
    people[1]->transform.setPosition(car->transform.pointToWorld({1.5f, -0.4f, 0})), seconds(0.2f);
    EXPECT_FALSE(isOffered());
    use(0);
    EXPECT_TRUE(isOffered());
}

/// Who sits there sees it with his own eyes.
TEST_F(aboard, handsReachTheBarsAndTheStick) {
    for (const std::string kind : {"bike", "flyer", "hovercraft", "plane"}) {
        world().clear(true);
        beside = 1.5f;
        makeVehicle(kind);
        body->get<usingDevicesSystem>()->useCurrentDevice(car);
        seconds(4);
        ASSERT_TRUE(seats->isAboard(body)) << kind;
        const auto moves = body->getBelow<animator>();
        for (const auto& limb : seats->IKVehiclePassengersList[0]->IKDrivingPos)
            if (limb.limb == ikGoal::leftHand || limb.limb == ikGoal::rightHand)
                EXPECT_LT(distance(moves->bone(limb.limb == ikGoal::leftHand ? bodyBone::leftHand : bodyBone::rightHand)->position(),
                                  limb.position->position()),
                        0.05f)
                        << kind;
    }
}

TEST_F(aboard, aFriendComesAlongAndTriesAgainIfHeWasLeftBehind) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] })");
    const ref<sceneObject> pal = world().find("friend/body");
    const auto brain = pal->getBelow<findObjectivesSystem>();
    brain->addPlayerAsPartner(body);
    getIn();
    for (int i = 0; i < 400 && !brain->characterOnVehicle; ++i) frames(1);
    ASSERT_TRUE(seats->isAboard(pal));
    hub->putOut(pal);  // while he climbs in
    EXPECT_FALSE(seats->isAboard(pal));
    seconds(4);
    EXPECT_TRUE(seats->isAboard(pal));
    getIn();
    seconds(1);
    EXPECT_FALSE(seats->isAboard(pal) || brain->AINavMeshManager->navMeshPaused);
}

/// He sat down, and stayed there for good.
TEST_F(aboard, aFriendClimbsInNoFurtherIfHisPartnerIsThrownOut) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] })");
    const ref<sceneObject> pal = world().find("friend/body");
    getIn();
    for (int i = 0; i < 400 && !pal->get<findObjectivesSystem>()->characterOnVehicle; ++i) frames(1);
    ASSERT_TRUE(seats->isAboard(pal));
    hub->putOut(body), seconds(4);
    EXPECT_FALSE(seats->isAboard(pal));
}

/// He climbed out limp, and lay on the roof for good, or died.
TEST_F(aboard, aFriendKnockedOverInHisSeatGetsUpBeforeHeGetsOut) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] })");
    const ref<sceneObject> pal = world().find("friend/body");
    getIn(), seconds(6);
    ASSERT_TRUE(seats->isAboard(pal));
    pal->get<ragdollActivator>()->pushCharacterWithoutForce();
    getIn(), seconds(6);
    EXPECT_FALSE(seats->isAboard(pal));
    EXPECT_LT(pal->transform.position().y, 0.1f);
}

TEST_F(aboard, aPorterLeavesHisCrateBehind) {
    makeVehicle("bike", R"({ "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] })");
    const ref<sceneObject> pal = world().find("friend/body");
    const auto carrying = pal->get<grabObjects>();
    carrying->grabPhysicalObjectExternally(build(R"({ "template": "playground/carrying/crate", "localPosition": [-3, 0.3, 2] })"));
    seconds(1);
    hub->setCurrentPassenger(pal), hub->activateDevice(), seconds(2);
    ASSERT_TRUE(seats->isAboard(pal));
    EXPECT_FALSE(carrying->isGrabbedObject());
}

TEST_F(aboard, whoIsThrownOutBesideAFriendDriftsAsAsked) {
    makeVehicle("car", R"({ "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] })");
    const ref<sceneObject> pal = world().find("friend/body");
    hub->setCurrentPassenger(pal), hub->activateDevice(), seconds(4);
    getIn(), seconds(3);
    ASSERT_TRUE(seats->isAboard(pal) && seats->isAboard(body));
    seats->setActivateFreeFloatingModeOnEjectEnabledState(true);
    seats->ejectVehiclePassengersOnSelfDestruct(10), seconds(1);
    EXPECT_TRUE(body->get<playerController>()->isPlayerOnFreeFloatingMode());
}

/// Whoever drove a car in which they had seen a foe was shot at, and so was he who changed his side in it.
TEST_F(aboard, guardsJudgeACarByItsDriver) {
    for (const char* watch :
            {R"("template": "npc/turret", "localPosition": [2, 0.5, 12])", R"("template": "npc/guard", "localPosition": [2, 0.05, 10])"}) {
        SCOPED_TRACE(watch);
        makeVehicle("car",
                std::string(R"({ "template": "managers/factions" }, { "name": "watch", "localRotation": [0, 180, 0], )") + watch + " }");
        const auto mind = world().find("watch")->getBelow<enemyDetector>(true);
        const auto joins = [&](const char* side) {
            body->get<characterFactionManager>()->changeCharacterToFactionAndCleanTargetListIngame(side);
        };
        const auto comesAsFoe = [&] {
            car->transform.setPosition({2, 0.7f, -60}), seconds(2);
            car->transform.setPosition({2, 0.7f, 2}), seconds(1);
            return !mind->enemies.empty();
        };
        getIn();
        EXPECT_TRUE(comesAsFoe());
        getIn(), joins("Guards"), getIn();
        EXPECT_FALSE(comesAsFoe());
        joins("Player");
        EXPECT_TRUE(comesAsFoe());
        joins("Guards"), seconds(1);
        EXPECT_TRUE(mind->enemies.empty());
        world().clear(true);
    }
}

/// He jumped into it as it passed him at 64 km/h.
TEST_F(aboard, aFriendGetsInWhereOneStops) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [5, 0.05, 45], "children": [ { "name": "body", "findObjectivesSystem": { "followPartnerOnTrigger": false } } ] })");
    const ref<sceneObject> pal = world().find("friend/body");
    getIn();
    const auto driveTo = [&](float z) {
        for (int i = 0; i < 900 && car->transform.position().z < z; ++i) frames(1);
    };
    hands.press(keyCode::W), driveTo(20);
    pal->getBelow<findObjectivesSystem>()->addPlayerAsPartner(body);
    driveTo(60);
    EXPECT_FALSE(seats->isAboard(pal)) << "at full speed";
    hands.release(keyCode::W), hands.press(keyCode::Space), seconds(12);
    EXPECT_TRUE(seats->isAboard(pal));
}

/// As soon as their partner sat in a car, they stopped three metres before their foe and boxed the air.
TEST_F(aboard, aFriendFightsOnAndComesAlongAfterwards) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [-3, 0.05, 1] },
        { "name": "foe", "template": "npc/asleep", "localPosition": [-14, 0.05, 1], "children": [ { "name": "body", "AINavMesh": { "walkSpeed": 0 } } ] })");
    const ref<sceneObject> pal = world().find("friend/body"), foe = world().find("foe/body");
    const auto brain = pal->get<findObjectivesSystem>();
    brain->addPlayerAsPartner(body);
    seconds(0.5f);
    brain->checkShootOrigin(foe);
    getIn();
    ASSERT_TRUE(brain->partner == body && brain->isOnSpotted());
    seconds(8);
    EXPECT_LT(foe->get<health>()->getCurrentHealthAmount(), 100);
    world().destroyNow(foe);
    seconds(14);
    EXPECT_TRUE(seats->isAboard(pal));
}

TEST_F(aboard, whoRidesInTheTaxiReadsNoKeysForWalking) {
    loadScene(findOrListScene("playground"));
    seconds(1);
    body = world().find("players/Player 1/body"), car = world().find("yard/roads/taxi/body");
    hub = car->get<vehicleHUDManager>(), seats = hub->IKDrivingManager;
    const auto reads = [](const std::string& what) { return world().find("screen/hints/" + what + "/keys")->isActiveInScene(); };
    EXPECT_TRUE(reads("onFoot"));
    for (const bool rides : {true, false}) {
        if (rides) body->transform.setPosition(car->transform.pointToWorld({-1.8f, -0.5f, 0}));
        hub->setCurrentPassenger(body), hub->activateDevice();
        seconds(5);
        ASSERT_EQ(seats->isAboard(body), rides);
        EXPECT_EQ(reads("riding"), rides);
        EXPECT_EQ(reads("onFoot"), !rides);
    }
}

TEST_F(aboard, aTaxiStopsForWhoWantsToGetOut) {
    makeVehicle("car", R"({ "name": "goal", "localPosition": [2.2, 0, 900] })", "", R"("children": [
        { "name": "body", "vehicleHUDManager": { "usedByAI": true }, "vehicleAINavMesh": { "m_Driving": true, "maxSpeed": 24, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } },
        { "name": "seats", "IKDrivingSystem": { "IKVehiclePassengersList": { "Wheel": { "vehicleSeatInfo": { "isDriverSeat": false } } } } } ])");
    body->transform.setPosition(car->transform.pointToWorld({-1.8f, -0.5f, 0}));
    hub->setCurrentPassenger(body), hub->activateDevice();
    seconds(4);
    ASSERT_TRUE(seats->isAboard(body));
    EXPECT_TRUE(!part<playerHUDManager>()->vehicleHUD->isActiveInScene() && hasHisPicture());
    EXPECT_GT(length(hub->currentVehicleVelocity()), 5);
    tap(keyCode::E);
    seconds(4);
    EXPECT_FALSE(seats->isAboard(body));
    seconds(2);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 5);  // and drives on
    expectFree();
}

TEST_F(vehicleScene, aTurretShootsAtWhoDrives) {
    makeVehicle("car",
            R"({ "name": "turret", "active": false, "template": "npc/turret", "localPosition": [0, 0.5, 12], "localRotation": [0, 180, 0] })");
    const auto turret = world().find("turret");
    const auto isHit = [&] {
        const float before = hub->getCurrentHealthAmount();
        seconds(3);
        return hub->getCurrentHealthAmount() < before;
    };
    getIn();
    turret->setActive(true);
    EXPECT_TRUE(isHit());
    tap(keyCode::E);
    seconds(3);
    EXPECT_EQ(turret->get<manageAITarget>()->enemyToShoot, body) << "he is on foot again";
    getIn();
    EXPECT_TRUE(isHit()) << "it saw him get in";
}

/// Neither who is put at the wheel meanwhile, nor a fixed view that he drives into, ends it.
TEST_F(vehicleScene, aFilmKeepsThePictureUntilItsEnd) {
    for (const bool drivesBefore : {false, true}) {
        SCOPED_TRACE(drivesBefore);
        makeVehicle("car", R"({ "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { "cameraIsMoved": true } },
            { "name": "filmed", "active": false, "template": "playground/views/cornerView", "children": [ { "name": "pivot", "localPosition": [0, 4, -9] }, { "name": "entry", "boxCollider": { "size": [90, 30, 90] } } ] })");
        const auto film = world().find("film")->get<pauseOrResumePlayerControllerAndCameraSystem>();
        const transform& eye = part<playerCamera>()->mainCamera->object().transform;
        if (drivesBefore) getIn();
        film->getCurrentPlayer(body), film->pauseOrPlayPlayerComponents(true);
        const vector3 place = eye.position();
        if (drivesBefore) world().find("filmed")->setActive(true);
        else hub->setCurrentPassenger(body), hub->activateDevice();
        seconds(2);
        EXPECT_TRUE(body->get<playerController>()->isPlayerDriving());
        EXPECT_LT(distance(eye.position(), place), 0.01f);
        film->pauseOrPlayPlayerComponents(false);
        EXPECT_EQ(eye.isSameOrBelow(&car->parent()->transform), !drivesBefore);
        EXPECT_EQ(part<playerCamera>()->isCameraTypeFree(), !drivesBefore);
        world().clear(true);
    }
}

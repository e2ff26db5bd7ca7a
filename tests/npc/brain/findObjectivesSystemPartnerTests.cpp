#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/world/doorSystem.h"
#include "devices/world/elevatorSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "npc/turrets/manageAITarget.h"
#include "tests/character/testCharacter.h"

class partings : public characterScene {};

TEST_F(partings, leadARaiderWithoutRoundsBackToHisPlace) {
    makeBox({0, -0.5f, 0}, {80, 1, 80});
    build(R"({ "template": "managers/factions" })");
    const auto root = build(
            R"({ "template": "npc/raider", "children": [ { "name": "body", "characterFactionManager": { "factionName": "Player" }, "findObjectivesSystem": {
        "returnToPositionWhenPartnerRemoved": true, "positionToReturnAfterPartnerRemoved": "../home", "removePartnerIfTooFarFromAI": true, "minDistanceToRemovePartner": 15 } } ] })");
    const auto brain = root->transform.find("body")->object().get<findObjectivesSystem>();
    const auto partner = build(
            R"({ "template": "characterBody", "localPosition": [0, 0.05, 8], "playerController": { "usedByAI": true }, "characterFactionManager": { "characterTransform": ".", "factionName": "Player" } })");
    seconds(0.5f);
    brain->addPlayerAsPartner(partner);
    seconds(5);
    ASSERT_GT(brain->AITransform->position().z, 4);
    partner->transform.setPosition({0, 0.05f, 35});
    seconds(8);
    EXPECT_FALSE(brain->isPartnerFound());
    EXPECT_LT(length(brain->AITransform->position()), 1.5f);
}

class companions : public characterScene {
protected:
    companions() {
        makeBox({0, -0.5f, 0}, {80, 1, 80});
        build(R"({ "template": "managers/factions" })");
    }

    ref<sceneObject> player(vector3 at) {
        const auto who = build(
                R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "characterFactionManager": { "characterTransform": ".", "factionName": "Player" } })");
        who->transform.setPosition(at + vector3{0, 0.05f, 0});
        return who;
    }

    ref<findObjectivesSystem> make(const std::string& kind) {
        return build("{ \"template\": \"npc/" + kind + "\" }")->transform.find("body")->object().get<findObjectivesSystem>();
    }

    void makeWeightlessRoom() {
        build(R"({ "layer": "Ignore Raycast", "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 16], "isTrigger": true },
        "setGravity": { "useWithNPC": true, "setZeroGravity": true }, "setGravity#2": { "useWithNPC": true, "typeOfTrigger": "exit", "setRegularGravity": true } })");
    }

    /// A friend's partner does, and what the two make of it.
    std::pair<ref<findObjectivesSystem>, ref<findObjectivesSystem>> shootAtOneBehind(const std::string& kind, float z) {
        const auto partner = player({0, 0, -3});
        const auto friend_ = make("friend"), other = make(kind);
        other->AITransform->setPosition({0, 0.05f, z});
        seconds(1);
        EXPECT_EQ(friend_->partner, partner);
        other->checkShootOrigin(partner);
        seconds(1.5f);
        return {friend_, other};
    }
};

TEST_F(companions, goAlongWithTheNearestAndWithWhoIsLeft) {
    const auto farther = player({-8, 0, 3}), nearer = player({1, 0, 3});
    const auto friend_ = make("friend");
    seconds(1);
    EXPECT_EQ(friend_->partner, nearer);
    nearer->get<health>()->killByButton();
    seconds(1);
    EXPECT_EQ(friend_->partner, farther);
}

/// They kept four metres away, and lifts left without them.
TEST_F(companions, joinWhoStandsInALift) {
    const auto partner = player({0, 0, -8});
    const auto friend_ = make("friend");
    const auto between = [&] { return distance(friend_->AITransform->position(), partner->transform.position()); };
    seconds(4);
    EXPECT_GT(between(), 3);
    partner->get<playerController>()->setMovingOnPlatformActiveState(true);
    seconds(2);
    EXPECT_LT(between(), 1);
    const vector3 there = friend_->AITransform->position();
    seconds(1);
    EXPECT_LT(distance(friend_->AITransform->position(), there), 0.05f);  // and stays
}

/// It took them up, and there they stayed.
TEST_F(companions, getOutOfALiftAndLeapOffTheDeckBehindWhoDoes) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    build(R"({ "name": "lifts", "template": "playground/lifts" })");
    const vector3 cabin{6.5f, 0.1f, 2.4f}, deck{4, 4.05f, -2}, away{-10, 0.05f, -10};
    partner->transform.setPosition(cabin), friend_->AITransform->setPosition(cabin - vector3::forward * 0.6f), seconds(1);
    world().find("lifts/tower/cabin")->get<elevatorSystem>()->callElevator(world().find("lifts/tower/top/button")), seconds(4);
    ASSERT_GT(friend_->AITransform->position().y, 3.9f);
    partner->transform.setPosition(deck), seconds(4);
    partner->transform.setPosition(away), seconds(12);
    EXPECT_LT(distance(friend_->AITransform->position(), away), 6);
}

/// The power that swaps places takes them up there.
TEST_F(companions, leapOffTheBankOfTheBasinBehindWhoDoes) {
    build(R"({ "template": "playground/ways/dive", "localPosition": [0, 4.6, 0] })");
    const auto partner = player({-6, 4.9f, -1});
    const auto friend_ = make("friend");
    friend_->AITransform->setPosition({-5, 4.95f, 1}), seconds(1);
    ASSERT_GT(friend_->AITransform->position().y, 4.8f);
    partner->transform.setPosition({-20, 0.05f, -10}), seconds(12);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// They stayed in the air where they had begun to float, or had been knocked over.
TEST_F(companions, floatThroughAWeightlessRoomBehindWhoLeavesIt) {
    makeWeightlessRoom();
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->transform.setPosition({0, 0.05f, 12}), seconds(4);
    ASSERT_TRUE(friend_->playerControllerManager->isPlayerOnZeroGravityMode());
    friend_->AISceneObject->get<health>()->pushCharacterWithoutForce(), seconds(5);
    partner->transform.setPosition({0, 0.05f, 26}), seconds(9);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// A car had flown both up there, and he came down by his power.
TEST_F(companions, comeDownFromAWallBehindTheirPartner) {
    makeBox({0, 5, 20}, {20, 10, 1});
    const auto partner = player({0, 0, 5});
    const auto friend_ = make("friend");
    seconds(1);
    gameManager::teleport(friend_->AISceneObject, {0, 6, 19.45f}, rotation::between(vector3::up, vector3::back)), seconds(8);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// Whoever had been thrown there walked about on it for good.
TEST_F(companions, comeDownFromAPlanet) {
    build(R"({ "template": "playground/planet", "localPosition": [0, 6.5, 8] })");
    const auto partner = player({0, 0, -6});
    const auto friend_ = make("friend");
    seconds(1);
    for (const vector3 up : {vector3::up, vector3::forward, vector3::down}) {
        gameManager::teleport(friend_->AISceneObject, vector3{0, 6.5f, 8} + up * 3.05f, rotation::between(vector3::up, up)), seconds(10);
        EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
    }
}

/// Whoever had followed their partner there stood at the wall's foot, which was his floor now, for good.
TEST_F(companions, walkUpAWallBehindTheirPartnerAndDownAgain) {
    const auto partner = player({0, 0, 2});
    const auto friend_ = make("friend");
    build(R"({ "template": "playground/course", "localPosition": [-20, 0, 0] })");
    const auto walksOnWall = [&] { return friend_->AITransform->up().y < 0.1f && friend_->AITransform->position().y > 3; };
    for (const float then : {8.f, -14.f}) {  // before it and behind it
        gameManager::teleport(partner, {0, 9, -4.45f}, rotation::between(vector3::up, vector3::forward)), seconds(12);
        EXPECT_TRUE(walksOnWall());
        gameManager::teleport(partner, {0, 0.05f, then}, {}), seconds(12);
        EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
    }
}

/// They flew straight against it, and stayed there.
TEST_F(companions, floatRoundTheWallOfAWeightlessRoom) {
    makeWeightlessRoom();
    makeBox({0, 5, 16}, {12, 10, 0.4f});
    const auto partner = player({0, 0, 10});
    const auto friend_ = make("friend");
    friend_->AITransform->setPosition({0, 1, 12}), seconds(2);
    ASSERT_TRUE(friend_->playerControllerManager->isPlayerOnZeroGravityMode());
    partner->transform.setPosition({0, 0.05f, 26}), seconds(15);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// No way leads down from there, and their partner left without them.
TEST_F(companions, comeDownFromTheRoofOfACar) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    build(R"({ "template": "vehicles/car", "localPosition": [0, 0.7, 8] })");
    seconds(1);
    for (const vector3 roofOrBonnet : {vector3{0, 2, 7.8f}, vector3{0, 1.6f, 9.5f}})
        for (const vector3 there : {vector3{0, 0.05f, 30}, vector3{-20, 0.05f, 8}, vector3{0, 0.05f, -15}}) {
            friend_->AITransform->setPosition(roofOrBonnet), partner->transform.setPosition(there), seconds(10);
            EXPECT_LT(distance(friend_->AITransform->position(), there), 6);
        }
}

/// They walked against it until their partner was far away.
TEST_F(companions, goRoundWhatStandsInTheirWay) {
    for (const std::string thing : {
                 R"("template": "playground/harm/dummy", "localPosition": [0, 0, 8])",
                 R"("template": "playground/acts/door", "localPosition": [0, 0, 8])",  // shut
                 R"("template": "things/heavyBlock", "localPosition": [0, 0.76, 8])",
                 R"("template": "playground/lifts/tower", "localPosition": [-2.4, 0, 8], "localRotation": [0, 90, 0])",  // walls of glass
         }) {
        SCOPED_TRACE(thing);
        const auto partner = player({0, 0, 17});
        const auto friend_ = make("friend");
        const auto there = build("{ " + thing + " }");
        seconds(1);
        friend_->AITransform->setPosition({0, 0.05f, 4}), friend_->addPlayerAsPartner(partner), seconds(6);
        EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
        for (const auto& gone : {partner, ref<sceneObject>(&friend_->AITransform->parent()->object()), there}) world().destroyNow(gone);
    }
}

/// It fell shut behind their partner, and opened to nobody else.
TEST_F(companions, comeOutThroughTheDoorOfACellar) {
    const auto partner = player({-1.6f, 0, 2});
    const auto friend_ = make("friend");
    const auto house = build(R"({ "template": "playground/village/house" })");
    const auto door = house->transform.find("cellarDoor")->object().get<doorSystem>();
    door->unlockDoor(), seconds(1);
    partner->transform.setPosition({-1.6f, 0.05f, 14}), door->closeDoors(), seconds(8);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// They took themselves for a part of what had carried them, walked round themselves, and went farther and farther away.
TEST_F(companions, comeAlongThoughTheyFellOnABridge) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    build(R"({ "tag": "moving", "rigidBody": { "isKinematic": true }, "navigationObstacle": {}, "boxCollider": { "size": [3, 0.2, 3] } })");
    seconds(1);
    friend_->object().get<ragdollActivator>()->pushCharacterWithoutForce(), seconds(6);
    partner->transform.setPosition({0, 0.05f, 15}), seconds(8);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// Whoever got up after a death while his friend lay on the ground had lost him.
TEST_F(companions, getUpAndFollowWhoCalledThemMeanwhile) {
    const auto friend_ = make("friend");
    const auto partner = player({0, 0, 20});
    seconds(0.5f);
    friend_->AISceneObject->get<ragdollActivator>()->pushCharacterWithoutForce(), seconds(0.5f);
    ASSERT_TRUE(friend_->paused);
    friend_->addPlayerAsPartner(partner), seconds(15);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
}

/// They only walked, and were ever farther behind; then they stayed to fight whom he ran past.
TEST_F(companions, keepUpWithWhoRuns) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    make("asleep")->AITransform->setPosition({3, 0.05f, 20});
    partner->get<playerController>()->setRunnningState(true);
    for (int i = 0; i < 280; ++i) partner->transform.setPosition(partner->transform.position() + vector3{0, 0, 7 * step}), frames(1);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 11);
    partner->get<playerController>()->setRunnningState(false), frames(2);
    EXPECT_FALSE(friend_->playerControllerManager->isPlayerRunning());
}

/// What a scene had told them was undone in the next frame.
TEST_F(companions, runAndCrouchAlsoIfAnEventSaysSo) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    const auto body = friend_->playerControllerManager;
    seconds(1);
    body->setRunnningState(true), seconds(0.2f);
    EXPECT_TRUE(body->isPlayerRunning());
    body->setCrouchState(true), seconds(0.2f);
    EXPECT_TRUE(body->isCrouching());
    partner->get<playerController>()->setCrouchState(true), seconds(0.2f);
    friend_->removeCurrentPartner();
    EXPECT_FALSE(body->isCrouching()) << "beside whom it crept";
}

/// Nobody could creep past a sleeper with a friend behind.
TEST_F(companions, wakeNobodyBesideWhoCreeps) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->get<playerController>()->setCrouchState(true);
    const auto sleeper = make("asleep");
    sleeper->AITransform->setPosition({2, 0.05f, 6});
    seconds(3);
    EXPECT_FALSE(friend_->isOnSpotted());
    friend_->AINavMeshManager->attack(sleeper->AITransform);
    seconds(3);
    EXPECT_TRUE(friend_->isOnSpotted()) << "unless he is sent against him";
}

TEST_F(companions, leaveATurretAloneAsLongAsTheyCreep) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->get<playerController>()->setCrouchState(true), seconds(0.3f);
    const auto turret = build(R"({ "template": "npc/turret", "localPosition": [0, 0.5, 8] })");
    seconds(4);
    EXPECT_FALSE(friend_->isOnSpotted());
    partner->transform.setPosition({0, 0.05f, 7.2f}), seconds(2);
    EXPECT_FALSE(friend_->isOnSpotted()) << "he stands at its back, to hack it";
    partner->get<playerController>()->setCrouchState(false), seconds(1);
    EXPECT_TRUE(friend_->isOnSpotted());
    turret->get<manageAITarget>()->setCorrectlyHackedState(), seconds(1);
    EXPECT_FALSE(friend_->isOnSpotted()) << "it is on his side now";
}

/// Nobody saw him there, whoever stood before him.
TEST_F(companions, whoWaitFromACrouchGetUpWithTheirPartner) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->get<playerController>()->setCrouchState(true), seconds(0.5f);
    friend_->AINavMeshManager->wait(friend_->AITransform), seconds(0.2f);
    EXPECT_TRUE(friend_->playerControllerManager->isCrouching());
    partner->get<playerController>()->setCrouchState(false), seconds(0.5f);
    EXPECT_FALSE(friend_->playerControllerManager->isCrouching());
    EXPECT_TRUE(friend_->playerControllerManager->isCharacterVisibleToAI());
}

/// He rose to shoot, and went back into a cover that nobody was in any more.
TEST_F(companions, withAGunInHandGetUpAfterAFight) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = build(
            R"({ "template": "npc/withRifle", "children": [ { "name": "body", "characterFactionManager": { "factionName": "Friend Soldiers" }, "findObjectivesSystem": { "followPartnerOnTrigger": true },
        "AIFireWeaponsSystemBrain": { "drawWeaponWhenAttackModeSelected": true, "keepWeaponsIfNotTargetsToAttack": false } } ] })")
                                 ->transform.find("body")
                                 ->object()
                                 .get<findObjectivesSystem>();
    seconds(2);
    for (const float behind : {-9.f, -6.f}) {
        partner->get<playerController>()->setCrouchState(true), seconds(1);
        ASSERT_TRUE(friend_->playerControllerManager->isCrouching());
        const auto foe = make("withFists");
        foe->AITransform->setPosition({0, 0.05f, behind});
        foe->checkShootOrigin(partner), seconds(3);
        ASSERT_TRUE(friend_->isOnSpotted());
        partner->get<playerController>()->setCrouchState(false);
        world().destroyNow(foe->AISceneObject), seconds(3);
        EXPECT_FALSE(friend_->playerControllerManager->isCrouching());
    }
}

/// A guard saw the friend of who hid in the grass, and he fought on through the whole camp.
TEST_F(companions, giveNobodyAwayWhoCreeps) {
    const auto partner = player({0, 0, -3});
    const auto body = partner->get<playerController>();
    const auto friend_ = make("friend"), guard = make("withFists");
    body->setVisibleToAIState(false);
    guard->AITransform->setPose({0, 0.05f, 9}, rotation::fromEuler(0, 180, 0));
    for (int i = 0; i < 20 && !guard->isOnSpotted(); ++i) seconds(0.1f);
    ASSERT_EQ(guard->getCurrentTargetToAttack(), friend_->AISceneObject);
    body->setCrouchState(true);
    seconds(1);
    EXPECT_FALSE(guard->isOnSpotted()) << "he creeps along";
    guard->checkShootOrigin(partner), seconds(1);
    EXPECT_EQ(friend_->getCurrentTargetToAttack(), guard->AISceneObject) << "but he helps";
    world().destroyNow(guard->AISceneObject);
    body->setCrouchState(false), body->setVisibleToAIState(true);
    make("asleep")->AITransform->setPosition(friend_->AITransform->position() + vector3{0, 0, 8});
    for (int i = 0; i < 20 && !friend_->isOnSpotted(); ++i) seconds(0.1f);
    ASSERT_TRUE(friend_->isOnSpotted());
    body->setCrouchState(true), seconds(0.5f);
    EXPECT_FALSE(friend_->isOnSpotted()) << "he lets go of who suspects nothing";
}

TEST_F(companions, standByWhoIsAttackedBehindThem) {
    const auto [friend_, raider] = shootAtOneBehind("raider", -8);
    EXPECT_EQ(friend_->getCurrentTargetToAttack(), raider->AISceneObject);
}

/// Whoever took a fallen one's place in the middle of a fight was left alone after it: they hid or waited on for that one.
TEST_F(companions, doWhatTheyWereToldOnlyForWhoToldThem) {
    for (const bool hides : {true, false}) {
        const auto first = player({-3, 0, -3});
        const auto friend_ = make("friend"), foe = make("asleep");
        foe->AITransform->setPosition({0, 0.05f, 12});
        seconds(1);
        AINavMesh& mover = *friend_->AINavMeshManager;
        hides ? mover.hide(&world().create("place")->transform) : mover.wait({});
        friend_->checkShootOrigin(foe->AISceneObject);
        seconds(1);
        first->get<health>()->killByButton();
        seconds(1);
        const auto next = player(friend_->AITransform->position() + vector3{-2, 0, 0});
        seconds(1);
        ASSERT_TRUE(friend_->isOnSpotted() && friend_->partner == next);
        world().destroyNow(foe->AISceneObject);
        next->transform.setPosition({-15, 0.05f, 0});
        seconds(10);
        EXPECT_LT(distance(friend_->AITransform->position(), next->transform.position()), 6) << hides;
        world().destroyNow(next), world().destroyNow(friend_->AISceneObject);
    }
}

TEST_F(companions, huntNobodyWhoFleesFromTheirPartner) {
    const auto [friend_, civilian] = shootAtOneBehind("civilian", -6);
    EXPECT_TRUE(civilian->runningAway);
    EXPECT_FALSE(friend_->getCurrentTargetToAttack());
}

TEST_F(companions, startNoFightWhereTheyWait) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    friend_->AINavMeshManager->wait({});
    make("asleep")->AITransform->setPosition({0, 0.05f, 4});
    seconds(2);
    EXPECT_FALSE(friend_->isOnSpotted()) << "nor with who sleeps there";
    const auto guard = make("withFists");
    guard->AITransform->setPosition({0, 0.05f, 9});
    guard->checkShootOrigin(partner);
    seconds(0.5f);
    ASSERT_TRUE(guard->isOnSpotted());
    EXPECT_FALSE(friend_->isOnSpotted());
    friend_->checkShootOrigin(guard->AISceneObject);
    seconds(0.5f);
    EXPECT_TRUE(friend_->isOnSpotted()) << "but with whoever hurts them";
}

TEST_F(companions, comePastFoesWhenTheyAreCalled) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->transform.setPosition({0, 0.05f, 22});
    friend_->AINavMeshManager->follow(&partner->transform);
    const auto foe = make("asleep");
    foe->AITransform->setPosition({1.5f, 0.05f, 9});
    seconds(1);
    friend_->checkShootOrigin(foe->AISceneObject);
    seconds(7);
    EXPECT_LT(distance(friend_->AITransform->position(), partner->transform.position()), 6);
    friend_->checkShootOrigin(foe->AISceneObject);
    seconds(7);
    EXPECT_LT(distance(friend_->AITransform->position(), foe->AITransform->position()), 3) << "and fight whoever still hurts them there";
}

/// Called from seven metres away they had come already, and went for the next guard in sight.
TEST_F(companions, comeBeforeTheyFightWhomTheyMeet) {
    const auto partner = player({0, 0, -3});
    const auto friend_ = make("friend");
    seconds(1);
    partner->transform.setPosition({0, 0.05f, -7});
    friend_->AINavMeshManager->follow(&partner->transform);
    make("asleep")->AITransform->setPosition({0, 0.05f, 8});
    seconds(0.5f);
    EXPECT_FALSE(friend_->isOnSpotted());
}

/// Their partner had climbed up somewhere or stood on a wall, and they stood below him while they were shot at.
TEST_F(companions, fightWhoeverHurtsThemWhenNoWayLeadsToWhoCalledThem) {
    const auto partner = player({0, 0, -3});
    makeBox({0, 5, 16}, {8, 10, 8});
    const auto friend_ = make("friend"), foe = make("asleep");
    foe->AITransform->setPosition({0, 0.05f, -12});
    seconds(1);
    partner->transform.setPosition({0, 10.05f, 16});
    friend_->AINavMeshManager->follow(&partner->transform);
    seconds(8);
    friend_->checkShootOrigin(foe->AISceneObject);
    seconds(8);
    EXPECT_LT(distance(friend_->AITransform->position(), foe->AITransform->position()), 3);
}

TEST_F(companions, turnInAFightToWhomTheyAreSentAgainst) {
    player({0, 0, -3});
    const auto friend_ = make("friend"), nearer = make("asleep"), farther = make("asleep");
    nearer->AITransform->setPosition({0, 0.05f, 4}), farther->AITransform->setPosition({4, 0.05f, 8});
    seconds(2);
    ASSERT_EQ(friend_->getCurrentTargetToAttack(), nearer->AISceneObject);
    friend_->AINavMeshManager->attack(farther->AITransform);
    seconds(1);
    EXPECT_EQ(friend_->getCurrentTargetToAttack(), farther->AISceneObject);
}

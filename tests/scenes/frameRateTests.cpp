// The game plays alike at any frame rate, and in slow motion. Whoever builds what moves, fades, fires or
// counts time adds a line to the table: what is measured, by how much it may differ, and how to play it.
#include "abilities/hook/grapplingHookSystem.h"
#include "ai/character/Character.h"
#include "ai/support/tasks/TaskHandler.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKFootSystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/ballisticFlight.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "platform/input/scriptedInput.h"
#include "tests/weapons/armed.h"
#include "vehicles/driving/carController.h"
#include "vehicles/driving/turretController.h"
#include "vehicles/hub/vehicleHUDManager.h"

class frameRates : public armedTests {
protected:
    /// His menus set the clock right first.
    void makePlayer(std::string_view templateName = "armedPlayer", std::string_view more = "") {
        armedTests::makePlayer(templateName, more);
        gameTime().fixedStep = stepLength;
    }

    float stepLength = step;  ///< Slow motion has shorter ones.

    ref<sceneObject> getInto(const std::string& kind, const char* height = "0.7") {
        makePlayer("armedPlayer", R"({ "name": "it", "template": "vehicles/)" + kind + R"(", "localPosition": [1.7, )" + height + ", 0] }");
        const auto vehicle = world().find("it/body");
        seconds(1);
        const auto hub = vehicle->get<vehicleHUDManager>();
        hub->setCurrentPassenger(body), hub->activateDevice(), seconds(1);  // until he sits and the engine runs
        return vehicle;
    }

    /// How far it goes in four seconds, ahead and into a bend.
    float metresOf(const std::string& kind, bool boosted = false) {
        const auto vehicle = getInto(kind);
        const vector3 before = vehicle->transform.position();
        if (kind == "plane") tap(keyCode::F), seconds(2);
        if (boosted) hands.press(keyCode::LeftShift);
        hands.press(keyCode::W), seconds(2.5f), hands.press(keyCode::D), seconds(1.5f), hands.release(keyCode::D),
                hands.release(keyCode::W), hands.release(keyCode::LeftShift);
        return distance(before, vehicle->transform.position());
    }

    /// How high it comes in a second and a half.
    float riseOf(const sceneObject& what) {
        const float low = what.transform.position().y;
        float high = low;
        for (const double from = gameTime().time; gameTime().time < from + 1.5;)
            frames(1), high = std::max(high, what.transform.position().y);
        return high - low;
    }

    float hopOf(const std::string& kind) {
        const auto vehicle = getInto(kind);
        hands.press(keyCode::J);
        const float high = riseOf(*vehicle);
        hands.release(keyCode::J);
        return high;
    }

    /// Seconds until it is so, to the end of the frame.
    template <class F>
    float until(F isSo) {
        const double from = gameTime().time;
        while (!isSo() && gameTime().time < from + 5) frames(1);
        return static_cast<float>(gameTime().time - from);
    }
};

TEST_F(frameRates, changeNothingThatAPlayerWouldNotice) {
    struct {
        const char* what;
        float tolerance;
        std::function<float()> play;
    } const cases[] = {{"rounds of a trigger held for 3 s", 3,
                               [&] {
                                   makePlayer(), draw(), aim();
                                   gun().weaponSettings.clipSize = 100;
                                   gun().weaponSettings.fireRate = 0.07f;
                                   hands.press(keyCode::Mouse0), seconds(3), hands.release(keyCode::Mouse0);
                                   return static_cast<float>(100 - gun().getProjectilesInMagazine());
                               }},
            {"points burnt off in 3 s", 40,
                    [&] {
                        const auto wall = build(
                                R"([ { "name": "wall", "localPosition": [0, 0, 3], "boxCollider": { "size": [4, 4, 1] }, "health": { "healthAmount": 1000, "maxHealthAmount": 1000 } },
                { "name": "flames", "particles": { "collides": true, "rate": 120, "startSpeed": 13, "angle": 3 }, "applyDamageOnArea": { "effectActive": true, "effectAmount": 2, "layerToAffect": "all" },
                    "particleCollisionDetection": { "useEventOnCollisionWithSceneObject": true, "eventOnCollisionWithSceneObject": [ { "call": "setObjectToCheckManually" } ] } } ])");
                        seconds(3);
                        return 1000 - wall->get<health>()->healthAmount;
                    }},
            {"seconds until a guard has drawn, aimed and fired", 0.1f,
                    [&] {
                        makePlayer();
                        const auto brain = world().create("brain");
                        brain->setActive(false);
                        const auto fighter = body->add<AIFireWeaponsSystemBrain>();
                        arms->usedByAI = true;
                        fighter->mainPlayerWeaponsManager = arms;
                        fighter->mainFindObjectivesSystem = brain->add<findObjectivesSystem>();
                        findObjectivesSystem& sees = *fighter->mainFindObjectivesSystem;
                        sees.targetToAttack = brain;
                        sees.useMinAngleToTargetToAttack = false;
                        sees.minDistanceToDraw = sees.minDistanceToAim = sees.minDistanceToShoot = 8;
                        fighter->weaponsSystemActive = fighter->attackEnabled = fighter->canUseAttackActive = true;
                        fighter->fireWeaponAttackRate = 0.5f;
                        const int before = gun().getProjectilesInMagazine();
                        return until([&] {
                            fighter->updateAI(), fighter->updateMainFireWeaponsBehavior(), fighter->updateInsideMinDistance(true);
                            return gun().getProjectilesInMagazine() < before;
                        });
                    }},
            {"seconds until feet let go of a slope", 0.15f,
                    [&] {
                        makePlayer();
                        build(R"({ "localPosition": [0, -0.2, 20], "localRotation": [15, 0, 0], "boxCollider": { "size": [9, 1, 9] } })");
                        body->transform.setPosition({0, 0.6f, 20});
                        seconds(1.5f);
                        const auto feet = body->get<IKFootSystem>();
                        feet->setIKFootPausedState(true);
                        return until([&] { return feet->legInfoList[0]->IKWeight < 0.1f; });
                    }},
            {"seconds of a guided flight", 0.1f,
                    [&] {
                        makePlayer();
                        const auto gravity = body->get<gravitySystem>();
                        gravity->teleportPlayer({0, 3, 8}, 8, vector3::back, 3);
                        return until([&] { return !gravity->isTeleportInProcess(); });
                    }},
            {"metres that a throw of 20 carries", 0.5f,
                    [&] {
                        makePlayer();
                        body->getOrAdd<ballisticFlight>()->begin({0, 0, 20}, vector3::up, 1);
                        seconds(2);
                        return body->transform.position().z;
                    }},
            {"metres that a platform has gone in 9 s of mark to mark", 0.2f,
                    [&] {
                        const auto ferry = build(
                                R"([ { "name": "ferry", "waypointPlatform": { "wayPoints": ["scene:a", "scene:b"], "repeatWaypoints": true, "waitTimeBetweenPoints": 0.5, "movementSpeed": 2 } }, { "name": "a" }, { "name": "b", "localPosition": [0, 0, 3] } ])");
                        seconds(9);
                        return ferry->transform.position().z;
                    }},
            {"metres that a car drives", 0.7f, [&] { return metresOf("car"); }},
            {"metres that a bike goes", 0.7f, [&] { return metresOf("bike"); }},
            {"metres that a ball rolls", 0.7f, [&] { return metresOf("ball"); }},
            {"metres that a hovercraft floats", 0.7f, [&] { return metresOf("hovercraft"); }},
            {"metres that a board glides", 0.7f, [&] { return metresOf("board"); }},
            {"metres that a boosted hovercraft floats", 0.9f, [&] { return metresOf("hovercraft", true); }},
            {"metres that a hover bike flies", 0.7f, [&] { return metresOf("flyer"); }},
            {"metres that an aircraft flies", 0.7f, [&] { return metresOf("plane"); }},
            {"degrees that a turret turns", 5,
                    [&] {
                        const auto turret = getInto("turret", "0")->get<turretController>();
                        hands.press(keyCode::D), seconds(0.5f), hands.release(keyCode::D);
                        return turret->lookAngle;
                    }},
            {"seconds until a car that has lost its speed changes down", 0.1f,
                    [&] {
                        const auto car = getInto("car")->get<carController>();
                        hands.press(keyCode::W), until([&] { return car->currentGear == 1; }), hands.release(keyCode::W);
                        car->mainRigidbody->setVelocity(car->object().transform.forward() * 6);
                        return until([&] { return car->currentGear == 0; });
                    }},
            {"seconds until a driver backs out of what he ran into", 0.2f,
                    [&] {
                        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [99, 1, 99] } }, { "template": "input/actions" }, { "name": "wall", "localPosition": [0, 2, 5], "boxCollider": { "size": [20, 4, 1] } }, { "name": "goal", "localPosition": [0, 0, 40] },
                { "name": "it", "template": "vehicles/car", "localPosition": [0, 0.75, 0], "children": [ { "name": "body", "vehicleHUDManager": { "usedByAI": true },
                    "vehicleAINavMesh": { "maxSpeed": 25, "m_BrakeCondition": "NeverBrake", "m_Driving": true, "m_Target": "scene:goal", "mainInputActionManager": "../seats" } } ] } ])");
                        const auto solid = world().find("it/body")->get<rigidBody>();
                        return until([&] { return solid->velocity().z < -2; });  // it bounces off it first
                    }},
            {"metres that a bike hops", 0.1f, [&] { return hopOf("bike"); }},
            {"metres that a ball hops", 0.1f, [&] { return hopOf("ball"); }},
            {"metres that a hovercraft hops", 0.1f, [&] { return hopOf("hovercraft"); }},
            {"metres that a board hops", 0.1f, [&] { return hopOf("board"); }},
            {"metres of a jump", 0.15f,
                    [&] {
                        makePlayer();
                        hands.press(keyCode::Space);
                        const float high = riseOf(*body);
                        hands.release(keyCode::Space);
                        return high;
                    }},
            {"metres of a jump that a held key lengthens", 0.2f,
                    [&] {
                        makePlayer();
                        body->get<playerController>()->addJumpForceWhileButtonPressed = true;
                        hands.press(keyCode::Space);
                        const float high = riseOf(*body);
                        hands.release(keyCode::Space);
                        return high;
                    }},
            {"metres of a jump pressed as he lands", 0.15f,
                    [&] {
                        makePlayer();
                        const auto legs = body->get<playerController>();
                        tap(keyCode::Space), seconds(0.3f);
                        until([&] { return legs->playerOnGround; });
                        hands.press(keyCode::Space);
                        const float high = body->transform.position().y + riseOf(*body);  // he may still sink a little
                        hands.release(keyCode::Space);
                        return high;
                    }},
            {"metres of a jump in the air", 0.4f,
                    [&] {
                        makePlayer();
                        tap(keyCode::Space), seconds(0.2f);
                        body->get<playerController>()->setJumpActive(true);
                        return riseOf(*body);
                    }},
            {"metres of a second jump pressed too soon, which waits", 0.4f,
                    [&] {
                        makePlayer();
                        tap(keyCode::Space), seconds(0.1f);
                        tap(keyCode::Space);
                        return riseOf(*body);
                    }},
            {"metres of a jump asked for before a roll is over", 0.2f,
                    [&] {
                        makePlayer("playgroundPlayer");
                        const auto legs = body->get<playerController>();
                        const auto rolls = [&] { return legs->isActionActive(); };
                        seconds(0.5f);
                        tap(keyCode::Q), until(rolls);
                        const float lasts = until([&] { return !rolls(); });
                        seconds(1.5f);
                        tap(keyCode::Q), until(rolls), seconds(std::max(lasts - 0.15f, 0.f));
                        EXPECT_TRUE(rolls());
                        tap(keyCode::Space);
                        return riseOf(*body);
                    }},
            {"metres that a roll carries aside, its way given after its button", 0.4f,
                    [&] {
                        makePlayer("playgroundPlayer");
                        seconds(0.5f);
                        hands.press(keyCode::Q), seconds(0.04f);
                        hands.press(keyCode::D), seconds(0.2f);
                        hands.release(keyCode::Q), hands.release(keyCode::D), seconds(1.5f);
                        return body->transform.position().x;
                    }},
            {"metres that a push of one step carries", 0.2f,
                    [&] {
                        makePlayer();
                        body->get<playerController>()->useJumpPlatform(vector3::up * 300 * body->get<rigidBody>()->mass, forceMode::force);
                        return riseOf(*body);
                    }},
            {"metres that a jump pad carries", 0.2f,
                    [&] {
                        makePlayer();
                        body->get<playerController>()->useJumpPlatform(vector3::up * 8 * body->get<rigidBody>()->mass, forceMode::impulse);
                        return riseOf(*body);
                    }},
            {"metres that a jump off a wall carries aside", 0.5f,
                    [&] {
                        makePlayer("playgroundPlayer", R"({ "localPosition": [-1.05, 10, 28], "boxCollider": { "size": [1, 20, 60] } })");
                        hands.press(keyCode::W), seconds(0.5f);
                        tap(keyCode::Space), seconds(0.5f);
                        tap(keyCode::Space), seconds(0.4f);
                        hands.release(keyCode::W);
                        return body->transform.position().x;
                    }},
            {"metres of a jump off a ledge", 0.2f,
                    [&] {
                        makePlayer("playgroundPlayer", R"({ "localPosition": [0, 1.5, 3], "boxCollider": { "size": [4, 3, 4] } })");
                        hands.press(keyCode::W), seconds(0.5f);
                        tap(keyCode::Space), seconds(0.3f);
                        hands.release(keyCode::W), seconds(0.9f);
                        EXPECT_TRUE(body->get<climbLedgeSystem>()->climbingLedge);
                        hands.press(keyCode::Space);
                        const float high = riseOf(*body);
                        hands.release(keyCode::Space);
                        return high;
                    }},
            {"metres of a jump out of the water", 0.2f,
                    [&] {
                        makePlayer("playgroundPlayer",
                                R"({ "template": "pool", "localPosition": [0, 10, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -5.65, 0], "size": [40, 8.7, 40] } } ] })");
                        body->transform.setPosition({0, 10.3f, 0});
                        seconds(5);
                        hands.press(keyCode::Space);
                        const float high = riseOf(*body);
                        hands.release(keyCode::Space);
                        return high;
                    }},
            {"metres that a dash in the air carries", 0.4f,
                    [&] {
                        makePlayer("playgroundPlayer");
                        tap(keyCode::Space), seconds(0.2f);
                        const float from = body->transform.position().z;
                        body->get<playerController>()->doAirDash();
                        seconds(0.5f);
                        return body->transform.position().z - from;
                    }},
            {"seconds until a note is back on its table", 0.1f,
                    [&] {
                        makePlayer("armedPlayer",
                                R"({ "name": "note", "template": "playground/lenses/note", "localPosition": [0, 1, 1], "examineObjectSystem": { "activateActionScreen": false } })");
                        const auto note = world().find("note");
                        const auto user = part<usingDevicesSystem>();
                        const vector3 table = note->transform.position();
                        user->useDevice();
                        seconds(1);
                        user->useDevice();
                        return until([&] { return distance(note->transform.position(), table) < 0.001f; });
                    }},
            {"seconds until a mind that sees an enemy has run up and struck", 0.45f,
                    [&] {  // his thoughts come four times a second
                        build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "template": "managers/minds" }, { "name": "red", "template": "playground/minds/red" },
                { "name": "blue", "localPosition": [0, 0, 6], "layer": "Ignore Raycast", "capsuleCollider": { "height": 2, "center": [0, 1, 0] }, "TargetTest": {} } ])");
                        const auto red = world().find("red")->get<PlixVorhalAI::Character>();
                        return until([&] { return red->AiJobHandler()->IsTaskRunning(std::string("AttackJob")); });
                    }},
            {"metres that a hook has drawn him in 0.5 s", 0.4f,
                    [&] {
                        makePlayer("character", R"({ "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 1] } })");
                        seconds(0.5f);
                        part<grapplingHookSystem>()->inputThrowGrapplingHook();
                        seconds(0.5f);
                        return body->transform.position().z;
                    }},
            {"health that beams take in two seconds", 3,
                    [&] {
                        float left = 0;
                        for (const char* const beam : {R"("enemyLaser": { "layer": "all" })",
                                     R"("laserDevice": { "layer": "all", "canDamageEverything": true, "damageAmount": 0.2 })",
                                     R"("simpleLaser": { "layer": "all", "useForwardDirection": true, "applyDamageActive": true, "damageAmount": 0.2 })"}) {
                            const auto scene = build(std::string(R"({ "lineDrawer": {}, )") + beam
                                    + R"(, "children": [ { "name": "target", "localPosition": [0, 0, 5], "boxCollider": {}, "health": { "objectIsCharacter": false } } ] })");
                            const auto target = scene->getBelow<health>();
                            const float before = target->getCurrentHealthAmount();
                            seconds(2);
                            EXPECT_NEAR(before - target->getCurrentHealthAmount(), 20, 1) << beam;
                            left += target->getCurrentHealthAmount();
                            world().destroy(scene);
                        }
                        return left;
                    }},
            {"metres that a soapbox rolls after a push", 0.05f, [&] {
                 build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [99, 1, 99] } }, { "name": "cart", "template": "playground/cart", "children": [ { "name": "crates", "active": false } ] } ])");
                 const auto cart = world().find("cart/soapbox");
                 const vector3 top = cart->transform.position();
                 seconds(3);
                 cart->get<rigidBody>()->addForce({0, 0, -1}, forceMode::velocityChange);
                 seconds(9);
                 EXPECT_TRUE(cart->get<rigidBody>()->isAsleep());
                 return distance(cart->transform.position(), top);
             }}};

    for (const auto& c : cases) {
        std::vector<float> out;
        for (const float rate : {30.f, 50.f, 60.f, 144.f}) playAt(rate), out.push_back(c.play()), world().clear(true);
        playAt(50), gameTime().fixedStep = stepLength = step / 5, out.push_back(c.play()), world().clear(true),
                    gameTime().fixedStep = stepLength = step;
        const auto [least, most] = std::ranges::minmax(out);
        EXPECT_LE(most - least, c.tolerance) << c.what << ": " << testing::PrintToString(out);
    }
}

TEST_F(frameRates, letWhatNoBodyMovesMoveInEachFrame) {
    for (const char* mover : {R"("moveObject": { "speed": 1, "moveAmount": 9 })", R"("rotateObjects": { "direccion": [0, 90, 0] })"}) {
        const auto o = build("{ " + std::string(mover) + " }");
        playAt(144);
        seconds(1);
        int still = 0;
        for (int i = 0; i < 100; ++i) {
            const vector3 place = o->transform.position(), ahead = o->transform.forward();
            frames(1);
            still += place == o->transform.position() && ahead == o->transform.forward();
        }
        EXPECT_LT(still, 5) << mover;
    }
}

TEST_F(frameRates, makeALongFrameAsLongForClocksAsForBodies) {
    const gameClock before = gameTime();
    frames(4, 0.25f);
    EXPECT_NEAR(gameTime().time - before.time, gameTime().physicsTime - before.physicsTime, 0.03);
}

#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/sleepingStateIconSystem.h"
#include "input/playerInputManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"

class fallenBody : public testScene {
protected:
    using states = ragdollActivator::healthState;

    void floor(const std::string& more = "") {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })" + more + "]");
    }

    ref<ragdollActivator> stand(const std::string& where = "", const std::string& how = "") {
        const auto o = build(R"({ "name": "victim", "template": "characterBody")" + where
                + R"(, "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true)" + how + " } }");
        seconds(0.5f);
        return o->get<ragdollActivator>();
    }

    static vector3 placeOf(const ref<ragdollActivator>& r) { return r->object().transform.position(); }

    static vector3 hipsOf(const ref<ragdollActivator>& r) { return r->getRootMotion()->position(); }

    static bool isInControl(const ref<ragdollActivator>& r) {
        const auto& c = *r->playerControllerManager;
        return r->canMove && c.canMove && !c.isDead && c.canRagdollMove && c.isMainColliderEnabled()
                && r->mainAnimator->isEnabled() != c.firstPersonActive;
    }

    /// Until it is in control again; how long that took.
    float wait(const ref<ragdollActivator>& r, float most = 20) {
        float time = 0;
        for (; time < most && !isInControl(r); time += 0.1f) seconds(0.1f);
        return time;
    }
};

TEST_F(fallenBody, fallsLiesAndStandsUpWhereItLay) {
    atAllRates([&] {
        floor();
        const auto r = stand();
        ASSERT_TRUE(isInControl(r));
        const auto feet = r->leftFootTransform->localPosition();
        r->pushCharacter({0, 0, 1});
        EXPECT_EQ(r->playerState, states::fallen);
        EXPECT_FALSE(isInControl(r));
        seconds(1.5f);
        EXPECT_LT(hipsOf(r).y, 0.4f);
        EXPECT_LT(distance(hipsOf(r), placeOf(r)), 0.1f);
        const vector3 lay = hipsOf(r);
        const float took = wait(r);
        EXPECT_GT(took, 1.5f);
        EXPECT_LT(took, 6);
        EXPECT_NEAR(placeOf(r).y, 0, 0.05f);
        EXPECT_LT(distance(placeOf(r), {lay.x, 0, lay.z}), 0.4f);
        seconds(1);
        EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
        EXPECT_LT(distance(feet, r->leftFootTransform->localPosition()), 0.001f);
        for (const auto& b : r->getBodyRigidbodyList()) EXPECT_FALSE(b->isEnabled());
        for (const auto& c : r->getBodyColliderList()) EXPECT_FALSE(c->isEnabled());
    });
}

TEST_F(fallenBody, diesLimpAndRisesOnlyWhenCalled) {
    floor();
    const auto r = stand();
    r->die(hipsOf(r));
    EXPECT_EQ(r->playerState, states::dead);
    seconds(15);
    EXPECT_EQ(r->playerState, states::dead);
    EXPECT_TRUE(r->isRagdollActive());
    r->getUp();
    wait(r);
    EXPECT_TRUE(isInControl(r));
    r->damageToFall();
    seconds(1);
    r->quickGetUp();
    EXPECT_TRUE(isInControl(r));
    seconds(0.5f);
    EXPECT_NEAR(placeOf(r).y, 0, 0.05f);
    EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
}

/// Whoever hears of its return, in the middle of it, may want it up at once.
TEST_F(fallenBody, isUpAtOnceWhereItsReturnToLifeCallsForIt) {
    for (const auto way : {&ragdollActivator::getUp, &ragdollActivator::quickGetUp, &ragdollActivator::setcheckToGetUpState})
        for (const bool limp : {true, false}) {
            floor();
            const auto r = stand(R"(, "health": { "resurrectFunctionCall": { "+": [ { "call": "quickGetUp" } ] } })");
            r->setUsedByAIState(false);
            r->setDeathWithRagdollActiveState(limp);
            r->healthManager->killByButton();
            seconds(2);
            (*r.*way)();
            EXPECT_TRUE(isInControl(r));
            seconds(1);
            EXPECT_TRUE(isInControl(r) && r->mainAnimator->isInState("Grounded"));
            EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
            world().clear(true);
        }
}

TEST_F(fallenBody, fallsAwayFromWhatKilledIt) {
    for (const float sense : {-1.f, 1.f}) {  // callers say it either way
        floor(R"(, { "name": "blast", "localPosition": [-2, 1, 0] })");
        const auto r = stand();
        hitInfo hit;
        hit.damageAmount = 1000;
        hit.projectile = world().find("blast");
        hit.fromDirection = vector3::right * sense;
        hit.damagePosition = placeOf(r) + vector3::up;
        r->healthManager->setDamage(hit);
        seconds(1);
        EXPECT_EQ(r->playerState, states::dead);
        EXPECT_GT(hipsOf(r).x, 0.2f) << sense;
        world().clear(true);
    }
}

/// A crouching body has its joints beyond what limbs may do; they must not lift it.
TEST_F(fallenBody, sinksDownWhereverOnItsWayUpItIsKilled) {
    for (const float since : {0.9f, 1.1f, 1.3f}) {
        floor();
        const auto r = stand();
        r->pushCharacter({0, 0, 0.01f});
        while (r->playerState == states::fallen) frames(1);
        seconds(since);
        ASSERT_FALSE(isInControl(r));
        const float before = hipsOf(r).y;
        r->healthManager->takeConstantDamage(1000);
        float highest = 0;
        for (int i = 0; i < 50; ++i) frames(1), highest = std::max(highest, hipsOf(r).y);
        EXPECT_LT(highest, before + 0.1f) << since;
        EXPECT_LT(hipsOf(r).y, 0.4f) << since;
        world().clear(true);
    }
}

TEST_F(fallenBody, fallsTheSameThoughItWasStruckAsItRose) {
    floor();
    float fastest[2] = {};
    for (const bool isStruck : {false, true}) {
        const auto r = stand();
        r->pushCharacter({0, 0, 1});
        for (int i = 0; i < 500 && r->playerState != states::alive; ++i) frames(1);
        ASSERT_FALSE(r->canMove);
        if (isStruck) r->pushFullCharacter({0, 0, 8});
        wait(r);
        r->pushCharacter({0, 0, 8});
        for (const auto& limb : r->getBodyRigidbodyList()) fastest[isStruck] += length(limb->velocity());
        world().destroyNow(&r->object());
    }
    EXPECT_NEAR(fastest[0], fastest[1], 0.1f);
}

/// Pushed over in narrow and moving places, into all directions: it stands there again, clear of all that is solid.
TEST_F(fallenBody, standsUpWhereThereIsRoom) {
    struct {
        const char *where, *around;
        float floor;
    } cases[] = {
            {"beside a thin wall", R"(, { "name": "wall", "localPosition": [0, 2, 0.45], "boxCollider": { "size": [10, 4, 0.1] } })", 0},
            {"in a corner",
                    R"(, { "name": "wall", "localPosition": [0, 2, 0.45], "boxCollider": { "size": [10, 4, 0.1] } }, { "name": "wall", "localPosition": [0.45, 2, 0], "boxCollider": { "size": [0.1, 4, 10] } })",
                    0},
            {"beside a table", R"(, { "name": "table", "localPosition": [0, 0.9, 0.9], "boxCollider": { "size": [1.2, 0.1, 1] } })", 0},
            {"on a lift",
                    R"(, { "name": "lift", "localPosition": [0, -0.24, 0], "boxCollider": { "size": [6, 0.5, 6] }, "rigidBody": { "isKinematic": true }, "moveObject": { "speed": 0.7, "moveAmount": 4 } })",
                    -1}};

    for (const float rate : {30.f, 60.f, 144.f})
        for (const auto& c : cases)
            for (int turned = 0; turned < 360; turned += 90) {
                SCOPED_TRACE(std::string(c.where) + ", " + toText(turned) + " degrees, at " + toText(rate));
                playAt(rate);
                floor(c.around);
                const auto r = stand();
                r->pushFullCharacter(rotation::fromEuler(0, static_cast<float>(turned), 0) * vector3{0, 0.1f, 1});
                EXPECT_LT(wait(r), 15);
                seconds(0.5f);
                const vector3 feet = placeOf(r);
                EXPECT_FALSE(isSphereOccupied(feet + vector3::up, 0.25f, layerMask{1})) << feet.x << " " << feet.y << " " << feet.z;
                EXPECT_TRUE(r->playerControllerManager->isPlayerOnGround());
                EXPECT_NEAR(hipsOf(r).y - feet.y, 0.95f, 0.1f);
                if (c.floor >= 0) {
                    EXPECT_NEAR(feet.y, c.floor, 0.05f);
                    EXPECT_LT(feet.z, std::string(c.where) == "beside a table" ? 9.f : 0.45f);  // on its side of the wall
                }
                world().clear(true);
            }
}

/// Killed anywhere, a player gets the death menu, and going on works.
TEST_F(fallenBody, aDeadPlayerGetsTheMenuAndGoesOn) {
    struct {
        const char* where;
        vector3 ground;
        bool firstPerson, thin;
    } cases[] = {{"on the ground", {}, false, false}, {"in first person", {}, true, false}, {"on a wall", {}, false, true},
            {"in first person, falling", {0, -1000, 0}, true, false}, {"falling without end", {0, -1000, 0}, false, false}};

    for (const float rate : {30.f, 60.f, 144.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(c.where) + " at " + toText(rate));
            playAt(rate);
            floor(R"(, { "template": "input/actions" }, { "name": "player", "template": "character" })");
            seconds(0.5f);
            const auto body = world().find("player/body");
            const auto r = body->get<ragdollActivator>();
            if (c.firstPerson) r->cameraManager->changeCameraToThirdOrFirstView(true);
            if (c.thin) r->gravityManager->changeGravityDirectionDirectly({1, 0, 0}, false);
            seconds(1);
            if (c.ground.y < 0) world().find("floor")->setActive(false);
            const vector3 eye = r->mainCameraTransform->localPosition();
            r->healthManager->killByButton();
            const auto menu = world().find("player/menus/death");
            seconds(1.5f);
            EXPECT_FALSE(menu->isActive());
            EXPECT_FALSE(isInControl(r));
            seconds(12);
            EXPECT_TRUE(menu->isActive());
            if (c.firstPerson && c.ground.y == 0) EXPECT_LT(r->mainCameraTransform->position().y, 0.5f);
            if (c.ground.y < 0) {
                world().find("floor")->setActive(true);
                world().find("floor")->transform.setPosition(placeOf(r) - vector3::up * 100);
            }
            r->setcheckToGetUpState();
            EXPECT_LT(wait(r), 15);
            EXPECT_FALSE(menu->isActive());
            EXPECT_FALSE(r->healthManager->dead);
            EXPECT_TRUE(r->playerInput->inputCurrentlyActive);
            seconds(1);
            EXPECT_LT(distance(r->mainCameraTransform->localPosition(), eye), 0.05f);
            EXPECT_LT(angleBetween(body->transform.up(), vector3::up), 1);
            world().clear(true);
        }
}

TEST_F(fallenBody, whoRunsIntoAWireFallsFlatOnTheOtherSide) {
    scriptedInput hands;
    atAllRates([&] {
        floor(R"(, { "template": "input/actions" }, { "template": "playground/harm/tripwire", "localPosition": [0, 0, 3] }, { "name": "player", "template": "character" })");
        seconds(0.5f);
        const auto r = world().find("player/body")->get<ragdollActivator>();
        hands.press(keyCode::W);
        for (int i = 0; i < 40 && r->playerState == states::alive; ++i) seconds(0.1f);
        EXPECT_EQ(r->playerState, states::fallen);
        hands.release(keyCode::W);
        seconds(1);
        EXPECT_GT(hipsOf(r).z, 3.2f);
        EXPECT_LT(hipsOf(r).z, 7);
        EXPECT_LT(hipsOf(r).y, 0.3f);
        EXPECT_LT(wait(r), 10);
        EXPECT_EQ(r->healthManager->healthAmount, 100);
    });
}

/// Hit again at any moment, put to sleep, put away, or taken out of a pool: whoever waits is in control in the end.
TEST_F(fallenBody, anythingMayComeBetween) {
    using act = void (*)(ragdollActivator&);

    struct {
        const char* what;
        act does;
        bool staysDead;
    } cases[] = {{"pushed",
                         [](ragdollActivator& r) {
                             r.pushFullCharacter({1, 0, 0});
                         },
                         false},
            {"dies limp", [](ragdollActivator& r) { r.healthManager->killByButton(); }, true},
            {"dies by a clip", [](ragdollActivator& r) { r.setDeathWithRagdollActiveState(false), r.healthManager->killByButton(); }, true},
            {"sleeps", [](ragdollActivator& r) { r.sedateCharacter(0.2f, false, 2); }, false},
            {"out of a pool", [](ragdollActivator& r) { r.object().setActive(false), r.object().setActive(true), r.quickGetUp(); }, false},
            {"away and back", [](ragdollActivator& r) { r.object().setActive(false), r.object().setActive(true); }, false}};

    for (const auto& c : cases)
        for (const float when : {0.f, 0.1f, 1.5f, 2.f, 2.3f, 2.6f, 3.f, 3.8f, 5.f}) {
            SCOPED_TRACE(std::string(c.what) + " after " + toText(when));
            floor();
            const auto r = stand();
            r->pushCharacter({0, 0, 1});
            seconds(when);
            c.does(*r);
            if (std::string(c.what) == "out of a pool") EXPECT_TRUE(isInControl(r));
            seconds(0.3f);
            if (c.staysDead) {
                seconds(8);
                EXPECT_FALSE(isInControl(r));
                EXPECT_EQ(r->playerState, states::dead);
                EXPECT_LT(hipsOf(r).y, 0.4f);
                r->setcheckToGetUpState();
            }
            EXPECT_LT(wait(r), 15);
            seconds(3);
            EXPECT_TRUE(isInControl(r));
            EXPECT_TRUE(r->mainAnimator->isInState("Grounded"));
            EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
            EXPECT_NEAR(placeOf(r).y, 0, 0.05f);
            EXPECT_LT(distance(hipsOf(r), placeOf(r) + vector3::up * 0.95f), 0.15f);
            world().clear(true);
        }
}

/// However a sleep ends, nothing of it stays.
TEST_F(fallenBody, sleepsOnlyWhileItLies) {
    floor();
    const auto r = stand();
    const auto icons = world().find("victim/sleepIcons")->get<sleepingStateIconSystem>();
    const auto sleeps = [&] { return r->sedateActive || icons->sleepStateActive; };
    r->healthManager->sedateCharacterUntilReceiveDamage(1);
    seconds(3);
    EXPECT_TRUE(r->sedateActive && icons->sleepStateActive);
    r->getUp();  // somebody helps it up
    EXPECT_FALSE(sleeps());
    EXPECT_LT(wait(r), 10);
    r->damageToFall();
    r->sedateCharacter(3, false, 2);  // a dart that hits it there works later, up or not
    seconds(2.5f);
    EXPECT_EQ(r->playerState, states::alive);
    seconds(1);
    EXPECT_TRUE(r->sedateActive);

    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character" } ])");
    seconds(0.5f);
    const auto player = world().find("player/body")->get<ragdollActivator>();
    player->cameraManager->changeCameraToThirdOrFirstView(true);
    seconds(1);
    player->healthManager->sedateCharacter(1);  // who looks through its eyes does not fall
    seconds(2);
    EXPECT_FALSE(player->sedateActive);
    player->cameraManager->changeCameraToThirdOrFirstView(false);
    seconds(1);
    player->healthManager->sedateCharacterUntilReceiveDamage(1);  // perhaps nobody is there to hurt a player
    seconds(0.5f);
    EXPECT_TRUE(player->sedateActive);
    seconds(1);
    EXPECT_FALSE(player->sedateActive);
}

TEST_F(fallenBody, hipsPinnedToAWallComeBackAtOnce) {
    floor(R"(, { "name": "wall", "localPosition": [5, 1, 0] })");
    const auto r = stand();
    r->die(hipsOf(r));
    seconds(0.5f);
    const ref<transform> wall = &world().find("wall")->transform, skeleton = r->getRootMotion()->parent();
    r->getRootMotion()->setParent(wall);
    r->getHipsRigidbody()->setKinematic(true);
    r->setRagdollOnExternalParent(wall);
    r->quickGetUp();
    seconds(1);
    EXPECT_EQ(r->getRootMotion()->parent(), skeleton);
    EXPECT_NEAR(hipsOf(r).y - placeOf(r).y, 0.95f, 0.07f);
}

TEST_F(fallenBody, aLimpBodyIsSteeredAlikeAtAnyRate) {
    std::vector<float> ways;
    atAllRates([&] {
        scriptedInput hands;
        floor(R"(, { "template": "input/actions" }, { "name": "player", "template": "character" })");
        seconds(1);
        const auto r = world().find("player/body")->get<ragdollActivator>();
        r->canMoveCharacterOnRagdollState = true;
        r->moveCharacterOnRagdollStateForceAmount = 20;
        r->moveCharacterOnRagdollStateForceMode = forceMode::acceleration;
        for (const auto& b : r->getBodyRigidbodyList()) b->setUseGravity(false);
        r->pushCharacterWithoutForce();
        const vector3 from = hipsOf(r);
        hands.press(keyCode::W);
        seconds(1);
        hands.release(keyCode::W);
        ways.push_back(distance(from, hipsOf(r)));
    });
    EXPECT_GT(ways[1], 0.3f);
    EXPECT_NEAR(ways[0] / ways[1], 1, 0.15f);
    EXPECT_NEAR(ways[2] / ways[1], 1, 0.15f);
}

/// What has no bones dies by a clip, and gets the menu, too.
TEST_F(fallenBody, aPlayerWithoutBonesGetsTheMenu) {
    floor(R"(, { "name": "menu", "active": false })");
    const auto r = build(
            R"({ "name": "box", "ragdollActivator": { "timeToShowMenu": 1, "eventOnDeath": [ { "on": "scene:menu", "call": "setActive", "with": true } ] } })")
                           ->get<ragdollActivator>();
    r->die({});
    seconds(1.5f);
    EXPECT_TRUE(world().find("menu")->isActive());
}

TEST_F(fallenBody, whatAPushLeftBehindIsForgotten) {
    floor();
    const auto r = stand();
    r->pushCharacterWithoutForceXAmountOfTime(60);
    seconds(1);
    r->healthManager->killCharacter();
    seconds(1);
    r->setcheckToGetUpState();
    EXPECT_LT(wait(r), 10);

    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": [5, 0, 0] } ])");
    seconds(0.5f);
    const auto player = world().find("player/body")->get<ragdollActivator>();
    player->cameraManager->changeCameraToThirdOrFirstView(true);
    seconds(1);
    player->pushCharacter({0, 0, 10});  // refused
    player->cameraManager->changeCameraToThirdOrFirstView(false);
    seconds(1);
    const vector3 stood = placeOf(player);
    player->healthManager->sedateCharacter(5);
    seconds(3);
    EXPECT_LT(distance(stood, placeOf(player)), 2);
}

TEST_F(fallenBody, isThrownUpWhicheverWayThatIs) {
    const auto r = stand(R"(, "localPosition": [0, 500, 0])");
    r->gravityManager->changeGravityDirectionDirectly({1, 0, 0}, false);
    seconds(1);
    r->throwUp(7);
    EXPECT_EQ(r->playerState, states::fallen);
    const auto& hips = r->hipsRigidbody;
    EXPECT_LT(distance(hips->velocity(), {7, 0, 0}), 0.5f);
    const vector3 up = hips->object().transform.up();
    seconds(0.3f);
    EXPECT_GT(angleBetween(up, hips->object().transform.up()), 45);  // no statue
}

TEST_F(fallenBody, hardLandingsHurtTheLimp) {
    atAllRates([&] {
        floor();
        const auto r = stand(
                R"(, "localPosition": [0, 12, 0], "health": { "advancedSettings": { "ragdollCanReceiveDamageOnImpact": true } })",
                R"(, "ragdollCanReceiveDamageOnImpact": true, "minVelocityToReceiveDamageOnImpact": 6, "minTimToReceiveImpactDamageAgain": 1, "minTimeToReceiveDamageOnImpact": 0.2)");
        r->damageToFall();
        EXPECT_EQ(r->healthManager->healthAmount, 100);
        seconds(3);
        EXPECT_LT(r->healthManager->healthAmount, 95);
        EXPECT_GT(r->healthManager->healthAmount, 60);
    });
}

TEST_F(fallenBody, aClipMayEndInALimpBody) {
    floor();
    const auto r =
            stand("", R"(, "typeOfDeath": "deathAnimation", "activateRagdollAfterDeath": true, "delayToActivateRagdollAfterDeath": 1)");
    r->healthManager->killCharacter();
    seconds(0.8f);
    EXPECT_FALSE(r->isRagdollActive());
    seconds(0.5f);
    EXPECT_TRUE(r->isRagdollActive());
    seconds(2);
    EXPECT_LT(hipsOf(r).y, 0.4f);
    r->getUp();
    EXPECT_LT(wait(r), 10);
    seconds(0.5f);
    EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
    EXPECT_FALSE(r->healthManager->dead);
}

/// However many lie on each other, with what they had: a heap that goes on moving costs more than all of them alive.
TEST_F(fallenBody, aHeapOfFallenComesToRest) {
    build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "template": "managers/pickups" } ])");
    std::vector<ref<health>> all;
    for (int i = 0; i < 16; ++i) {
        const auto guard = build(i % 2 ? R"({ "template": "npc/withFists" })" : R"({ "template": "npc/withSword" })");
        guard->transform.setPosition({0.6f * static_cast<float>(i % 4), 0.05f, 0.6f * static_cast<float>(i / 4)});
        all.push_back(guard->transform.find("body")->object().get<health>());
    }
    seconds(0.5f);
    for (const auto& who : all) who->killCharacter();
    seconds(25);
    for (const auto& who : all) EXPECT_TRUE(who->object().get<ragdollActivator>()->hipsRigidbody->isAsleep());
}

/// What lets a heap rest stopped them in the air.
TEST_F(fallenBody, driftsOnWhereNothingPulls) {
    const auto r = stand();
    r->die(hipsOf(r));
    for (const auto& limb : r->getBodyRigidbodyList()) limb->setUseGravity(false), limb->setVelocity({0.6f, 0, 0});
    seconds(8);
    EXPECT_GT(hipsOf(r).x, 4);
}

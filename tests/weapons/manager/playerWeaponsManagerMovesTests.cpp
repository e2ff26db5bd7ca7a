#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/animation/animatorController.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiRect.h"
#include "tests/support/hurtable.h"
#include "tests/weapons/armed.h"
#include "weapons/attachments/laserAttachment.h"
#include "weapons/attachments/laserDotOnScreenSystem.h"
#include "weapons/manager/weaponAnimatorSystem.h"

class movesTests : public armedTests {
protected:
    void ready(bool first) {
        makePlayer();
        if (first) changeView();
        draw();
        target = build(
                R"({ "name": "target", "localPosition": [0, 1.4, 1.1], "boxCollider": { "size": [0.6, 1.6, 0.3] }, "hurtable": {}, "rigidBody": { "mass": 30, "useGravity": false } })");
    }

    void changeView() { arms->playerCameraManager->inputChangeCameraView(), seconds(1); }

    int hits() const { return target->get<hurtable>()->hits; }

    vector3 place() const { return weapon().weaponTransform->localPosition(); }

    ref<sceneObject> target;
};

TEST_F(movesTests, aBlowHitsOnceWhatIsAheadAndTheWeaponIsBackInHand) {
    for (const bool first : {true, false})
        atAllRates([&] {
            SCOPED_TRACE(first ? "first person" : "third person");
            ready(first);
            const vector3 rest = place();
            arms->inputWeaponMeleeAttack();
            frames(2);
            arms->inputWeaponMeleeAttack();  // pressed again
            seconds(2);
            EXPECT_EQ(hits(), 1);
            EXPECT_EQ(target->get<hurtable>()->last.attacker, body);
            EXPECT_LT(target->get<hurtable>()->last.fromDirection.z, -0.9f);
            EXPECT_GT(target->get<rigidBody>()->velocity().z, 0.5f);
            EXPECT_FALSE(weapon().meleeAtacking || weapon().moving || weapon().actionActive);
            EXPECT_LT(distance(place(), rest), 0.01f);
            if (!first) { EXPECT_LT(handsOff(), 0.05f); }
            target->get<rigidBody>()->setKinematic(true);
            target->transform.setPosition({0, 1.4f, 1.1f});
            arms->inputWeaponMeleeAttack();
            seconds(2);
            EXPECT_EQ(hits(), 2) << "and again";
        });
}

/// Walls lower a weapon and people don't, but a blow is for them; and each of several counts.
TEST_F(movesTests, blowsHurtPeopleAndVehicles) {
    const std::string person = R"("npc/asleep", "localPosition": [0, 0.05, 0.9])",
                      car = R"("vehicles/car", "localPosition": [0.3, 0.7, 1.35], "localRotation": [0, 90, 0])";
    for (const auto& [first, foe] : {std::pair{false, person}, {true, person}, {false, car}}) {
        SCOPED_TRACE((first ? "first person " : "third person ") + foe);
        makePlayer("armedPlayer", R"({ "name": "foe", "template": )" + foe + " }");
        if (first) changeView();
        draw(), seconds(1);
        for (int i = 0; i < 2; ++i) {
            const float before = applyDamage::getCurrentHealthAmount(world().find("foe/body"));
            arms->inputWeaponMeleeAttack(), seconds(1.3f);
            EXPECT_LT(applyDamage::getCurrentHealthAmount(world().find("foe/body")), before) << i;
        }
        world().clear(true);
    }
}

TEST_F(movesTests, aBlowMayTurnTowardWhatIsNear) {
    ready(true);
    target->get<rigidBody>()->setKinematic(true);
    target->transform.setPosition({0.75f, 1.4f, 0.6f});
    for (const bool turns : {false, true}) {
        weapon().firstPersonWeaponInfo->useCapsuleRaycast = turns;
        arms->inputWeaponMeleeAttack();
        seconds(1);
        EXPECT_EQ(hits(), turns ? 1 : 0);
    }
}

TEST_F(movesTests, itStrikesInTheSameGripAlsoOutOfACrouch) {
    ready(false);
    arms->playerManager->crouch(), seconds(1);
    arms->inputWeaponMeleeAttack(), seconds(0.2f);
    const auto& hand = *weapon().thirdPersonWeaponInfo->handsInfo[0];
    EXPECT_LT(distance(hand.handTransform->position(), hand.position->position()), 0.01f);
    EXPECT_LT(angleBetween(hand.handTransform->rotation(), hand.position->rotation()), 1);
}

TEST_F(movesTests, thereIsNoBlowFromAnAimBeforeTheEyeNorFromAWeaponOnItsWay) {
    ready(true);
    aim();
    arms->inputWeaponMeleeAttack(), seconds(1);
    EXPECT_EQ(hits(), 0);
    arms->inputStartOrStopAimWeapon(false), seconds(1);
    arms->drawOrKeepWeapon(false);
    frames(2);
    ASSERT_TRUE(weapon().moving);
    arms->inputWeaponMeleeAttack(), seconds(1);
    EXPECT_EQ(hits(), 0);
    EXPECT_FALSE(weapon().moving || weapon().carryingWeapon);
}

TEST_F(movesTests, aBlowThatIsCutOffHitsNothing) {
    ready(true);
    arms->inputWeaponMeleeAttack();
    frames(1);
    ASSERT_TRUE(weapon().meleeAtacking);
    aim();
    EXPECT_FALSE(weapon().meleeAtacking);
    seconds(1);
    EXPECT_EQ(hits(), 0);
}

/// Whatever one does in the middle of a blow, both hands have the weapon afterwards, and it fires.
TEST_F(movesTests, aBlowIsOverWhateverComesBetween) {
    const std::pair<const char*, std::function<void()>> between[] = {{"the view changes", [&] { changeView(); }},
            {"put away and out again", [&] { arms->drawOrKeepWeapon(false), seconds(2), arms->drawOrKeepWeapon(true); }},
            {"aimed and lowered", [&] { aim(), arms->inputStartOrStopAimWeapon(false); }},
            {"a shot", [&] { arms->inputHoldOrReleaseShootWeapon(true), frames(3), arms->inputHoldOrReleaseShootWeapon(false); }},
            {"another weapon", [&] { arms->inputNextOrPreviousWeaponByButton(true); }},
            {"switched off and on",
                    [&] {
                        body->setActive(false), frames(3), body->setActive(true), seconds(1),
                                arms->isUsingWeapons() ? void() : arms->drawOrKeepWeapon(true);
                    }},
            {"a crouch", [&] { arms->playerManager->crouch(), seconds(1), arms->playerManager->crouch(); }}};
    for (const bool first : {false, true})
        for (const auto& [what, happens] : between) {
            SCOPED_TRACE(std::string(what) + (first ? " in first person" : ""));
            ready(first);
            arms->inputWeaponMeleeAttack();
            frames(8);
            happens();
            seconds(3);
            ASSERT_TRUE(weapon().carryingWeapon);
            EXPECT_FALSE(weapon().meleeAtacking || weapon().moving || weapon().actionActive);
            if (!arms->isFirstPersonActive()) { EXPECT_LT(handsOff(), 0.05f); }
            const int before = gun().getProjectilesInMagazine();
            arms->inputHoldOrReleaseShootWeapon(true), frames(2), arms->inputHoldOrReleaseShootWeapon(false);
            seconds(1);
            EXPECT_LT(gun().getProjectilesInMagazine(), before);
            world().clear(true);
        }
}

/// The clips of the weapon say how long things take; there need not be any.
class weaponClipsTests : public movesTests {
protected:
    void makeClips() {
        ready(true);
        clips = weapon().weaponSceneObject->add<weaponAnimatorSystem>();
        clips->mainIKWeaponSystem = &weapon();
        clips->enableOrDisableWeaponAnimator(true);
        clips->reloadProjectilesOneByOne = clips->pauseRegularReloadSound = clips->useReloadProjectileClose = true;
        clips->reloadWithAmmoDuration = 0.5f;
        weapon().firstPersonWeaponInfo->useReloadMovement = true;
    }

    int load(int rounds, int reserve) {
        gun().weaponSettings.clipSize = rounds;
        gun().weaponSettings.remainAmmo = reserve;
        weapon().reloadWeaponFirstPerson();
        return gun().getMagazineSize() - rounds;
    }

    ref<weaponAnimatorSystem> clips;
};

TEST_F(weaponClipsTests, roundsGoInOneByOneAsLongAsThereAreSome) {
    makeClips();
    const int size = gun().getMagazineSize();
    load(size - 3, 2);
    EXPECT_FLOAT_EQ(gun().weaponSettings.reloadTimeFirstPerson, 2);
    seconds(1.1f);
    EXPECT_EQ(gun().getProjectilesInMagazine(), size - 2);
    EXPECT_TRUE(weapon().moving);
    seconds(1.2f);
    EXPECT_EQ(gun().getProjectilesInMagazine(), size - 1);
    EXPECT_EQ(gun().weaponSettings.remainAmmo, 0);
    EXPECT_FALSE(weapon().moving || weapon().reloadingWeapon);
    arms->inputWeaponMeleeAttack();
    seconds(0.3f);
    EXPECT_EQ(hits(), 0) << "after the clip's beginning only";
    seconds(0.9f);
    EXPECT_EQ(hits(), 1);
    EXPECT_FALSE(weapon().meleeAtacking);
}

TEST_F(weaponClipsTests, theWeaponIsBackAfterABlowFromBeforeAWall) {
    makeClips();
    const vector3 rest = place();
    const auto wall = build(R"({ "name": "wall", "localPosition": [0, 1.5, 0.7], "boxCollider": { "size": [3, 3, 0.2] } })");
    seconds(1);
    ASSERT_GT(distance(place(), rest), 0.02f);
    world().destroyNow(wall), world().destroyNow(target);
    arms->inputWeaponMeleeAttack(), seconds(2);
    EXPECT_LT(distance(place(), rest), 0.01f);
}

TEST_F(weaponClipsTests, closingTakesItsTimeEvenWithoutAClip) {
    makeClips();
    clips->useReloadProjectileClose = false;
    load(gun().getMagazineSize() - 1, 9);
    seconds(1.3f);
    EXPECT_TRUE(weapon().reloadingWeapon);
    seconds(0.4f);
    EXPECT_FALSE(weapon().reloadingWeapon);
}

TEST_F(weaponClipsTests, eachThingThatOneDoesHasItsClip) {
    makeClips();
    animatorController controller;
    controller.layers.push_back(std::make_shared<animatorController::layer>());
    for (const char* name : {"Idle", "Walk", "Run", "Shoot", "Aim Shoot", "Draw", "Holster", "Aim In", "Aim Out", "Melee Attack", "Stab",
                 "No Ammo", "Shoot Last Projectile"}) {
        controller.layers[0]->states.push_back(std::make_shared<animatorController::state>());
        controller.layers[0]->states.back()->name = name;
    }
    clips->weaponAnimator = weapon().weaponSceneObject->add<animator>();
    clips->weaponAnimator->setController(&controller);
    clips->useAnimationForRecoilWithAim = clips->useAnimationForRecoilWithoutAim = clips->checkIfNoAmmoRemain = true;
    const auto plays = [&](const char* name) { return clips->weaponAnimator->isInState(name); };
    const auto fire = [&] { arms->inputHoldOrReleaseShootWeapon(true), frames(1), arms->inputHoldOrReleaseShootWeapon(false); };

    arms->drawOrKeepWeapon(false), seconds(0.3f);
    EXPECT_TRUE(plays("Holster"));
    seconds(1);
    EXPECT_FALSE(clips->weaponAnimator->isEnabled());
    arms->drawOrKeepWeapon(true), seconds(0.3f);
    EXPECT_TRUE(plays("Draw"));
    seconds(1);
    EXPECT_TRUE(plays("Idle"));
    aim();
    EXPECT_TRUE(plays("Aim In"));
    clips->shootDuration = 0.3f;
    fire(), seconds(0.2f);
    EXPECT_TRUE(plays("Aim Shoot"));
    arms->inputStartOrStopAimWeapon(false), seconds(1);
    EXPECT_TRUE(plays("Idle"));
    arms->inputWeaponMeleeAttack(), frames(3);
    aim(), seconds(1);
    EXPECT_TRUE(plays("Aim In")) << "in the middle of a blow";
    arms->inputStartOrStopAimWeapon(false), seconds(1);
    fire(), frames(3);
    ASSERT_TRUE(weapon().weaponOnRecoil);
    weapon().walkOrMeleeAttackWeaponPosition(), seconds(1.5f);
    EXPECT_FALSE(weapon().weaponOnRecoil) << "cut off by a blow";
    arms->inputWeaponMeleeAttack(), frames(3);
    weapon().object().setActive(false), frames(3), weapon().object().setActive(true), seconds(1.5f);
    EXPECT_TRUE(plays("Idle")) << "switched off in the middle of a blow";
    clips->useMultipleMeleeAttacks = true;
    clips->meleeAttackAnimatorNameList = {std::make_shared<weaponMeleeAttackInfo>()};
    clips->meleeAttackAnimatorNameList[0]->meleeAttackAnimatorName = "Stab";
    arms->inputWeaponMeleeAttack(), seconds(0.3f);
    EXPECT_TRUE(plays("Stab"));
    seconds(1);
    EXPECT_TRUE(plays("Idle"));
    gun().weaponSettings.clipSize = 1;
    gun().weaponSettings.remainAmmo = 0;
    fire(), seconds(0.14f);
    EXPECT_TRUE(plays("Shoot Last Projectile"));
    seconds(0.5f);
    EXPECT_TRUE(plays("No Ammo"));
}

class laserTests : public movesTests {
protected:
    void makeLaser() {
        makePlayer();
        wall = build(R"({ "name": "wall", "localPosition": [0, 2, 12], "boxCollider": { "size": [20, 8, 1] } })");
        draw();
        build(R"({ "name": "laser", "lineDrawer": {}, "laserAttachment": { "laserEnabled": false, "useLaserDot": true, "laserDot": "dot" }, "children": [ { "name": "dot", "active": false } ] })");
        laser = world().find("laser")->get<laserAttachment>();
        dot = laser->laserDot;
        laser->object().transform.setParent(weapon().mainWeaponMeshTransform);
        laser->object().transform.setLocalPose({0, 0, 0.2f}, {});
        laser->setLaserEnabledState(true);
    }

    ref<laserAttachment> laser;
    ref<sceneObject> dot, wall;
};

TEST_F(laserTests, itsDotLiesWhereOneLooksWhileTheWeaponIsUp) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first ? "first person" : "third person");
        makeLaser();
        if (first) changeView();
        aim();
        seconds(0.5f);
        ASSERT_TRUE(dot->isActiveInScene());
        const transform& eye = *arms->mainCameraTransform;
        const vector3 way = dot->transform.position() - eye.position();
        EXPECT_LT(angleBetween(rotation::looking(way), rotation::looking(eye.forward())), 0.5f);
        EXPECT_NEAR(dot->transform.position().z, 11.49f, 0.01f);
        laser->setLaserEnabledState(false);
        EXPECT_FALSE(dot->isActiveInScene());
        laser->setLaserEnabledState(true);
        frames(2);
        EXPECT_TRUE(dot->isActiveInScene());
        world().destroyNow(wall), world().destroyNow(world().find("ground"));
        frames(2);
        EXPECT_FALSE(dot->isActiveInScene());
        world().clear(true);
    }
}

TEST_F(laserTests, anIconStandsForTheDot) {
    makeLaser();
    laser->useLaserDotIconOnScreen = true;
    aim();
    const auto screen = body->get<laserDotOnScreenSystem>();
    const auto icon = screen->laserDotIcon;
    EXPECT_TRUE(icon->isActiveInScene());
    EXPECT_LT(length(screen->laserDotIconRectTransform->anchoredPosition()), 20);
    laser->setEnabled(false);
    EXPECT_FALSE(icon->isActiveInScene()) << "switched off";
}

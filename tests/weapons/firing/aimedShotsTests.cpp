#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "tests/weapons/armed.h"
#include "weapons/attachments/laserAttachment.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/projectiles/projectileSystem.h"

/// Shots of the game's own weapons at the game's own bodies: whoever has the cross on a foe hits him. Each weapon has a suite,
/// so that they run side by side.
class aimedShots : public armedTests {
protected:
    enum class postures { standing, crouching, firstPerson };

    void meetFoe(const std::string& weaponName, const std::string& his = "") {
        makePlayer("armedPlayer",
                R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 15], "localRotation": [0, 180, 0], "playerController": { "usedByAI": true }, "rigidBody": { "isKinematic": true })"
                        + his + " }");
        foe = world().find("foe");
        eye = part<playerCamera>();
        arms->enableWeaponByName(weaponName), arms->setWeaponByName(weaponName);
        seconds(1);
        draw();
    }

    void take(postures p) {
        if (p == postures::crouching) tap(keyCode::C);
        if (p == postures::firstPerson) eye->changeCameraToThirdOrFirstView(true);
        seconds(1);
    }

    void aimAt(const ref<transform>& spot, bool staysLocked) {
        eye->setLookAtTargetStateManual(false, {});
        eye->setLookAtTargetStateManual(true, spot);
        seconds(0.5f);
        if (!arms->isAimingWeapons()) arms->inputStartOrStopAimWeapon(true);
        seconds(1);
        if (!staysLocked) eye->setLookAtTargetStateManual(false, {}), seconds(0.1f);
    }

    /// What one shot takes from him.
    float shoot() {
        health& his = *foe->get<health>();
        his.healthAmount = his.maxHealthAmount = 10000;
        gun().weaponSettings.clipSize = std::max(gun().weaponSettings.clipSize, 2);
        arms->shootWeapon(true), frames(2), arms->shootWeapon(false);
        seconds(0.8f);
        return 10000 - his.healthAmount;
    }

    /// Two shots at each distance, with the lock and by hand.
    void expectHits(const std::string& weaponName, std::vector<float> distances) {
        for (const postures p : {postures::standing, postures::crouching, postures::firstPerson}) {
            world().clear(true);
            meetFoe(weaponName);
            take(p);
            for (const float far : distances)
                for (const bool locked : {true, false}) {
                    foe->transform.setPosition(body->transform.position() + vector3::forward * far);
                    int hits = 0;
                    for (int i = 0; i < 2; ++i) {  // the first one staggers him
                        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, locked);
                        hits += shoot() > 0;
                    }
                    EXPECT_EQ(hits, 2) << weaponName << ", posture " << static_cast<int>(p) << ", " << far << " m, "
                                       << (locked ? "locked on" : "by hand");
                }
        }
    }

    ref<sceneObject> foe;
    ref<playerCamera> eye;
};

class aimedPistol : public aimedShots {};

class aimedRifle : public aimedShots {};

class aimedBow : public aimedShots {};

class aimedFittings : public aimedShots {};

class aimedOtherRounds : public aimedShots {};

class aimedAtRunner : public aimedShots {};

class aimedAtFace : public aimedShots {
protected:
    const std::string chest = "gravityCenter/COM/model/hips/spine/chest", head = chest + "/neck/head";

    float harm(const std::string& spot) {
        aimAt(&foe->transform.find(spot)->object().transform, false);
        return shoot();
    }
};

TEST_F(aimedPistol, hitsFromArmsLengthToAfar) { expectHits("Pistol", {0.7f, 1.1f, 3, 15, 60}); }

TEST_F(aimedPistol, hitsWhoLiesBeforeOnesFeet) {
    meetFoe("Pistol", R"(, "children": [ { "name": "shin", "localPosition": [0, 0.2, 0] } ])");
    for (const float far : {0.7f, 1.f}) {
        foe->transform.setPosition({0, 0, far});
        aimAt(&foe->transform.find("shin")->object().transform, false);
        EXPECT_GT(shoot(), 0) << far;
    }
}

TEST_F(aimedRifle, hitsFromArmsLengthToAfar) { expectHits("Rifle", {0.7f, 1.1f, 3, 15, 60}); }

/// One looks at him past one's shoulder, and the barrel ended beside him.
TEST_F(aimedRifle, hitsFromTheHipWhoStandsBeforeIt) {
    meetFoe("Rifle");
    for (const float z : {0.95f, 1.f, 1.05f, 1.1f})
        for (const float aside : {0.3f, 0.35f, 0.4f, 0.45f, 0.5f}) {
            foe->transform.setPosition(body->transform.pointToWorld({aside, 0, z}));
            for (int i = 0; i < 60; ++i) {
                const vector3 seen = eye->mainCamera->worldToViewport(foe->transform.pointToWorld({0, 1.25f, 0}));
                hands.moveMouse({(seen.x - 0.5f) * 400, (seen.y - 0.5f) * 300}), frames(1);
            }
            EXPECT_GT(shoot(), 0) << aside << " " << z;
        }
}

TEST_F(aimedBow, hitsUntilArrowsFall) { expectHits("Bow", {0.7f, 1.1f, 3, 15}); }

/// One aimed at the ground between his feet, and arrows fell short: he only had to crouch.
TEST_F(aimedBow, hitsWhoCrouches) {
    meetFoe("Bow");
    foe->get<playerController>()->setCrouchState(true);
    for (const float far : {5.f, 11.f}) {
        foe->transform.setPosition(body->transform.position() + vector3::forward * far);
        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, true);
        EXPECT_GT(shoot(), 0) << far;
    }
}

TEST_F(aimedFittings, theLauncherHitsAndTheLaserEndsOnWhomOneAimsAt) {
    meetFoe("Rifle");
    const auto fitted = weapon().getWeaponAttachmentSystem();
    weapon().enableAllAttachments();
    for (const float far : {5.f, 12.f}) {
        SCOPED_TRACE(far);
        foe->transform.setPosition(body->transform.position() + vector3::forward * far);
        for (const std::string name : {"Launcher", "Laser"})
            for (std::size_t i = 0; i < fitted->attachmentInfoList.size(); ++i)
                for (const auto& option : fitted->attachmentInfoList[i]->attachmentPlaceInfoList)
                    if (option->Name == name) fitted->setAttachmentState(true, static_cast<int>(i), 0, name);
        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, true);
        const auto beam = weapon().object().getBelow<laserAttachment>(true);
        beam->setEnabled(true), beam->laserEnabled = true;
        seconds(0.5f);
        EXPECT_NEAR(beam->laserDistance, far, 1.5f);
        health& his = *foe->get<health>();
        his.healthAmount = his.maxHealthAmount = 10000;
        arms->inputActivateSecondaryActionOnPressDown(), arms->inputActivateSecondaryActionOnPressUp();
        seconds(4);
        EXPECT_LT(his.healthAmount, 10000);
    }
}

/// He runs to and fro, 15 m away.
TEST_F(aimedAtRunner, threeOfFourShotsHit) {
    for (const std::string name : {"Pistol", "Rifle", "Marksman"}) {
        world().clear(true);
        meetFoe(name, R"(, "moveObject": { "direction": [1, 0, 0], "speed": 1.3, "moveAmount": 5 })");
        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, true);
        gun().weaponSettings.infiniteAmmo = true;
        int hits = 0;
        for (int i = 0; i < 12; ++i) hits += shoot() > 0, seconds(0.3f);
        EXPECT_GE(hits, 9) << name;
    }
}

/// A scope or the player's own settings make the mouse slow; that is no reason to lose him.
TEST_F(aimedAtRunner, theCrossStaysOnHimAtAnySensitivity) {
    meetFoe("Pistol", R"(, "moveObject": { "direction": [1, 0, 0], "speed": 1.3, "moveAmount": 5 })");
    const ref<transform> chest = &foe->get<health>()->getPlaceToShoot()->object().transform;
    aimAt(chest, true);
    eye->changeRotationSpeedValue(1, 1);
    seconds(1);
    float most = 0;
    for (int i = 0; i < 250; ++i)
        frames(1), most = std::max(most, std::fabs(eye->mainCamera->object().transform.pointToLocal(chest->position()).x));
    EXPECT_LT(most, 0.05f);
}

TEST_F(aimedAtRunner, toTheNextTheViewSwingsWithoutAJerk) {
    meetFoe("Pistol", R"(, "children": [ { "name": "next", "localPosition": [-7, 1.3, 0] } ])");
    aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, true);
    const transform& lens = eye->mainCamera->object().transform;
    const vector3 before = lens.forward();
    eye->setLookAtTargetStateManual(true, &foe->transform.find("next")->object().transform);
    float fastest = 0;
    for (int i = 0; i < 50; ++i) {
        const vector3 last = lens.forward();
        frames(1);
        fastest = std::max(fastest, angleBetween(last, lens.forward()));
    }
    EXPECT_GT(angleBetween(before, lens.forward()), 18);
    EXPECT_LT(fastest, 10);
}

/// He rises to fire, and the view had to stay where it was.
TEST_F(aimedAtFace, isHitByWhoSawItFromACrouch) {
    atAllRates([&] {
        meetFoe("Pistol");
        gun().weaponSettings.useProjectileSpread = false;
        take(postures::crouching);
        eye->setLookAtTargetStateManual(true, foe->transform.find(head)), seconds(0.5f);
        eye->setLookAtTargetStateManual(false, {}), seconds(0.1f);
        const float before = foe->get<health>()->healthAmount;
        tap(keyCode::Mouse0), seconds(0.5f);
        EXPECT_LT(foe->get<health>()->healthAmount, before);
        const transform& lens = eye->mainCamera->object().transform;
        EXPECT_LT(angleBetween(lens.forward(), foe->transform.find(head)->position() - lens.position()), 0.6f) << "for the next one";
    });
}

/// He sees him over it. A power leaves his hand at once, and burst on it.
TEST_F(aimedAtFace, isHitByWhoRisesBehindHisCover) {
    for (const auto& [aims, casts] : {std::pair{false, false}, {true, false}, {false, true}}) {
        world().clear(true);
        meetFoe("Pistol");
        gun().weaponSettings.useProjectileSpread = false;
        build(R"([ { "localPosition": [0, 0.6, 1], "boxCollider": { "size": [3, 1.2, 0.5] } }, { "localPosition": [0, 0.6, 2.2], "boxCollider": { "size": [3, 1.2, 0.5] } } ])");
        if (casts) arms->drawOrKeepWeapon(false), seconds(1.5f), part<playerStatesManager>()->setPlayerModeByName("Powers"), seconds(0.5f);
        take(postures::crouching);
        eye->setLookAtTargetStateManual(true, foe->transform.find(head)), seconds(0.5f);
        eye->setLookAtTargetStateManual(false, {}), seconds(0.1f);
        if (aims) hands.press(keyCode::Mouse1), seconds(0.6f);
        for (int i = 0; i < 4; ++i) {
            foe->get<health>()->healthAmount = 100;
            tap(keyCode::Mouse0), seconds(0.5f);
            EXPECT_LT(foe->get<health>()->healthAmount, 100) << aims << casts << i;
            if (i > 0) hands.release(keyCode::Mouse1), seconds(4);
            if (i > 0) EXPECT_TRUE(body->get<playerController>()->crouching) << "he hides again " << aims << casts;
        }
    }
}

/// The key was not heard until he had landed, and the view swung by up to 60 degrees.
TEST_F(aimedAtFace, whoJumpsOutOfACrouchFiresInTheAir) {
    atAllRates([&] {
        meetFoe("Pistol");
        take(postures::crouching);
        const float pitch = eye->lookAngle.y;
        const int had = gun().weaponSettings.clipSize;
        hands.tap(keyCode::Space), seconds(0.2f);
        hands.tap(keyCode::Mouse0), seconds(0.3f);
        EXPECT_FALSE(body->get<playerController>()->playerOnGround);
        EXPECT_EQ(gun().weaponSettings.clipSize, had - 1);
        seconds(2);
        EXPECT_NEAR(eye->lookAngle.y, pitch, 0.1f);
        EXPECT_FALSE(body->get<playerController>()->crouching);
        for (const keyCode away : {keyCode::Space, keyCode::Q}) {
            take(postures::crouching);
            hands.tap(keyCode::Mouse0), seconds(0.3f), hands.tap(away), seconds(3);
            EXPECT_FALSE(body->get<playerController>()->crouching) << "he has left his cover with " << keyName(away);
        }
    });
}

/// The view sank to the foot of the wall, by up to 60 degrees, and there it was when he stepped out.
TEST_F(aimedAtFace, whoRisesBehindAHighWallLooksAhead) {
    meetFoe("Pistol");
    build(R"({ "localPosition": [0, 2.5, 1.5], "boxCollider": { "size": [4, 5, 0.5] } })");
    take(postures::crouching);
    eye->lookAngle.y = 0, seconds(0.5f);
    hands.press(keyCode::Mouse1), seconds(1);
    EXPECT_NEAR(eye->mainCamera->object().transform.forward().y, 0, 0.02f);
}

/// Who rose behind a trunk shot through it with what hits at once.
TEST_F(aimedAtFace, isSafeBehindATrunk) {
    meetFoe("Pistol");
    gun().weaponSettings.useRayCastShoot = true;
    build(R"({ "localPosition": [0.4, 2.5, 1.5], "capsuleCollider": { "radius": 0.3, "height": 5 } })");
    foe->transform.setPosition({0.4f, 0, 6});
    take(postures::crouching);
    const float before = foe->get<health>()->healthAmount;
    hands.tap(keyCode::Mouse0), seconds(0.5f);
    EXPECT_EQ(foe->get<health>()->healthAmount, before);
}

/// As he hid again it had risen by six to nine degrees.
TEST_F(aimedAtFace, theViewIsBackWhereItWasAfterAShotFromACrouchAtTheGround) {
    meetFoe("Pistol");
    take(postures::crouching);
    const transform& lens = eye->mainCamera->object().transform;
    for (int i = 0; i < 4; ++i) {
        hands.moveMouse({0, -15}), seconds(0.3f);
        const vector3 before = lens.forward();
        tap(keyCode::Mouse0), seconds(3);
        EXPECT_LT(angleBetween(lens.forward(), before), 1.5f) << before.y;
    }
}

/// Also when his raised forearms are nearer to where the bullet enters.
TEST_F(aimedAtFace, hurtsMoreThanInTheChestWhateverHeHolds) {
    for (const bool aims : {false, true}) {
        world().clear(true);
        meetFoe("Pistol",
                R"(, "children": [ { "name": "gravityCenter/COM/model/hips/spine/chest/weaponsPlace/weapons", "children": [ { "name": "rifle", "new": true, "template": "weapons/rifle", "IKWeaponSystem": { "weaponEnabled": true } } ] } ])");
        foe->transform.setPosition({0, 0, 8});
        if (aims)
            foe->get<playerWeaponsManager>()->drawOrKeepWeapon(true), seconds(1.5f),
                    foe->get<playerWeaponsManager>()->aimCurrentWeaponInput(), seconds(1);
        EXPECT_EQ(foe->get<playerWeaponsManager>()->isAimingWeapons(), aims);
        const float least = harm(chest);
        EXPECT_GT(least, 0);
        EXPECT_GT(harm(head), least * 1.5f);
    }
}

/// From one's eye the way to his chest leads down, in at his neck.
TEST_F(aimedAtFace, isNotWhereAShotAtTheChestEndsAtArmsLength) {
    meetFoe("Pistol");
    take(postures::firstPerson);
    foe->transform.setPosition({0, 0, 0.7f});
    const float least = harm("aimPoint");
    EXPECT_GT(least, 0);
    EXPECT_GT(harm(head), least * 1.5f);
}

/// Each shot bends him forward, and the next one follows at once.
TEST_F(aimedAtFace, isNotWhereALockAimsWhenHeStaggers) {
    meetFoe("Pistol");
    foe->transform.setPosition({0, 0, 8});
    aimAt(foe->get<health>()->getPlaceToShoot(), true);
    health& his = *foe->get<health>();
    his.healthAmount = his.maxHealthAmount = 10000;
    int hits = 0;
    for (int i = 0; i < 11; ++i) {
        const float before = his.healthAmount;
        arms->shootWeapon(true), frames(2), arms->shootWeapon(false);
        seconds(0.3f);
        hits += his.healthAmount < before;
        EXPECT_LE(before - his.healthAmount, gun().weaponSettings.projectileDamage + 0.1f);
    }
    EXPECT_GT(hits, 9);
}

/// He stayed upright in the open for good.
TEST_F(aimedShots, whoRisesFromACrouchForHisLastRoundHidesWhileHeLoads) {
    meetFoe("Pistol");
    gun().weaponSettings.clipSize = 1;
    take(postures::crouching);
    hands.tap(keyCode::Mouse0), seconds(1.5f);
    EXPECT_TRUE(gun().isWeaponReloading() && body->get<playerController>()->crouching);
}

TEST_F(aimedShots, whoLowersTheBowHasItsStringLoose) {
    meetFoe("Bow");
    const auto string = gun().object().transform.find("mesh/model/upperString");
    for (const bool inFirstPerson : {false, true}) {
        eye->changeCameraToThirdOrFirstView(inFirstPerson);
        for (const bool aims : {true, false}) {
            SCOPED_TRACE(toText(inFirstPerson) + toText(aims));
            seconds(1);
            if (aims) hands.press(keyCode::Mouse1), seconds(1);
            hands.tap(keyCode::Mouse0);
            seconds(1.5f);
            hands.release(keyCode::Mouse1);
            seconds(2);
            EXPECT_LT(angleBetween(string->localRotation() * vector3::up, vector3::up), 1);
        }
    }
}

/// Whoever a round that bursts has hit feels the blast, too, as those beside him do, and so does he when it has a fuse.
TEST_F(aimedOtherRounds, burstWhereTheyHit) {
    struct {
        const char* name;
        bool thrown;
        float fuse;
    } cases[] = {{"at once", false, 0}, {"later", false, 0.4f}, {"thrown", true, 0}, {"thrown, later", true, 0.4f}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        world().clear(true);
        meetFoe("Rifle");
        foe->transform.setPosition({0, 0, 8});
        weaponInfo& s = gun().weaponSettings;
        s.isExplosive = true;
        s.explosionRadius = 2, s.explosionDamage = 30;
        s.launchProjectile = s.useParableSpeed = c.thrown;
        s.useExplosionDelay = c.fuse > 0, s.explosionDelay = c.fuse;
        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, true);
        shoot(), seconds(0.5f);
        EXPECT_LE(foe->get<health>()->healthAmount, 10000 - 30);
    }
}

/// On a wall, what is thrown or shot in an arc falls back to it. Weightless, it flies straight.
TEST_F(aimedOtherRounds, fallAsTheirShooterDoes) {
    for (const std::string name : {"Rifle", "Bow"})
        for (const bool floats : {false, true}) {
            SCOPED_TRACE(name + toText(floats));
            world().clear(true);
            meetFoe(name);
            build(R"({ "name": "wall", "localPosition": [6, 10, 0], "boxCollider": { "size": [1, 60, 60] } })");
            if (floats) body->get<gravitySystem>()->setZeroGravityModeOnState(true);
            else body->get<gravitySystem>()->changeGravityDirectionDirectly(vector3::left, false);
            seconds(3);
            if (name == "Rifle") gun().weaponSettings.launchProjectile = gun().weaponSettings.useParableSpeed = true;
            arms->inputStartOrStopAimWeapon(true), seconds(1);
            arms->shootWeapon(true), frames(2), arms->shootWeapon(false);
            ref<projectileSystem> flight;
            for (const auto& shot : world().all<projectileSystem>())
                if (shot->isFlying()) flight = shot;
            ASSERT_TRUE(flight);
            const vector3 before = flight->getProjectileRigibody()->velocity();
            seconds(0.1f);
            const vector3 pull = flight->getProjectileRigibody()->velocity() - before;
            EXPECT_EQ(std::fabs(pull.x) > 0.1f, !floats);
            EXPECT_NEAR(pull.y, 0, 0.05f);
        }
}

TEST_F(aimedShots, aBowShootsAtEachPressFromTheHip) {
    atAllRates([&] {
        meetFoe("Bow");
        const weaponInfo& s = gun().weaponSettings;
        const int had = s.clipSize + s.remainAmmo;
        for (int i = 0; i < 4; ++i) hands.tap(keyCode::Mouse0), seconds(2.5f);
        EXPECT_EQ(s.clipSize + s.remainAmmo, had - 4);
    });
}

/// They began where the view passes his head, and that was beyond it.
TEST_F(aimedOtherRounds, areRaysThatPassNoWallOneLeansOn) {
    meetFoe("Pistol");
    gun().weaponSettings.useRayCastShoot = true;
    build(R"([ { "localPosition": [0, 4, 0.47], "boxCollider": { "size": [10, 8, 0.06] } }, { "name": "beyond", "localPosition": [0, 10, 2], "boxCollider": { "size": [20, 20, 0.5] }, "health": { "objectIsCharacter": false } } ])");
    hands.press(keyCode::W), seconds(0.5f);
    for (const float pitch : {-20.f, -40.f}) {
        eye->setLookAngleValue({0, pitch}), seconds(0.2f);
        hands.tap(keyCode::Mouse0), seconds(0.7f);
    }
    EXPECT_EQ(world().find("beyond")->get<health>()->healthAmount, 100);
}

/// Its string is the slide of a gun that also tells when it is lowered, as one with a scope does.
TEST_F(aimedShots, whoLowersAnyOtherGunHasItsSlideBack) {
    meetFoe("Bow");
    weaponInfo& s = gun().weaponSettings;
    s.playAnimationBackwardOnlyOnAim = false;
    s.clipSize = 5;
    s.startAimActionFirstPerson.clear(), s.stopAimActionFirstPerson.clear();
    eye->changeCameraToThirdOrFirstView(true);
    const auto slide = gun().object().transform.find("mesh/model/upperString");
    for (const bool aims : {true, false}) {
        SCOPED_TRACE(aims);
        seconds(1);
        if (aims) hands.press(keyCode::Mouse1), seconds(1);
        hands.tap(keyCode::Mouse0);
        seconds(0.2f);  // on its way back
        hands.release(keyCode::Mouse1);
        seconds(2);
        EXPECT_GT(angleBetween(slide->localRotation() * vector3::up, vector3::up), 30);
    }
}

/// From three or four metres it slid to his arm, and hurt half as much.
TEST_F(aimedBow, hitsWhatTheCrossIsOn) {
    meetFoe("Bow");
    gun().weaponSettings.useProjectileSpread = false;
    for (const float far : {2.f, 3.f, 4.f, 8.f}) {
        foe->transform.setPosition(body->transform.position() + vector3::forward * far);
        aimAt(&foe->get<health>()->getPlaceToShoot()->object().transform, false);
        EXPECT_EQ(shoot(), 30) << far;
    }
}

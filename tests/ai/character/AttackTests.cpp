#include "ai/character/Attack.h"
#include "ai/character/Player.h"
#include "ai/support/common/PoolManager.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"
#include "tests/support/mindScene.h"

using namespace PlixVorhalAI;

/// Somebody who shoots, and somebody 6 m before him.
class shooters : public mindScene {
protected:
    ref<ShootingAttack> gun;
    ref<Character> who, other;
    TargetInfo info;

    void aim(const std::string& with, const std::string& more = "") {
        floor(R"(, { "name": "bullet", "active": false, "layer": "Ignore Raycast", "sphereCollider": { "radius": 0.05 }, "Projectile": {} },
            { "name": "missile", "active": false, "sphereCollider": { "radius": 0.05 }, "Projectile": { "guidedMissile": true } })"
                + more);
        who = &someone("who", {0, 0, 0},
                R"(, "Attack": null, "ShootingAttack": { "damage": 40, "range": 20, "attackInterval": 0.1, "raycastShootingHitMask": ["Default",
            "Ignore Raycast"], "projectileSpawnParent": "muzzle", )"
                        + with
                        + R"( }, "Character": { "attack": "." }, "children": [ { "name": "muzzle", "new": true, "localPosition": [0, 1.3, 0] } ])");
        other = &someone("other", {0, 0, 6}, R"(, "Character": { "armor": 0 })");
        for (const auto& c : {who, other}) stopThinking(*c);
        gun = who->object().get<ShootingAttack>();
        frames(2);
        info.target = other;
        mind(*who).TargetInfo(&info);
    }

    int flying() const {
        int count = 0;
        for (const auto& p : world().all<Projectile>()) count += p->object().isActive();
        return count;
    }
};

TEST_F(shooters, hitByTheirOwnKindOfShot) {
    const std::string wall = R"(, { "name": "wall", "localPosition": [0, 1.5, 3], "boxCollider": { "size": [4, 3, 0.2] } })";

    const struct {
        const char* kind;
        const char* shot;
        bool throughWalls;
    } cases[] = {
            {"Template", "bullet", false}, {"Template", "missile", true}, {"Raycast", "bullet", false}, {"ImmediateHit", "bullet", true}};

    for (const auto& c : cases)
        for (const bool walled : {false, true}) {
            SCOPED_TRACE(std::string(c.kind) + " " + c.shot + (walled ? " behind a wall" : ""));
            aim("\"shootingWeaponType\": \"" + std::string(c.kind) + "\", \"projectileTemplate\": \"scene:" + c.shot + "\"",
                    walled ? wall : "");
            who->Attack();
            seconds(0.6f);
            EXPECT_EQ(other->Health() < 100, !walled || c.throughWalls);
            EXPECT_EQ(who->Health(), 100) << "not himself";
            EXPECT_EQ(flying(), 0) << "it is back in its pool";
            world().clear(true);
        }
}

TEST_F(shooters, loseNothingThatFliesAway) {
    aim(R"("projectileTemplate": "scene:bullet")");
    other->object().transform.setPosition({0, 30, 6});
    for (int i = 0; i < 3; ++i) {
        who->Attack();
        frames(10);
    }
    EXPECT_EQ(flying(), 3);
    other->object().transform.setPosition({0, 0, 40});
    seconds(10.5f);
    EXPECT_EQ(flying(), 0);
    who->Attack();
    EXPECT_EQ(world().all<Projectile>().size(), 1u);
    EXPECT_EQ(flying(), 1);
    gun->baseHitChance = 0;
    gun->shootingWeaponType = ShootingWeaponType::ImmediateHit;
    seconds(1);
    who->Attack();
    EXPECT_EQ(other->Health(), 100);
    gun->shootingWeaponType = ShootingWeaponType::Template;
    gun->projectileTemplate = {};
    seconds(1);
    expectLog("There's no projectile ''");
    who->Attack();
}

TEST_F(shooters, showHowHealthyTheyAre) {
    build(R"([ { "name": "farEye", "localPosition": [0, 2, 25], "camera": {} }, { "name": "eye", "localPosition": [0, 2, -20], "camera": {} } ])");
    floor();
    auto& hurt = someone("hurt", {0, 0, 0}, R"(, "Character": { "showGuiInfo": true, "health": 57.9 })");
    frames(30);
    const auto sheet = hurt.object().getBelow<CharacterGuiCanvas>(true);
    ASSERT_TRUE(sheet);
    EXPECT_FALSE(sheet->Visible());
    world().find("eye")->transform.setPosition({0, 2, -5});
    seconds(2);
    ASSERT_TRUE(sheet->Visible());
    EXPECT_GT(sheet->object().transform.forward().z, 0.9f) << "who is near can read it";
    EXPECT_EQ(sheet->healthNumberText->text(), "57/100HP");
    EXPECT_NEAR(sheet->healthImage->fillAmount(), 0.579f, 0.001f);
    hurt.Kill();
    frames(2);
    EXPECT_FALSE(sheet);
}

TEST_F(shooters, leaveThoseAloneWhoAreSwitchedOff) {
    for (const std::string kind : {"blow", "hit", "missile"}) {
        SCOPED_TRACE(kind);
        aim(kind == "missile" ? R"("projectileTemplate": "scene:missile")" : R"("shootingWeaponType": "ImmediateHit")");
        if (kind == "blow") {
            const auto fist = who->object().add<Attack>();
            fist->range = 20;
            who->CurrentAttack(fist);
        }
        if (kind == "missile") who->Attack(), frames(2);  // one is on its way
        other->object().setActive(false);
        seconds(2.5f);
        who->Attack();
        seconds(1);
        EXPECT_EQ(other->Health(), 100) << "he lies in a pool, or sleeps";
        EXPECT_EQ(flying(), 0);
        world().clear(true);
    }
}

TEST_F(shooters, drawTheirTrailFromTheMuzzle) {
    aim(R"("projectileTemplate": "scene:comet")", R"(, { "name": "trail", "active": false, "particles": {}, "ParticleEffect": {} },
        { "name": "comet", "active": false, "layer": "Ignore Raycast", "sphereCollider": { "radius": 0.05 }, "Projectile": { "trailEffect": "scene:trail" } })");
    using PlixModules::PlixCommonGameLibrary::Effects::ParticleEffect;
    who->Attack();
    for (const auto& t : world().all<ParticleEffect>()) EXPECT_LT(distance(t->object().transform.position(), {0, 1.3f, 0.2f}), 0.5f);
}

TEST_F(shooters, keepTheirTrailsApart) {
    aim(R"("projectileTemplate": "scene:comet")", R"(, { "name": "trail", "active": false, "particles": {}, "ParticleEffect": {} },
        { "name": "comet", "active": false, "layer": "Ignore Raycast", "sphereCollider": { "radius": 0.05 }, "Projectile": { "speed": 2, "trailEffect": "scene:trail" } })");
    using PlixModules::PlixCommonGameLibrary::Effects::ParticleEffect;
    who->Attack();
    seconds(1);
    world().first<ParticleEffect>()->OnDespawn();  // it has run out
    frames(1);
    who->Attack();
    frames(2);
    int trails = 0;
    for (const auto& t : world().all<ParticleEffect>())
        if (t->object().isActive()) {
            ++trails;
            EXPECT_LT(t->object().transform.position().z, 0.6f) << "with the second shot, not with the first";
        }
    EXPECT_EQ(trails, 1);
    world().destroyNow(&who->object());
    seconds(3);
    EXPECT_LT(other->Health(), 100) << "a shot outlives who has fired it";
}

TEST_F(shooters, hitEachOtherInADuel) {
    floor(R"(, { "name": "bullet", "active": false, "layer": "Ignore Raycast", "sphereCollider": { "radius": 0.05 }, "Projectile": {} })");
    const std::string his =
            R"(, "Attack": null, "ShootingAttack": { "range": 12, "attackInterval": 1, "projectileTemplate": "scene:bullet", "projectileSpawnParent": "muzzle" },
        "Character": { "attack": ".", "maxHealth": 1000, "health": 1000 }, "children": [ { "name": "muzzle", "new": true, "localPosition": [0, 1.3, 0] } ])";
    auto &red = someone("red", {0, 0, 0}, of("reds") + his), &blue = someone("blue", {0, 0, 8}, of("blues") + his);
    blue.object().transform.setEulerAngles({0, 180, 0});
    seconds(8);
    EXPECT_LT(red.Health(), 1000);
    EXPECT_LT(blue.Health(), 1000);
    EXPECT_LE(flying(), 2) << "they fire at the same moment, and their shots pass each other";
}

TEST_F(shooters, shootAsQuicklyAsTheyCan) {
    floor();
    someone("red", {0, 0, 0},
            of("reds") + R"(, "Attack": null, "ShootingAttack": { "attackInterval": 0.15, "shootingWeaponType": "ImmediateHit" })");
    auto& blue = someone("blue", {0, 0, 6}, of("blues") + R"(, "Character": { "armor": 0, "health": 10000, "maxHealth": 10000 })");
    mind(blue).object().transform.find("mind")->object().setActive(false);
    seconds(5);
    EXPECT_LT(blue.Health(), 10000 - 10 * 20);
}

TEST_F(shooters, pushNobodyAwayWithAGuidedMissile) {
    aim(R"("projectileTemplate": "scene:missile")");
    who->Attack();
    seconds(2);
    EXPECT_LT(other->Health(), 100);
    EXPECT_LT(distance(other->object().transform.position(), {0, 0, 6}), 1);
}

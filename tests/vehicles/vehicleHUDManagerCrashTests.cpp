#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "tests/vehicles/vehicleScene.h"

class crashes : public vehicleScene {};

TEST_F(crashes, whoeverIsRunOverIsHurtAndStopsNoCar) {
    const struct {
        const char *who, *more;
        bool falls;
        // nobody of the last kind gets up again
    } people[] = {{"npc/civilian", "", true}, {"graphs/character", R"(, "children": [ { "name": "mind", "active": false } ])", false}};

    for (const auto& [who, more, falls] : people) {
        SCOPED_TRACE(who);
        world().clear(true);
        makeVehicle("car",
                R"({ "template": "managers/factions" }, { "template": "managers/minds" }, { "name": "him", "template": ")"
                        + std::string(who) + "\"" + more + " }");
        getIn(), seconds(2);
        const auto his = world().find("him")->getBelow<health>();
        his->object().transform.setPosition({2.2f, 0.05f, 12});
        const float before = his->healthAmount;
        hub->minVelocityToDamageCollision = 3;
        const float whole = hub->healthAmount;
        bool fell = false;
        hands.press(keyCode::W);
        for (int i = 0; i < 150; ++i) {
            frames(1);
            const auto limbs = his->object().get<ragdollActivator>();
            fell = fell || (limbs && limbs->isRagdollActive());
        }
        hands.release(keyCode::W);
        EXPECT_GT(car->transform.position().z, 16);
        if (!falls) EXPECT_GT(his->object().transform.position().z, 13);  // pushed along
        EXPECT_LT(his->healthAmount, before);
        EXPECT_EQ(fell, falls);
        EXPECT_EQ(hub->healthAmount, whole) << "he is no wall";
    }
}

/// He is thrown over it, whether he survives or not. How limbs tumble is chance; so the mean counts.
TEST_F(crashes, nobodyRidesOnTheNoseOfWhatHitHim) {
    beside = 1.7f;
    for (const char* kind : {"car", "hovercraft", "board"})
        for (const float healthAmount : {100.f, 1.f}) {
            SCOPED_TRACE(kind + (" " + toText(healthAmount)));
            int before = 0;  // frames in which he is ahead: still, or since he has turned it round
            for (const float x : {1.3f, 1.5f, 1.7f, 1.9f, 2.1f}) {
                world().clear(true);
                makeVehicle(kind,
                        R"({ "template": "managers/factions" }, { "name": "him", "template": "npc/civilian", "localPosition": [2, 0.05, 25] })");
                getIn(), seconds(2);
                const auto his = world().find("him")->getBelow<health>();
                his->healthAmount = healthAmount;
                transform& place = his->object().transform;
                const auto ahead = [&] { return place.position().z - car->transform.position().z; };
                hands.press(keyCode::W);
                while (ahead() > 4.5f) place.setPosition({x, 0.05f, 25}), frames(1);
                for (int i = 0; i < 150; ++i) frames(1), before += ahead() > 0;
                hands.release(keyCode::W);
            }
            EXPECT_LT(before / 5, 40);
        }
}

/// It is as broken as what it stands on.
TEST_F(crashes, noGunShootsOnFromAWreck) {
    makeVehicle("car", R"({ "template": "managers/factions" })", "",
            R"("children": [ { "name": "body", "children": [ { "name": "gun", "template": "npc/turret", "localPosition": [0, 1, -1.5] } ] } ])");
    const auto his = body->get<health>();
    body->transform.setPosition({2.2f, 0.05f, 12});
    seconds(4);
    ASSERT_LT(his->healthAmount, 100);
    hub->destroyVehicle();
    seconds(1);  // what was in the air has landed
    const float left = his->healthAmount;
    seconds(4);
    EXPECT_GE(his->healthAmount, left);
}

/// He came to on the ground of the sea.
TEST_F(crashes, whoIsThrownIntoTheWaterSwims) {
    makePlayer("character",
            R"({ "template": "pool", "localPosition": [0, 20, 30], "children": [ { "name": "volume", "boxCollider": { "center": [0, -7.65, 0], "size": [40, 12.7, 40] } } ] })");
    body->transform.setPosition({0, 21, 30});
    body->get<ragdollActivator>()->pushFullCharacter({0, 1, 3});
    seconds(4);
    EXPECT_TRUE(body->get<playerController>()->isSwimModeActive());
    EXPECT_GT(body->transform.position().y, 16);
}

#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "tests/vehicles/vehicleScene.h"

class crashes : public vehicleScene {};

TEST_F(crashes, whoeverIsRunOverIsHurtAndStopsNoCar) {
    const struct { const char *who, *more; bool falls; } people[] = {
        {"npc/civilian", "", true}, {"graphs/character", R"(, "children": [ { "name": "mind", "active": false } ])", false}};      // nobody of the last kind gets up again
    for (const auto& [who, more, falls] : people) {
        SCOPED_TRACE(who);
        world().clear(true);
        makeVehicle("car", R"({ "template": "managers/factions" }, { "template": "managers/minds" }, { "name": "him", "template": ")" + std::string(who) + "\"" + more + " }");
        getIn(), seconds(2);
        const auto his = world().find("him")->getBelow<health>();
        his->object().transform.setPosition({2.2f, 0.05f, 12});
        const float before = his->healthAmount;
        bool fell = false;
        hands.press(keyCode::W);
        for (int i = 0; i < 150; ++i) {
            frames(1);
            const auto limbs = his->object().get<ragdollActivator>();
            fell = fell || (limbs && limbs->isRagdollActive());
        }
        hands.release(keyCode::W);
        EXPECT_GT(car->transform.position().z, 16);
        EXPECT_GT(his->object().transform.position().z, 13);
        EXPECT_LT(his->healthAmount, before);
        EXPECT_EQ(fell, falls);
    }
}
/// He is thrown ahead or to a side, or passes below.
TEST_F(crashes, nobodyRidesOnTheNoseOfTheCarThatHitHim) {
    for (const float x : {1.8f, 2.2f, 2.6f}) {
        SCOPED_TRACE(x);
        world().clear(true);
        makeVehicle("car", R"({ "template": "managers/factions" }, { "name": "him", "template": "npc/civilian", "localPosition": [2, 0.05, 25] })");
        getIn(), seconds(2);
        transform& his = world().find("him")->getBelow<health>()->object().transform;
        const auto away = [&] { return distance(his.position(), car->transform.position()); };
        hands.press(keyCode::W);
        while (away() > 4.5f) his.setPosition({x, 0.05f, 25}), frames(1);
        seconds(3);
        hands.release(keyCode::W);
        EXPECT_GT(away(), 4);
    }
}

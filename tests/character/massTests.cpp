#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/flySystem.h"
#include "character/traversal/jetpackSystem.h"
#include "core/behaviours/addForceToObjectSystem.h"
#include "damage/applyDamage.h"
#include "tests/support/playerScene.h"
using enum keyCode;

/// Whoever moves by his own strength, or is thrown, does so as anybody else.
class everyMass : public playerScene {
protected:
    playerController& him() const { return *body->get<playerController>(); }
};

TEST_F(everyMass, movesAlike) {
    struct act {
        std::vector<keyCode> keys;
        float time;
    };

    struct way {
        const char* name;
        std::string around;
        vector3 place;
        std::function<void()> begin;
        std::vector<act> acts;
    };

    const std::string pool =
            R"({ "template": "pool", "localPosition": [0, 6, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -3.65, 0], "size": [60, 4.7, 60] } } ] })";
    const std::string block = R"({ "boxCollider": { "size": [6, 2.6, 4] }, "localPosition": [0, 1.3, 3.5] })";
    const std::string ladder =
            R"({ "boxCollider": { "size": [6, 4, 4] }, "localPosition": [0, 2, 4] }, { "template": "ladder", "localPosition": [0, 0, 2] })";
    const std::string wind =
            R"({ "name": "wind", "localRotation": [-80, 0, 0], "addForceToObjectSystem": { "forceDirection": ".", "forceAmountCharacters": 27 } })";
    const std::string pad =
            R"({ "boxCollider": { "isTrigger": true, "size": [2, 1, 2], "center": [0, 0.5, 2] }, "jumpPlatform": { "jumpForce": 10, "useWithPlayer": true } })";
    const std::string wall = R"({ "boxCollider": { "size": [1, 20, 80] }, "localPosition": [1.05, 10, 30] })";
    const way ways[] = {{"walks", "", {}, {}, {{{W}, 1}, {{W, LeftShift}, 1}}},
            {"jumps, again and to the front", "", {}, {}, {{{W, Space}, 0.1f}, {{W}, 0.4f}, {{Space}, 0.1f}, {{}, 0.2f}}},
            {"jumps in first person", "", {}, [&] { tap(V), seconds(0.5f); }, {{{W, Space}, 0.1f}, {{W}, 0.4f}}},
            {"dashes through the air", "", {0, 20, 0}, [&] { him().inputAirDash(); }, {{{}, 0.5f}}},
            {"falls", "", {0, 20, 0}, {}, {{{}, 1}}}, {"falls slowly", "", {0, 30, 0}, {}, {{{Space}, 1}}},
            {"swims", pool, {0, 6.3f, 0}, {}, {{{}, 4}, {{W}, 2}}}, {"dives", pool, {0, 6.3f, 0}, {}, {{{}, 4}, {{C, W}, 1}}},
            {"leaps out of the water", pool, {0, 6.3f, 0}, {}, {{{}, 4}, {{Space}, 0.15f}}},
            {"flies", "", {}, [&] { part<flySystem>()->enableOrDisableFlyingMode(true); }, {{{Space}, 1}, {{W}, 1}, {{}, 0.5f}}},
            {"flies with a jetpack", "", {}, [&] { part<jetpackSystem>()->enableOrDisableJetpack(true); }, {{{Space, W}, 1.5f}}},
            {"glides", "", {0, 40, 0}, {}, {{{Space, W}, 2}}}, {"climbs a ladder", ladder, {}, {}, {{{W}, 2}}},
            {"climbs an edge", block, {0, 0, 1.1f}, {}, {{{Space}, 0.1f}, {{}, 1}, {{W}, 2}}},
            {"jumps off an edge", block, {0, 0, 1.1f}, {}, {{{Space}, 0.1f}, {{}, 1}, {{Space}, 0.1f}, {{}, 0.2f}}},
            {"runs along a wall", wall, {}, {}, {{{W}, 0.5f}, {{W, Space}, 0.1f}, {{W}, 0.7f}}},
            {"floats", "", {}, [&] { him().gravityManager->setZeroGravityModeOnState(true); }, {{{Space, W}, 1}}},
            {"floats freely", "", {}, [&] { him().gravityManager->setfreeFloatingModeOnState(true); }, {{{Space, W}, 1}}},
            {"flies to a surface", R"({ "boxCollider": { "size": [90, 90, 1] }, "localPosition": [0, 0, 60] })", {},
                    [&] { tap(F), seconds(1.5f), tap(F); }, {{{}, 1}}},
            {"is carried by the wind", wind, {0, 9, 0}, [&] { world().find("wind")->get<addForceToObjectSystem>()->addNewObject(body); },
                    {{{}, 1}}},
            {"is thrown by a pad", pad, {}, {}, {{{W}, 1}}},
            {"is thrown out of a seat", "", {}, [&] { him().ejectPlayerFromVehicle(8); }, {{{}, 0.5f}}},
            {"is blown away", "", {},
                    [&] {
                        applyDamage::setExplosion({.explosionPosition = {0, 0, 1},
                                .explosionRadius = 4,
                                .isExplosive = true,
                                .pushCharacters = true,
                                .explosionForce = 9});
                    },
                    {{{}, 0.5f}}}};
    for (const way& w : ways) {
        std::vector<vector3> places;
        for (const float mass : {1.f, 70.f, 300.f}) {
            SCOPED_TRACE(std::string(w.name) + " with " + toText(mass) + " kg");
            world().clear(true);
            const std::string place = toText(w.place.x) + ", " + toText(w.place.y + 0.05f) + ", " + toText(w.place.z);
            makePlayer("character", w.around,
                    R"("localPosition": [)" + place + R"(], "children": [ { "name": "body", "rigidBody": { "mass": )" + toText(mass)
                            + " } } ]");
            seconds(0.3f);
            if (w.begin) w.begin();
            vector3 before, here = body->transform.position();
            for (std::size_t i = 0; i < w.acts.size(); ++i) {
                hold(w.acts[i].keys, w.acts[i].time);
                before = std::exchange(here, body->transform.position());
                if (i == places.size()) places.push_back(here);
                EXPECT_LT(distance(here, places[i]), 0.1f) << i;
            }
            EXPECT_GT(distance(here, before), 0.4f);
            seconds(0.5f);  // his keys are up for the next one
        }
    }
}

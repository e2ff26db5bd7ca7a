#include "core/playerSphereModeSystem.h"
#include "tests/vehicles/vehicleScene.h"

/// A player who turns into a ball that he drives as a vehicle.
class drivenSphere : public vehicleScene {};

TEST_F(drivenSphere, isThereAgainHoweverTheLastOneEnded) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "playerSphereModeSystem": { "vehicleInfoList": [ { "Name": "Sphere", "vehicleTemplate": "template:vehicles/ball" } ] } } ])");
    seconds(1);
    playerSphereModeSystem& mode = *body->get<playerSphereModeSystem>();
    const std::pair<const char*, std::function<void()>> ends[] = {{"he says so", [&] { mode.toggleSphereModeActiveState(); }},
            {"he gets out", [&] { tap(keyCode::E); }}, {"it blows up", [&] { hub->destroyVehicle(); }},
            {"it is gone at once", [&] { hub->destroyVehicleAtOnce(); }},
            {"he says so again", [&] { mode.toggleSphereModeActiveState(); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        mode.toggleSphereModeActiveState();
        seconds(0.5f);
        ASSERT_TRUE(mode.usingSphereMode);
        hub = mode.vehicleManager;
        car = &hub->object();
        const vector3 before = car->transform.position();
        hold({keyCode::W}, 1);
        EXPECT_GT(distance(before, car->transform.position()), 2);
        end();
        seconds(5);
        EXPECT_FALSE(mode.usingSphereMode);
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
        EXPECT_TRUE(hasHisPicture());
    }
}

/// Also what one climbs into by an act.
TEST_F(drivenSphere, mayBeAnyVehicle) {
    for (const std::string kind : {"board", "bike", "car"}) {
        SCOPED_TRACE(kind);
        makePlayer("character", "",
                R"("children": [ { "name": "body", "playerSphereModeSystem": { "vehicleInfoList": [ { "Name": "Sphere", "vehicleTemplate": "template:vehicles/)"
                        + kind + R"(" } ] } } ])");
        seconds(1);
        body->get<playerSphereModeSystem>()->toggleSphereModeActiveState();
        seconds(4);
        EXPECT_TRUE(body->get<playerController>()->isPlayerDriving());
        world().clear(true);
    }
}

#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "vehicles/seats/IKDrivingSystem.h"

class worldsEdge : public testScene {};

/// Up to the corner between its sky and its side, and on with all its power.
TEST_F(worldsEdge, holdsAnAircraftAndWhoGetsOutOfIt) {
    scriptedInput hands;
    const auto hold = [&](std::initializer_list<keyCode> keys, float time, float wait = 0) {
        for (const keyCode k : keys) hands.press(k);
        seconds(time);
        for (const keyCode k : keys) hands.release(k);
        seconds(wait);
    };
    loadScene(findOrListScene("playground"));
    seconds(1);
    const auto body = world().find("players/Player 1/body"), plane = world().find("yard/roads/plane/body");
    world().find("yard/roads/plane/seats")->get<IKDrivingSystem>()->setDriverExternally(body);
    seconds(2);
    hold({keyCode::F}, 0.1f, 6);
    hold({keyCode::S}, 1, 2);
    hold({keyCode::LeftShift, keyCode::Mouse0}, 2);
    hold({keyCode::D}, 2, 2);
    const vector3 place = plane->transform.position();
    EXPECT_GT(place.x, 140);
    EXPECT_LT(place.x, 160);
    EXPECT_LT(place.y, 61);
    hold({keyCode::E}, 0.1f, 6);
    EXPECT_GT(body->transform.position().y, -1);
}

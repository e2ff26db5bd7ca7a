#include "platform/ui/uiRect.h"
#include "tests/vehicles/vehicleScene.h"
#include "world/map/mapSystem.h"

class compass : public vehicleScene {};

TEST_F(compass, turnsWithWhatOneDrives) {
    makeVehicle("car",
            R"({ "name": "north", "localPosition": [0, 0, 9000] }, { "name": "sheet", "canvas": {}, "children": [ { "name": "needle", "uiRect": {} } ] })");
    const auto map = part<mapSystem>();
    const auto needle = map->addCompassIcon(world().find("north"), world().find("sheet/needle"), 0, false)->iconRectTransform;
    const auto look = [&] {
        map->updateCompassIcons();
        return needle->anchoredPosition().x / map->compassScale;
    };
    EXPECT_NEAR(look(), 0, 2);
    getIn();
    seconds(1);
    EXPECT_NEAR(look(), 0, 5);
    hold({keyCode::W, keyCode::D}, 3);
    seconds(1);
    const vector3 ahead = car->transform.forward();
    const float turned = std::atan2(ahead.x, ahead.z) * radiansToDegrees;
    EXPECT_GT(std::fabs(turned), 30);
    EXPECT_NEAR(look(), -turned, 25);  // its camera follows a little later
}

/// One may be found on the way, or break.
TEST_F(compass, canBeSwitchedOnLater) {
    makePlayer();
    const auto map = part<mapSystem>();
    seconds(0.5f);
    map->setCompassEnabledState(true);
    part<playerCamera>()->playerCameraTransform->setEulerAngles({0, 90, 0});
    seconds(0.5f);
    EXPECT_TRUE(map->compassWindow->object().isActiveInScene());
    EXPECT_NEAR(map->north->anchoredPosition().x, -90 * map->compassScale, 3);
    map->setCompassEnabledState(false);
    EXPECT_FALSE(map->compassWindow->object().isActiveInScene());
}

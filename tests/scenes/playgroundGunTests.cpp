#include "damage/health.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"

class gunStall : public testScene {};

/// A whole shot in the game: plate, trigger, flight, hit, damage; and nobody is hurt who stands behind the gun.
TEST_F(gunStall, firesAtTheDummyWhileOneStandsOnItsPlate) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto dummy = world().find("yard/harm/dummy")->get<health>();
    const auto& player = world().find("players/Player 1/body")->transform;
    player.object().transform.setPosition(world().find("yard/harm/gun/plate")->transform.position() + vector3{0, 0.1f, 0});
    for (int i = 0; i < 100 && !dummy->isDead(); ++i) frames(1);
    EXPECT_TRUE(dummy->isDead());
    EXPECT_FLOAT_EQ(player.object().get<health>()->healthAmount, 100);
}

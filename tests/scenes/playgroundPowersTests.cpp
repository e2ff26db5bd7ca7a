#include "camera/playerCamera.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"

/// What powers are for in the playground, played by a player's hands.
class placeOfPowers : public playerScene {
protected:
    void standAt(vector3 place) {
        makePlayer("character", R"({ "name": "place", "template": "playground/powers" }, { "template": "slowMotion" })");
        body->transform.setPose(place, rotation::fromEuler(0, 180, 0));
        seconds(0.5f);
        eye = part<playerCamera>()->getCameraTransform();
    }
    void lookAt(vector3 point) {
        for (int i = 0; i < 60; ++i) {
            const vector3 seen = normalized(eye->pointToLocal(point));
            const float side = seen.z > 0.3f ? seen.x / seen.z : signOf(seen.x), height = seen.z > 0.3f ? seen.y / seen.z : 0;
            hands.moveMouse({clamp(side * 100, -30, 30), clamp(height * 100, -30, 30)});
            frames(1);
        }
    }
    static vector3 placeOf(const char* path) { return world().find(std::string("place/") + path)->transform.position(); }
    ref<transform> eye;
};

TEST_F(placeOfPowers, theHookLeadsOnToTheTower) {
    standAt({-5.9f, 0.05f, 2});
    lookAt(placeOf("tower/low"));
    tap(keyCode::LeftAlt);
    hold({keyCode::W}, 1.5f);
    EXPECT_GT(body->transform.position().y, 5.9f);
}
TEST_F(placeOfPowers, whatLiesInTheRoomFallsAside) {
    standAt({-4.1f, 0.05f, 5});
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    tap(keyCode::Alpha6);
    hands.press(keyCode::Mouse1);
    lookAt(placeOf("room/left") + vector3(-0.05f, 0.3f, 0.6f));
    const float before = placeOf("room/yellow").x;
    tap(keyCode::Mouse0);
    seconds(1);
    EXPECT_GT(placeOf("room/yellow").x, before + 0.4f);
}

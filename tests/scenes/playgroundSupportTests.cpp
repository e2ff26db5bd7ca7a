#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "tests/support/playerScene.h"

class behindTheScenes : public playerScene {
protected:
    static int awake(std::string_view name) {
        int count = 0;
        for (const auto& s : world().all<soundSource>()) count += s->object().name.starts_with(name);
        return count;
    }
};

/// A newcomer walks up and rings three times; then the scene begins anew.
TEST_F(behindTheScenes, theBellLetsBallsThroughTheGateAndTheyComeBack) {
    for (int scene = 0; scene < 2; ++scene) {
        makePlayer("character", R"({ "name": "support", "template": "playground/support", "localPosition": [0, 0, 0] })");
        body->transform.setPosition({-1.9f, 0.05f, 1.2f});
        seconds(1);
        const auto leaf = world().find("support/chute/slope/gate/leaf");
        const float closed = leaf->transform.localPosition().y;
        for (int i = 0; i < 3; ++i) {
            tap(keyCode::E);
            EXPECT_GT(awake("AudioSource"), 0) << "it rings";
            seconds(0.7f);
        }
        EXPECT_EQ(awake("ball"), 3);
        bool opened = false;
        for (int i = 0; i < 100; ++i) {
            frames(2);
            opened = opened || leaf->transform.localPosition().y > closed + 0.3f;
        }
        EXPECT_TRUE(opened);
        seconds(6);
        EXPECT_EQ(awake("ball") + awake("AudioSource"), 0) << "all are back in their pools";
        EXPECT_NEAR(leaf->transform.localPosition().y, closed, 0.02f);
        for (const auto& p : world().all<particles>()) EXPECT_FALSE(p->object().name.starts_with("bellSparks"));
        tap(keyCode::E);
        frames(3);
        EXPECT_EQ(awake("ball"), 1);
        world().clear();  // with one still on its way
    }
}

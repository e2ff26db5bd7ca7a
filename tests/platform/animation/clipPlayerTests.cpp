#include "platform/animation/animationClip.h"
#include "platform/animation/clipPlayer.h"
#include "tests/support/animated.h"
#include "tests/support/testScene.h"

class clipPlayers : public testScene {
protected:
    /// A door whose leaf moves by 2 to the side in one second.
    ref<clipPlayer> door() {
        open_.parts = {{"leaf", {{0, {}, {}, vector3::one}, {1, {2, 0, 0}, {0, 90, 0}, vector3::one}}}};
        open_.calls = {{0.5f, "tell", "half"}};
        const auto o = world().create("door");
        world().create("leaf", o)->transform.setLocalPosition({0, 1, 0});
        o->add<puppeteer>();
        const auto p = o->add<clipPlayer>();
        p->clips = {&open_};
        return p;
    }

    animationClip open_;  // made by code, it has no name
};

TEST_F(clipPlayers, stopAtEitherEnd) {
    const auto p = door();
    const auto leaf = p->object().transform.child(0);
    p->play("");
    seconds(0.5f);
    EXPECT_TRUE(p->isPlaying() && p->isPlaying(""));
    EXPECT_LT(distance(leaf->localPosition(), {1, 1, 0}), 0.1f);
    seconds(0.6f);
    EXPECT_FALSE(p->isPlaying());
    EXPECT_LT(distance(leaf->localPosition(), {2, 1, 0}), 0.001f);
    EXPECT_NEAR(leaf->localEulerAngles().y, 90, 0.1f);

    p->setSpeed("", -1);  // back from its end
    p->setTime("", p->length(""));
    p->play("");
    seconds(0.3f);
    EXPECT_TRUE(p->isPlaying(""));
    p->setSpeed("", 1);  // turned round on the way
    p->crossFade("");
    seconds(0.1f);
    EXPECT_NEAR(p->normalizedTime(""), 0.8f, 0.03f);
    p->setSpeed("", -1);
    seconds(1);
    EXPECT_FALSE(p->isPlaying());
    EXPECT_LT(distance(leaf->localPosition(), {0, 1, 0}), 0.001f);
    EXPECT_EQ(p->object().get<puppeteer>()->told, "half half ");
}

TEST_F(clipPlayers, callWhatLiesAtEitherEnd) {
    const auto p = door();
    open_.calls = {{0, "tell", "begins"}, {1, "tell", "ends"}};
    p->play("");
    gameTime().longestCatchUp = 0.25f;
    for (int i = 0; i < 6; ++i) world().runFrame(0.25f);  // comes to lie on the end itself
    EXPECT_EQ(p->object().get<puppeteer>()->told, "begins ends ");
}

TEST_F(clipPlayers, skipWhatTheyDoNotHave) {
    const auto p = door();
    p->play("slam");
    p->setSpeed("slam", 3);
    frames(2);
    EXPECT_FALSE(p->isPlaying() || p->isPlaying("slam") || p->hasClip("slam"));
    EXPECT_EQ(p->length("slam"), 0);
}

TEST_F(clipPlayers, callNobodyForAClipThatWasReplaced) {
    const auto p = door();
    open_.calls = {{1, "tell", "open"}};
    const auto slam = asset::make<animationClip>("slam");
    p->clips.push_back(slam);
    p->play("");
    seconds(0.99f);  // the next frame would be its last
    p->play("slam");
    EXPECT_FALSE(p->isPlaying(""));
    EXPECT_TRUE(p->isPlaying("slam"));
    frames(3);
    EXPECT_EQ(p->object().get<puppeteer>()->told, "");
    asset::discard(slam);
}

/// What only spins can be carried elsewhere, what only slides can be turned.
TEST_F(clipPlayers, leaveToOthersWhatTheirClipDoesNotChange) {
    const auto p = door();
    const auto leaf = p->object().transform.child(0);
    open_.parts[0].keys[1].position = {};
    p->play("");
    frames(3);
    leaf->setLocalPosition({5, 0, 0});
    seconds(1);
    EXPECT_EQ(leaf->localPosition(), (vector3{5, 0, 0}));
    EXPECT_NEAR(leaf->localEulerAngles().y, 90, 0.1f);
    open_.parts[0].keys[1] = {1, {2, 0, 0}, {}, vector3::one};
    p->play("");
    frames(3);
    leaf->setLocalRotation(rotation::fromEuler(0, 30, 0));
    seconds(1);
    EXPECT_EQ(leaf->localRotation(), rotation::fromEuler(0, 30, 0));
    EXPECT_EQ(leaf->localPosition(), (vector3{2, 1, 0}));
}

TEST_F(clipPlayers, moveAPartThatWasMadeAnew) {
    const auto p = door();
    p->play("");
    seconds(0.5f);
    world().destroyNow(&p->object().transform.child(0)->object());
    frames(3);  // there is none for a while
    world().create("leaf", &p->object())->transform.setLocalPosition({0, 3, 0});
    seconds(1);
    EXPECT_EQ(p->object().transform.child(0)->localPosition(), (vector3{2, 3, 0}));
}

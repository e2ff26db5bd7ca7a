#include "tests/platform/physics/physicsScene.h"
#include "tests/support/puppet.h"

/// What stands on things that the game moves, as players see it: in every frame, at any frame rate.
class carrying : public physicsScene {
protected:
    /// The greatest distance between the places, in the platform's frame, at which something was seen.
    class track {
    public:
        void see(const component& who, const component& platform) {
            const vector3 place = platform.object().transform.pointToLocal(placeOf(who));
            low = vector3{std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
            high = vector3{std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
        }

        float length() const { return distance(low, high); }

    private:
        vector3 low{1e9f, 1e9f, 1e9f}, high{-1e9f, -1e9f, -1e9f};
    };

    void move(const component& what, callbackKind when, std::function<void(transform&, float time)> how) {
        const auto start = gameTime().time;
        what.object().add<puppet>()->at(when,
                [&t = what.object().transform, how, start] { how(t, static_cast<float>(gameTime().time - start)); });
    }
};

TEST_F(carrying, whoeverStandsOnAPlatformStaysThereInEveryFrame) {
    const struct {
        const char* name;
        std::function<void(transform&, float)> go;
    } ways[] = {{"to and fro",
                        [](transform& t, float time) {
                            t.setPosition({6 * std::sin(time), 0, 0});
                        }},
            {"up and down",
                    [](transform& t, float time) {
                        t.setPosition({0, 3 * std::sin(time), 0});
                    }},
            {"in jerks",
                    [](transform& t, float time) {
                        t.move(vector3{std::fmod(time, 2.f) < 1 ? 4.f : -4.f, 0, 1} * frameTime());
                    }},
            {"round", [](transform& t, float) {
                 t.turn({0, 60 * frameTime(), 0});
             }}};

    for (const auto& way : ways)
        for (const callbackKind when : {callbackKind::frame, callbackKind::step})
            for (const bool hasBody : {true, false}) {
                SCOPED_TRACE(std::string(way.name) + (when == callbackKind::frame ? " in frames" : " in steps")
                        + (hasBody ? "" : ", without a body"));
                atAllRates([&] {
                    const auto platform = box("platform", {}, {6, 1, 6});
                    if (hasBody) free(platform)->setKinematic(true);
                    const auto crate = free(box("crate", {2, 1, 0})), upper = free(box("upper", {2, 2, 0}));
                    const auto character = free(capsule("character", {-2, 1.5f, 0}));
                    character->setFreezeRotation(true);
                    move(*character, callbackKind::step, [&](transform&, float) { character->setVelocity({}); });  // it wants to stand
                    seconds(0.5f);
                    move(*platform, when, way.go);
                    track crates, uppers, characters;
                    for (int i = 0; i < 300; ++i) {
                        frames(1);
                        crates.see(*crate, *platform);
                        uppers.see(*upper, *platform);
                        characters.see(*character, *platform);
                    }
                    EXPECT_LT(crates.length(), 0.01f);
                    EXPECT_LT(uppers.length(), 0.01f);
                    EXPECT_LT(characters.length(), 0.01f);
                });
            }
}

TEST_F(carrying, whoJumpsOffKeepsItsSpeedAndWhoLandsSlidesToAHalt) {
    atAllRates([&] {
        const auto train = box("train", {}, {60, 1, 6});
        free(train)->setKinematic(true);
        const auto jumper = free(ball("jumper", {-20, 1, 0})), lander = free(box("lander", {10, 2.5f, 0}));
        jumper->setFreezeRotation(true);
        move(*train, callbackKind::frame, [](transform& t, float) { t.move({5 * frameTime(), 0, 0}); });
        seconds(1);
        const float before = placeOf(*jumper).x - placeOf(*train).x;
        jumper->addForce({0, 4, 0}, forceMode::velocityChange);
        seconds(0.4f);
        EXPECT_GT(placeOf(*jumper).y, 1.5f);
        EXPECT_NEAR(jumper->velocity().x, 5, 0.1f);
        seconds(1);
        EXPECT_NEAR(placeOf(*jumper).y, 1, 0.01f);
        EXPECT_NEAR(placeOf(*jumper).x - placeOf(*train).x, before, 0.2f);

        EXPECT_LT(placeOf(*lander).x - placeOf(*train).x, 9);  // it fell straight down
        EXPECT_NEAR(lander->velocity().x, 0, 0.01f);
        train->setEnabled(false);
        seconds(0.1f);
        EXPECT_NEAR(lander->velocity().x, 5, 0.1f);
    });
}

TEST_F(carrying, aWallHoldsBackWhoRidesAgainstIt) {
    atAllRates([&] {
        const auto belt = box("belt", {}, {60, 1, 6});
        free(belt)->setKinematic(true);
        box("wall", {3, 2, 0}, {1, 2, 6});
        const auto crate = free(box("crate", {0, 1, 0}));
        move(*belt, callbackKind::frame, [](transform& t, float) { t.move({2 * frameTime(), 0, 0}); });
        seconds(2);
        float least = 9, most = 0;
        for (int i = 0; i < 200; ++i) {
            frames(1);
            least = std::min(least, placeOf(*crate).x), most = std::max(most, placeOf(*crate).x);
        }
        EXPECT_NEAR(most, 2, 0.05f);
        EXPECT_LT(most - least, 0.03f);
    });
}

TEST_F(carrying, whatStandsBesideOrBelowIsPushedButNotTakenAlong) {
    atAllRates([&] {
        floor();
        const auto wall = box("wall", {0, 1, 0}, {1, 2, 6});
        free(wall)->setKinematic(true);
        const auto crate = free(box("crate", {1.05f, 0.5f, 0}));
        seconds(0.5f);
        move(*wall, callbackKind::frame, [](transform& t, float time) { t.move({(time < 1 ? 2.f : -2.f) * frameTime(), 0, 0}); });
        seconds(1);
        EXPECT_NEAR(placeOf(*crate).x, 3.05f, 0.15f);
        seconds(1);
        EXPECT_GT(placeOf(*crate).x, 2.9f);
        EXPECT_LT(placeOf(*wall).x, 0.1f);
    });
}

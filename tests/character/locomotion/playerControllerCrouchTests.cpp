#include "camera/playerCamera.h"
#include "tests/character/playedCourse.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"
#include <functional>
using enum keyCode;

/// Somebody runs on a wide floor, in first person; the witness hears "start" and "end" of the slides.
class slide : public characterScene {
protected:
    void run() {
        makeBox({0, -0.5f, 0}, {120, 1, 120});
        makeCharacter();
        heard = character->object().add<witness>();
        character->crouchSlidingEnabled = character->crouchSlidingOnAirEnabled = character->getUpAfterCrouchSlidingEnd = true;
        character->eventOnCrouchSlidingStart.bindWithArgument(heard, "hear", anyValue(std::string("start")));
        character->eventOnCrouchSlidingEnd.bindWithArgument(heard, "hear", anyValue(std::string("end")));
        seconds(0.5f);
        character->running = true;
        go({0, 0, 1});
        seconds(0.5f);
    }

    bool isLow() const { return character->currentHeight < 1.5f; }

    ref<witness> heard;
};

TEST_F(slide, isQuickAtFirst) {
    atAllRates([&] {
        run();
        EXPECT_NEAR(character->currentVelocity.z, 7, 0.3f);
        character->crouch();
        seconds(0.2f);
        EXPECT_TRUE(character->crouchSlidingActive);
        EXPECT_NEAR(character->currentVelocity.z, 9, 0.3f);
        seconds(0.6f);
        EXPECT_LT(character->currentVelocity.z, 8.7f);
        EXPECT_TRUE(character->isCrouching());
    });
}

TEST_F(slide, beginsAndEndsOnce) {
    const std::pair<const char*, std::function<void()>> stories[] = {{"its time passes", [&] { character->crouch(); }},
            {"its time passes under a low roof",
                    [&] {
                        makeBox(position() + vector3{0, 1.4f, 30}, {4, 0.3f, 58}), seconds(0.3f), character->crouch();
                    }},
            {"it jumps", [&] { character->crouch(), seconds(0.3f), character->activateJump(); }},
            {"the run ends", [&] { character->crouch(), seconds(0.3f), character->setRunnningState(false); }},
            {"who hears of its end stops the run",
                    [&] {
                        character->eventOnCrouchSlidingEnd.bindWithArgument(character, "setRunnningState", anyValue(false));
                        character->crouch();
                    }},
            {"it begins in the air", [&] { character->activateJump(), seconds(0.2f), character->crouch(); }},
            {"it ends there too",
                    [&] { character->activateJump(), seconds(0.2f), character->crouch(), seconds(0.2f), character->crouch(); }},
            {"it ends there under a roof", [&] {
                 character->activateJump(), seconds(0.2f), character->crouch();
                 const auto roof = makeBox(position() + vector3{0, 1.5f, 0}, {4, 0.3f, 4});
                 character->crouch();
                 world().destroyNow(roof);
             }}};
    for (const auto& [what, happens] : stories) {
        SCOPED_TRACE(what);
        atAllRates([&, &happens = happens] {
            run();
            happens();
            seconds(3);
            EXPECT_EQ(heard->heard, "start end");
            EXPECT_TRUE(character->playerOnGround);
            EXPECT_FALSE(character->crouchSlidingActive);
            EXPECT_EQ(character->isCrouching(), isLow());
        });
    }
}

TEST_F(playedCourse, isLowExactlyWhileItCrouches) {
    struct {
        const char* what;
        std::vector<std::pair<keyCode, float>> keys;
        bool low;
    } stories[] = {{"a jump in first person, then a step down crouching", {{V, 1}, {Space, 1.5f}, {V, 1}, {C, 0.5f}}, true},
            {"a jump from a crouch", {{C, 0.5f}, {Space, 1.5f}}, false},
            {"a jump from a crouch into the other view", {{C, 0.5f}, {Space, 0.1f}, {V, 1}}, false}};

    for (const auto& story : stories) {
        SCOPED_TRACE(story.what);
        beginOnPlain();
        for (const auto& [key, time] : story.keys) tap(key), play(time);
        body().setPosition(body().position() + vector3{0, 0.5f, 0});
        play(1);
        EXPECT_EQ(player().crouching, story.low);
        EXPECT_EQ(player().currentHeight < 1.5f, story.low);
    }
}

TEST_F(playedCourse, whoCrouchesGetsUpTheSameSlopesAndSteps) {
    const char* slope = R"({ "localPosition": [0, 100, -3], "localRotation": [45, 0, 0], "localScale": [6, 0.1, 9], "boxCollider": {} })";
    const char* stairs =
            R"([ { "localPosition": [0, 100, -6], "localScale": [6, 0.6, 6], "boxCollider": {} }, { "localPosition": [0, 100, -6.4], "localScale": [6, 1.2, 6], "boxCollider": {} } ])";
    for (const char* what : {slope, stairs})
        for (const bool low : {false, true}) {
            beginOnPlain();
            build(what);
            if (low) tap(C);
            hold({W}, low ? 2.8f : 1);
            EXPECT_GT(gone().y, 0.5f) << (low ? "crouched: " : "upright: ") << what;
        }
}

TEST_F(playedCourse, aSlideSeenFromOutsideEnds) {
    beginOnPlain();
    tap(V);
    play(0.5f);
    hands.press(W), hands.press(LeftShift);
    play(1);
    tap(C);
    ASSERT_TRUE(player().crouchSlidingActive);
    tap(V);
    play(2);
    EXPECT_FALSE(player().crouchSlidingActive);
    EXPECT_FALSE(player().crouching);  // as at the end of any slide
}

TEST_F(playedCourse, seenFromTheSideAStickHeldAcrossMakesNobodyDuck) {
    beginOnPlain();
    rig().lockedMainCameraTransform = &world().create("fixed camera")->transform;
    player().setLockedCameraState(true, false, false);
    rig().originalLockedCameraPivotPosition = body().position();
    rig().moveInXAxisOn2_5d = player().crouchVerticalInput2_5dEnabled = true;
    player().set3dOr2_5dWorldType(false);
    hands.connectGamepad();
    play(1);
    for (const float down : {0.05f, 0.9f}) {
        hands.setAxis("Horizontal X1", 0.9f);
        hands.setAxis("Vertical Y1", -down);
        play(0.5f);
        EXPECT_GT(player().horizontalInput, 0.5f);
        EXPECT_EQ(player().crouching, down > 0.5f) << down;
    }
}

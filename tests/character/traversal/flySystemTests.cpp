#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "tests/character/traversal/inAir.h"
using enum keyCode;

class flying : public inAir {
protected:
    void fly(float framesPerSecond = 60, bool firstPerson = false) {
        drop(40, framesPerSecond, firstPerson);
        flight().enableOrDisableFlyingMode(true);
        play(4);  // long enough for a body at rest to fall asleep
    }

    float lean() const { return toEuler(flight().COM->localRotation()).x; }
};

TEST_F(flying, heFliesWhereTheCameraLooksAndStopsByHimself) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            fly(rate, firstPerson);
            EXPECT_LT(length(velocity()), 0.2f);
            rig().lookAngle.y = 40;
            hands.press(W);
            play(2);
            EXPECT_NEAR(length(velocity()), 12.5f, 0.7f);
            EXPECT_LT(angleBetween(velocity(), flight().mainCameraTransform->forward()), 3);
            if (!firstPerson) EXPECT_NEAR(lean(), 30, 2);
            hands.press(LeftShift);
            play(1);
            EXPECT_GT(length(velocity()), 19);
            EXPECT_EQ(player().currentAirSpeed, 2);
            hands.release(LeftShift);
            hands.release(W);
            play(1.5f);
            EXPECT_LT(length(velocity()), 0.2f);
            hold({Space}, 1);
            EXPECT_GT(velocity().y, 5);
            hold({C}, 1.5f);
            EXPECT_LT(velocity().y, -5);
            flight().enableOrDisableFlyingMode(false);
            play(0.3f);
            expectFree();
            EXPECT_EQ(flight().COM->localRotation(), rotation());
        }
}

TEST_F(flying, heFacesTheWayOfTheViewWhereverHeFlies) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const keyCode key : {S, D}) {
            SCOPED_TRACE(toText(rate) + (key == S ? " back" : " aside"));
            fly(rate);
            hold({key}, 2);
            EXPECT_LT(angleBetween(body().forward(), flight().playerCameraTransform->forward()), 2);
        }
}

TEST_F(flying, whateverEndsItLeavesHimUpright) {
    struct {
        const char* what;
        std::function<void()> happens;
    } const cases[] = {{"a full reset", [&] { player().object().get<playerStatesManager>()->checkPlayerStates(); }},
            {"the sail", [&] { sail().enableOrDisableParagliderMode(true), sail().enableOrDisableParagliderMode(false); }},
            {"sleep", [&] { player().object().setActive(false); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        fly();
        rig().lookAngle.y = 40;
        hold({W, LeftShift}, 1);
        c.happens();
        play(0.4f);
        expectFree();
        EXPECT_EQ(flight().COM->localRotation(), rotation());
    }
}

TEST_F(flying, noRoofCatchesHim) {
    fly();
    const vector3 place = body().position() + body().forward() * 1.5f + vector3::up * 1.7f;
    build(R"({ "boxCollider": { "size": [4, 10, 2], "center": [0, -5, 0] } })")->transform.setPosition(place);
    play(0.5f);
    EXPECT_FALSE(part<climbLedgeSystem>().climbingLedge);
    flight().enableOrDisableFlyingMode(false);
    play(0.5f);
    EXPECT_TRUE(part<climbLedgeSystem>().climbingLedge);
}

TEST_F(flying, whoSinksToTheGroundStandsOnIt) {
    beginOnPlain();
    flight().enableOrDisableFlyingMode(true);
    tap(F);  // one flight at a time
    play(0.5f);
    EXPECT_FALSE(player().gravityPowerActive);
    hold({Space}, 1);
    EXPECT_GT(gone().y, 3);
    hold({W}, 1);
    EXPECT_TRUE(flight().flyModeActive);
    hold({C}, 2);
    expectFree();
    expectStanding();
    EXPECT_EQ(part<health>().healthAmount, 100);
}

TEST_F(flying, aBodyThatFloatsLeansAsFarAsItSays) {
    drop(40);
    flight().useIKFlying = true;
    const auto floats = std::make_shared<IKSystem::IKBodyInfoState>();
    floats->Name = "Flying Mode";
    floats->IKBodyComRotationAmountY = 25;
    flight().IKManager->IKBodyInfoStateList.push_back(floats);
    flight().enableOrDisableFlyingMode(true);
    hands.press(W);
    play(3);
    EXPECT_NEAR(lean(), 25, 3);
}

#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/closetSystem.h"
#include "devices/world/elevatorSystem.h"
#include "devices/world/zipline.h"
#include "tests/camera/viewTest.h"

/// The playground's tower and what leads up to it and down, by the keys of a player. The place lies 20 metres ahead of him.
class liftsPlay : public viewTest {
protected:
    void SetUp() override {
        makePlayer(
                R"({ "template": "managers/things" }, { "template": "managers/pickups" }, { "template": "playground/screen" }, { "name": "lifts", "template": "playground/lifts", "localPosition": [0, 0, 20] }, )");
    }

    void stand(vector3 place, float heading = 0) {
        body().setPose(place + vector3(0, 0.05f, 20), rotation::about(vector3::up, heading));
        rig->object().transform.setRotation(body().rotation());
        play(0.6f);
    }

    vector3 place() const { return body().position() - vector3(0, 0, 20); }
};

TEST_F(liftsPlay, takeHimUpAndDown) {
    const auto lift = world().find("lifts/tower/cabin")->get<elevatorSystem>();
    stand({5.2f, 0, 0.2f});
    hands.tap(keyCode::E);  // calls it
    play(1.2f);
    hands.tap(keyCode::E), play(1);  // and does not shut it before himself
    stand({6.5f, 0.1f, 0});
    hold({keyCode::W}, 0.6f);
    play(0.5f);
    ASSERT_TRUE(lift->inside);
    hands.tap(keyCode::E);  // up
    play(4.5f);
    EXPECT_NEAR(place().y, 4, 0.05f);
    hold({keyCode::S}, 0.9f);
    play(1);
    EXPECT_FALSE(lift->inside);
    EXPECT_NEAR(place().y, 4, 0.05f);

    stand({3.5f, 4, -2}, 300);
    hands.tap(keyCode::E);  // the line
    play(0.5f);
    EXPECT_TRUE(world().find("lifts/line")->get<zipline>()->usingZipline);
    play(3.5f);
    EXPECT_NEAR(place().y, 0, 0.05f);
    EXPECT_LT(place().x, -7);
}

TEST_F(liftsPlay, ferryHimOverTheGap) {
    const transform& ferry = world().find("lifts/gap/ferry")->transform;
    const auto waitFor = [&](auto isThere) {
        for (int i = 0; i < 500 && !isThere(ferry.position().x); ++i) frames(1);
    };
    stand({-7.4f, 1, 2.6f}, 90);
    waitFor([](float x) { return x < -5.9f; });
    hold({keyCode::W}, 0.45f);
    play(0.3f);
    const float onIt = body().position().x - ferry.position().x;
    waitFor([](float x) { return x > -3.35f; });
    EXPECT_NEAR(body().position().x - ferry.position().x, onIt, 0.01f);
    hold({keyCode::W}, 1);  // over the plate, before it falls
    EXPECT_GT(place().x, -0.8f);
    EXPECT_NEAR(place().y, 1, 0.05f);
}

TEST_F(liftsPlay, leaveWhoFellBeforeTheFerryFreeToGo) {
    transform& ferry = world().find("lifts/gap/ferry")->transform;
    for (int i = 0; i < 500 && ferry.position().x < -3.35f; ++i) frames(1);
    stand({-4.8f, 0, 2.6f}, 90);
    play(6);  // it has pushed him to the edge, and gone again
    EXPECT_FALSE(body().isSameOrBelow(&ferry));
    const float before = place().z;
    hold({keyCode::A}, 1);
    EXPECT_GT(std::fabs(place().z - before), 1.5f);
}

TEST_F(liftsPlay, throwHimOntoTheDeckAndSendHimThere) {
    for (const char* start : {"pad", "below"}) {
        const vector3 from = world().find("lifts/" + std::string(start))->transform.position();
        stand(from - vector3(0, 0, 20));
        if (start == std::string("below")) hands.tap(keyCode::E);
        play(2);
        EXPECT_NEAR(place().y, 4, 0.1f) << start;
        EXPECT_GT(place().x, 3) << start;
    }
}

TEST_F(liftsPlay, leaveANoteToWhoReadsItThoughItsClosetIsShut) {
    const auto closet = world().find("lifts/closet")->get<closetSystem>();
    const auto note = world().find("lifts/closet/note"), reader = ref<sceneObject>(&body().object());
    const ref<transform> door = closet->object().transform.find("left");
    stand({-5.8f, 0, -2.4f}, 180);
    closet->changeDoorOpenCloseState(door);
    play(0.6f);
    reader->get<usingDevicesSystem>()->useCurrentDevice(note);
    play(0.6f);
    closet->changeDoorOpenCloseState(door);  // by another one
    play(0.6f);
    EXPECT_TRUE(closet->closetDoorList[0]->closed && reader->get<usingDevicesSystem>()->isUsing(note));
    hands.tap(keyCode::E);
    play(0.6f);
    EXPECT_FALSE(reader->get<playerController>()->isUsingDevice() || note->isActive());
    closet->changeDoorOpenCloseState(door);
    play(0.6f);
    EXPECT_TRUE(note->isActiveInScene());
    reader->get<usingDevicesSystem>()->useCurrentDevice(note);
    play(0.6f);
    EXPECT_TRUE(reader->get<usingDevicesSystem>()->isUsing(note));
}

TEST_F(liftsPlay, letGoWhoFloatsInTheLift) {
    const auto lift = world().find("lifts/tower/cabin")->get<elevatorSystem>();
    stand({6.5f, 0.1f, 2.4f});
    ASSERT_TRUE(lift->inside);
    lift->nextFloor();
    play(1.5f);
    const auto gravity = body().object().get<gravitySystem>();
    gravity->setZeroGravityModeOnState(true);
    play(3);
    gravity->setZeroGravityModeOnState(false);
    stand({0, 0, -12});
    EXPECT_FALSE(body().isSameOrBelow(&lift->object().transform));
    EXPECT_FALSE(rig->playerControllerSceneObject->get<playerController>()->isPlayerSetAsChildOfParent());
}

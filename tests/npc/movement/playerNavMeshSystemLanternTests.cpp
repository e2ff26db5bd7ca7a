#include "camera/playerCamera.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiText.h"
#include "tests/character/playedCourse.h"
#include "tests/devices/seat.h"

/// Who walks by clicks, at the playground's lantern.
class clicksAtTheLantern : public playedCourse {
protected:
    void begin() {
        beginOnPlain();
        stall = build(
                R"({ "name": "lantern", "template": "playground/camp/lantern", "children": [ { "name": "ground", "localPosition": [1.1, 0, 1.5] },
            { "name": "friend", "layer": "Clickable", "localPosition": [1.6, 1, 1.9], "boxCollider": { "size": [0.4, 1.8, 0.4] }, "pointAndClickElement": { "elementType": "friend" } } ] })");
        stall->transform.setPosition(body().position() + vector3{0, 0, 2});
        play(0.5f);
        mover = body().object().get<playerNavMeshSystem>();
    }

    void click(const char* what) {
        mover->checkRaycastPosition({stall->transform.find(what)->position() + vector3::up * 5, vector3::down});
        play(5);
        EXPECT_FALSE(mover->targetToReach);
    }

    ref<sceneObject> stall;
    ref<playerNavMeshSystem> mover;
};

TEST_F(clicksAtTheLantern, offerItOnlyToWhomHasClickedOnIt) {
    begin();
    for (const char* other : {"ground", "friend"}) {
        SCOPED_TRACE(other);
        click("clickable");
        ASSERT_TRUE(mover->startUseDeviceButton->isActiveInScene());
        mover->disablePanelInfo();
        click(other);
        EXPECT_FALSE(mover->startUseDeviceButton->isActiveInScene());
    }
}

TEST_F(clicksAtTheLantern, meanItAlsoWhereSomethingElseIsNearer) {
    begin();
    const auto bell = build(
            R"({ "name": "bell", "tag": "device", "boxCollider": { "isTrigger": true, "size": [6, 2, 6] }, "deviceStringAction": { "deviceAction": "Ring" }, "seat": { "keeps": false } })")
                              ->get<seat>();
    bell->object().transform.setPosition(stall->transform.find("stand")->position() + vector3{0, 1, 0.2f});
    click("clickable");
    EXPECT_EQ(std::string(mover->startUseDeviceButtonText->text), "Light or put out");
    mover->startToUseDevice();
    play(0.5f);
    mover->stopToUseDevice();
    EXPECT_EQ(bell->uses, 0);
}

TEST_F(clicksAtTheLantern, leadToItsPlaceAlsoIfThatHasSunkIntoTheGround) {
    begin();
    transform& stand = *stall->transform.find("stand");
    stand.setLocalPosition({2, -0.02f, 0.5f});
    click("clickable");
    EXPECT_LT(distance(body().position(), stand.position()), 0.7f);
}

TEST_F(clicksAtTheLantern, endForWhoFliesOnOverTheirBorder) {
    beginAt("yard/lantern", 50);
    body().setPose(body().position() + vector3{2.2f, 0, 0}, rotation::fromEuler(0, 270, 0));
    rig().resetCameraRotation();
    play(0.5f);
    hold({keyCode::W}, 1);
    tap(keyCode::F), play(0.5f);
    EXPECT_FALSE(rig().isCameraTypeFree());
    tap(keyCode::F), play(3);
    EXPECT_LT(gone().x, -10);
    EXPECT_TRUE(rig().isCameraTypeFree());
}

TEST_F(clicksAtTheLantern, leadOnlyThePlayerInWhoseViewTheyAre) {
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    frames(20);
    ref<playerNavMeshSystem> movers[2];
    for (int i = 0; i < 2; ++i) {
        movers[i] = world().find("players/Player " + toText(i + 1) + "/body")->get<playerNavMeshSystem>();
        movers[i]->setPlayerNavMeshEnabledState(true);
    }
    frames(1);  // now there is a pointer
    const auto view = movers[0]->mainCamera->viewport;
    hands.placeMouse({(view.x + view.width / 2) * screenSize().x, (view.y + view.height * 0.2f) * screenSize().y});
    frames(2);
    hands.tap(keyCode::Mouse0);
    frames(3);
    EXPECT_TRUE(movers[0]->targetToReach);
    EXPECT_FALSE(movers[1]->targetToReach);
}

#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "tests/weapons/armed.h"

class fingers : public armedTests {};

TEST_F(fingers, fingersCloseHoweverAWeaponComesIntoTheHands) {
    const std::pair<const char*, std::function<void()>> ways[] = {
            {"in the other view and back",
                    [&] {
                        arms->playerCameraManager->inputChangeCameraView(), seconds(1), arms->playerCameraManager->inputChangeCameraView();
                    }},
            {"changed quickly", [&] { arms->useQuickDrawWeapon = true, arms->changeCurrentWeaponByName("Pistol"); }},
            {"one in each hand", [&] { arms->changeDualWeapons("Pistol", "Rifle"), seconds(2); }}};
    for (const auto& [name, comes] : ways) {
        SCOPED_TRACE(name);
        makePlayer();
        draw();
        comes();
        seconds(1);
        ASSERT_TRUE(arms->isPlayerCarringWeapon());
        for (const char* hand : {"Right Hand Grabbing ID", "Left Hand Grabbing ID"})
            EXPECT_EQ(body->get<animator>()->getInteger(hand), 1) << hand;
        world().clear(true);
    }
}

TEST_F(fingers, aHandThatAWeaponDoesNotNeedStaysOpen) {
    makePlayer();
    weapon().thirdPersonWeaponInfo->handsInfo[1]->handUsedInWeapon = false;
    draw();
    seconds(1);
    EXPECT_EQ(body->get<animator>()->getInteger("Left Hand Grabbing ID"), 0);
}

TEST_F(fingers, theHeadLooksAheadOnceAnAimedWeaponIsGone) {
    makePlayer();
    draw();
    weapon().headLookWhenAiming = true;
    weapon().headLookSpeed = 2;
    weapon().currentHeadLookTarget = &world().find("ground")->transform;
    aim(), seconds(1);
    arms->checkIfDisableCurrentWeapon();
    seconds(2);
    arms->drawOrKeepWeapon(true);
    frames(3);
    EXPECT_EQ(body->get<IKSystem>()->getHeadWeight(), 0);
}

TEST_F(fingers, theHeadLooksAheadWithoutAnythingToLookAt) {
    makePlayer();
    body->transform.setPosition({10, 0, 10});
    draw();
    weapon().headLookWhenAiming = true;
    weapon().headLookSpeed = 3;
    aim(), seconds(1);
    EXPECT_LT(angleBetween(body->get<animator>()->bone(bodyBone::head)->forward(),
                      arms->playerCameraManager->mainCameraTransform->forward()),
            30);
}

TEST_F(fingers, handsHoldAWeaponWhateverElseIsSwitchedOff) {
    for (const std::string part : {"headTrack", "handsOnSurfaceIKSystem"}) {
        playerScene::makePlayer("armedPlayer", "", R"("children": [ { "name": "body", ")" + part + R"(": { "enabled": false } } ])");
        arms = body->get<playerWeaponsManager>();
        seconds(0.5f);
        draw();
        EXPECT_LT(handsOff(), 0.02f) << part;
        world().clear(true);
    }
}

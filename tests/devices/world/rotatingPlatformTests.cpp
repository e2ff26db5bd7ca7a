#include "devices/world/rotatingPlatform.h"
#include "tests/support/testScene.h"

class rotatingPlatformTests : public testScene {};

TEST_F(rotatingPlatformTests, turnsByStepsAboutItsOwnAxis) {
    atAllRates([&] {
        const auto plate = build(
                R"({ "localRotation": [0, 0, 90], "rotatingPlatform": { "rotationSpeed": 2, "rotationDelay": 1, "rotationAmount": 90, "rotationAxis": [0, 1, 0] } })");
        const auto turned = [&] { return signedAngle(vector3::forward, plate->transform.forward(), vector3::left); };
        seconds(1);
        EXPECT_NEAR(turned(), 45, 3);
        seconds(1.5f);
        EXPECT_NEAR(turned(), 90, 0.01f);
        seconds(1);
        EXPECT_NEAR(turned(), 112.5f, 3);
        plate->get<rotatingPlatform>()->setRotationActiveState(false), seconds(1);
        plate->get<rotatingPlatform>()->setRotationActiveState(true), seconds(1.8f);
        EXPECT_NEAR(turned(), 180, 0.01f) << "a step that was stopped ends where it would have";
        plate->get<rotatingPlatform>()->rotationActive = false;
        plate->get<rotatingPlatform>()->rotatePlatform(), seconds(1);
        plate->setActive(false), plate->setActive(true), seconds(1.5f);
        EXPECT_NEAR(turned(), -90, 0.01f) << "and a single one that a sleep cut short";
    });
}

#include "camera/playerCamera.h"
#include "tests/weapons/armed.h"

class pairsTests : public armedTests {
protected:
    IKWeaponSystem& right() const { return *arms->currentRightIKWeapon; }
    IKWeaponSystem& left() const { return *arms->currentLeftIkWeapon; }
    /// How far the hands are from the two grips.
    float pairHandsOff() const {
        const auto off = [](const dualWeaponInfo& side) { return distance(side.handsInfo[0]->handTransform->position(), side.handsInfo[0]->position->position()); };
        return std::max(off(right().thirdPersonWeaponInfo->rightHandDualWeaopnInfo), off(left().thirdPersonWeaponInfo->leftHandDualWeaponInfo));
    }
    void takeTwo() {
        arms->changeDualWeapons("Pistol", "Rifle");
        seconds(3);
        ASSERT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
        ASSERT_FALSE(arms->weaponsAreMoving() || arms->currentWeaponIsMoving());
    }
};

TEST_F(pairsTests, twoWeaponsInTwoHandsFireEachByItself) {
    for (const bool first : {false, true})
        atAllRates([&] {
            SCOPED_TRACE(first ? "first person" : "third person");
            makePlayer();
            if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
            draw();
            takeTwo();
            if (!first) EXPECT_LT(pairHandsOff(), 0.03f);
            const int pistol = right().getProjectilesInMagazine(), rifle = left().getProjectilesInMagazine();
            arms->inputHoldOrReleaseShootRightWeapon(true), frames(1), arms->inputHoldOrReleaseShootRightWeapon(false);
            seconds(0.7f);
            EXPECT_EQ(right().getProjectilesInMagazine(), pistol - 1);
            EXPECT_EQ(left().getProjectilesInMagazine(), rifle);
            arms->inputHoldOrReleaseShootLeftWeapon(true), seconds(1), arms->inputHoldOrReleaseShootLeftWeapon(false);
            EXPECT_LT(left().getProjectilesInMagazine(), rifle - 3);
            EXPECT_EQ(right().getProjectilesInMagazine(), pistol - 1);
            const int after = left().getProjectilesInMagazine();
            seconds(2);
            EXPECT_EQ(left().getProjectilesInMagazine(), after);
            EXPECT_FALSE(arms->isAimingWeapons());
            world().clear(true);
        });
}

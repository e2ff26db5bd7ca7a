#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "tests/weapons/armed.h"

class armsBeforeCameraTests : public armedTests {
protected:
    void drawBeforeCamera() {
        makePlayer();
        changeView();
        draw();
    }

    void changeView() { arms->playerCameraManager->inputChangeCameraView(), seconds(1); }

    transform& mesh() const { return *weapon().mainWeaponMeshTransform; }

    void sway(float look, float ahead) { weapon().setWeaponSway(look, look, ahead, 0, false, false, true, false, false, false, true); }
};

TEST_F(armsBeforeCameraTests, hangsStraightOnTheBodyWhateverItsSwayWasBeforeTheCamera) {
    drawBeforeCamera();
    ASSERT_TRUE(arms->carryingWeaponInFirstPerson && weapon().carryingWeapon);
    sway(1, 0);
    frames(3);
    sway(1, 0);
    arms->disableCurrentWeapon();
    changeView();
    EXPECT_LT(length(mesh().localPosition()), 0.001f);
    EXPECT_LT(angleBetween(mesh().localRotation(), {}), 0.1f);
}

TEST_F(armsBeforeCameraTests, aShotThrowsItAllTheWayAtAnyFrameRate) {
    atAllRates([&] {
        drawBeforeCamera();
        const vector3 thrown = weapon().firstPersonWeaponInfo->walkRecoilPosition->localPosition(),
                      rest = weapon().firstPersonWeaponInfo->walkPosition->localPosition();
        weapon().startRecoil(false);
        float nearest = 1;
        for (int i = 0; i < 60 && weapon().weaponOnRecoil; ++i) {
            frames(1);
            nearest = std::min(nearest, distance(weapon().weaponTransform->localPosition(), thrown));
        }
        EXPECT_LT(nearest, 0.001f);
        EXPECT_LT(distance(weapon().weaponTransform->localPosition(), rest), 0.001f);
        EXPECT_FALSE(weapon().weaponOnRecoil);
    });
}

TEST_F(armsBeforeCameraTests, theFieldOfViewIsThatOfTheNewViewAfterAnAim) {
    makePlayer();
    const float outside = arms->mainCamera->fieldOfView;
    changeView();
    const float inside = arms->mainCamera->fieldOfView;
    draw();
    aim();
    ASSERT_TRUE(arms->aimingInFirstPerson);
    EXPECT_LT(arms->mainCamera->fieldOfView, inside);
    changeView();
    EXPECT_FLOAT_EQ(arms->mainCamera->fieldOfView, outside);
}

TEST_F(armsBeforeCameraTests, leansWithAndAgainstTheWayOneGoes) {
    drawBeforeCamera();
    weapon().firstPersonSwayInfo.movingExtraPosition = {0, 0, -0.02f};
    for (const float ahead : {1.f, -1.f}) {
        weapon().resetWeaponMeshTransform();
        sway(0, ahead);
        weapon().applySway();
        EXPECT_LT(mesh().localPosition().z * ahead, 0);
    }
}

#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/BezierSpline.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "tests/weapons/armed.h"
#include "weapons/manager/weaponAnimatorSystem.h"

class weaponPosesTests : public armedTests {
protected:
    void changeView() { arms->playerCameraManager->inputChangeCameraView(), seconds(1.5f); }

    void drawBeforeCamera() { makePlayer(), changeView(), draw(); }

    void away() { body->setActive(false), frames(2), body->setActive(true), seconds(1); }

    /// Right ahead of who aims.
    ref<sceneObject> standBefore(const char* thing) {
        const auto made = build(thing);
        made->transform.setPosition(body->transform.position() + body->transform.forward() * 0.6f);
        seconds(0.5f);
        return made;
    }

    ref<sceneObject> standBeforeWall() { return standBefore(R"({ "name": "wall", "boxCollider": { "size": [3, 5, 0.1] } })"); }

    IKWeaponInfo& third() const { return *weapon().thirdPersonWeaponInfo; }

    IKWeaponInfo& first() const { return *weapon().firstPersonWeaponInfo; }

    transform& mesh() const { return *weapon().mainWeaponMeshTransform; }

    void giveClips() {
        const auto clips = weapon().object().add<weaponAnimatorSystem>();
        clips->mainIKWeaponSystem = &weapon();
        clips->useAnimationForRecoilWithoutAim = true;
        clips->useAimExtraMovement = false;
        weapon().mainWeaponAnimatorSystem = clips;
        weapon().useWeaponAnimatorFirstPerson = true;
    }

    /// How far the weapon is from one of its places.
    float off(const ref<transform>& place) const { return distance(weapon().weaponTransform->position(), place->position()); }
};

TEST_F(weaponPosesTests, whoChangesTheViewHoldsItAsBefore) {
    makePlayer();
    draw();
    const IKSystem& hands = *body->get<IKSystem>();
    const auto fingers = [&] { return hands.animator->getInteger(hands.rightHandGrabbingIDName); };
    ASSERT_EQ(fingers(), 1);
    changeView(), changeView();
    EXPECT_EQ(fingers(), 1) << "closed";
    away();
    EXPECT_LT(off(third().walkPosition), 0.01f);
}

TEST_F(weaponPosesTests, handsNeededForAnActStayFreeWhateverTheView) {
    drawBeforeCamera();
    arms->enableOrDisableIKOnWeaponsDuringAction(false);
    changeView();
    for (const auto& hand : third().handsInfo) EXPECT_EQ(hand->HandIKWeight, 0);
}

TEST_F(weaponPosesTests, whoWasAwayDuringAnAimHoldsItStraight) {
    makePlayer();
    weapon().extraRotation = 30;
    arms->getCurrentWeaponRotation(&weapon());
    draw(), aim(), seconds(1);
    away();
    EXPECT_LT(angleBetween(weapon().object().transform.localRotation(), {}), 1);
}

TEST_F(weaponPosesTests, oneThatHasClipsIsRaisedAgainAfterAWall) {
    drawBeforeCamera();
    giveClips();
    for (const std::string what : {"shot", "aim", "run"}) {
        SCOPED_TRACE(what);
        const auto wall = standBeforeWall();
        ASSERT_TRUE(weapon().surfaceDetected);
        if (what == "shot") weapon().startRecoil(false), arms->lastTimeFired = now();
        if (what == "aim") aim();
        if (what == "run") weapon().walkOrRunWeaponPosition(true);
        wall->setActive(false);
        arms->inputStartOrStopAimWeapon(false), seconds(1);
        EXPECT_LT(off(first().walkPosition), 0.01f);
        weapon().snapToTarget();
    }
}

TEST_F(weaponPosesTests, aReloadThatIsCutShortEndsForItsClipsToo) {
    drawBeforeCamera();
    giveClips();
    weapon().mainWeaponAnimatorSystem->reloadWithAmmoDuration = 5;
    first().useReloadMovement = true;
    weapon().reloadWeaponFirstPerson(), seconds(1.5f);
    ASSERT_TRUE(weapon().reloadingWeapon && weapon().reloadAnimatorActive);
    weapon().snapToTarget();
    EXPECT_FALSE(weapon().reloadingWeapon || weapon().reloadAnimatorActive);
}

TEST_F(weaponPosesTests, theFirstShotOfAJumpKicksToo) {
    drawBeforeCamera();
    first().useJumpPositions = true;
    first().jumpStartPosition = first().jumpEndPosition = first().runPosition;
    body->get<playerController>()->inputJump();
    seconds(0.2f);
    ASSERT_TRUE(weapon().weaponInJumpStart);
    weapon().startRecoil(false);
    float nearest = 1;
    for (int i = 0; i < 10; ++i) frames(1), nearest = std::min(nearest, off(first().walkRecoilPosition));
    EXPECT_LT(nearest, 0.001f);
}

TEST_F(weaponPosesTests, whoStandsUpDoesNotCarryItAsInACrouch) {
    drawBeforeCamera();
    first().crouchPosition = first().runPosition;  // there, but not in use
    arms->drawOrKeepWeapon(false), seconds(1);
    body->get<playerController>()->crouch(), seconds(0.5f);
    draw();
    body->get<playerController>()->crouch(), seconds(1);
    EXPECT_LT(off(first().walkPosition), 0.01f);
}

TEST_F(weaponPosesTests, itDoesNotLeapOnItsWayAlongACurve) {
    makePlayer();
    const auto curve = build(
            R"({ "name": "curve", "BezierSpline": { "points": [[0, 0, 0], [0.1, 0.1, 0], [0.2, 0.1, 0], [0.3, 0.1, 0.1]], "modes": ["Free", "Free"], "lookDirectionList": ["look"] },
        "children": [ { "name": "look", "localPosition": [0.3, 0.1, 0.1] } ] })");
    curve->transform.setParent(&weapon().object().transform);
    curve->transform.setLocalPose({0, -0.4f, 0}, {});
    third().useBezierCurve = true;
    third().spline = curve->get<BezierSpline>();
    draw();
    arms->drawOrKeepWeapon(false);
    float longest = 0;
    for (vector3 last = weapon().weaponTransform->position(); weapon().moving; last = weapon().weaponTransform->position()) {
        frames(1);
        longest = std::max(longest, distance(last, weapon().weaponTransform->position()));
    }
    EXPECT_LT(longest, 0.2f);
}

TEST_F(weaponPosesTests, aWeaponThatRidesInTwoHandsOnlyCanBeHeldInOne) {
    makePlayer();
    third().deactivateIKIfNotAiming = true;
    draw();
    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    ASSERT_TRUE(weapon().usingWeaponAsOneHandWield);
    EXPECT_LT(gripOff(weapon(), *third().handsInfo[0]), 0.05f);
}

TEST_F(weaponPosesTests, itsMeshStaysWhereItIsPut) {
    makePlayer();
    draw();
    weapon().setWeaponSwayPausedState(true);
    weapon().setWeaponMeshPositionRotation(&build(R"({ "name": "aside", "localPosition": [0.1, 0, 0] })")->transform);
    seconds(3);
    EXPECT_NEAR(mesh().localPosition().x, 0.1f, 0.001f);
}

TEST_F(weaponPosesTests, itIsStraightWhileAimedHoweverItSwayed) {
    makePlayer();
    weapon().thirdPersonSwayInfo.useSway = weapon().thirdPersonSwayInfo.useBobRotation = true;
    third().useSwayInfo = false;
    draw();
    scriptedInput keys;
    keys.press(keyCode::W), seconds(1);
    aim(), seconds(2);
    ASSERT_TRUE(arms->aimingInThirdPerson);
    EXPECT_LT(angleBetween(mesh().localRotation(), {}), 1);
}

TEST_F(weaponPosesTests, aLookSwaysItNoFartherInSlowMotion) {
    drawBeforeCamera();
    scriptedInput mouse;
    const auto look = [&] { return mouse.moveMouse({1, 0}), frames(2), mouse.moveMouse({1, 0}), frames(1), arms->cameraHorizontalInput; };
    const float usual = look();
    ASSERT_GT(usual, 0);
    gameTime().scale = 0.2f;
    EXPECT_NEAR(look(), usual, 0.001f);
    gameTime().scale = 1;
}

TEST_F(weaponPosesTests, whoChangesTheViewBeforeAWallHasTheUsualReticle) {
    drawBeforeCamera();
    standBeforeWall();
    ASSERT_TRUE(weapon().surfaceDetected);
    changeView();
    EXPECT_TRUE(arms->weaponCursorRegular->isActive());
    EXPECT_FALSE(arms->weaponCursorUnableToShoot->isActive()) << "it is lowered no more";
}

TEST_F(weaponPosesTests, whenOneOfAPairIsPutAwayTheOtherIsStillSeen) {
    makePlayer();
    arms->weaponsCamera = build(R"({ "name": "eye for weapons", "camera": {} })")->get<camera>();
    changeView();
    arms->changeDualWeapons("Pistol", "Rifle"), seconds(3);
    arms->drawRightWeapon(), seconds(2);
    ASSERT_TRUE(arms->currentLeftIkWeapon->carryingWeapon && !arms->currentRightIKWeapon->carryingWeapon);
    EXPECT_TRUE(arms->weaponsCamera->isEnabled());
}

TEST_F(weaponPosesTests, itIsLoweredBeforeGlassToo) {
    makePlayer();
    draw(), aim();
    standBefore(R"({ "name": "pane", "layer": "See Through", "boxCollider": { "size": [3, 5, 0.1] } })");
    EXPECT_TRUE(weapon().surfaceDetected);
}

#include "camera/playerCullingSystem.h"
#include "camera/setTransparentSurfaces.h"
#include "camera/setTransparentSurfacesSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/camera/viewTest.h"

class seeThroughTest : public viewTest {
protected:
    void makeWall() {
        makePlayer(
                R"({ "name": "wall", "layer": "See Through", "localPosition": [0, 2, -20], "meshRenderer": { "mesh": "box 6 4 0.1" }, "boxCollider": {} }, )");
        wall = world().find("wall");
        registry = world().first<setTransparentSurfacesSystem>();
        ASSERT_TRUE(registry);
    }

    void putInTheWay(bool state) { wall->transform.setPosition({0, 2, state ? -1.5f : -20}); }

    float opacity() const { return wall->get<meshRenderer>()->materialOf(0)->mainColor().a; }

    ref<shader> worn() const { return wall->get<meshRenderer>()->materialOf(0)->shader(); }

    ref<sceneObject> wall;
    ref<setTransparentSurfacesSystem> registry;
};

TEST_F(seeThroughTest, aWallBeforeTheCameraFadesAndComesBack) {
    makeWall();
    const ref<shader> usual = worn();
    const float far = distance(eye().position(), head());
    putInTheWay(true);
    play(0.1f);
    EXPECT_TRUE(opacity() < 0.9f && opacity() > 0.3f) << opacity();
    play(0.3f);
    EXPECT_FLOAT_EQ(opacity(), registry->alphaTransparency);
    EXPECT_EQ(worn(), registry->transparentShader);
    EXPECT_NEAR(distance(eye().position(), head()), far, 0.05f);  // and keeps nobody off

    putInTheWay(false);
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
    EXPECT_EQ(worn(), usual);
    EXPECT_TRUE(registry->surfaceInfoList.empty());
}

/// Else he would look through each wall that he stands at.
TEST_F(seeThroughTest, throughHisOwnEyesNothingFades) {
    makeWall();
    rig->changeCameraToThirdOrFirstView(true);
    play(1);
    wall->transform.setPosition({0, 2, 0.25f});
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
}

/// Who works at a device sees what is there.
TEST_F(seeThroughTest, aDeviceInUseIsLookedAt) {
    makeWall();
    const ref<shader> usual = worn();
    putInTheWay(true);
    play(0.5f);
    rig->playerControllerManager->usingDevice = true;
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
    EXPECT_EQ(worn(), usual);
    rig->playerControllerManager->usingDevice = false;
    play(0.5f);
    EXPECT_FLOAT_EQ(opacity(), registry->alphaTransparency);
    EXPECT_EQ(worn(), registry->transparentShader);
}

/// It comes back when the last of two players has stopped looking, and a destroyed one is forgotten.
TEST_F(seeThroughTest, lastsAsLongAsAnybodyLooks) {
    makeWall();
    putInTheWay(true);
    play(0.5f);
    registry->addPlayerIDToSurface(2, wall);
    rig->setTransparentSurfacesManager->setCheckSurfaceActiveState(false);
    play(0.5f);
    EXPECT_FLOAT_EQ(opacity(), registry->alphaTransparency);
    rig->setTransparentSurfacesManager->setCheckSurfaceActiveState(true);
    play(0.1f);
    EXPECT_EQ(registry->surfaceInfoList[0]->playerIDs.size(), 2u);
    registry->removePlayerIDToSurface(2, 0);
    rig->setTransparentSurfacesManager->setCheckSurfaceActiveState(false);
    play(0.04f);
    world().destroy(wall);
    rig->setTransparentSurfacesManager->setCheckSurfaceActiveState(true);
    play(0.5f);
    EXPECT_TRUE(registry->surfaceInfoList.empty());
}

/// With a wall at the back the camera is so close that the character must not fill the picture.
TEST_F(seeThroughTest, theCharacterFadesBeforeACameraCloseBehindIt) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 2, -10], "boxCollider": { "size": [6, 4, 0.1] } }, )");
    const auto fade = rig->object().get<playerCullingSystem>();
    const auto flesh = rig->playerControllerManager->characterMeshSceneObject->get<renderer>();
    const ref<shader> usual = flesh->materialOf(0)->shader();
    world().find("wall")->transform.setPosition({0, 2, -0.6f});
    play(1);
    EXPECT_EQ(flesh->materialOf(0)->shader(), fade->cullingShader);
    EXPECT_NEAR(flesh->materialOf(0)->number("_TransparentAmount"), fade->currentDistance / fade->minDistanceToApplyShader, 0.02f);
    world().find("wall")->transform.setPosition({0, 2, -10});
    play(1);
    EXPECT_EQ(flesh->materialOf(0)->shader(), usual);
}

/// What he carries hides as much as he does.
TEST_F(seeThroughTest, whatHeHasTakenUpFadesWithHim) {
    makePlayer(
            R"({ "name": "wall", "localPosition": [0, 2, -10], "boxCollider": { "size": [6, 4, 0.1] } }, { "name": "shield", "localPosition": [0, 1, 0.5], "meshRenderer": { "mesh": "box 1 1 0.1" } }, )");
    const auto fade = rig->object().get<playerCullingSystem>();
    const auto shield = world().find("shield")->get<meshRenderer>();
    fade->setStippleSize = true, fade->stippleSize = 3;
    for (const float wallDistance : {0.6f, 10.f, 0.6f}) {
        world().find("wall")->transform.setPosition({0, 2, -wallDistance}), play(1);
        shield->object().transform.setParent(&fade->playerSceneObjectWithChildList.front()->transform);  // after he has faded once
    }
    EXPECT_EQ(shield->materialOf(0)->shader(), fade->cullingShader);
    EXPECT_EQ(shield->materialOf(0)->number(fade->stippleSizeName), 3);
}

TEST_F(seeThroughTest, whoFloatsIsSeen) {
    makeWall();  // the manager comes with it
    const auto flesh = rig->playerControllerManager->characterMeshSceneObject->get<renderer>();
    const ref<shader> usual = flesh->materialOf(0)->shader();
    part<gravitySystem>()->inputSetGravityPowerState(true);
    play(2);
    ASSERT_GT(body().position().y, 0.3f);
    EXPECT_EQ(flesh->materialOf(0)->shader(), usual);
}

/// Nor may it hide what he aims at. From the usual distance his aiming arms are seen.
TEST_F(seeThroughTest, alsoWhileHeAimsWithAWallAtHisBack) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 2, -0.6], "boxCollider": { "size": [6, 4, 0.1] } }, )");
    const auto fade = rig->object().get<playerCullingSystem>();
    rig->playerControllerManager->aimingInThirdPerson = true;
    play(1);
    EXPECT_LT(fade->currentCullingValue, 0.5f);
    world().find("wall")->transform.setPosition({0, 2, -1.2f});
    play(1);
    EXPECT_TRUE(fade->cullingActive);
    EXPECT_GT(fade->currentCullingValue, 0.95f);
}

/// A picture on a wall, each solid: both fade, and both get their own look back.
TEST_F(seeThroughTest, whatHangsOnAWallComesBackWithIt) {
    makePlayer(
            R"({ "name": "wall", "layer": "See Through", "localPosition": [0, 2, -20], "meshRenderer": { "mesh": "box 6 4 0.1" }, "boxCollider": {}, "children": [
        { "name": "picture", "layer": "See Through", "localPosition": [0, 0, 0.1], "meshRenderer": { "mesh": "box 2 2 0.1" }, "boxCollider": {} } ] }, )");
    wall = world().find("wall");
    registry = world().first<setTransparentSurfacesSystem>();
    const auto picture = world().find("wall/picture")->get<meshRenderer>();
    const ref<shader> usual = picture->materialOf(0)->shader();
    for (const float rate : {30.f, 60.f, 144.f}) {
        putInTheWay(true);
        play(0.5f, rate);
        EXPECT_LT(picture->materialOf(0)->mainColor().a, 0.5f);
        putInTheWay(false);
        play(0.5f, rate);
        EXPECT_EQ(picture->materialOf(0)->mainColor().a, 1) << rate;
        EXPECT_EQ(picture->materialOf(0)->shader(), usual) << rate;
        EXPECT_TRUE(registry->surfaceInfoList.empty()) << rate;
    }
}

/// Its smoke was squares, and its sign nobody could read.
TEST_F(seeThroughTest, whatLiesInAZoneIsSeenByWhoWalksIn) {
    makePlayer(
            R"({ "name": "wall", "layer": "Ignore Raycast", "localPosition": [0, 2, -1.5], "meshRenderer": { "mesh": "sphere 0.1" }, "boxCollider": { "isTrigger": true, "size": [6, 4, 6] } }, )");
    wall = world().find("wall");
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
}

/// As when another character takes over.
TEST_F(seeThroughTest, comesBackWhenThePlayerIsSwitchedOff) {
    makeWall();
    putInTheWay(true);
    play(0.5f);
    world().find("player")->setActive(false);
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
}

/// One of two who look through a wall works at a device, and meanwhile stops looking.
TEST_F(seeThroughTest, fadesAgainForWhoStillLooks) {
    makeWall();
    putInTheWay(true);
    play(0.5f);
    registry->addPlayerIDToSurface(2, wall);
    registry->changeSurfacesToTransparentOrRegularTemporaly(2, 0, false);
    play(0.5f);
    registry->removePlayerIDToSurface(2, 0);
    play(0.5f);
    EXPECT_FLOAT_EQ(opacity(), registry->alphaTransparency);
}

TEST_F(seeThroughTest, allThatIsInTheWayFades) {
    std::string boards;
    for (int i = 0; i < 40; ++i)
        boards += R"({ "name": "board)" + std::to_string(i) + R"(", "layer": "See Through", "localPosition": [0, 2, )"
                + std::to_string(-1 - 0.05f * static_cast<float>(i))
                + R"(], "meshRenderer": { "mesh": "box 6 4 0.02" }, "boxCollider": {} }, )";
    makePlayer(boards);
    int solid = 0;
    for (int i = 0; i < 40; ++i)
        solid += world().find("board" + std::to_string(i))->get<meshRenderer>()->materialOf(0)->mainColor().a > 0.5f;
    EXPECT_EQ(solid, 0);
}

/// Somebody who was close to a wall before walks backward to it: what is left of the last fade must not show.
TEST_F(seeThroughTest, theCharacterDoesNotFlashWhenTheCameraComesClose) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 2, -0.3], "boxCollider": { "size": [6, 4, 0.1] } }, )");
    wall = world().find("wall");
    const auto fade = rig->object().get<playerCullingSystem>();
    const auto flesh = rig->playerControllerManager->characterMeshSceneObject->get<renderer>();
    for (const float rate : {60.f, 144.f}) {
        wall->transform.setPosition({0, 2, -0.3f});
        play(1, rate);
        putInTheWay(false);
        play(1, rate);
        float worst = 0;
        for (float far = 1.5f; far > 0.5f; far -= 1 / rate) {
            wall->transform.setPosition({0, 2, -far});
            frames(1, 1 / rate);
            if (flesh->materialOf(0)->shader() == fade->cullingShader)
                worst = std::max(worst, fade->currentCullingValue - flesh->materialOf(0)->number("_TransparentAmount"));
        }
        EXPECT_LT(worst, 0.05f) << rate;
    }
}

TEST_F(seeThroughTest, theCharacterIsWholeAgainWhenItsCameraIsSwitchedOff) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 2, -10], "boxCollider": { "size": [6, 4, 0.1] } }, )");
    const auto flesh = rig->playerControllerManager->characterMeshSceneObject->get<renderer>();
    const ref<shader> usual = flesh->materialOf(0)->shader();
    world().find("wall")->transform.setPosition({0, 2, -0.6f});
    play(1);
    rig->object().setActive(false);
    play(0.1f);
    EXPECT_EQ(flesh->materialOf(0)->shader(), usual);
}

TEST_F(seeThroughTest, theCharacterIsWholeAgainWhenItsFadeIsSwitchedOff) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 2, -0.6], "boxCollider": { "size": [6, 4, 0.1] } }, )");
    const auto fade = rig->object().get<playerCullingSystem>();
    const auto flesh = rig->playerControllerManager->characterMeshSceneObject->get<renderer>();
    ASSERT_EQ(flesh->materialOf(0)->shader(), fade->cullingShader);
    fade->setCullingSystemEnabledState(false);
    play(0.5f);
    EXPECT_NE(flesh->materialOf(0)->shader(), fade->cullingShader);
}

TEST_F(seeThroughTest, aWallThatComesInTheWayOfWhoWorksAtADeviceStays) {
    makePlayer(
            R"({ "name": "wall", "layer": "See Through", "localPosition": [0, 2, -20], "meshRenderer": { "mesh": "box 6 4 0.1" }, "boxCollider": {} }, )");
    const auto wall = world().find("wall");
    rig->playerControllerManager->usingDevice = true;
    play(0.1f);
    wall->transform.setPosition({0, 2, -1.5f});
    play(0.5f);
    EXPECT_EQ(wall->get<meshRenderer>()->materialOf(0)->mainColor().a, 1);
}

#include "camera/playerCullingSystem.h"
#include "camera/setTransparentSurfaces.h"
#include "camera/setTransparentSurfacesSystem.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/camera/viewTest.h"

class seeThroughTest : public viewTest {
protected:
    void makeWall() {
        makePlayer(R"({ "name": "wall", "layer": "See Through", "localPosition": [0, 2, -20], "meshRenderer": { "mesh": "box 6 4 0.1" }, "boxCollider": {} }, )");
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
    EXPECT_NEAR(distance(eye().position(), head()), far, 0.05f);   // and keeps nobody off

    putInTheWay(false);
    play(0.5f);
    EXPECT_EQ(opacity(), 1);
    EXPECT_EQ(worn(), usual);
    EXPECT_TRUE(registry->surfaceInfoList.empty());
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
    EXPECT_EQ(registry->surfaceInfoList[0]->numberOfPlayersFound, 2);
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

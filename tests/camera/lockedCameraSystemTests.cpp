#include "camera/cameraAxisComponentsInfo.h"
#include "camera/lockedCameraSystem.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "platform/physics/collider.h"
#include "tests/camera/viewTest.h"

/// Zones of views around a player at the origin.
class zoneTest : public viewTest {
protected:
    static constexpr const char* surroundings = R"(
        { "name": "zones", "localPosition": [0, 0, 6],
          "lockedCameraSystem": { "lockedCameraList": [
            { "name": "House", "cameraTransformList": [ { "name": "Door", "lockedCameraPivot": "door", "axis": "door/axis", "cameraPosition": "door/axis/camera", "smoothCameraTransition": true, "cameraTransitionSpeed": 0.5 } ] },
            { "name": "Out", "setCameraToFree": true, "cameraTransformList": [ { "name": "Way", "axis": "way", "cameraPosition": "way/camera" } ] } ] },
          "children": [
            { "name": "door", "children": [ { "name": "axis", "localPosition": [1, 3, 0], "localRotation": [0, 180, 0], "children": [ { "name": "camera", "localPosition": [0, 0, 1], "localRotation": [25, 0, 0] } ] } ] },
            { "name": "way", "children": [ { "name": "camera" } ] } ] },)";

    void makeZones(const std::string& change = "") {
        makePlayer(surroundings + change);
        zones = world().find("zones")->get<lockedCameraSystem>();
    }

    ref<sceneObject> cameraAt(const char* path) const { return &zones->object().transform.find(path)->object(); }

    bool isAtTheDoor() const { return distance(eye().position(), cameraAt("door/axis/camera")->transform.position()) < 0.01f; }

    void enter(ref<sceneObject> who, const char* place) {
        zones->getPlayerSceneObject(who);
        zones->setCameraTransform(cameraAt(place));
    }

    ref<lockedCameraSystem> zones;
};

TEST_F(zoneTest, aPlayerGetsTheViewAndTheWayOutTakesItBack) {
    makeZones();
    const auto player = rig->playerControllerSceneObject;
    enter(player, "door/axis/camera");
    EXPECT_FALSE(isAtTheDoor());  // it glides
    play(2.2f);
    EXPECT_TRUE(isAtTheDoor());
    EXPECT_TRUE(zones->lockedCameraList[0]->isCurrentCameraTransform);
    enter(player, "way/camera");
    play(0.2f);
    EXPECT_TRUE(rig->isCameraTypeFree());
    EXPECT_FALSE(zones->lockedCameraList[0]->isCurrentCameraTransform);
}

/// What rolls in by itself takes nobody's view along, whoever came before.
TEST_F(zoneTest, whoIsNoPlayerChangesNoView) {
    makeZones();
    zones->getPlayerSceneObject(rig->playerControllerSceneObject);
    enter(build(R"({ "name": "barrel", "tag": "vehicle" })"), "door/axis/camera");
    EXPECT_TRUE(rig->isCameraTypeFree());
    enter({}, "door/axis/camera");
    EXPECT_TRUE(rig->isCameraTypeFree());
}

/// The first picture of a level is a cut, and later ones glide as before.
TEST_F(zoneTest, aLevelBeginsWithAView) {
    makeZones();
    cameraAxis& door = *zones->lockedCameraList[0]->cameraTransformList[0];
    zones->assignPlayerToStartOnLockedCamera(rig->playerControllerSceneObject);
    zones->checkStartGameWithView();
    frames(1);
    EXPECT_TRUE(isAtTheDoor());
    EXPECT_TRUE(door.smoothCameraTransition);
}

/// One names the player as he stands in the scene, or nobody if he is the only one.
TEST_F(zoneTest, aLevelBeginsWithAViewAndItsLimitsForWhomItNames) {
    for (const char* whom : {R"(, "playerForView": "scene:player/body")", R"(, "playerForView": "scene:player")", ""}) {
        SCOPED_TRACE(whom);
        const std::string his = whom;
        makeZones(
                R"({ "name": "room", "localPosition": [0, 0, 6], "children": [ { "name": "axis", "localPosition": [0, 3, 0], "children": [ { "name": "camera" } ] } ],
            "lockedCameraSystem": { "lockedCameraList": [ { "cameraTransformList": [ { "axis": "axis", "cameraPosition": "axis/camera", "startGameWithThisView": true)"
                + his + R"( } ] } ] } },
            { "name": "limit", "camera2_5dZoneLimitSystem": { "startGameWithThisLimit": )"
                + (his.empty() ? "false" : "true" + his) + " } }, ");
        EXPECT_FALSE(rig->isCameraTypeFree());
        if (!his.empty()) EXPECT_TRUE(rig->useCameraLimit);
        world().clear(true);
    }
}

TEST_F(zoneTest, placesAreThoseOfTheLevel) {
    makeZones();
    const cameraAxis& door = *zones->lockedCameraList[0]->cameraTransformList[0];
    EXPECT_NEAR(door.originalPivotRotationY, 180, 0.01f);
    EXPECT_NEAR(door.originalCameraRotationX, 25, 0.01f);
    EXPECT_EQ(door.originalCameraAxisLocalPosition, (vector3{1, 3, 0}));
    EXPECT_EQ(door.originalCameraLocalPosition, vector3::forward);
    EXPECT_EQ(door.originalLockedCameraPivotPosition, (vector3{0, 0, 6}));
    EXPECT_EQ(door.originalCameraForward, rotation::fromEuler(25, 0, 0) * vector3::forward);
}

/// A level built with the tools works: who walks into the trigger gets the new view.
TEST_F(zoneTest, toolsBuildAViewThatWorks) {
    makeZones();
    const auto trigger =
            R"("boxCollider": { "isTrigger": true }, "eventTriggerSystem": { "useTagToTrigger": true, "tagNeededToTrigger": "Player", "callFunctionEveryTimeTriggered": true, "eventList": [ {
        "sendObjectDetected": true, "sendObjectDetectedFunction": "getPlayerSceneObject", "functionNameList": ["setCameraTransform"], "sendSceneObject": true } ] })";
    zones->cameraTransformTemplate = build(R"({ "name": "new", "localPosition": [0, -50, 0],
        "cameraAxisComponentsInfo": { "cameraAxisInfo": { "axis": "axis", "cameraPosition": "axis/camera", "cameraTriggerParentTransform": "triggers", "cameraParentTransform": "." } },
        "children": [ { "name": "axis", "localPosition": [0, 4, 0], "children": [ { "name": "camera" } ] }, { "name": "triggers" } ] })");
    zones->cameraTriggerTemplate = build(std::string(R"({ "name": "trigger", "localPosition": [0, -50, 0], )") + trigger + "}");
    zones->addNewCameraZone();
    zones->addNewCameraTransformElememnt(2);
    zones->addCameraTrigger(2, 0);
    zones->addLockedCameraPivot(2, 0);
    zones->addLockedCameraPivot2_5d(2, 0);
    zones->addWaypoint(2, 0);
    zones->addWaypoint(2, 0);
    zones->updateTriggers();
    const auto& views = zones->lockedCameraList[2]->cameraTransformList;
    const cameraAxis& made = *views[0];
    EXPECT_EQ(made.name, "Camera 1");
    EXPECT_EQ(made.axis->parent(), made.lockedCameraPivot);
    EXPECT_EQ(made.lookDirection2_5d->parent(), made.pivot2_5d);
    EXPECT_EQ(made.waypointList[1]->parent(), made.waypointParentTransform);

    made.triggerTransform[0]->setPosition(body().position());
    play(0.2f);
    EXPECT_FALSE(rig->isCameraTypeFree());
    EXPECT_LT(distance(eye().position(), made.cameraPosition->position()), 0.01f);

    made.triggerTransform[0]->setLocalScale({2, 3, 4});
    zones->duplicateLockedCamera(2, 0);
    ASSERT_EQ(views.size(), 2u);
    EXPECT_EQ(views[1]->triggerTransform[0]->localScale(), (vector3{2, 3, 4}));
    EXPECT_EQ(views[1]->axis->position(), made.axis->position());
    const ref<transform> parent = made.cameraParentTransform;
    zones->removeCameraZone(2, true);
    EXPECT_FALSE(parent);
    EXPECT_EQ(zones->lockedCameraList.size(), 2u);
}

/// A room may come into the level, and its view be taken, in the same moment.
TEST_F(zoneTest, aNewViewKnowsItsPlaces) {
    makePlayer();
    const auto zones =
            build(R"({ "name": "room", "localPosition": [0, 0, 3], "lockedCameraSystem": { "lockedCameraList": [ { "cameraTransformList": [
        { "lockedCameraPivot": ".", "axis": "axis", "cameraPosition": "axis/camera", "use2_5dView": true, "moveInXAxisOn2_5d": true, "useDefaultZValue2_5d": true } ] } ] },
        "children": [ { "name": "axis", "localPosition": [0, 3, -8], "children": [ { "name": "camera" } ] } ] })")
                    ->get<lockedCameraSystem>();
    zones->getPlayerSceneObject(rig->playerControllerSceneObject);
    zones->setCameraTransform(&zones->object().transform.find("axis/camera")->object());
    play(2);
    EXPECT_NEAR(body().position().z, 3, 0.05f);  // on the line through its pivot
}

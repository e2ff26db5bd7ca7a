#include "world/map/mapSystem.h"
#include "platform/graphics/camera.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

/// A player with his map, in a yard beside a house of two floors; the upper one is unknown.
class mapsInPlay : public playerScene {
protected:
    ref<mapSystem> map;
    ref<mapCreator> plan;
    static constexpr const char* numbered = R"({ "floorNumber": 0 }, { "floorNumber": 1, "floorEnabled": false })";

    void make(const std::string& settings = "", const std::string& more = "", const std::string& floors = numbered) {
        makePlayer("character",
                R"({ "name": "plan", "template": "map/plan", "mapCreator": { "buildingList": [ { "Name": "Yard", "isCurrentMap": true }, { "Name": "House", "buildingFloorsList": [ )"
                        + floors + R"( ] } ] }, "children": [
              { "name": "Yard", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [ { "name": "lawn", "template": "map/part", "localScale": [40, 40, 1] } ] } ] } ] },
              { "name": "House", "children": [ { "name": "Building Content", "children": [ { "name": "Below", "children": [ { "name": "hall", "template": "map/part", "localPosition": [50, 0, 0] } ] },
                { "name": "Above", "localPosition": [0, 3, 0], "children": [ { "name": "loft", "template": "map/part", "localPosition": [50, 0, 0] } ] } ] } ] } ] })"
                        + more,
                R"("children": [ { "name": "menus", "mapSystem": { )" + settings + " } } ]");
        map = part<mapSystem>();
        plan = world().first<mapCreator>();
        frames(5);
    }

    void enterHouse() { plan->changeCurrentBuilding(1, body), frames(5); }

    void useKey() { tap(keyCode::M), seconds(1.5f); }

    shared<mapSystem::mapObjectInfo> on(const ref<sceneObject>& thing) {
        for (const auto& its : map->mapObjects)
            if (its->mapObject == thing) return its;
        return nullptr;
    }

    bool shows(const ref<sceneObject>& thing) { return on(thing) && on(thing)->mapIcon && on(thing)->mapIcon->object().isActive(); }

    vector3 seen() { return map->mainMapCamera->worldToViewport(body->transform.position()); }
};

TEST_F(mapsInPlay, theLookFromTheSideLeavesThemWhereTheyWere) {
    make();
    useKey();
    for (int i = 0; i < 3; ++i) {
        map->set2dOr3ddMapView(false);
        seconds(3);
        map->set2dOr3ddMapView(true);
        seconds(3);
    }
    EXPECT_NEAR(seen().y, 0.5f, 0.01f);
}

TEST_F(mapsInPlay, whatIsInARoomIsFoundWithIt) {
    for (const std::string floor : {R"("floorIndex": 1, "visibleInAllFloors": true)", R"("calculateFloorAtStart": true)"}) {
        SCOPED_TRACE(floor);
        make("",
                R"(, { "name": "chest", "localPosition": [50, 3, 0], "mapObjectInformation": { "typeName": "Chest", "buildingIndex": 1, )"
                        + floor + R"(, "belongToMapPart": true, "mapPartIndex": 0 } })");
        enterHouse();
        body->transform.setPosition({50, 3, 5}), frames(5);
        EXPECT_FALSE(shows(world().find("chest")));
        plan->mapPartByIndex(1, 1, 0)->enableMapPart();
        frames(2);
        EXPECT_TRUE(shows(world().find("chest")));
        world().clear(true);
    }
}

TEST_F(mapsInPlay, canBeGivenLater) {
    make(R"("mapEnabled": false)");
    map->setMapEnabledState(true);
    useKey();
    EXPECT_EQ(map->mapOpened, map->mapMenu->isActiveInScene());  // or he stands before a menu that nobody sees
}

TEST_F(mapsInPlay, keepNobodyWhenTheyAreTaken) {
    make();
    useKey();
    map->setMapEnabledState(false);
    useKey();
    hold({keyCode::W}, 1);
    EXPECT_GT(body->transform.position().z, 1);
}

TEST_F(mapsInPlay, showAPlayerWithASignOfHisOwnInTheHouseToo) {
    make(R"("playerUseMapObjectInformation": true, "playerMapObjectInformation": "../body" } }, { "name": "body", "mapObjectInformation": { "typeName": "Friend", "canChangeBuildingAndFloor": true, "removeComponentWhenObjectiveReached": false)");
    EXPECT_TRUE(shows(body));
    enterHouse();
    EXPECT_TRUE(shows(body));
}

TEST_F(mapsInPlay, leaveNoSignsOfTheGoneOnTheCompass) {
    make(R"("compassEnabled": true, "miniMapWindowEnabledInGame": false)", R"(, { "name": "foe", "localPosition": [3, 0, 30] })");
    part<playerScreenObjectivesSystem>()->addElementToPlayerList({.obj = world().find("foe"),
            .objectiveIconName = "Objective",
            .addMapIcon = true,
            .showMapWindowIcon = true});
    const auto sign = on(world().find("foe"))->compassIcon->iconSceneObject;
    world().destroy(world().find("foe"));
    frames(5);
    EXPECT_FALSE(sign && sign->isActiveInScene());
}

TEST_F(mapsInPlay, comeBackFromAHouseWithAViewOfItsOwn) {
    make("", R"(, { "name": "view", "localPosition": [500, 0, 0], "localRotation": [90, 45, 0] })");
    map->buildingList[1]->useCameraPositionOnMapMenu = true;
    map->buildingList[1]->cameraPositionOnMapMenu = &world().find("view")->transform;
    useKey();
    const transform& lens = map->mainMapCamera->object().transform;
    const vector3 up = lens.up();
    map->checkNextBuilding();
    map->checkPrevoiusBuilding();
    frames(2);
    EXPECT_NEAR(seen().x, 0.5f, 0.5f);  // the yard is in sight
    map->recenterCameraPosition();
    seconds(2);
    EXPECT_LT(distance(lens.up(), up), 0.01f);
}

TEST_F(mapsInPlay, tellFloorsWithoutNumbersApart) {
    make("",
            R"(, { "name": "chest", "localPosition": [0, 3, 0], "mapObjectInformation": { "typeName": "Chest", "buildingIndex": 1, "floorIndex": 1 } })",
            R"({ "Name": "Hall" }, { "Name": "Loft" })");
    enterHouse();
    EXPECT_FALSE(shows(world().find("chest")));
}

TEST_F(mapsInPlay, keepNorthThroughAnotherPlane) {
    make(R"("rotateMap": true)",
            R"(, { "name": "side", "localPosition": [0, 0, -30] }, { "name": "above", "localPosition": [0, 30, 0], "localRotation": [90, 0, 0] })");
    body->transform.setEulerAngles({0, 90, 0});
    seconds(1);
    const vector3 up = map->mainMapCamera->object().transform.up();
    map->setMapOrientation(0, &world().find("side")->transform);
    frames(2);
    map->setMapOrientation(1, &world().find("above")->transform);
    frames(2);
    EXPECT_LT(distance(map->mainMapCamera->object().transform.up(), up), 0.01f);  // ahead of him
}

TEST_F(mapsInPlay, comeBackToThePlayerAsFarAwayAsTheyWere) {
    make("", R"(, { "name": "side", "localPosition": [0, 0, -30] })");
    map->setMapOrientation(0, &world().find("side")->transform);
    useKey();
    map->mapCamera->transform.move({20, 5, 0});
    map->recenterCameraPosition();
    seconds(2);
    EXPECT_LT(distance(map->mapCamera->transform.position(), {0, 0, -30}), 0.5f);
}

TEST_F(mapsInPlay, turnSmoothlyWithThePlayer) {
    make(R"("rotateMap": true, "smoothRotationMap": true)");
    body->transform.setEulerAngles({0, 90, 0});
    seconds(1);
    EXPECT_LT(distance(map->mainMapCamera->object().transform.up(), body->transform.forward()), 0.05f);
}

TEST_F(mapsInPlay, areSquareUnlessTheyShallBeRound) {
    make(R"("usingCircleMap": false)");
    EXPECT_LT(map->mapRender->object().get<uiRawImage>()->cornerRadius(), 30);
}

TEST_F(mapsInPlay, tellOnceThatAFloorIsReached) {
    make("",
            R"(, { "name": "ear", "witness": {}, "mapObjectInformation": { "typeName": "Place", "buildingIndex": 1, "useEventsOnChangeFloor": true, "useEventOnEnabledFloor": true, "evenOnEnabledFloor": [ { "call": "hear", "with": "here" } ] } })");
    enterHouse();
    useKey(), useKey();  // he has only looked at his map
    EXPECT_EQ(world().find("ear")->get<witness>()->take(), "here");
}

TEST_F(mapsInPlay, chooseWhatLiesOnTop) {
    make("",
            R"(, { "name": "low", "localPosition": [500, 0, 500], "mapObjectInformation": { "typeName": "Chest" } }, { "name": "high", "localPosition": [501, 0, 501], "mapObjectInformation": { "typeName": "Chest" } })");
    useKey();
    const vector3 edge = on(world().find("low"))->mapIcon->object().transform.position();
    hands.placeMouse({edge.x, edge.y}), frames(2);
    tap(keyCode::Mouse0);
    EXPECT_EQ(map->mapObjectNameField->text(), "high");
}

TEST_F(mapsInPlay, chooseAPlaceThatAMouseMissesByAHair) {
    make(R"("iconSize": 10)", R"(, { "name": "lone", "localPosition": [5, 0, 5], "mapObjectInformation": { "typeName": "Place" } })");
    useKey();
    const vector3 at = on(world().find("lone"))->mapIcon->object().transform.position();
    hands.placeMouse({at.x + 10, at.y}), frames(2);
    tap(keyCode::Mouse0);
    EXPECT_EQ(map->mapObjectNameField->text(), "lone");
}

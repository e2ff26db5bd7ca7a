#include "world/map/mapSystem.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiImage.h"
#include "save/quickTravelStationSystem.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapTileBuilder.h"
#include "world/map/mapZoneUnlocker.h"

/// A yard, and a house of two floors: the upper one, 3 m above, is unknown.
/// Two players with a square map each, 200 units wide, that shows 20 m.
class maps : public testScene {
protected:
    ref<mapCreator> plan;
    ref<mapSystem> one, two;

    void make() {
        build(R"([ { "name": "plan", "mapCreator": { "generate3dMeshesActive": true,
              "buildingList": [ { "Name": "Yard", "isCurrentMap": true }, { "Name": "House", "buildingFloorsList": [ { "floorNumber": 0 }, { "floorNumber": 1, "floorEnabled": false } ] } ],
              "mapIconTypes": [ { "typeName": "Chest", "icon": "signs/chest" }, { "typeName": "Locked Door", "icon": "signs/door", "useCompassIcon": true, "compassIconTemplate": "signs/needle" }, { "typeName": "Unlocked Door", "icon": "signs/door" }, { "typeName": "Mark", "icon": "signs/chest" }, { "typeName": "Beacon", "icon": "signs/chest" } ] },
            "children": [ { "name": "signs", "active": false, "children": [ { "name": "chest", "uiRect": {} }, { "name": "door", "uiRect": {} }, { "name": "needle", "uiRect": {} } ] },
              { "name": "Yard", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [ { "name": "lawn", "template": "map/part", "localScale": [40, 40, 1] } ] } ] } ] },
              { "name": "House", "children": [ { "name": "Building Content", "children": [ { "name": "Below", "children": [ { "name": "hall", "template": "map/part", "localScale": [8, 8, 1] } ] }, { "name": "Above", "localPosition": [0, 3, 0], "children": [ { "name": "loft", "template": "map/part", "localScale": [8, 8, 1] } ] } ] } ] } ] },
            )" + player("one")
                + ", " + player("two") + " ]");
        plan = world().first<mapCreator>();
        one = world().find("one/menus")->get<mapSystem>();
        two = world().find("two/menus")->get<mapSystem>();
        frames(3);
    }

    static std::string player(const std::string& name) {
        return "{ \"name\": \"" + name
                + R"(", "children": [ { "name": "body" }, { "name": "menus", "menuPause": { "fadeScreenActive": false }, "mapSystem": { "mapEnabled": true, "player": "../body", "mapWindow": "../sheet/window", "mapRender": "../sheet/window/picture",
              "mapMenu": "../sheet/menu", "mapWindowTargetPosition": "../sheet/menu/place", "mapCamera": "../carrier", "mainMapCamera": "../carrier/lens", "markTemplate": "template:map/mark", "setMarkOnCurrenBuilding": true, "setMartOnCurrentFloor": true,
              "mapCameraMovementType": "XZ", "playerIconMovementSpeed": 50, "zoomWhenClose": 10, "zoomWhenOpen": 20, "maxZoom": 60, "minZoom": 5, "zoomSpeed": 20, "zoomToActivateIcons3d": 100, "showOffScreenIcons": true, "iconSize": 10, "offScreenIconSize": 6, "changeIconSizeSpeed": 1000,
              "showIconsByFloor": true, "getClosestFloorToPlayerByDistance": true, "compassEnabled": true, "compassScale": 2, "compassWindow": "../sheet/compass", "compassElementsParent": "../sheet/compass", "maximumLeftDistance": -100, "maximumRightDistance": 100 } },
            { "name": "carrier", "localPosition": [0, 30, 0], "children": [ { "name": "lens", "localRotation": [90, 0, 0], "camera": { "enabled": false, "layers": ["Map"] } } ] },
            { "name": "sheet", "canvas": {}, "children": [ { "name": "compass", "uiRect": {} }, { "name": "menu", "active": false, "uiRect": { "size": [600, 600] }, "children": [ { "name": "place", "uiRect": { "size": [500, 500] } } ] },
              { "name": "window", "uiRect": { "size": [200, 200] }, "children": [ { "name": "picture", "uiRect": { "size": [200, 200] }, "uiRawImage": {} } ] } ] } ] })";
    }

    /// Something in a house, on a floor.
    ref<sceneObject> put(const std::string& type, vector3 place, int building = 0, int floor = 0, const std::string& more = "") {
        const auto made = build("{ \"mapObjectInformation\": { \"typeName\": \"" + type
                + "\", \"removeComponentWhenObjectiveReached\": false, \"buildingIndex\": " + toText(building)
                + ", \"floorIndex\": " + toText(floor) + more + " } }");
        made->transform.setPosition(place);
        frames(3);
        return made;
    }

    static shared<mapSystem::mapObjectInfo> on(const ref<mapSystem>& map, const ref<sceneObject>& thing) {
        for (const auto& its : map->mapObjects)
            if (its->mapObject == thing) return its;
        return nullptr;
    }

    static bool shows(const ref<mapSystem>& map, const ref<sceneObject>& thing) {
        return on(map, thing) && on(map, thing)->mapIcon && on(map, thing)->mapIcon->object().isActive();
    }

    void walk(const ref<mapSystem>& map, vector3 to) { map->player->transform.setPosition(to), frames(5); }
};

TEST_F(maps, showEachPlayerHisOwnFloor) {
    make();
    const auto below = put("Chest", {1, 0, 0}, 1, 0), above = put("Chest", {1, 3, 0}, 1, 1);
    plan->changeCurrentBuilding(1, one->player);
    plan->changeCurrentBuilding(1, two->player);
    walk(two, {0, 3, 0});
    EXPECT_EQ(one->currentFloorNumber, 0);
    EXPECT_EQ(two->currentFloorNumber, 1);
    EXPECT_TRUE(shows(one, below) && !shows(one, above));
    EXPECT_TRUE(!shows(two, below) && shows(two, above));
    const ref<sceneObject> loft = plan->floor(1, 1)->floor;
    EXPECT_TRUE(loft->isActiveInScene());  // its zones of discovery lie there
    walk(two, {});
    EXPECT_FALSE(loft->isActive());
    one->openOrCloseMap(true);
    one->checkNextFloor();
    EXPECT_EQ(one->currentFloorNumber, 1);
    EXPECT_EQ(two->currentFloorNumber, 0);
}

TEST_F(maps, leaveThePlanAloneAsLongAsTheyShowTheSame) {
    make();
    const auto changes = [] { return rendering().sceneBatches.version(); };
    const unsigned before = changes();
    frames(5);
    EXPECT_EQ(changes(), before);
    const ref<meshRenderer> lawn = plan->mapPartByIndex(0, 0, 0)->mainMeshRenderer, hall = plan->mapPartByIndex(1, 0, 0)->mainMeshRenderer;
    EXPECT_TRUE(lawn->isEnabled() && !hall->isEnabled());
    for (const auto& map : {one, two}) plan->changeCurrentBuilding(1, map->player);
    frames(5);
    EXPECT_TRUE(!lawn->isEnabled() && hall->isEnabled());
}

TEST_F(maps, placeIconsByTheirThingsAndKeepThemInside) {
    make();
    const auto near = put("Chest", {5, 0, 2}), far = put("Chest", {40, 0, 2});
    frames(60);
    EXPECT_NEAR(on(one, near)->mapIcon->anchoredPosition().x, 50, 1.5f);  // 100 units are 10 m
    EXPECT_NEAR(on(one, near)->mapIcon->anchoredPosition().y, 20, 1.5f);
    EXPECT_EQ(on(one, far)->mapIcon->anchoredPosition().x, 100);
    EXPECT_EQ(on(one, far)->mapIcon->size().x, 6);
    one->usingCircleMap = true;
    one->circleMapRadius = 80;
    frames(1);
    EXPECT_NEAR(length(on(one, far)->mapIcon->anchoredPosition()), 80, 0.1f);
    world().destroyNow(far);
    frames(1);
    EXPECT_EQ(one->mapObjects.size(), 1u);
}

TEST_F(maps, knowAThingOnceHoweverOftenItChanges) {
    make();
    const auto door = put("Locked Door", {2, 0, 0}, 1, 1, R"(, "belongToMapPart": true, "mapPartIndex": 0)");
    EXPECT_FALSE(on(one, door)->isActivated);  // nobody has been there
    for (int i = 0; i < 3; ++i) door->get<mapObjectInformation>()->addMapObject(i % 2 ? "Locked Door" : "Unlocked Door");
    frames(2);
    EXPECT_EQ(one->mapObjects.size(), 1u);
    EXPECT_EQ(on(one, door)->typeName, "Unlocked Door");
    EXPECT_TRUE(one->compassIconList.empty());
    EXPECT_FALSE(on(one, door)->isActivated);
    const auto early = build("{ \"children\": [] }");
    early->add<mapSystem>()->player = early;
    plan->addNewPlayer(early->get<mapSystem>(), early, false);
    EXPECT_FALSE(on(early->get<mapSystem>(), door)->isActivated);
    plan->mapPartByIndex(1, 1, 0)->enableMapPart();
    EXPECT_TRUE(on(one, door)->isActivated && on(two, door)->isActivated);
    const auto late = build("{ \"children\": [] }");
    late->add<mapSystem>()->player = late;
    plan->addNewPlayer(late->get<mapSystem>(), late, false);
    EXPECT_EQ(late->get<mapSystem>()->mapObjects.size(), 1u);  // who comes later sees it, too
}

TEST_F(maps, writeNamesUprightBelowIconsThatTurn) {
    make();
    one->useTextInIcons = true;
    one->mapObjectTextIcon = build(R"({ "uiRect": {}, "uiText": {} })");
    one->textIconsOffset = {0, -25};
    one->maxIconSize = 10, one->openMapIconSizeMultiplier = 1;
    const auto thing = put("Chest", {}, 0, 0, R"(, "followCameraRotation": true)");
    one->player->transform.setEulerAngles({0, 180, 0});
    one->openOrCloseMap(true);
    seconds(1.5f);
    const transform &icon = on(one, thing)->mapIcon->object().transform, &name = on(one, thing)->textName->object().transform;
    EXPECT_LT(icon.up().y, -0.99f);
    EXPECT_GT(name.up().y, 0.99f);
    EXPECT_LT(name.position().y, icon.position().y - 10);
}

TEST_F(maps, keepKindsSwitchedOffWhateverComes) {
    make();
    const auto door = put("Locked Door", {2, 0, 0}),
               attic = put("Chest", {2, 3, 0}, 1, 1, R"(, "belongToMapPart": true, "mapPartIndex": 0)");
    for (const char* kind : {"Unlocked Door", "Chest"}) one->enableOrDisableMapIconTypeByName(false, kind);
    EXPECT_TRUE(shows(one, door));
    door->get<mapObjectInformation>()->addMapObject("Unlocked Door");
    const auto late = put("Chest", {});
    plan->mapPartByIndex(1, 1, 0)->enableMapPart();
    EXPECT_FALSE(on(one, door)->isActivated || on(one, late)->isActivated || on(one, attic)->isActivated);
    EXPECT_TRUE(on(two, door)->isActivated && on(two, late)->isActivated && on(two, attic)->isActivated);
    for (const char* kind : {"Unlocked Door", "Chest"}) one->enableOrDisableMapIconTypeByName(true, kind);
    EXPECT_TRUE(on(one, door)->isActivated && on(one, late)->isActivated && on(one, attic)->isActivated);
}

TEST_F(maps, leaveOutWhatWaitsInAPool) {
    make();
    const auto pattern = build(R"({ "mapObjectInformation": { "typeName": "Locked Door", "activateAtStart": false } })");
    const auto thing = MVX_PoolingSystem::Spawn(pattern, {}, {});
    thing->get<mapObjectInformation>()->createMapIconInfo();
    frames(2);
    EXPECT_TRUE(shows(one, thing));
    MVX_PoolingSystem::Despawn(thing);
    frames(2);
    EXPECT_FALSE(shows(one, thing) || on(one, thing)->compassIcon->iconSceneObject->isActive());
    MVX_PoolingSystem::Spawn(pattern, {}, {});
    frames(2);
    EXPECT_TRUE(shows(one, thing) && on(one, thing)->compassIcon->iconSceneObject->isActive());
}

TEST_F(maps, leadBackToWhereOneIs) {
    make();
    one->openOrCloseMap(true);
    seconds(1.2f);
    one->checkNextBuilding();
    one->checkNextFloor();
    one->mapCamera->transform.move({30, 0, 0});
    one->recenterCameraPosition();
    seconds(2);
    EXPECT_EQ(one->currentBuildingName, "Yard");
    EXPECT_NEAR(one->mapCamera->transform.position().x, one->player->transform.position().x, 0.5f);
}

TEST_F(maps, closeWhereTheyWereOpened) {
    make();
    one->openOrCloseMap(true);
    frames(70);
    EXPECT_EQ(one->mapWindow->size(), (vector2{500, 500}));
    EXPECT_NEAR(one->currentOrthographicSize, 20, 0.01f);
    one->checkNextBuilding();
    one->checkNextFloor();
    EXPECT_EQ(one->currentBuildingName, "House");
    one->openOrCloseMap(false);
    EXPECT_EQ(one->currentBuildingName, "Yard");
    EXPECT_EQ(one->currentFloorIndex, 0);
    frames(70);
    EXPECT_EQ(one->mapWindow->size(), (vector2{200, 200}));
    EXPECT_NEAR(one->currentOrthographicSize, 10, 0.01f);
    EXPECT_FALSE(one->pauseManager->isIngameMenuOpened("Map System"));
    one->openOrCloseMap(true);
    plan->changeCurrentBuilding(1, one->player);  // he is carried into it
    one->openOrCloseMap(false);
    EXPECT_EQ(one->currentBuildingName, "House");
}

TEST_F(maps, showWhereTheyAreOpenAlsoWhileNothingElseIsShown) {
    make();
    one->enableOrDisableHUD(false);
    for (const bool isOpen : {true, false}) {
        one->openOrCloseMap(isOpen);
        EXPECT_EQ(one->mapWindow->object().isActive(), isOpen);
    }
}

TEST_F(maps, areSmallAgainHoweverTheyClose) {
    make();
    one->openOrCloseMap(true);
    seconds(1.5f);
    one->object().setActive(false);
    frames(3);
    one->object().setActive(true);
    seconds(1.5f);
    EXPECT_FALSE(one->mapOpened);
    EXPECT_EQ(one->mapWindow->size(), (vector2{200, 200}));
    EXPECT_NEAR(one->currentOrthographicSize, 10, 0.01f);
}

TEST_F(maps, colorTheRoomOfWhoLooksAndNoOther) {
    make();
    one->map3dEnabled = one->setColorOnCurrent3dMapPart = true;
    one->mapSystemPivotTransform = &world().create("pivot")->transform;
    one->mapSystemCameraTransform = &world().create("arm", &one->mapSystemPivotTransform->object())->transform;
    const auto lawn = plan->mapPartByIndex(0, 0, 0)->mapPart3dMeshRenderer;
    const color before = lawn->color;
    one->openOrCloseMap(true);
    seconds(1.2f);
    one->set2dOr3ddMapView(false);
    EXPECT_EQ(lawn->color, color::blue);
    seconds(3);
    one->checkNextBuilding();
    one->openOrCloseMap(false);
    EXPECT_EQ(lawn->color, before);
}

TEST_F(maps, leadToMarksAndStations) {
    make();
    one->openOrCloseMap(true);
    one->placeMark();
    frames(3);
    ASSERT_EQ(one->markList.size(), 1u);
    const ref<sceneObject> mark = one->markList.front()->mapObject;
    EXPECT_EQ(mark->name, "Mark_1");
    EXPECT_TRUE(on(two, mark));
    one->getMapObjectInfo(0);
    one->removeMark();
    frames(2);
    EXPECT_TRUE(!mark && one->mapObjects.empty() && two->mapObjects.empty() && one->markList.empty());

    build(R"({ "name": "ground", "localPosition": [50, -0.5, 0], "boxCollider": { "size": [9, 1, 9] } })");
    const auto stone = build(
            R"({ "localPosition": [50, 0, 0], "mapObjectInformation": { "typeName": "Beacon", "buildingIndex": 0, "removeComponentWhenObjectiveReached": false }, "quickTravelStationSystem": { "quickTravelTransform": "there", "layer": "all" }, "children": [ { "name": "there", "localPosition": [0, 2, 1] } ] })");
    frames(3);
    one->getMapObjectInfo(0);
    one->activateQuickTravel();
    EXPECT_FALSE(one->mapOpened);
    EXPECT_EQ(one->player->transform.position(), vector3(50, 0.3f, 1));
    EXPECT_TRUE(stone);
}

TEST_F(maps, pointTheWay) {
    make();
    const auto door = put("Locked Door", {10, 0, 10});
    const auto needle = one->compassIconList.front()->iconRectTransform;
    EXPECT_NEAR(needle->anchoredPosition().x, 90, 0.5f);  // 45 degrees to the right
    const std::pair<vector3, float> ways[] = {{{0, 45, 0}, 0}, {{0, 90, 0}, -90}, {{}, 90}, {{0, 180, 0}, -100}, {{-90, 0, 0}, 90},
            {{0, 0, 180}, -90}, {{0, 60, 0}, -30}, {{60, 60, 0}, -30}};  // up a wall, on a ceiling, bent over
    for (const auto& [turned, place] : ways) {
        one->player->transform.setEulerAngles(turned);
        frames(1);
        EXPECT_NEAR(needle->anchoredPosition().x, place, 0.5f) << turned.x << " " << turned.y << " " << turned.z;
    }
    world().destroyNow(door);
    frames(2);
    EXPECT_TRUE(one->compassIconList.empty() && !needle);
}

TEST_F(maps, areReadAlikeAtAnyRate) {
    atAllRates([&] {
        make();
        one->openOrCloseMap(true);
        seconds(1.5f);
        one->zoomInEnabled();
        seconds(0.25f);
        one->zoomInDisabled();
        seconds(1);
        EXPECT_NEAR(one->currentOrthographicSize, 15, 0.7f);
    });
}

TEST_F(maps, areFoundInPickups) {
    make();
    const auto sheet = build(R"({ "mapZoneUnlocker": {} })")->get<mapZoneUnlocker>();
    sheet->searchBuildingList();
    sheet->initialIndex = 0.5f, sheet->finalIndex = 1.5f;  // 0 and 2
    sheet->enableOrDisableMapPartsRange(true, 1, 1);
    sheet->unlockMapZone();
    EXPECT_FALSE(plan->mapPartByIndex(1, 1, 0)->mapPartEnabled);  // not on a floor that is left out
    sheet->buildingList[1]->buildingFloorsList[1]->floorEnabled = true;
    sheet->unlockMapZone();
    EXPECT_TRUE(plan->mapPartByIndex(1, 1, 0)->mapPartEnabled);
}

TEST_F(maps, haveStationsThatAreActiveFromTheBeginning) {
    make();
    for (const std::string how : {"activateAtStart", "stationActivated"}) {
        const auto stone =
                build(R"({ "template": "playground/village/travelStone", "quickTravelStationSystem": { ")" + how + R"(": true } })");
        frames(3);
        EXPECT_TRUE(on(one, stone)) << how;
    }
}

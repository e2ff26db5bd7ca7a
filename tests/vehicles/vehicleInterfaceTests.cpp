#include "platform/ui/uiRect.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "vehicles/cockpit/vehicleInterface.h"

class vehicleInterfaces : public vehicleScene {
protected:
    void makePanels() {
        makeVehicle("car",
                R"({ "name": "board", "localRotation": [0, 90, 0], "vehicleInterface": { "HUDManager": "scene:it/body", "interfaceCanvas": "screen", "useInterfacePanelInfoList": true, "interfacePanelParent": "screen/carrier",
            "interfacePanelInfoList": [ { "uiRectTransform": "screen/sheet/panel", "panelParent": "screen/sheet" } ],
            "interfaceElementList": [
              { "uiElement": "screen/lever", "eventSendValues": true, "containsAmount": true, "containsRange": true, "range": [0, 50], "currentAmountValue": 10, "setValueOnText": true, "valuetText": "screen/number" },
              { "uiElement": "screen/switch", "eventSendValues": true, "containsBool": true, "disableWhenVehicleOff": true, "setValueOnText": true, "valuetText": "screen/state", "eventToCallBool": [ { "on": "lamp", "call": "setActive" } ] } ] },
          "children": [ { "name": "lamp", "active": false }, { "name": "screen", "canvas": { "kind": "world" }, "uiRect": { "size": [480, 280] }, "children": [ { "name": "carrier", "uiRect": {} }, { "name": "sheet", "uiRect": {}, "children": [ { "name": "panel", "uiRect": {} } ] },
            { "name": "lever", "uiRect": {}, "uiSlider": {} }, { "name": "switch", "uiRect": {}, "uiButton": {} }, { "name": "number", "uiText": {} }, { "name": "state", "uiText": {} } ] } ] })");
        panels = world().find("board")->get<vehicleInterface>();
    }

    std::string words(const char* where) { return world().find(std::string("board/screen/") + where)->get<uiText>()->text; }

    ref<vehicleInterface> panels;
};

TEST_F(vehicleInterfaces, sendWhatTheirLeversSay) {
    makePanels();
    const auto lever = world().find("board/screen/lever")->get<uiSlider>();
    EXPECT_FLOAT_EQ(lever->value(), 0.2f);
    EXPECT_FALSE(world().find("board/screen")->isActiveInScene());
    panels->enableOrDisableInterface(true);
    lever->setValue(0.5f);
    panels->checkPressedUIElememt(&lever->object());
    EXPECT_EQ(words("number"), "25");

    const auto lamp = world().find("board/lamp"), button = world().find("board/screen/switch");
    for (const bool on : {true, false, true}) {
        panels->checkPressedUIElememt(button);
        EXPECT_EQ(lamp->isActiveInScene(), on);
        EXPECT_EQ(words("state"), on ? "True" : "False");
    }
    panels->enableOrDisableInterface(false);  // as it was at the start
    EXPECT_FALSE(lamp->isActiveInScene());
}

TEST_F(vehicleInterfaces, areMovedAsTheDriverLooks) {
    makePanels();
    getIn();
    panels->enableOrDisableInterface(true);
    const auto panel = world().find("board/screen/sheet/panel")->get<uiRect>();
    const transform& place = panel->object().transform;
    const vector3 before = place.position();
    panels->setMoveInterfacePanelPressed(panel);
    hands.moveMouse({40, 0});
    seconds(0.2f);
    const vector3 way = world().find("board/screen")->transform.directionToLocal(place.position() - before);
    EXPECT_GT(way.x, 0.01f);  // to its own right, wherever the vehicle points
    EXPECT_LT(std::fabs(way.z), 0.01f);
    panels->setMoveInterfacePanelPressed(panel);
    EXPECT_FALSE(panels->interfacePanelSelected);
    EXPECT_EQ(place.parent(), &world().find("board/screen/sheet")->transform);
    panels->resetInterfacePanelInfoPressed(panel);
    EXPECT_LT(distance(place.position(), before), 0.01f);
}

TEST_F(vehicleInterfaces, panelsShowFromTheStartHowTheyStand) {
    build(R"({ "name": "board", "vehicleInterface": { "interfaceCanvas": "screen", "interfaceElementList": [ { "uiElement": "screen/switch", "eventSendValues": true, "containsBool": true, "currentBoolValue": true,
        "disableWhenVehicleOff": true, "setValueOnText": true, "valuetText": "screen/state", "eventToCallBool": [ { "on": "lamp", "call": "setActive" } ] } ] },
      "children": [ { "name": "lamp", "active": false }, { "name": "screen", "canvas": { "kind": "world" }, "uiRect": {}, "children": [ { "name": "switch", "uiRect": {}, "uiButton": {} }, { "name": "state", "uiText": {} } ] } ] })");
    frames(2);
    EXPECT_TRUE(world().find("board/lamp")->isActiveInScene());
    EXPECT_EQ(std::string(world().find("board/screen/state")->get<uiText>()->text), "True");
}

TEST_F(vehicleInterfaces, instrumentsMayStandBeforeTheirVehicle) {
    build(R"({ "name": "ship", "children": [
        { "name": "cockpit", "shipInterfaceInfo": { "HUDManager": "../body", "vehicle": "../body", "interfaceCanvas": "sheet", "healthBar": "sheet/bar" }, "children": [ { "name": "sheet", "canvas": { "kind": "world" }, "uiRect": {}, "children": [ { "name": "bar", "uiRect": {}, "uiSlider": {} } ] } ] },
        { "name": "body", "rigidBody": { "isKinematic": true }, "boxCollider": {}, "vehicleHUDManager": { "healthAmount": 100 } } ] })");
    frames(2);
    world().find("ship/cockpit")->get<shipInterfaceInfo>()->enableOrDisableInterface(true);
    frames(2);
    EXPECT_FLOAT_EQ(world().find("ship/cockpit/sheet/bar")->get<uiSlider>()->value(), 100);
}

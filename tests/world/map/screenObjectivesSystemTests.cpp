#include "world/map/screenObjectivesSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/objectiveMark.h"
#include "world/map/playerScreenObjectivesSystem.h"

/// Two players who look along z, and a red box that can be marked.
class markers : public testScene {
protected:
    ref<playerScreenObjectivesSystem> one, two;
    ref<screenObjectivesSystem> all;
    ref<sceneObject> box;

    void make(vector3 place = {0, 0, 20}) {
        build(R"([ { "name": "all", "screenObjectivesSystem": { "objectiveIconList": [ { "name": "Goal", "iconInfoElement": "template:map/marker", "objectiveColor": "#00ff00" } ] } },
            )" + player("one")
                + ", " + player("two")
                + R"(, { "name": "box", "meshRenderer": { "mesh": "box", "color": "#ffffff", "materials": ["plain"] }, "witness": {}, "mapObjectInformation": { "typeName": "Goal", "activateAtStart": false, "removeComponentWhenObjectiveReached": false, "callEventWhenPointReached": true, "pointReachedEvent": [ { "call": "hear", "with": "reached" } ] } } ])");
        frames(2);
        all = world().first<screenObjectivesSystem>();
        one = world().find("one")->get<playerScreenObjectivesSystem>();
        two = world().find("two")->get<playerScreenObjectivesSystem>();
        box = world().find("box");
        box->transform.setPosition(place);
    }

    static std::string player(const std::string& name) {
        return "{ \"name\": \"" + name
                + R"(", "playerScreenObjectivesSystem": { "iconOffset": 0.9, "objectiveIconParent": "sheet/marks", "player": ".", "mainCamera": "eye" }, "children": [ { "name": "eye", "camera": {} }, { "name": "sheet", "canvas": {}, "children": [ { "name": "marks", "uiRect": {} } ] } ] })";
    }

    void mark(objectiveMark its = {}) {
        its.obj = box;
        its.objectiveIconName = "Goal";
        its.showDistanceInfo = true;
        all->addElementToScreenObjectiveList(its);
        frames(2);
    }

    std::string heard() { return box->get<witness>()->take(); }

    color shade() { return box->get<renderer>()->useOwnMaterial()->mainColor(); }
};

TEST_F(markers, standOverTheirThingOrPointToIt) {
    make();
    mark();
    const auto its = one->objectiveList.front();
    EXPECT_TRUE(its->onScreenIcon->isActive() && !its->offScreenIcon->isActive());
    EXPECT_EQ(its->iconTransform->anchoredPosition(), vector2());
    EXPECT_EQ(its->iconText->text(), "20");
    box->transform.setPosition({0, 0, 20.3f});
    frames(1);
    EXPECT_EQ(its->iconText->text(), "20");
    // behind him, too, on its own side
    for (const auto& [place, side] : {std::pair(vector3(20, 0, 1), 1.f), {vector3(-20, 0, 1), -1.f}, {vector3(20, 0, -9), 1.f}}) {
        box->transform.setPosition(place);
        frames(1);
        EXPECT_TRUE(!its->onScreenIcon->isActive() && its->offScreenIcon->isActive());
        EXPECT_NEAR(its->iconTransform->anchoredPosition().x * side,
                one->objectiveIconParent->object().getAbove<canvas>()->size().x * 0.45f, 1)
                << place.x;
    }
}

TEST_F(markers, standAsHighAsTheirThingSays) {
    make();
    const auto its = box->get<mapObjectInformation>();
    its->useCustomValues = true;
    its->objectiveIconName = "Goal";
    its->objectiveOffset = 2;
    its->createMapIconInfo();
    frames(2);
    EXPECT_GT(one->objectiveList.front()->iconTransform->anchoredPosition().y, 10);
}

/// By an event, or from the beginning.
TEST_F(markers, areHiddenFromWhoHasThemOff) {
    make();
    two->setShowObjectivesActiveState(false);
    mark();
    one->setShowObjectivesActiveState(false);
    frames(2);
    for (const auto& player : {one, two})
        for (const auto& its : player->objectiveList)
            EXPECT_FALSE(its->onScreenIcon->isActiveInScene() || its->offScreenIcon->isActiveInScene());
    for (const auto& player : {one, two}) player->setShowObjectivesActiveState(true);
    frames(2);
    for (const auto& player : {one, two})
        EXPECT_TRUE(player->objectiveList.size() == 1 && player->objectiveList.front()->onScreenIcon->isActiveInScene());
}

TEST_F(markers, goForAllWhenOneIsThere) {
    make({0, 0, 5});
    mark({.useCloseDistance = true, .radiusDistance = 3});
    EXPECT_EQ(heard(), "");
    two->player->setPosition({0, 0, 3});
    frames(2);
    EXPECT_EQ(heard(), "reached");
    EXPECT_TRUE(one->objectiveList.empty() && two->objectiveList.empty() && all->objectiveList.empty());
    mark();
    box->get<mapObjectInformation>()->leaveMap();  // a mission has failed
    frames(2);
    EXPECT_EQ(heard(), "");
    EXPECT_TRUE(all->objectiveList.empty());
}

TEST_F(markers, giveColorsBackHoweverOftenAThingIsMarked) {
    make();
    const color before = shade();
    mark({.removeCustomObjectiveColor = false});
    EXPECT_EQ(shade(), color::green);
    all->removeSceneObjectFromList(box);
    frames(10);
    mark({.removeCustomObjectiveColor = false});  // while it fades
    EXPECT_EQ(one->objectiveList.size(), 1u);
    all->removeSceneObjectFromList(box);
    seconds(1.2f);
    EXPECT_EQ(shade(), before);
    EXPECT_TRUE(all->objectiveList.empty() && one->objectiveList.empty());
}

TEST_F(markers, ofOnePlayerAreHisAlone) {
    make();
    objectiveMark its{.obj = box, .objectiveIconName = "Goal"};
    one->addElementToPlayerList(its);
    one->addElementToPlayerList(its);
    EXPECT_EQ(one->objectiveList.size(), 1u);
    EXPECT_TRUE(two->objectiveList.empty());
    two->addElementToPlayerList(its);
    EXPECT_EQ(all->objectiveList.size(), 1u);  // a thing has one marker
    EXPECT_EQ(two->objectiveList.size(), 1u);
    all->setScreenObjectiveVisibleState(true, box);
    frames(1);
    EXPECT_FALSE(one->objectiveList.front()->onScreenIcon->isActive());
}

TEST_F(markers, ofTwoWhoAimAtOneEachKeepsHis) {
    make();
    for (const auto& who : {one, two}) who->addElementToPlayerList({.obj = box, .objectiveIconName = "Goal"});
    one->removeElementFromListByPlayer(box);
    EXPECT_TRUE(one->objectiveList.empty());
    EXPECT_EQ(two->objectiveList.size(), 1u);
    two->removeElementFromListByPlayer(box);
    EXPECT_TRUE(all->objectiveList.empty());
    EXPECT_EQ(heard(), "");  // nobody has been there
}

TEST_F(markers, forAllStayWhenOneNoLongerAims) {
    make();
    mark();
    one->addElementToPlayerList({.obj = box, .objectiveIconName = "Goal"});
    one->removeElementFromListByPlayer(box);
    EXPECT_EQ(one->objectiveList.size(), 1u);
    EXPECT_EQ(heard(), "");  // he hasn't been there
}

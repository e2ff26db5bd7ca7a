#include "platform/scene/loading.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "save/sceneLoadSystem.h"
#include "tests/support/testScene.h"

using sceneList = testScene;

TEST_F(sceneList, numbersItsScenesAndOpensTheChosenOne) {
    const auto menu = build(
            R"({ "name": "menu", "canvas": {}, "sceneLoadSystem": { "mainMenuContent": "content", "sceneLoadMenu": "content/list", "sceneSlotTemplate": "content/list/slot", "sceneSlotsParent": "content/list",
        "sceneInfoList": [ { "Name": "A" }, { "Name": "B" }, { "Name": "C", "addSceneToList": false }, { "Name": "D", "sceneDescription": "Far away" } ] }, "children": [ { "name": "content", "uiRect": {}, "children": [ { "name": "list", "uiRect": {}, "children": [
          { "name": "slot", "template": "ui/button", "sceneSlot": { "mainSceneSlotInfo": { "sceneNameText": "caption", "sceneButton": "." } } } ] } ] } ] })");
    const auto list = menu->get<sceneLoadSystem>();
    list->startingSceneIndex = findOrListScene("gallery");
    list->setSceneNumberInOrder();
    frames(3);
    std::string all;
    for (const auto& text : menu->allBelow<uiText>(true))
        if (text->object().parent()->isActive()) all += text->text() + ", ";
    EXPECT_EQ(all, "1 - A, 2 - B, 4 - D, ");
    list->loadScene(list->sceneInfoList[1]->sceneButton);
    EXPECT_FALSE(menu->transform.find("content")->object().isActive());
    frames(1);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("gallery") + 1);
}

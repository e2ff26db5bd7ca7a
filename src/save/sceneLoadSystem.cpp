/*
 * Fills a menu with a slot for every listed scene and loads the scene whose button is pressed. At
 * the start, copies of the template take their texts and picture from the scene list, and the
 * slot's button is kept in its scene's entry; a later press is compared with those buttons. The
 * remaining methods renumber the entries or change which are listed, and do nothing to slots
 * already made.
 */
#include "save/sceneLoadSystem.h"
#include "blocks/screenParts.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollView.h"

void sceneLoadSystem::start() {
    for (std::size_t i = 0; i < sceneInfoList.size(); ++i) {
        sceneInfo& scene = *sceneInfoList[i];
        // The number comes from the place in the whole list: with the second of three scenes
        // unlisted, the slots are numbered 1 and 3.
        const int number = static_cast<int>(i) + 1;  // unlisted scenes count, too
        const ref<sceneObject> slotObject =
                scene.addSceneToList && sceneSlotsParent ? copyTemplate(sceneSlotTemplate, &sceneSlotsParent->object()) : nullptr;
        if (!slotObject) continue;
        slotObject->name = "Scene Slot " + toText(number);
        const auto slot = slotObject->get<sceneSlot>();
        const auto slotInfo = slot ? slot->mainSceneSlotInfo : nullptr;
        if (!slotInfo) continue;
        writeText(slotInfo->sceneNameText, addSceneNumberToName ? toText(number) + " - " + scene.Name : scene.Name);
        writeText(slotInfo->sceneDescriptionText, scene.sceneDescription);
        if (slotInfo->sceneDescriptionText) slotInfo->sceneDescriptionText->setFontSize(static_cast<float>(scene.fontSize));
        if (slotInfo->sceneImage) slotInfo->sceneImage->setTexture(scene.sceneImage);
        scene.sceneButton = slotInfo->sceneButton;
    }
    setActiveIfPresent(sceneSlotTemplate, false);
    run(scrollToEnd());
}

/// Its list has no height before it has been drawn once.
routine sceneLoadSystem::scrollToEnd() {
    co_await endOfFrame();
    setActiveIfPresent(sceneLoadMenu, true);
    if (mainScrollRect) mainScrollRect->setVerticalPosition(0), mainScrollRect->setHorizontalPosition(0.5f);
    if (mainScrollbar) mainScrollbar->setValue(0);
    setActiveIfPresent(sceneLoadMenu, false);
}

void sceneLoadSystem::loadScene(ref<uiButton> pressedButton) {
    setActiveIfPresent(mainMenuContent, false);
    // Unlisted scenes get no button at the start, so a null press must not be compared: it would
    // equal theirs and load them.
    for (const auto& scene : sceneInfoList)
        if (pressedButton && scene->sceneButton == pressedButton) ::loadScene(scene->sceneNumber);
}

void sceneLoadSystem::setSceneNumberInOrder() { setSceneNumberInOrderByIndex(0); }

void sceneLoadSystem::setSceneNumberInOrderByIndex(int index) {
    int number = startingSceneIndex;
    for (std::size_t i = std::max(index, 0); i < sceneInfoList.size(); ++i) sceneInfoList[i]->sceneNumber = number++;
}

// A negative index counts as 0, and one past the end changes nothing.
void sceneLoadSystem::setListedFromIndexOn(int index, bool state) {
    for (std::size_t i = std::max(index, 0); i < sceneInfoList.size(); ++i) sceneInfoList[i]->addSceneToList = state;
}

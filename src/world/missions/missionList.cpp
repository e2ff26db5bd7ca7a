#include "world/missions/missionList.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiImage.h"
#include "world/missions/objectiveEventSystem.h"

void missionList::updateObjectiveTextContent(const missionTexts& texts) {
    writeText(objectiveNameText, texts.objectiveName);
    writeText(objectiveDescriptionText, texts.objectiveDescription);
    writeText(objectiveFullDescriptionText, texts.objectiveFullDescription);
    writeText(objectiveRewardsText, texts.objectiveRewards);
}

shared<missionList::objectiveSlotInfo> missionList::createSlot(const missionTexts& texts) const {
    const auto slot = std::make_shared<objectiveSlotInfo>(objectiveSlotInfo{texts});
    slot->objectiveSlotSceneObject = objectiveListContent ? copyTemplate(objectiveSlotTemplate, &objectiveListContent->object()) : nullptr;
    const auto parts = slot->objectiveSlotSceneObject ? slot->objectiveSlotSceneObject->get<objectiveMenuIconElement>() : nullptr;
    if (!parts) return slot;
    writeText(parts->objectiveNameText, texts.objectiveName);
    writeText(parts->objectiveLocationText, texts.objectiveLocation);
    slot->objectiveMenuIconElementManager = parts;
    slot->currentObjectiveIcon = parts->currentObjectiveIcon;
    slot->objectiveCompletePanel = parts->objectiveCompletePanel;
    slot->selectedObjectiveIcon = parts->selectedObjectiveIcon;
    slot->objectiveCompleteText = parts->objectiveCompleteText;
    slot->objectiveAcceptedText = parts->objectiveAcceptedText;
    return slot;
}

void missionList::selectSlot(const ref<sceneObject>& slotObject) {
    if (currentObjectiveSlot) setActiveIfPresent(currentObjectiveSlot->selectedObjectiveIcon, false);
    const auto found = std::ranges::find_if(objectiveSlotInfoList,
            [&](const auto& slot) { return slotObject && slot->objectiveSlotSceneObject == slotObject; });
    currentObjectiveSlot = found != objectiveSlotInfoList.end() ? *found : nullptr;
    updateObjectiveTextContent(currentObjectiveSlot ? *currentObjectiveSlot : missionTexts());
    if (currentObjectiveSlot) setActiveIfPresent(currentObjectiveSlot->selectedObjectiveIcon, true);
    updateButtons();
}

ref<objectiveEventSystem> missionList::selectedMission() const {
    return currentObjectiveSlot ? currentObjectiveSlot->objectiveEventManager : nullptr;
}

void missionList::setUsableColor(const ref<uiImage>& button, bool usable) const {
    if (button) button->setColor(usable ? buttonUsable : buttonNotUsable);
}

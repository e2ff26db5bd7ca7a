#include "world/missions/missionList.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiImage.h"
#include "world/missions/objectiveEventSystem.h"

void missionList::updateObjectiveTextContent(const missionTexts& its) {
    write(objectiveNameText, its.objectiveName);
    write(objectiveDescriptionText, its.objectiveDescription);
    write(objectiveFullDescriptionText, its.objectiveFullDescription);
    write(objectiveRewardsText, its.objectiveRewards);
}
shared<missionList::objectiveSlotInfo> missionList::makeLine(const missionTexts& words) const {
    const auto its = std::make_shared<objectiveSlotInfo>(objectiveSlotInfo{words});
    its->objectiveSlotSceneObject = objectiveListContent ? oneMore(objectiveSlotTemplate, &objectiveListContent->object()) : nullptr;
    const auto parts = its->objectiveSlotSceneObject ? its->objectiveSlotSceneObject->get<objectiveMenuIconElement>() : nullptr;
    if (!parts) return its;
    write(parts->objectiveNameText, words.objectiveName);
    write(parts->objectiveLocationText, words.objectiveLocation);
    its->objectiveMenuIconElementManager = parts;
    its->currentObjectiveIcon = parts->currentObjectiveIcon;
    its->objectiveCompletePanel = parts->objectiveCompletePanel;
    its->selectedObjectiveIcon = parts->selectedObjectiveIcon;
    its->objectiveCompleteText = parts->objectiveCompleteText;
    its->objectiveAcceptedText = parts->objectiveAcceptedText;
    return its;
}
void missionList::choose(const ref<sceneObject>& line) {
    if (currentObjectiveSlot) show(currentObjectiveSlot->selectedObjectiveIcon, false);
    const auto found = std::ranges::find_if(objectiveSlotInfoList, [&](const auto& its) { return line && its->objectiveSlotSceneObject == line; });
    currentObjectiveSlot = found != objectiveSlotInfoList.end() ? *found : nullptr;
    updateObjectiveTextContent(currentObjectiveSlot ? *currentObjectiveSlot : missionTexts());
    if (currentObjectiveSlot) show(currentObjectiveSlot->selectedObjectiveIcon, true);
    showButtons();
}
ref<objectiveEventSystem> missionList::chosenMission() const { return currentObjectiveSlot ? currentObjectiveSlot->objectiveEventManager : nullptr; }
void missionList::paint(const ref<uiImage>& button, bool usable) const { if (button) button->setColor(usable ? buttonUsable : buttonNotUsable); }

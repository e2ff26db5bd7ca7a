#include "world/missions/missionList.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiImage.h"
#include "world/missions/objectiveEventSystem.h"

void missionList::updateObjectiveTextContent(const std::string& objectiveName, const std::string& objectiveDescription,
    const std::string& objectiveFullDescription, const std::string& objectiveRewards) {
    write(objectiveNameText, objectiveName);
    write(objectiveDescriptionText, objectiveDescription);
    write(objectiveFullDescriptionText, objectiveFullDescription);
    write(objectiveRewardsText, objectiveRewards);
}
std::shared_ptr<missionList::objectiveSlotInfo> missionList::makeLine(const std::string& name, const std::string& description, const std::string& fullDescription,
    const std::string& location, const std::string& rewards) const {
    const auto its = std::make_shared<objectiveSlotInfo>();
    its->objectiveSlotSceneObject = objectiveListContent ? oneMore(objectiveSlotTemplate, &objectiveListContent->object()) : nullptr;
    its->objectiveName = name;
    its->objectiveDescription = description;
    its->objectiveFullDescription = fullDescription;
    its->objectiveLocation = location;
    its->objectiveRewards = rewards;
    const auto parts = its->objectiveSlotSceneObject ? its->objectiveSlotSceneObject->get<objectiveMenuIconElement>() : nullptr;
    if (!parts) return its;
    write(parts->objectiveNameText, name);
    write(parts->objectiveLocationText, location);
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
    const objectiveSlotInfo nothing, &its = currentObjectiveSlot ? *currentObjectiveSlot : nothing;
    updateObjectiveTextContent(its.objectiveName, its.objectiveDescription, its.objectiveFullDescription, its.objectiveRewards);
    show(its.selectedObjectiveIcon, true);
    showButtons();
}
ref<objectiveEventSystem> missionList::chosenMission() const { return currentObjectiveSlot ? currentObjectiveSlot->objectiveEventManager : nullptr; }
void missionList::paint(const ref<uiImage>& button, bool usable) const { if (button) button->setColor(usable ? buttonUsable : buttonNotUsable); }

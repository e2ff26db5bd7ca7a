#include "devices/world/elevatorFloorsPanel.h"
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "devices/world/elevatorSystem.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"

void elevatorFloorsPanel::start() {
    if (!elevatorManager) elevatorManager = getFrom<elevatorSystem>(elevator);
    deviceManager = object().get<electronicDevice>();
    if (!elevatorManager || !floorButton || !floorListContent) return;
    for (const auto& floor : elevatorManager->floors) {
        const auto newButton = copyTemplate(floorButton, &floorListContent->object());
        writeText(newButton->getBelow<uiText>(true), toText(floor->floorNumber));
        floorButtonList.push_back(newButton);
        newButton->name = "Floor - " + std::to_string(floorButtonList.size());
    }
    floorButton->setActive(false);
}

void elevatorFloorsPanel::goToFloor(ref<uiButton> button) {
    if (!button || !elevatorManager) return;
    const auto at = std::find(floorButtonList.begin(), floorButtonList.end(), ref<sceneObject>(&button->object()));
    if (at == floorButtonList.end() || !elevatorManager->goToNumberFloor(static_cast<int>(at - floorButtonList.begin()))) return;
    if (deviceManager) deviceManager->setDeviceState(false);
}

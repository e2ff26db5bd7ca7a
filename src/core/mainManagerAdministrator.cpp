#include "core/mainManagerAdministrator.h"
#include "blocks/named.h"

void mainManagerAdministrator::addMainManagerToSceneWithType(const std::string& managerName, const classInfo& typeToSearch) {
    const auto manager = firstNamed(mainManagerInfoList, managerName);
    if (!manager || manager->mainManagerOnScene) return;
    if (component* existing = world().first(typeToSearch)) {
        manager->mainManagerOnScene = existing;
        if (showDebugPrint) logInformation("Main Manager " + managerName + " located on scene", this);
    } else createManager(*manager);
}

void mainManagerAdministrator::addMainManagerToScene(const std::string& managerName) {
    const auto manager = firstNamed(mainManagerInfoList, managerName);
    if (manager && !manager->mainManagerOnScene) createManager(*manager);
}

void mainManagerAdministrator::addAllMainManagersToScene() {
    for (const auto& manager : std::vector(mainManagerInfoList)) addMainManagerToScene(manager->Name);
}

void mainManagerAdministrator::createManager(mainManagerInfo& manager) {
    if (!manager.mainManagerTemplate) return;
    const auto newObject = world().copy(manager.mainManagerTemplate, vector3::zero);
    if (!newObject) return;  // the scene is being torn down
    newObject->name = manager.mainManagerTemplate->name;
    manager.mainManagerOnScene = newObject;
    if (showDebugPrint) logInformation("Main Manager " + manager.Name + " added on scene", this);
}

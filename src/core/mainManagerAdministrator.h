#pragma once
#include "platform/scene/component.h"

/// Knows the managers that exist once in a scene by their display names, and makes those that somebody asks for.
/// It comes with the player; `MVX_Utils::findOrCreateManager` is the way to ask.
class mainManagerAdministrator : public component {
public:
    struct mainManagerInfo {
        std::string Name;
        ref<sceneObject> mainManagerTemplate;
        ref<objectBase> mainManagerOnScene;  ///< Once found or made.
    };

    std::vector<shared<mainManagerInfo>> mainManagerInfoList;
    std::string explanation;
    bool showDebugPrint = false;

    void addMainManagerToSceneWithType(const std::string& managerName, const classInfo& typeToSearch);
    void addMainManagerToScene(const std::string& managerName);  ///< Without looking for one.
    void addAllMainManagersToScene();

    void updateMainManagersInfoToTemplates() {}  ///< For tools.

private:
    void createManager(mainManagerInfo&);
};

#pragma once
#include "platform/scene/component.h"

class texture;
class uiButton;
class uiRawImage;
class uiScrollBar;
class uiScrollView;
class uiText;

/// A list of scenes to choose from. Each begins anew, without a saved game.
class sceneLoadSystem : public component {
public:
    struct sceneInfo {
        std::string Name, sceneDescription;
        int sceneNumber = 0;  ///< By build index.
        ref<texture> sceneImage;
        ref<uiButton> sceneButton;  ///< Made at the start.
        bool addSceneToList = true;
        int fontSize = 20;  ///< Of the description.
    };

    ref<sceneObject> mainMenuContent;  ///< Hidden once a scene is chosen.
    ref<sceneObject> sceneLoadMenu, sceneSlotTemplate;
    ref<transform> sceneSlotsParent;
    ref<uiScrollBar> mainScrollbar;
    ref<uiScrollView> mainScrollRect;
    std::vector<shared<sceneInfo>> sceneInfoList;
    int startingSceneIndex = 1;
    bool addSceneNumberToName = true;

    void loadScene(ref<uiButton> pressedButton);

    // For tools
    void setSceneNumberInOrder();
    void setSceneNumberInOrderByIndex(int index);

    void enableAddSceneToListByIndex(int index) { setListedFromIndexOn(index, true); }

    void disableAddSceneToListByIndex(int index) { setListedFromIndexOn(index, false); }

protected:
    void start() override;

private:
    void setListedFromIndexOn(int index, bool state);
    routine scrollToEnd();
};

/// On an entry's template: its parts.
class sceneSlot : public component {
public:
    struct sceneSlotInfo {
        ref<uiText> sceneNameText, sceneDescriptionText;
        ref<uiRawImage> sceneImage;
        ref<uiButton> sceneButton;
    };

    shared<sceneSlotInfo> mainSceneSlotInfo;
};

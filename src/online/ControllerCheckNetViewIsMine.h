#pragma once
#include "platform/scene/component.h"

class animator;
class playerController;
class sharedObject;

/// Strips a remote player down to what is visible. It must be the template's first component, so that no other starts.
class ControllerCheckNetViewIsMine : public component {
public:
    ref<sharedObject> netView;
    bool isMultiplayer = false;
    bool isObjMine = false;  ///< The result.
    ref<playerController> _playerController;
    std::vector<ref<sceneObject>> _ObjsToDestroy;
    std::vector<ref<component>> _ComponentsToDeactivate;  ///< Removed, too.
    ref<sceneObject> playerGameManager;
    ref<animator> _animator;
    ref<sceneObject> _playerRenderer;  ///< The visible body.

protected:
    void created() override;
    void removedFromScene() override;
};

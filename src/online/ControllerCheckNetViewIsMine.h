#pragma once
#include "platform/scene/component.h"

class animator;
class playerController;
class sharedObject;

/// Of a player who came from another game only what one sees stays. It stands first on the template, so that nothing else of him begins.
class ControllerCheckNetViewIsMine : public component {
public:
    ref<sharedObject> netView;
    bool isMultiplayer = false;
    bool isObjMine = false;                   ///< What it found.
    ref<playerController> _playerController;
    std::vector<ref<sceneObject>> _ObjsToDestroy;
    std::vector<ref<component>> _ComponentsToDeactivate;      ///< They go, too.
    ref<sceneObject> playerGameManager;
    ref<animator> _animator;
    ref<sceneObject> _playerRenderer;         ///< The visible body.

protected:
    void created() override;
    void removedFromScene() override;
};

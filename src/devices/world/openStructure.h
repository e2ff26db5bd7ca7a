#pragma once
#include "platform/scene/component.h"

class shader;

/// Walls and the like that fade away, to be seen and walked through, and come back. Each has a renderer and a collider.
class openStructure : public component {
public:
    std::vector<ref<sceneObject>> objectsToFade;
    ref<shader> transparent, normalShader;   ///< While they fade and are away; when they are back.
    bool activate = false, changed = false;  ///< It is fading; the transparent shader is set.
    int option = 1;                          ///< -1: away.

    void changeStructureState();
    void changeShader();
    void disableObjects();  ///< Or enables them, at the end of the way back.

protected:
    void frame() override;
};

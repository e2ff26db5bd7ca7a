// Deleted by whoever builds these.
#include "core/behaviours/outlineObjectSystem.h"
// Leaves an object's shaders as they are, so storeRenderElements keeps nothing and putShadersBack
// restores nothing.
void outlineObjectSystem::setOutlineState(bool, ref<shader>, float, color, ref<playerController>) {}
void outlineObjectSystem::setTransparencyState(bool, ref<shader>, float) {}
void outlineObjectSystem::disableOutlineAndRemoveUsers() {}
// False for every child, so none is reported as one to ignore.
bool outlineObjectSystem::checkChildsObjectsToIgnore(ref<transform>) const { return {}; }
void outlineObjectSystem::storeRenderElements() {}
void outlineObjectSystem::putShadersBack() {}

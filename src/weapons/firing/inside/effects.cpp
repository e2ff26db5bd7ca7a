#include "weapons/firing/inside/effects.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/destroySceneObject.h"

ref<sceneObject> showBriefly(const ref<sceneObject>& original, vector3 place, rotation turned, bool usesPool, int poolSize) {
    const ref<sceneObject> made = usesPool ? MVX_PoolingSystem::Spawn(original, place, turned, poolSize) : original ? world().copy(original, place, turned) : nullptr;
    if (!made) return {};
    made->setActive(true);
    auto end = made->get<destroySceneObject>();
    if (!end) {
        end = made->add<destroySceneObject>();
        end->setTimer(1);
    }
    if (usesPool) end->setSendObjectToPoolSystemToDisableState(true);
    end->checkToDestroyObjectInTime(false);
    return made;
}
void giveBack(const ref<sceneObject>& what) {
    if (!what) return;
    what->transform.setParent({});
    MVX_PoolingSystem::Despawn(what);
}

#include "weapons/firing/inside/effects.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/destroySceneObject.h"

ref<sceneObject> spawnEffect(const ref<sceneObject>& original, vector3 place, rotation orientation, bool usesPool, int poolSize) {
    const ref<sceneObject> made = usesPool ? MVX_PoolingSystem::Spawn(original, place, orientation, poolSize) : original ? world().copy(original, place, orientation) : nullptr;
    if (!made) return {};
    made->setActive(true);
    auto timer = made->get<destroySceneObject>();
    if (!timer) {
        timer = made->add<destroySceneObject>();
        timer->setTimer(1);
    }
    if (usesPool) timer->setSendObjectToPoolSystemToDisableState(true);
    timer->checkToDestroyObjectInTime(false);
    return made;
}
void returnToPool(const ref<sceneObject>& effect) {
    if (!effect) return;
    effect->transform.setParent({});
    MVX_PoolingSystem::Despawn(effect);
}

#include "core/behaviours/destroySceneObject.h"
#include "core/MVX_PoolingSystem.h"

void destroySceneObject::start() { checkToDestroyObjectInTime(true); }

void destroySceneObject::switchedOn() {
    if (destroyObjectOnEnable) checkToDestroyObjectInTime(false);
}

void destroySceneObject::switchedOff() {
    const bool onlyDisables = disableInsteadOfDestroyActive && !sendObjectToPoolSystemToDisable;
    if (timer > 0 && !onlyDisables && !object().isActiveInScene()) destroy();
}

void destroySceneObject::checkToDestroyObjectInTime(bool callingFromStart) {
    if (!destroyRoutineActive && (destroyObjectAtStart || !callingFromStart)) destroyObjectInTime();
}

void destroySceneObject::destroyObjectInTime() { destroyObjectRoutine = destroyLater(); }

void destroySceneObject::stopDestroyObjectRoutine() { destroyObjectRoutine.stop(); }

routine destroySceneObject::destroyLater() {
    {
        const scopedFlag waiting(destroyRoutineActive, destroyObjectRoutine);
        co_await seconds(timer);
    }
    destroy();
}

void destroySceneObject::destroy() {
    if (!destroyObjectEnabled || world().isClearing()) return;
    const ref<sceneObject> target = objectToDestroy ? objectToDestroy : ref<sceneObject>(&object());
    if (!disableInsteadOfDestroyActive) world().destroy(target);
    else if (sendObjectToPoolSystemToDisable) MVX_PoolingSystem::Despawn(target);
    else target->setActive(false);
}

void destroySceneObject::setSendObjectToPoolSystemToDisableState(bool state) {
    sendObjectToPoolSystemToDisable = state;
    if (state) disableInsteadOfDestroyActive = true;
}

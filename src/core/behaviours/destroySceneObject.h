#pragma once
#include "platform/scene/component.h"

/// Removes an object after a time: destroys it, switches it off, or gives it back to its pool.
class destroySceneObject : public component {
public:
    bool destroyObjectEnabled = true;
    bool destroyObjectOnEnable = false;  ///< Begin each time the object is switched on.
    float timer = 0.6f;                  ///< Seconds.
    bool destroyObjectAtStart = true;
    bool disableInsteadOfDestroyActive = false;
    bool sendObjectToPoolSystemToDisable = false;  ///< Then give it back to its pool.
    ref<sceneObject> objectToDestroy;              ///< Its own object when empty.
    bool destroyRoutineActive = false;
    routineSlot destroyObjectRoutine;

    void destroyObjectInTime();
    void checkToDestroyObjectInTime(bool callingFromStart);
    void destroy();
    void stopDestroyObjectRoutine();

    void cancelDestroy() { stopDestroyObjectRoutine(); }

    void setTimer(float timeToDestroy) { timer = timeToDestroy; }

    void setDestroyObjectEnabledState(bool state) { destroyObjectEnabled = state; }

    void changeDestroyForSetActiveFunction(bool state) { disableInsteadOfDestroyActive = state; }

    void setSendObjectToPoolSystemToDisableState(bool state);

protected:
    void start() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    routine destroyLater();
};

#pragma once
#include "platform/scene/component.h"

/// The socket of a loose gear: takes one that comes near, even out of somebody's hands, turns it and slides it in. Its
/// own trigger is the zone.
class putGear : public component {
public:
    ref<sceneObject> initPos, finalPos;      ///< Where the gear enters; where it sits, and how it is turned there.
    ref<sceneObject> parent;                 ///< What the gear hangs on from then on.
    event<> eventOnGearPlaced;               ///< It has been taken; it is seated a good second later.
    bool disposed = false, engaged = false;  ///< It is turned, and slides; it has passed `initPos`.
    ref<sceneObject> gear;

protected:
    void triggerEntered(ref<collider>) override;
    void frame() override;
    void switchedOn() override;

private:
    void checkToDropObjectOnRail();
    routine alignGear();
    routine awaitGearRemoval();
    routineSlot gearRoutine;
    vector3 movePos;
};

#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class bowSystem;
class shootingLane;
class simpleWeaponSystem;

/// Beside a lane: who stands there holds the bow. The fire key bends it; let go, it shoots as soon as it is bent.
class archeryLane : public component {
public:
    ref<shootingLane> lane;
    ref<sceneObject> waitingBow;  ///< On its post, while nobody has it.
    int quiver = 12;              ///< Arrows for who comes without any.

    void setArcher(ref<sceneObject> newArcher);
    void pull();
    void loose();

protected:
    void frame() override;

private:
    void takeBowBack();

    ref<sceneObject> archer;
    ref<bowSystem> bow;
    ref<simpleWeaponSystem> bowWeapon;
    bool isPulling = false, isShotPending = false;
    timestamp lastShot;
};

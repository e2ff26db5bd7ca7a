#pragma once
#include "devices/lasers/guidedLaser.h"

/// The beam that a player throws on from his shield, while one of a level's emitters meets it. It begins where that one ends.
class laserPlayer : public guidedLaser {
public:
    bool ignoreShield = false;
    int damageTypeID = -1;
    ref<transform> mainCameraTransform;  ///< By default those of whoever it hangs on.
    ref<sceneObject> player;

    void setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition);
    void setReflections(int bounces);  ///< At most.

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { hideHitEffects(); }

private:
    void burn(const ref<sceneObject>& target, vector3 direction, vector3 point) override;
    bool isReflectionLimitSet = false;
};

#pragma once
#include "weapons/projectiles/projectileSystem.h"

/// Sticks where it lands and waits there; each one in its beam uses it up a little.
class laserMine : public projectileSystem {
public:
    ref<sceneObject> laserBeam;  ///< Shines for as long as it waits.
    bool disableByTime = false;
    float timeToDisable = 0;
    bool infiniteEnergy = false;
    int numberOfContactsToDisable = 0;

    void checkObjectDetected(ref<collider> col);
    void increaseNumberOfContacts();
    void resetProjectile() override;

    int contactCount() const { return currentNumberOfContacts; }

protected:
    void created() override;
    bool flyPastOrHit(ref<collider> col) override;

private:
    void setBeamActive(bool state);
    void expireIn(float time);
    int currentNumberOfContacts = 0;
};

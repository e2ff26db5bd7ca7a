#pragma once
#include "weapons/projectiles/projectileSystem.h"

class applyEffectOnArea;

/// Opens a zone where it arrives, in which characters lose their weight. Its `abilityFunctionName` is "checkObjectDetected".
class removeGravityFromCharactersProjectile : public projectileSystem {
public:
    std::string remoteEventName = "Remove Gravity From Character";
    ref<applyEffectOnArea> mainAreaEffectOnArea;  ///< Below it; its event calls `applyEffect`.

    void checkObjectDetected(ref<collider> col);
    void applyEffect(ref<sceneObject> objectToAffect);
    void resetProjectile() override;

private:
    void setAreaActive(bool state);
};

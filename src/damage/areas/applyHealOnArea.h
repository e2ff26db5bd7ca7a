#pragma once
#include "damage/areas/applyEffectOnArea.h"

/// Heals who is inside, until nothing is missing.
class applyHealOnArea : public applyEffectOnArea {
public:
    void applyEffect(ref<sceneObject> objectToAffect) override;
};

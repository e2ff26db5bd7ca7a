#pragma once
#include "damage/areas/applyEffectOnArea.h"

/// An area in which characters stagger as if they had been hit, or begin an action of their own: a shock wave, a cloud of gas.
class activateReactionSystem : public applyEffectOnArea {
public:
    bool activateCustomAction = false;
    std::string customActionName;
    bool activateReaction = false;
    float damageToSendOnReaction = 0;                      ///< The reaction is one for such a blow; nobody is hurt.
    bool checkToActivateReactionSystemTemporally = false;  ///< Also who does not react to blows now.
    ref<transform> mainReactionTransform;                  ///< Where the blow comes from; from here when empty.
    ref<sceneObject> objectBlocked;                        ///< Who deals it; this object when empty.

    void applyEffect(ref<sceneObject> objectToAffect) override;
};

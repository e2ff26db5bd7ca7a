#pragma once
#include "platform/scene/component.h"

/// How a character staggers under a blow, or catches it.
class damageHitReactionSystem : public component {
public:
    bool hitReactionActive = false;            ///< It reacts to ordinary blows.

    virtual void checkReactionToTriggerExternally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void activateDamageReactionByID(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked, int damageReactionID);
    void checkDamageBlocked(float damageReceived, float originalDamageAmountReceived, vector3 damagePosition, bool damageBlocked, ref<sceneObject> objectBlocked);
    void checkDamageReceived(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageReceivedTemporally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageReceivedUnblockable(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageStateTemporally(float damageReceived, bool damageBlockedByShieldSystem);
    void setHitReactionBlockIDValue(int newBlockID);
};

#pragma once
#include "damage/areas/hitSettings.h"
#include "platform/scene/component.h"

class collider;

/// On what was thrown: it hurts whom it hits first. Off a wall it may bounce for another second.
class launchedObjects : public component, public hitSettings {
public:
    bool checkCollisionsEnabled = true, removeComponentOnCollisionEnabled = true;
    bool useCustomDamageAmount = false;  ///< Otherwise as much as it is fast.
    float customDamageAmount = 0;
    bool searchPlayerAsDamageAttacker = false;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameList;

    void setCurrentPlayer(ref<sceneObject> player) { currentPlayer = player; }

    void setCurrentPlayerAndCollider(ref<sceneObject> player, ref<collider> playerCollider);

    void setIgnoreShieldState(bool state) { ignoreShield = state; }

    void setCanActivateReactionSystemTemporally(bool state) { canActivateReactionSystemTemporally = state; }

    void setCamageReactionID(int newValue) { damageReactionID = newValue; }

    void setCheckCollisionsEnabledState(bool state) { checkCollisionsEnabled = state; }

    void activateCollision();  ///< It is a thing like any other again.

protected:
    void frame() override;
    void collisionEntered(const collision&) override;
    void collisionStayed(const collision&) override;

private:
    void damageAndPush(const collision& c, float amount);
    void setThrowerIgnored(bool state);
    float timer = 0;
    ref<sceneObject> currentPlayer;
    ref<collider> currentPlayerCollider;
};

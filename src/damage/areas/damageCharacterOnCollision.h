#pragma once
#include "damage/areas/hitSettings.h"
#include "platform/scene/component.h"

/// Kills, pushes or hurts whom it bumps into: a falling rock, a train.
class damageCharacterOnCollision : public component, public hitSettings {
public:
    bool addForceToRigidbodies = true;
    float forceAmountToRigidbodies = 1000;  ///< Newtons.
    bool killCharacterOnCollision = true;
    bool pushCharacterOnCollision = false;      ///< Only if it does not kill.
    bool applyDamageWhenPushCharacter = false;  ///< As much as the speed of the impact, in metres a second.
    float extraForceOnCollision = 0;            ///< 0: a push of length 1.
    bool damageEnabled = true;

    void setDamageEnabledState(bool state) { damageEnabled = state; }

    void enableDamage() { setDamageEnabledState(true); }

    void disableDamage() { setDamageEnabledState(false); }

protected:
    void collisionEntered(const collision&) override;

private:
    void shove(const ref<sceneObject>&) const;
    void hurt(const ref<sceneObject>&, float damageAmount, vector3 position) const;
};

#pragma once
#include "ai/character/characterInterfaces.h"
#include "ai/support/tools/SceneSingleton.h"

namespace PlixVorhalAI {

class Character;

/// Says what blows are worth and what they cost.
class IDamageSystem {
public:
    virtual ~IDamageSystem() = default;
    virtual float CalculateDamage(const Character& damageReceiver, float attackValue, DamageType) = 0;
    virtual float CalculateAttack(const Character& damageDealer) = 0;
};

/// From half to all of an attack's value; armour takes off up to its own.
class BasicDamageSystem : public component, public IDamageSystem {
public:
    float damageMultiplier = 1, armorMultiplier = 1;
    float CalculateDamage(const Character& damageReceiver, float attackValue, DamageType) override;
    float CalculateAttack(const Character& damageDealer) override;
};

/// A scene with characters who think by graphs has one. It outlives the scene, and its damage system with it: both hang on one object.
class VorhalAIManager : public PlixModules::PlixUtilities::SceneSingleton<VorhalAIManager> {
public:
    callbackList<ref<IDamageSystem>> onDamageSystemChange;
    ref<IDamageSystem> damageSystemObject;
    int totalCharactersCount = 0, activeCharactersCount = 0;

    virtual const ref<IDamageSystem>& DamageSystem() const { return damageSystem; }

    virtual void DamageSystem(ref<IDamageSystem>);
    // 0 without a damage system.
    static float CalculateDamage(const Character&, float attack, DamageType);
    static float CalculateAttack(const Character&);

protected:
    void created() override;

private:
    ref<IDamageSystem> damageSystem;
};

}

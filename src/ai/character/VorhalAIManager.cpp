/*
 * Keeps the scene's current damage system and puts damage questions to it. The static calls look
 * up the manager instance each time and answer 0 when there is no manager or no damage system, so
 * callers need no check of their own. A newly created manager first takes over the character
 * counts of the one before it, then publishes its own damage system. The basic system works in two
 * steps: the dealer's damage becomes an attack value, and the receiver's cost is rolled from that.
 */
#include "ai/character/VorhalAIManager.h"
#include "ai/character/Character.h"
#include "platform/scene/rules.h"

namespace PlixVorhalAI {

static const faults characterFaults[] = {{[](const Character&) { return !checkedScene::find<VorhalAIManager>(); },
        "he thinks by a graph, and the scene has nobody who says what blows cost: add { \"template\": \"managers/minds\" }"}};

// A pure virtual destructor still needs a body, because the destructor of each derived class calls
// it.
IMovementRootMotionHandler::~IMovementRootMotionHandler() = default;

void VorhalAIManager::created() {
    SceneSingleton::created();
    if (previousInstance) {  // whoever came into the scene before this one
        // The exchange leaves 0 behind, so nobody is counted in both managers: 2 here and 3 there
        // become 5 here and 0 there.
        totalCharactersCount += std::exchange(previousInstance->totalCharactersCount, 0);
        activeCharactersCount += std::exchange(previousInstance->activeCharactersCount, 0);
        const sceneObject& host = previousInstance->object();  // it has outlived its scene for this alone
        const auto parts = host.all<component>();
        // The manager and a damage system beside it do not count. Another component, or a child,
        // keeps the old object alive.
        const bool hasOtherComponents = std::any_of(parts.begin(), parts.end(),
                [&](const auto& p) { return p != previousInstance && !dynamic_cast<IDamageSystem*>(p.get()); });
        if (!hasOtherComponents && host.transform.children().empty()) world().destroy(&previousInstance->object());
    }
    if (damageSystemObject) DamageSystem(damageSystemObject);
    else {
        logError("There's no DamageSystem! Provide DamageSystem in VorhalAIManager", this);
        logInformation("the template managers/minds has one: a scene with characters who think by graphs needs it");
    }
}

void VorhalAIManager::DamageSystem(ref<IDamageSystem> value) {
    // Stored before the listeners are called, so one that asks the manager back already gets the
    // new system.
    damageSystem = value;
    onDamageSystemChange(value);
}

float VorhalAIManager::CalculateDamage(const Character& character, float attack, DamageType type) {
    const auto manager = Instance();
    return manager && manager->damageSystem ? manager->damageSystem->CalculateDamage(character, attack, type) : 0;
}

float VorhalAIManager::CalculateAttack(const Character& character) {
    const auto manager = Instance();
    return manager && manager->damageSystem ? manager->damageSystem->CalculateAttack(character) : 0;
}

float BasicDamageSystem::CalculateAttack(const Character& damageDealer) { return damageDealer.Damage() * damageMultiplier; }

float BasicDamageSystem::CalculateDamage(const Character& damageReceiver, float attackValue, DamageType type) {
    // With attack 10, armour 4 and a multiplier of 1, the roll gives 5 to 10 and armour takes 0 to
    // 4, so a physical blow costs 1 to 10. Armour 20 could push it below zero, which the last line
    // turns into 0.
    float damage = randomFloat(attackValue * 0.5f, attackValue);
    if (type == DamageType::Physical) damage -= randomFloat(0, damageReceiver.Armor() * armorMultiplier);
    return std::max(damage, 0.f);
}

}

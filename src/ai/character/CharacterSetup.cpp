// How a character begins, what he does each second, and his sounds.
#include "ai/character/Attack.h"
#include "ai/character/Character.h"
#include "ai/character/CharacterAi.h"
#include "ai/character/CharacterAnimation.h"
#include "ai/character/Player.h"
#include "ai/character/VorhalAIManager.h"
#include "ai/support/loadBalancing/LB.h"
#include "ai/support/tasks/TaskHandler.h"
#include "ai/support/tools/Utilities.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/loading.h"

namespace PlixVorhalAI {

using PlixModules::PlixCommonGameLibrary::Audio::AudioManager;
using namespace PlixModules::PlixLoadBalancer;
using PlixModules::PlixUtilities::RandomChance;

void Character::created() {
    aiJobHandler = std::make_shared<Cognet::TaskHandler>();
    aiJobHandler->MaxRunningTasks(20);
    maxHealth = std::max(maxHealth, health);
    addDebugListeners();
    SetupRagdoll();
    FindReferences();
    SetupMovement();
    if (characterAi && !isEnabled()) characterAi->Enabled(false);  // he sleeps from the beginning
    if (useSoundPreset && soundsPreset) characterSounds = soundsPreset->characterSounds;
    if (const auto manager = VorhalAIManager::Instance()) ++manager->totalCharactersCount;
}

void Character::SetupRagdoll() {
    ragdollCreator.sourceRoot = Transform();
    ragdollCreator.Initialize();
}

void Character::FindReferences() {
    if (attack.isLost()) attack = object().getBelow<PlixVorhalAI::Attack>();  // a scene has put its own in the template's place
    characterAi = object().getBelow<PlixVorhalAI::CharacterAi>();
    audioSource = object().getBelow<soundSource>();
    if (!audioSource) audioSource = object().add<soundSource>();
}

void Character::SetupMovement() {
    if (const auto movement = object().get<IMovement>()) movement->ReserveDestinationPosition(reserveDestinationPosition);
}

void Character::start() {
    const auto canvasTemplate =
            showGuiInfo && !object().getBelow<CharacterGuiCanvas>(true) ? templateNamed("CharCanvas") : ref<sceneObject>();
    if (canvasTemplate)
        world().copy(canvasTemplate, object().transform.position() + vector3::up * 2.1f, object().transform.rotation(), &object());
    SetupRMHandler();
    letBlowsTurnToHim();
}

void Character::letBlowsTurnToHim() {
    for (const auto& targetMatcher : world().all<matchPlayerToTargetSystem>()) targetMatcher->addCharacterAround(Transform());
}

void Character::SetupRMHandler() {
    const auto animation = characterAi ? characterAi->CharacterAnimation() : ref<ICharacterAnimation>();
    if (animation && animation->UseRootMotion() && !movementRootMotionHandler)
        movementRootMotionHandler = object().getOrAdd<NavAgentRootMotionHandler>();
}

void Character::switchedOn() {
    if (killed) return;
    if (characterAi) characterAi->Enabled(true);
    LB::Register(this, balancedCall::to<&Character::Tick>(this), 1);
    if (const auto manager = VorhalAIManager::Instance()) ++manager->activeCharactersCount, countedAsActive = true;
}

void Character::switchedOff() {
    if (characterAi) characterAi->Enabled(false);
    LB::Unregister(this);
    if (aiJobHandler) aiJobHandler->FinishAllTasks();
    if (const auto manager = VorhalAIManager::existing(); manager && std::exchange(countedAsActive, false))
        --manager->activeCharactersCount;
}

void Character::removedFromScene() {
    if (const auto manager = VorhalAIManager::existing()) --manager->totalCharactersCount;
    if (!killed || !useRagdoll) world().destroy(ragdollCreator.Ragdoll());  // it was never needed
}

void Character::Tick(float) {
    letBlowsTurnToHim();  // also those of players who have joined meanwhile
    if (healthRegeneration) HealthRegenerationLogic();
    const auto* const stateProvider = dynamic_cast<ICharacterStateProvider*>(characterAi.get());
    const bool isFighting = stateProvider && stateProvider->CharacterState() == PlixVorhalAI::CharacterState::Combat;
    if (isFighting && characterSounds.fightSound && RandomChance::Get(characterSounds.chanceToPlayFightSound))
        playVoice(characterSounds.fightSound, false);
}

void Character::HealthRegenerationLogic() { Health(health + healthRegenerationSpeed); }

// Sounds

void Character::playSound(const ref<SoundConfig>& sound) {
    if (const auto manager = sound ? AudioManager::Instance() : ref<AudioManager>())
        manager->PlaySound(object().transform.position(), sound);
}

void Character::playVoice(const ref<SoundConfig>& sound, bool interrupts) {
    if (const auto manager = sound ? AudioManager::Instance() : ref<AudioManager>())
        manager->PlaySound(object().transform.position(), sound, audioSource, interrupts);
}

void Character::PlayAttackSound() {
    if (RandomChance::Get(characterSounds.chanceToPlayAttackSound)) playSound(characterSounds.attackSound);
}

void Character::PlayFootstepSound() { playSound(characterSounds.footstepSounds); }

void Character::PlayAttackHitSound() {
    if (attack) playSound(attack->hitSound);
}

void Character::PlayAttackAttackSound() {
    if (attack) playSound(attack->attackSound);
}

// What he notices, for debugging

void Character::addDebugListeners() {
    if (debugObjectDetecionEvents) {
        onNewObjectDetected.add({this, &Character::logNewObject});
        onObjectNotDetectedAnymore.add({this, &Character::logLostObject});
    }
    if (!debutTargetDetectionEvents) return;
    onNewTargetDetected.add({this, &Character::logNewTarget});
    onTargetNotSeenAnymore.add({this, &Character::logUnseenTarget});
    onTargetVisibleAgain.add({this, &Character::logSeenAgain});
    onTargetForget.add({this, &Character::logForgotten});
}

static void logDetection(const Character& character, const char* event, const objectBase* detected) {
    logInformation(character.object().name + event + (detected ? detected->label() : "none"), detected);
}

void Character::logNewObject(ref<objectBase> e) { logDetection(*this, " detected new object: ", e.get()); }

void Character::logLostObject(ref<objectBase> e) { logDetection(*this, " not detected object anymore: ", e.get()); }

void Character::logNewTarget(ref<ITarget> t) { logDetection(*this, " saw new target: ", dynamic_cast<objectBase*>(t.get())); }

void Character::logUnseenTarget(ref<ITarget> t) { logDetection(*this, " lost sight of target: ", dynamic_cast<objectBase*>(t.get())); }

void Character::logSeenAgain(ref<ITarget> t) { logDetection(*this, " saw target again: ", dynamic_cast<objectBase*>(t.get())); }

void Character::logForgotten(ref<ITarget> t) { logDetection(*this, " forgot about target: ", dynamic_cast<objectBase*>(t.get())); }

}

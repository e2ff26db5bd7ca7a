#include "ai/support/common/AudioManager.h"
#include "ai/support/common/PoolManager.h"
#include "blocks/riding.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/loading.h"

namespace PlixModules::PlixCommonGameLibrary::Audio {

using Pooling::PoolSceneObjectExtensions;

void AudioManager::SingletonInitialization() {
    if (!audioSourceTemplate) audioSourceTemplate = templateNamed("AudioSource");
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(audioSourceTemplate);
}

AudioManager::source AudioManager::PlaySound(vector3 position, const ref<SoundConfig>& config, source own, bool override_) { return PlaySoundInt({}, position, config, own, override_); }
AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<SoundConfig>& config, source own, bool override_) { return PlaySoundInt(parent, {}, config, own, override_); }
AudioManager::source AudioManager::PlaySound(vector3 position, const ref<soundClip>& clip, float range, float volume, float pitch) {
    return PlaySoundInt({}, position, clip, range, volume, pitch, {}, false);
}
AudioManager::source AudioManager::PlaySound(vector3 position, const ref<soundClip>& clip, float range, source own, bool override_, float volume, float pitch) {
    return PlaySoundInt({}, position, clip, range, volume, pitch, own, override_);
}
AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<soundClip>& clip, float range, float volume, float pitch) {
    return PlaySoundInt(parent, {}, clip, range, volume, pitch, {}, false);
}
AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<soundClip>& clip, float range, source own, bool override_, float volume, float pitch) {
    return PlaySoundInt(parent, {}, clip, range, volume, pitch, own, override_);
}
AudioManager::source AudioManager::PlayNonSpatialSound(const ref<soundClip>& clip, float volume, float pitch) { return PlayNonSpatialSound(clip, {}, false, volume, pitch); }
AudioManager::source AudioManager::PlayNonSpatialSound(const ref<soundClip>& clip, source own, bool override_, float volume, float pitch) {
    const source plays = PlaySoundInt({}, {}, clip, 1, volume, pitch, own, override_);
    if (plays) plays->spatial = false;
    return plays;
}

AudioManager::source AudioManager::PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<SoundConfig>& config, source own, bool override_) {
    if (!config || config->audioClips.empty()) return own;
    const ref<soundClip> clip = config->audioClips[static_cast<std::size_t>(randomInt(0, static_cast<int>(config->audioClips.size())))];
    const float pitch = config->pitchMin + randomFloat(0, config->pitchMax - config->pitchMin);
    return PlaySoundInt(parent, position, clip, config->range, config->volume, pitch, own, override_);
}
AudioManager::source AudioManager::PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<soundClip>& clip, float range, float volume, float pitch, source own, bool override_) {
    if (!clip) return {};
    if (own && own->isPlaying() && !override_) return own;
    const source plays = own ? own : fromPool(parent, position, clip);
    if (!plays) return {};
    const float scale = gameTime().scale;
    plays->clip = clip;
    plays->maxDistance = range;
    plays->setVolume(volume);
    plays->pitch = timescaleAffectsPitch && scale > 0 ? pitch * scale : pitch;     // in a standstill it would never end
    plays->play();
    onAudioPlay(plays);
    return plays;
}
AudioManager::source AudioManager::fromPool(const ref<transform>& parent, vector3 position, const ref<soundClip>& clip) {
    const auto pools = Pooling::PoolManager::Instance();
    if (pools && (!audioSourceTemplate || !pools->HasPool(audioSourceTemplate->name))) SingletonInitialization();  // a template of the last scene is gone
    if (!audioSourceTemplate) return {};
    const auto thing = PoolSceneObjectExtensions::GetFromPool<component>(audioSourceTemplate);
    const source plays = thing ? thing->object().get<soundSource>() : source();
    if (!plays) return {};
    plays->spatial = audioSourceTemplate->get<soundSource>()->spatial;             // whoever had it last may have changed that
    if (renameSceneObjectsToClipName) plays->object().name = "sound - " + clip->file();
    transform& place = plays->object().transform;
    place.setPosition(parent ? parent->position() : position);
    if (parent) ride(&place, parent);
    return plays;
}

void AudioPlayer::PlaySound(ref<soundClip> clip) {
    if (const auto manager = AudioManager::Instance()) manager->PlaySound(&object().transform, clip, range, audioSource, true, volume, pitch);
}
void AudioPlayer::PlaySound(ref<SoundConfig> config) {
    if (const auto manager = AudioManager::Instance()) manager->PlaySound(&object().transform, config, audioSource, true);
}

}

/*
 * Plays sounds through pooled sources or through a voice that the caller supplies. The public
 * forms all end in the PlaySoundInt that takes a clip; the one that takes a SoundConfig first
 * draws a clip and a pitch from it. That last step decides whether to reuse the voice, fetches a
 * source from the pool if there is none, sets it up, starts it and tells onAudioPlay. The pool is
 * made from audioSourceTemplate, and is made again when a source is needed and the template or its
 * pool is missing.
 */
#include "ai/support/common/AudioManager.h"
#include "ai/support/common/PoolManager.h"
#include "blocks/reparent.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/loading.h"

namespace PlixModules::PlixCommonGameLibrary::Audio {

using Pooling::PoolSceneObjectExtensions;

void AudioManager::SingletonInitialization() {
    if (!audioSourceTemplate) audioSourceTemplate = templateNamed("AudioSource");
    PoolSceneObjectExtensions::CreatePoolIfDoesntExist(audioSourceTemplate);
}

AudioManager::source AudioManager::PlaySound(vector3 position, const ref<SoundConfig>& config, source voice, bool override_) {
    return PlaySoundInt({}, position, config, voice, override_);
}

AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<SoundConfig>& config, source voice, bool override_) {
    return PlaySoundInt(parent, {}, config, voice, override_);
}

AudioManager::source AudioManager::PlaySound(vector3 position, const ref<soundClip>& clip, float range, float volume, float pitch) {
    // With no voice given, override has nothing to act on and a source comes from the pool.
    return PlaySoundInt({}, position, clip, range, volume, pitch, {}, false);
}

AudioManager::source AudioManager::PlaySound(vector3 position, const ref<soundClip>& clip, float range, source voice, bool override_,
        float volume, float pitch) {
    return PlaySoundInt({}, position, clip, range, volume, pitch, voice, override_);
}

AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<soundClip>& clip, float range, float volume,
        float pitch) {
    return PlaySoundInt(parent, {}, clip, range, volume, pitch, {}, false);
}

AudioManager::source AudioManager::PlaySound(const ref<transform>& parent, const ref<soundClip>& clip, float range, source voice,
        bool override_, float volume, float pitch) {
    return PlaySoundInt(parent, {}, clip, range, volume, pitch, voice, override_);
}

AudioManager::source AudioManager::PlayNonSpatialSound(const ref<soundClip>& clip, float volume, float pitch) {
    return PlayNonSpatialSound(clip, {}, false, volume, pitch);
}

AudioManager::source AudioManager::PlayNonSpatialSound(const ref<soundClip>& clip, source voice, bool override_, float volume,
        float pitch) {
    const source playing = PlaySoundInt({}, {}, clip, 1, volume, pitch, voice, override_);
    // Set after the sound has started, and also on a voice that was left playing its earlier clip.
    // A pooled source gets the template's value back when it is next taken.
    if (playing) playing->spatial = false;
    return playing;
}

AudioManager::source AudioManager::PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<SoundConfig>& config,
        source voice, bool override_) {
    // Nothing to play gives the caller's voice back, so a caller that stores the result does not
    // lose it; a missing clip, further down, answers an empty one.
    if (!config || config->audioClips.empty()) return voice;
    const ref<soundClip> clip =
            config->audioClips[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(config->audioClips.size())))];
    // A pitchMin of 0.9 and a pitchMax of 1.1 give 0.9 plus something between 0 and 0.2.
    const float pitch = config->pitchMin + randomFloat(0, config->pitchMax - config->pitchMin);
    return PlaySoundInt(parent, position, clip, config->range, config->volume, pitch, voice, override_);
}

AudioManager::source AudioManager::PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<soundClip>& clip, float range,
        float volume, float pitch, source voice, bool override_) {
    if (!clip) return {};
    // Without override a busy voice finishes its sound: the new clip is dropped and the voice
    // comes back unchanged.
    if (voice && voice->isPlaying() && !override_) return voice;
    // Parent and position count only for a source from the pool; a voice that was passed in stays
    // where it is.
    const source playing = voice ? voice : takeFromPool(parent, position, clip);
    if (!playing) return {};
    const float scale = gameTime().scale;
    playing->clip = clip;
    playing->maxDistance = range;
    playing->setVolume(volume);
    // A pitch of 1.2 at half speed plays at 0.6; at a scale of 0 it stays 1.2.
    playing->pitch = timescaleAffectsPitch && scale > 0 ? pitch * scale : pitch;  // in a standstill it would never end
    playing->play();
    onAudioPlay(playing);
    return playing;
}

AudioManager::source AudioManager::takeFromPool(const ref<transform>& parent, vector3 position, const ref<soundClip>& clip) {
    const auto pools = Pooling::PoolManager::Instance();
    // a template of the last scene is gone
    if (pools && (!audioSourceTemplate || !pools->HasPool(audioSourceTemplate->name))) SingletonInitialization();
    // Setting up may have found no template either; then there is no sound, and the caller gets an
    // empty source.
    if (!audioSourceTemplate) return {};
    const auto pooled = PoolSceneObjectExtensions::GetFromPool<component>(audioSourceTemplate);
    const source playing = pooled ? pooled->object().get<soundSource>() : source();
    if (!playing) return {};
    playing->spatial = audioSourceTemplate->get<soundSource>()->spatial;  // whoever had it last may have changed that
    if (renameSceneObjectsToClipName) playing->object().name = "sound - " + clip->file();
    transform& sourceTransform = playing->object().transform;
    sourceTransform.setPosition(parent ? parent->position() : position);
    // Attached to the parent, the source moves along with it; otherwise it stays at the position
    // set above.
    if (parent) attachToCarrier(&sourceTransform, parent);
    return playing;
}

void AudioPlayer::PlaySound(ref<soundClip> clip) {
    // Override is true, so a new clip cuts off what audioSource is still playing. If audioSource
    // is not set, each call takes a source from the pool, and sounds can overlap.
    if (const auto manager = AudioManager::Instance())
        manager->PlaySound(&object().transform, clip, range, audioSource, true, volume, pitch);
}

void AudioPlayer::PlaySound(ref<SoundConfig> config) {
    // Range, volume and pitch come from the config here, not from the player's own fields.
    if (const auto manager = AudioManager::Instance()) manager->PlaySound(&object().transform, config, audioSource, true);
}

}

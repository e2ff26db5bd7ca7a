#pragma once
#include "ai/support/common/signals.h"
#include "ai/support/tools/SceneSingleton.h"
#include "platform/scene/asset.h"

class soundClip;

namespace PlixModules::PlixCommonGameLibrary::Audio {

/// A sound that is never quite the same.
class SoundConfig : public asset {
public:
    std::vector<ref<soundClip>> audioClips;  ///< Any of them.
    float range = 40;                        ///< Metres up to which it is heard.
    float volume = 1;
    float pitchMin = 0.8f, pitchMax = 1.2f;
};

/// Plays sounds once, at a place or on somebody, from a pool of sources. Each operation answers the source that plays, or
/// nothing. `voice` is a source of the caller's own; without `override_` it is not interrupted.
class AudioManager : public PlixUtilities::SceneSingleton<AudioManager> {
public:
    Gameplay::AudioSourceSignal onAudioPlay;  ///< Whenever something is played.
    bool timescaleAffectsPitch = true;        ///< Slow motion is heard.
    bool renameSceneObjectsToClipName = false;
    ref<sceneObject> audioSourceTemplate;  ///< None: the template "AudioSource".

    using source = ref<soundSource>;
    source PlaySound(vector3 position, const ref<SoundConfig>&, source voice = {}, bool override_ = false);
    source PlaySound(const ref<transform>& parent, const ref<SoundConfig>&, source voice = {}, bool override_ = false);
    source PlaySound(vector3 position, const ref<soundClip>&, float range, float volume, float pitch);
    source PlaySound(vector3 position, const ref<soundClip>&, float range, source voice, bool override_, float volume, float pitch);
    source PlaySound(const ref<transform>& parent, const ref<soundClip>&, float range, float volume, float pitch);
    source PlaySound(const ref<transform>& parent, const ref<soundClip>&, float range, source voice, bool override_, float volume,
            float pitch);
    source PlayNonSpatialSound(const ref<soundClip>&, float volume, float pitch);  ///< Equally loud everywhere.
    source PlayNonSpatialSound(const ref<soundClip>&, source voice, bool override_, float volume, float pitch);

    void SingletonInitialization() override;

private:
    source PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<SoundConfig>&, source voice, bool override_);
    source PlaySoundInt(const ref<transform>& parent, vector3 position, const ref<soundClip>&, float range, float volume, float pitch,
            source voice, bool override_);
    source takeFromPool(const ref<transform>& parent, vector3 position, const ref<soundClip>&);
};

/// Plays sounds on its own object.
class AudioPlayer : public component {
public:
    ref<soundSource> audioSource;             ///< Its own; none: one of the pool.
    float range = 40, volume = 1, pitch = 1;  ///< Of single clips.

    void PlaySound(ref<soundClip>);
    void PlaySound(ref<SoundConfig>);
};

}

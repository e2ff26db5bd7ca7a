#pragma once
#include "platform/scene/component.h"

class soundClip;

/// How a blow on something sounds and looks. Things say by `meleeAttackSurfaceInfo` what they are made of.
struct surfaceInfoOnMeleeAttack {
    std::string surfaceName;
    bool useSoundsListOnOrder = false;
    int currentSoundIndex = 0;
    std::vector<ref<soundClip>> soundsList;
    bool useParticlesOnSurface = false;
    ref<sceneObject> particlesOnSurface;
    bool surfaceActivatesBounceOnCharacter = false;
    event<> eventOnBounceCharacter;
    bool stopAttackOnBounce = false;
};

#pragma once
#include "platform/scene/component.h"

class destroySceneObject;
class soundClip;
class soundSource;

/// The sound of an impact: it stays behind there when the projectile goes, and then goes itself.
class projectileImpactSystem : public component {
public:
    ref<soundSource> mainAudioSource;
    ref<destroySceneObject> mainDestroySceneObject;

    void activateImpactElements(vector3 newPosition, ref<soundClip> impactSoundEffect);
    void changeDestroyForSetActiveFunction(bool state);
    void setSendObjectToPoolSystemToDisableState(bool state);
};

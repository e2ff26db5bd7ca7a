#pragma once
#include "ai/support/tools/ObjectPool.h"
#include "platform/scene/component.h"

class particles;
class rigidBody;
class soundSource;
class trailDrawer;

namespace PlixModules::PlixCommonGameLibrary::Pooling {

/// Makes its object fit for a pool: it wakes when it is handed out, and sleeps and has forgotten everything when it is back.
/// One with a sound gives itself back when that has ended.
class PoolableSceneObject : public component, public PlixUtilities::IPoolable {
public:
    event<> engineOnSpawn, engineOnDespawn;
    ref<transform> parentOnDespawn;
    bool automaticallySetComponents = true;  ///< Takes the object's own of the four below.
    ref<trailDrawer> trailRenderer;
    ref<rigidBody> rigidbody;  ///< Kinematic while it lies in its pool.
    ref<soundSource> audioSource;
    ref<particles> particleSystem;
    bool disableSceneObjectOnDespawn = true;
    bool setParentOnDespawn = false;

private:
    void created() override;
    void activateOnSpawn();
    void deactivateOnDespawn();
    void moveToDespawnParent();
    void clearTrail();
    void makeBodyKinematic();
    void makeBodyDynamic();
    void despawnAfterSound();
    void stopSound();
    void clearParticles();
    void WaitForAudioSourceToStoPlaying(float deltaTime);
};

}

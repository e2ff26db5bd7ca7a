/*
 * Binds an object's reactions to the two ends of its time outside the pool, OnSpawn and OnDespawn.
 * created() chooses the handlers by the parts that are there, so trail, body, sound and particles
 * are dealt with only where they exist. An object with a sound also has LB check whether that
 * still plays, and raises OnDespawn itself when it does not.
 */
#include "ai/support/common/PoolableSceneObject.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/rigidBody.h"

namespace PlixModules::PlixCommonGameLibrary::Pooling {

using namespace PlixLoadBalancer;

void PoolableSceneObject::created() {
    using self = PoolableSceneObject;
    // Overwrites what was assigned by hand. It has to come before the bindings below, which look
    // at these fields just once: a part assigned later gets no handlers.
    if (automaticallySetComponents) {
        trailRenderer = object().get<trailDrawer>();
        rigidbody = object().get<rigidBody>();
        audioSource = object().get<soundSource>();
        particleSystem = object().get<particles>();
    }
    OnSpawn.add({this, &self::activateOnSpawn});
    if (setParentOnDespawn) OnDespawn.add({this, &self::moveToDespawnParent});
    if (trailRenderer) OnDespawn.add({this, &self::clearTrail});
    if (rigidbody) OnDespawn.add({this, &self::makeBodyKinematic}), OnSpawn.add({this, &self::makeBodyDynamic});
    if (audioSource) OnSpawn.add({this, &self::despawnAfterSound}), OnDespawn.add({this, &self::stopSound});
    if (particleSystem) OnDespawn.add({this, &self::clearParticles});
    OnDespawn.add({this, &self::deactivateOnDespawn});
}

void PoolableSceneObject::activateOnSpawn() {
    engineOnSpawn();
    if (disableSceneObjectOnDespawn) object().setActive(true);
}

void PoolableSceneObject::deactivateOnDespawn() {
    engineOnDespawn();
    if (disableSceneObjectOnDespawn) object().setActive(false);
}

void PoolableSceneObject::moveToDespawnParent() { object().transform.setParent(parentOnDespawn); }

void PoolableSceneObject::clearTrail() {
    if (trailRenderer) trailRenderer->clear();
}

void PoolableSceneObject::makeBodyKinematic() {
    if (rigidbody) rigidbody->setKinematic(true);
}

void PoolableSceneObject::makeBodyDynamic() {
    if (rigidbody) rigidbody->setKinematic(false);
}

void PoolableSceneObject::clearParticles() {
    if (particleSystem) particleSystem->stop(), particleSystem->clear();
}

void PoolableSceneObject::despawnAfterSound() {
    // Asks for ten checks a second, so the object can outlast its sound by about a tenth of a
    // second.
    LB::Register(this, balancedCall::to<&PoolableSceneObject::WaitForAudioSourceToStoPlaying>(this), 10);
}

void PoolableSceneObject::stopSound() {
    // Takes the same owner and call as despawnAfterSound(). When the sound ended by itself the
    // check is already gone, and LB passes over that silently.
    LB::Unregister(this, balancedCall::to<&PoolableSceneObject::WaitForAudioSourceToStoPlaying>(this));
    if (audioSource) audioSource->stop();
}

void PoolableSceneObject::WaitForAudioSourceToStoPlaying(float) {
    // A source that has vanished counts as ended, so the object still goes back.
    if (audioSource && audioSource->isPlaying()) return;
    LB::Unregister(this, balancedCall::to<&PoolableSceneObject::WaitForAudioSourceToStoPlaying>(this));
    OnDespawn();
}

}

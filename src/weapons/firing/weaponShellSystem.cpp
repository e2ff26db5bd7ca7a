#include "weapons/firing/weaponShellSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/math/random.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

static float randomIn(vector2 range) { return randomFloat(range.x, range.y); }

void weaponShellSystem::setShellValues(vector3 forceDirection, ref<collider> playerCollider, ref<soundClip> clipToUse) {
    if (mainRigidbody) {
        mainRigidbody->addForce(forceDirection);
        if (addRandomRotationToShells)
            mainRigidbody->addTorque(vector3{randomIn(randomRotationXRange), randomIn(randomRotationYRange), randomIn(randomRotationZRange)}
                    * randomRotationMultiplier);
    }
    if (playerCollider && mainCollider) mainCollider->ignore(playerCollider);
    if (clipToUse && mainAudioSource) mainAudioSource->clip = clipToUse;
}

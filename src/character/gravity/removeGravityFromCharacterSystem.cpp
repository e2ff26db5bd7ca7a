#include "character/gravity/removeGravityFromCharacterSystem.h"
#include "blocks/forceModes.h"
#include "damage/ragdoll/ragdollActivator.h"

routine removeGravityFromCharacterSystem::floatAway() {
    if (!mainRagdollActivator || !characterTransform) co_return;
    mainRagdollActivator->pushCharacterWithoutForceXAmountOfTime(removeGravityDuration);
    mainRagdollActivator->enableOrDisableRagdollGravityState(false);
    vector3 velocity = characterTransform->up() * extraGravityForce;
    mainRagdollActivator->setVelocityToRagdollInDirection(velocity);
    if (const auto hips = mainRagdollActivator->hipsRigidbody) {
        forceMode mode = torqueForceMode;
        const vector3 twist = convertToInstant((characterTransform->forward() + characterTransform->right()) * extraTorqueForce, mode);
        hips->addRelativeTorque(twist, mode);
    }
    for (float elapsed = 0; elapsed < removeGravityDuration;) {
        const bool slows = pauseExtraForceAfterDelay && elapsed >= pauseExtraForceDelay && length(velocity) > 0.05f;
        elapsed += frameTime();
        if (slows)
            mainRagdollActivator->setVelocityToRagdollInDirection(velocity = moveToward(velocity, {}, elapsed * pauseExtraForceSpeed));
        co_await nextFrame();
    }
    mainRagdollActivator->enableOrDisableRagdollGravityState(true);
}

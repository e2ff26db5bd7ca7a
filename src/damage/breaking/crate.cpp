#include "damage/breaking/crate.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/collision.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"

void crate::getCrateRigidbody() { mainRigidbody = object().get<rigidBody>(); }

void crate::collisionEntered(const collision& c) {
    if (canBeBroken && ownImpactSpeed(c) > minVelocityToBreak) breakApart(c.ownVelocity);
}

void crate::breakCrate() { breakApart(mainRigidbody ? mainRigidbody->velocity() : vector3()); }

void crate::breakApart(vector3 velocity) {
    if (broken) return;
    broken = true;  // first: its death is often bound to `breakCrate`
    disableOriginal();
    for (const auto& piece : spawnPieces(brokenCrate, brokenSound)) {
        const auto body = detachPiece(piece->object());
        piece->object().getOrAdd<meshCollider>()->setConvex(true);
        prepareFade(*piece, transparentShader, rendererParts);
        const vector3 outward = piece->object().transform.position() - object().transform.position();
        body->addForce(length(velocity) > minVelocityToBreak ? velocity : outward * breakForce, forceMode);
    }
    dieAndDropFromHands();
}

void crate::frame() {
    if (broken) fadeAndDestroy(timeToRemove);
}

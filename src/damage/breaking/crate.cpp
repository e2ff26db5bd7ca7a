#include "damage/breaking/crate.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/collision.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"

void crate::getCrateRigidbody() { mainRigidbody = object().get<rigidBody>(); }

void crate::collisionEntered(const collision& c) {
    if (canBeBroken && speedBefore(c) > minVelocityToBreak) breakAt(c.velocity);
}
void crate::breakCrate() { breakAt(mainRigidbody ? mainRigidbody->velocity() : vector3()); }
void crate::breakAt(vector3 velocity) {
    if (broken) return;
    broken = true;                             // first: its death is often bound to `breakCrate`
    hideWhole();
    for (const auto& piece : placePieces(brokenCrate, brokenSound)) {
        const auto body = setLoose(piece->object());
        piece->object().getOrAdd<meshCollider>()->setConvex(true);
        letFade(*piece, transparentShader, rendererParts);
        const vector3 outward = piece->object().transform.position() - object().transform.position();
        body->addForce(length(velocity) > minVelocityToBreak ? velocity : outward * breakForce, forceMode);
    }
    dieAndBeDropped();
}

void crate::frame() { if (broken) fadeAndVanish(timeToRemove); }

#include "damage/breaking/destroyableObject.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "damage/breaking/explosionOf.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "world/map/mapObjectInformation.h"

void destroyableObject::start() {
    breakableObject::start();
    assignMissing(object(), mapInformationManager, destroyedSource);
}

void destroyableObject::destroyObject() {
    if (!explosionEnabled || destroyed) return;
    destroyed = true;  // first, since its death often calls this again
    start();           // it may be destroyed before its own start
    world().copy(destroyedParticles, object().transform.position(), object().transform.rotation(), &object());
    if (destroyedSource && destroyedSound) destroyedSource->playOnce(destroyedSound);
    MVX_Utils::checkDropObject(&object());
    if (mainRigidbody) mainRigidbody->setKinematic(true);
    if (storeRendererParts) flyApart(object().transform.position(), meshesExplosionForce, meshesExplosionRadius, meshesExplosionForceMode);
    if (disableColliders)
        for (const auto& c : object().allBelow<collider>())
            if (!c->object().get<renderer>()) c->setEnabled(false);
    if (mapInformationManager) mapInformationManager->removeMapObject();
    if (useExplosionForceWhenDestroyed) blast();
    if (useEventOnObjectDestroyed) eventOnObjectDestroyed();
}

void destroyableObject::blast() {
    applyDamage::explosion e = explosionOf(*this);
    e.explosionRadius = explosionRadius;
    e.userLayerMask = userLayerMask;
    e.explosionOwner = &object();
    e.explosionOwnerTransform = &object().transform;
    e.pushCharacters = pushCharactersOnExplosion;
    e.forceMode = forceMode;
    e.remoteEventNameToActivate = removeEventName;
    applyDamage::setExplosion(e);
}

void destroyableObject::frame() {
    if (!destroyed || !destroyObjectAfterFacePieces) return;
    if (timeToFadePieces > 0) timeToFadePieces -= frameTime();
    if (timeToFadePieces <= 0 && (!storeRendererParts || fadeAndCountVisible(rendererParts) == 0)) world().destroy(&object());
}

#include "damage/breaking/breakableObject.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

void breakableObject::start() { assignMissing(object(), mainRigidbody); }

float breakableObject::ownImpactSpeed(const collision& c) const {
    if (!mainRigidbody) return 0;
    return length(c.own && c.own->body() == mainRigidbody ? c.ownVelocity : mainRigidbody->velocity());
}

void breakableObject::disableOriginal() {
    start();  // it may break before it starts
    if (const auto c = object().get<collider>()) c->setEnabled(false);
    if (const auto r = object().get<meshRenderer>()) r->setEnabled(false);
    if (mainRigidbody) mainRigidbody->setKinematic(true);
}

std::vector<ref<meshRenderer>> breakableObject::spawnPieces(const ref<sceneObject>& piecesTemplate, const ref<soundClip>& sound) {
    const transform& original = object().transform;
    const auto pieces = world().copy(piecesTemplate, original.position(), original.rotation());
    if (!pieces) return {};
    pieces->transform.setLocalScale(original.worldScale());
    pieces->transform.setParent(&object().transform);
    if (const auto source = pieces->getBelow<soundSource>(); source && sound) source->playOnce(sound);
    return pieces->allBelow<meshRenderer>();
}

ref<rigidBody> breakableObject::detachPiece(sceneObject& piece) {
    transform& t = piece.transform;
    const vector3 worldPosition = t.position(), size = t.worldScale();
    const rotation worldRotation = t.rotation();
    t.setFollowsParent(false);  // two bodies, one below the other, would move it twice
    t.setLocalScale(size);
    t.setPose(worldPosition, worldRotation);
    return piece.getOrAdd<rigidBody>();
}

void breakableObject::prepareFade(renderer& pieceRenderer, ref<shader>& fadeShader, std::vector<ref<material>>& materials) {
    if (!fadeShader) fadeShader = shaderNamed("transparent");
    for (const auto& m : pieceRenderer.useOwnMaterials()) {
        if (!m) continue;
        m->setShader(fadeShader);
        materials.push_back(m);
    }
}

void breakableObject::flyApart(vector3 center, float force, float radius, forceMode mode) {
    for (const auto& pieceRenderer : object().allBelow<meshRenderer>()) {
        sceneObject& piece = pieceRenderer->object();
        if (!pieceRenderer->isEnabled() || piece.layer() == layerIndexNamed("Scanner")) continue;
        prepareFade(*pieceRenderer, transparentShader, rendererParts);
        piece.setLayer(layerIndexNamed("Ignore Raycast"));
        const auto body = detachPiece(piece);
        body->setKinematic(false);
        body->setUseGravity(true);
        if (!piece.get<collider>()) piece.add<boxCollider>();
        body->addExplosionForce(force, center, radius, 3, mode);
    }
}

std::size_t breakableObject::fadeAndCountVisible(const std::vector<ref<material>>& materials) {
    std::size_t visibleCount = 0;
    for (const auto& m : materials) {
        if (!m) continue;
        color c = m->mainColor();
        c.a -= frameTime() / 5;
        m->setMainColor(c);
        visibleCount += c.a > 0;
    }
    return visibleCount;
}

void breakableObject::fadeAndDestroy(float& timeToRemove) {
    if (rendererParts.empty()) return;
    if (timeToRemove > 0) timeToRemove -= frameTime();
    else if (fadeAndCountVisible(rendererParts) < rendererParts.size()) world().destroy(&object());
}

void breakableObject::dieAndDropFromHands() {
    if (!applyDamage::checkIfDead(&object())) applyDamage::killCharacter(&object());
    MVX_Utils::checkDropObject(&object());
}

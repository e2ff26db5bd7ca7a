#include "melee/closecombat/sliceSystemUtils.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/meshHalves.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"

ref<surfaceToSlice> sliceSystemUtils::getSurfaceToSlice(ref<sceneObject> thing) {
    const auto whole = applyDamage::getCharacterOrVehicle(thing);
    const auto surface = whole ? whole->get<surfaceToSlice>() : nullptr;
    return surface && surface->objectIsCharacter ? surface : nullptr;
}

/// All that a thing shows, as one shape in its own frame with its scale. None for what bends: whoever carries a crate isn't one.
struct wholeShape {
    explicit wholeShape(sceneObject& thing) {
        const rotation toOwn = inverse(thing.transform.rotation());
        auto all = thing.allBelow<meshRenderer>();
        std::erase_if(all, [&](const auto& seen) { return !seen->isEnabled() || !seen->mesh()
            || seen->object().template getAbove<rigidBody>() != thing.getAbove<rigidBody>(); });  // an axe that sticks in it
        if (std::ranges::any_of(all, [](const auto& seen) { return !seen->mesh()->shape().joints.empty(); })) return;
        for (const auto& seen : all) add(*seen, thing.transform.position(), toOwn);
    }
    void add(meshRenderer& seen, vector3 origin, rotation toOwn) {
        const meshShape& its = seen.mesh()->shape();
        const int before = static_cast<int>(shape.positions.size());
        const color tint = seen.color;
        for (std::size_t i = 0; i < its.positions.size(); ++i) {
            const color own = its.colors.empty() ? color::white : its.colors[i];
            shape.positions.push_back(toOwn * (seen.object().transform.pointToWorld(its.positions[i]) - origin));
            shape.normals.push_back(toOwn * seen.object().transform.directionToWorld(its.normals[i]));
            shape.places.push_back(its.places.empty() ? vector2() : its.places[i]);
            shape.colors.push_back(own * tint);
        }
        for (std::size_t part = 0; part < its.triangles.size(); ++part) {
            materials.push_back(seen.materialOf(static_cast<int>(part)));
            shape.triangles.push_back(its.triangles[part]);
            for (int& vertex : shape.triangles.back()) vertex += before;
        }
    }
    meshShape shape;
    std::vector<ref<material>> materials;
};

static ref<sceneObject> makePiece(const sceneObject& whole, meshShape shape, const std::vector<ref<material>>& materials) {
    const auto piece = world().create(whole.name);
    piece->transform.setPose(whole.transform.position(), whole.transform.rotation());
    piece->setTag(whole.tag());
    piece->setLayer(whole.layer());
    const auto seen = piece->add<meshRenderer>();
    seen->ownMesh()->setShape(std::move(shape));
    seen->setMaterials(materials);
    return piece;
}
void sliceSystemUtils::sliceObject(vector3 slicePosition, ref<sceneObject> objectToSlice, vector3 cutDirection, ref<material> crossSectionMaterial,
        bool& objectSliced, ref<sceneObject>& object1, ref<sceneObject>& object2) {
    objectSliced = false;
    wholeShape whole(*objectToSlice);
    if (whole.shape.positions.empty()) return;
    const transform& place = objectToSlice->transform;
    const rotation toOwn = inverse(place.rotation());
    meshHalves halves(whole.shape, toOwn * (slicePosition - place.position()), normalized(toOwn * cutDirection), crossSectionMaterial ? color::white : whole.shape.colors[0]);
    if (!halves.areThicker(0.01f)) return;
    whole.materials.push_back(crossSectionMaterial ? crossSectionMaterial : whole.materials[0]);
    object1 = makePiece(*objectToSlice, std::move(halves.upper), whole.materials);
    object2 = makePiece(*objectToSlice, std::move(halves.lower), whole.materials);
    objectSliced = true;
}
bool sliceSystemUtils::shatterObject(ref<sceneObject> obj, int shatterAmount, ref<material> crossSectionMaterial, float forceToApplyToCutPart, forceMode mode, vector3 cutPosition,
                                     vector3 objectPosition, rotation objectRotation, ref<transform> objectParent) {
    std::vector<ref<sceneObject>> pieces{obj};
    const auto size = [](const ref<sceneObject>& piece) {
        const auto seen = piece->getBelow<meshRenderer>();
        return seen ? length(seen->box().halfSize) : 0;
    };
    while (static_cast<int>(pieces.size()) < shatterAmount) {
        const auto largest = std::max_element(pieces.begin(), pieces.end(), [&](const auto& a, const auto& b) { return size(a) < size(b); });
        const ref<sceneObject> whole = *largest;
        const auto seen = whole->getBelow<meshRenderer>();
        if (!seen) break;
        bool sliced = false;
        ref<sceneObject> object1, object2;
        sliceObject(seen->box().center, whole, randomInUnitSphere(), crossSectionMaterial, sliced, object1, object2);
        if (!sliced) break;
        if (whole != obj) world().destroyNow(whole);
        *largest = object1;
        pieces.push_back(object2);
    }
    if (pieces.size() == 1) return false;
    for (const auto& piece : pieces) {
        piece->transform.setPose(objectPosition, objectRotation);
        if (objectParent) piece->transform.setParent(objectParent);
        piece->add<meshCollider>()->setConvex(true);
        piece->add<rigidBody>()->addExplosionForce(forceToApplyToCutPart, cutPosition, 10, 1, mode);
    }
    return true;
}

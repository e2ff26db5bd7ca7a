/*
 * Cuts the visible meshes of a thing by a plane and makes new things of the halves, once or many
 * times over. A cut gathers the visible parts into one shape in the frame of the whole, splits it
 * with meshHalves, and wraps each half in an object with the pose, tag and layer of the whole.
 * Shattering repeats this on the largest piece, then gives the pieces colliders, bodies and a
 * push. The original is neither hidden nor destroyed here; that is left to the caller.
 */
#include "melee/closecombat/sliceSystemUtils.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/meshHalves.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"

// Null for an ordinary thing, even one with a surface of its own: only a body whose surface is
// marked as a character counts.
ref<surfaceToSlice> sliceSystemUtils::getSurfaceToSlice(ref<sceneObject> object) {
    const auto whole = applyDamage::getCharacterOrVehicle(object);
    const auto surface = whole ? whole->get<surfaceToSlice>() : nullptr;
    return surface && surface->objectIsCharacter ? surface : nullptr;
}

/// All that a thing shows, as one shape in its own frame, with its scale. Empty if any of it has joints, as a character has.
struct combinedShape {
    explicit combinedShape(sceneObject& object) {
        // Only position and rotation of the whole are undone, so scale stays in the vertices. In
        // an unturned part of scale 2 at the origin of the whole, a vertex at x = 1 lands at 2,
        // and a piece needs no scale.
        const rotation toLocal = inverse(object.transform.rotation());
        auto all = object.allBelow<meshRenderer>();
        std::erase_if(all, [&](const auto& meshPart) {
            return !meshPart->isEnabled() || !meshPart->mesh()
                    || meshPart->object().template getAbove<rigidBody>() != object.getAbove<rigidBody>();
        });  // no axe that sticks in it
        if (std::ranges::any_of(all, [](const auto& meshPart) { return !meshPart->mesh()->shape().joints.empty(); })) return;
        for (const auto& meshPart : all) add(*meshPart, object.transform.position(), toLocal);
    }

    void add(meshRenderer& meshPart, vector3 origin, rotation toLocal) {
        const meshShape& source = meshPart.mesh()->shape();
        const int firstVertex = static_cast<int>(shape.positions.size());
        const color tint = meshPart.color;
        for (std::size_t i = 0; i < source.positions.size(); ++i) {
            const color vertexColor = source.colors.empty() ? color::white : source.colors[i];
            shape.positions.push_back(toLocal * (meshPart.object().transform.pointToWorld(source.positions[i]) - origin));
            shape.normals.push_back(toLocal * meshPart.object().transform.directionToWorld(source.normals[i]));
            shape.uvs.push_back(source.uvs.empty() ? vector2() : source.uvs[i]);
            shape.colors.push_back(vertexColor * tint);
        }
        for (std::size_t submesh = 0; submesh < source.submeshIndices.size(); ++submesh) {
            materials.push_back(meshPart.materialOf(static_cast<int>(submesh)));
            shape.submeshIndices.push_back(source.submeshIndices[submesh]);
            // Indices count from the start of their own part. After a part of 24 vertices, index 3
            // of the next becomes 27.
            for (int& vertex : shape.submeshIndices.back()) vertex += firstVertex;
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
    const auto meshPart = piece->add<meshRenderer>();
    meshPart->useOwnMesh()->setShape(std::move(shape));
    meshPart->setMaterials(materials);
    return piece;
}

void sliceSystemUtils::sliceObject(vector3 slicePosition, ref<sceneObject> objectToSlice, vector3 cutDirection,
        ref<material> crossSectionMaterial, bool& objectSliced, ref<sceneObject>& object1, ref<sceneObject>& object2) {
    // On an early return only this is set; object1 and object2 keep what they held.
    objectSliced = false;
    combinedShape whole(*objectToSlice);
    if (whole.shape.positions.empty()) return;
    const transform& original = objectToSlice->transform;
    const rotation toLocal = inverse(original.rotation());
    // The plane goes into the frame of the shape: its point is shifted and turned, its normal only
    // turned and brought to length one. Without a material for it, the cut face takes the first
    // vertex's colour, to go with the first material below.
    meshHalves halves(whole.shape, toLocal * (slicePosition - original.position()), normalized(toLocal * cutDirection),
            crossSectionMaterial ? color::white : whole.shape.colors[0]);
    if (!halves.areThickerThan(0.01f)) return;
    whole.materials.push_back(crossSectionMaterial ? crossSectionMaterial : whole.materials[0]);
    object1 = makePiece(*objectToSlice, std::move(halves.upper), whole.materials);
    object2 = makePiece(*objectToSlice, std::move(halves.lower), whole.materials);
    objectSliced = true;
}

bool sliceSystemUtils::shatterObject(ref<sceneObject> obj, int shatterAmount, ref<material> crossSectionMaterial,
        float forceToApplyToCutPart, forceMode mode, vector3 cutPosition, vector3 objectPosition, rotation objectRotation,
        ref<transform> objectParent) {
    // The list starts with the thing itself, so four pieces take three cuts, and an amount of one
    // or less cuts nothing and gives false.
    std::vector<ref<sceneObject>> pieces{obj};
    const auto size = [](const ref<sceneObject>& piece) {
        const auto meshPart = piece->getBelow<meshRenderer>();
        return meshPart ? length(meshPart->box().halfSize) : 0;
    };
    while (static_cast<int>(pieces.size()) < shatterAmount) {
        const auto largest =
                std::max_element(pieces.begin(), pieces.end(), [&](const auto& a, const auto& b) { return size(a) < size(b); });
        const ref<sceneObject> whole = *largest;
        const auto meshPart = whole->getBelow<meshRenderer>();
        if (!meshPart) break;
        bool sliced = false;
        ref<sceneObject> object1, object2;
        sliceObject(meshPart->box().center, whole, randomInUnitSphere(), crossSectionMaterial, sliced, object1, object2);
        if (!sliced) break;
        // Pieces in between are destroyed once halved, but obj belongs to the caller and stays.
        if (whole != obj) world().destroyNow(whole);
        *largest = object1;
        // Adding may move the list in memory, so the iterator must be written through before this.
        pieces.push_back(object2);
    }
    if (pieces.size() == 1) return false;
    for (const auto& piece : pieces) {
        // The pieces keep their vertices in the frame of obj, so one pose for all fits them
        // together again.
        piece->transform.setPose(objectPosition, objectRotation);
        if (objectParent) piece->transform.setParent(objectParent);
        piece->add<meshCollider>()->setConvex(true);
        piece->add<rigidBody>()->addExplosionForce(forceToApplyToCutPart, cutPosition, 10, 1, mode);
    }
    return true;
}

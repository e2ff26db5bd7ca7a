#pragma once
#include "melee/closecombat/cutImpact.h"
#include "weapons/projectiles/projectileSystem.h"

class surfaceToSlice;

/// Cuts what can be cut, hurts and pushes the rest, and may go through several things. Its `abilityFunctionName` is
/// "checkObjectDetected".
class plasmaCutterProjectile : public projectileSystem, public cutImpact {
public:
    bool cutMultipleTimesActive = false;  ///< It flies on …
    bool useCutLimit = false;             ///< … until it has cut so many things:
    int cutLimit = 0, currentNumberOfCuts = 0;
    bool shatterObjectActive = false;  ///< Into so many pieces, not in two.
    int shatterAmount = 0;
    std::vector<ref<sceneObject>> objectsDetected;  ///< Its own pieces: it doesn't cut them again.
    float minDelayToSliceSameObject = 0.01f;
    ref<transform> cutPositionTransform;                         ///< Where it cuts; its own place when empty, as below.
    ref<transform> cutDirectionTransform;                        ///< Cuts across its up axis and pushes forward.
    ref<transform> planeDefiner1, planeDefiner2, planeDefiner3;  ///< Three points of the plane that cuts characters.
    vector3 cutOverlapBoxSize{5, 0.1f, 5};                       ///< Half of the box in which limbs are looked for.
    bool addRigidbodyToBothSlicedObjects = false;                ///< Otherwise one half of what stood still stays there.

    ref<surfaceToSlice> currentSurfaceToSlice;

    void checkObjectDetected(ref<collider> col);
    void processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition);
    void sliceCurrentObject(ref<sceneObject> obj, ref<collider> objectCollider, ref<material> crossSectionMaterial, vector3 slicePosition);
    void shatterObject(ref<sceneObject> obj, ref<material> crossSectionMaterial);
    void processCharacter(ref<sceneObject> currentCharacter);
    void checkForceToApplyOnObject(ref<sceneObject> obj);
    vector3 positionInWorldSpace() const;
    vector3 normalInWorldSpace() const;  ///< Of no certain length.
    void resetProjectile() override;

protected:
    void replaceWithHalves(surfaceToSlice&, ref<sceneObject> object1, ref<sceneObject> object2);

private:
    const transform& transformOrOwn(const ref<transform>&) const;
};

#pragma once
#include "platform/math/math.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/ref.h"

class material;
class sceneObject;
class simpleSliceSystem;
class surfaceToSlice;
class transform;

/// Cuts meshes.
class sliceSystemUtils {
public:
    /// Along the plane through that point and across that direction. Each half is a thing with nothing but its mesh, whose cut
    /// face has the given material; the whole stays as it was. What shows no mesh of its own, or would lose a splinter, stays whole.
    static void sliceObject(vector3 slicePosition, ref<sceneObject> objectToSlice, vector3 cutDirection, ref<material> crossSectionMaterial,
            bool& objectSliced, ref<sceneObject>& object1, ref<sceneObject>& object2);
    static ref<surfaceToSlice> getSurfaceToSlice(ref<sceneObject>);  ///< A limb has that of its body; else only what is marked can be cut.
    /// Into that many pieces, or as many as can be made of it, which fly apart. False: it is of one piece still.
    static bool shatterObject(ref<sceneObject> obj, int shatterAmount, ref<material> crossSectionMaterial, float forceToApplyToCutPart,
            forceMode, vector3 cutPosition, vector3 objectPosition, rotation objectRotation, ref<transform> objectParent);

    // Bodies bend with their bones and stay in one piece.
    static void initializeValuesOnHackableComponent(ref<sceneObject>, ref<simpleSliceSystem>) {}

    static void sliceCharacter(ref<sceneObject>, vector3, vector3) {}
};

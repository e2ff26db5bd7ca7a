#pragma once
#include "platform/math/math.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/ref.h"

class material;
class sceneObject;
class surfaceToSlice;
class transform;

/// Cuts meshes.
class sliceSystemUtils {
public:
    static void sliceObject(vector3 slicePosition, ref<sceneObject> objectToSlice, vector3 cutDirection, ref<material> crossSectionMaterial, bool& objectSliced, ref<sceneObject>& object1, ref<sceneObject>& object2);
    static ref<surfaceToSlice> getSurfaceToSlice(ref<sceneObject> currentSurface);
    static bool shatterObject(ref<sceneObject> obj, int shatterAmount, ref<material> crossSectionMaterial, float forceToApplyToCutPart, forceMode, vector3 cutPosition,
                              vector3 objectPosition, rotation objectRotation, ref<transform> objectParent);
};

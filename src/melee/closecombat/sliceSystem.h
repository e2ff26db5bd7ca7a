#pragma once
#include "melee/closecombat/cutImpact.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class surfaceToSlice;

/// The room through which a blade or a beam goes in one cut, and the plane of that cut. Things in it come apart, the living
/// fall and die, what cannot be cut is hurt and pushed; whoever cuts is spared, with all that he carries.
class sliceSystem : public component, public cutImpact {
public:
    vector3 cutOverlapBoxSize{5, 0.1f, 5};                       ///< Half of it.
    bool activateRigidbodiesOnNewObjects = false;                ///< Otherwise one half of what stood still stays there.
    layerMask targetToDamageLayer = layersCalled("Can Be Hit");  ///< Where it looks.
    float minDelayToSliceSameObject = 0.3f;
    float forceRadius = 0, forceUp = 0;  ///< Of what drives pieces apart.
    bool showGizmo = false;
    color gizmoColor = color::red;
    ref<sceneObject> playerSceneObject;                          ///< Whoever cuts.
    ref<transform> cutPositionTransform, cutDirectionTransform;  ///< The middle of the box; its right is the way that it pushes.
    ref<transform> planeDefiner1, planeDefiner2, planeDefiner3;  ///< Three points of the plane.

    // The last cut
    bool usingCustomCutValues = false;
    ref<surfaceToSlice> currentSurfaceToSlice;
    std::vector<ref<collider>> hits;
    std::vector<ref<sceneObject>> hitsSceneObjectList;
    bool collidersListSent = false, objectsDetectedOnLastSlice = false;
    vector3 currentCutPosition, currentCutUp, currentCutForward, currentCutDirection;
    rotation currentCutRotation;
    vector3 currentPlaneDefiner1, currentPlaneDefiner2, currentPlaneDefiner3, currentCutOverlapBoxSize;

    /// For the next cut, in place of its own.
    void setCustomCutTransformValues(vector3 newCutOverlapBoxSize, ref<transform> newcutPositionTransform,
            ref<transform> newCutDirectionTransform, ref<transform> newPlaneDefiner1, ref<transform> newPlaneDefiner2,
            ref<transform> newPlaneDefiner3);
    void activateCut();
    std::vector<ref<sceneObject>> getLastCollidersListDetected();  ///< Once for each cut.

    bool anyObjectDetectedOnLastSlice() const { return objectsDetectedOnLastSlice; }

    void processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition);
    void sliceCurrentObject(ref<sceneObject> obj, ref<collider> objectCollider, ref<material> crossSectionMaterial, vector3 slicePosition);

    void checkForceToApplyOnObject(ref<sceneObject> objectToDamage) { push(objectToDamage, currentCutDirection); }

    void processCharacter(ref<sceneObject> currentCharacter) { run(knockDownAndCut(currentCharacter, hits)); }

    vector3 positionInWorldSpace() const { return (currentPlaneDefiner1 + currentPlaneDefiner2 + currentPlaneDefiner3) / 3; }

    /// Of no certain length.
    vector3 normalInWorldSpace() const {
        return cross(currentPlaneDefiner2 - currentPlaneDefiner1, currentPlaneDefiner3 - currentPlaneDefiner1);
    }

private:
    void setCurrentCutTransformValues();
    std::vector<ref<collider>> collidersInBox() const;
    routine knockDownAndCut(ref<sceneObject> currentCharacter, std::vector<ref<collider>> earlierHits);
};

#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class material;
class surfaceToSlice;

/// A blade that cuts what its trigger meets, for as long as it is told to. Meanwhile it isn't solid.
class sliceObject : public component {
public:
    bool sliceActive = false;
    ref<material> defaultSliceMaterial;    ///< Of cut faces, where the surface names none.
    ref<transform> cutDirectionTransform;  ///< It cuts across its up axis.
    float forceToApplyToCutPart = 0;       ///< Drives the pieces apart.
    ::forceMode forceMode = ::forceMode::force;
    float forceRadius = 0, forceUp = 0;
    bool cutMultipleTimesActive = true;   ///< It spares the pieces it has made; otherwise it cuts them again once it has turned.
    float disableTimeAfterCollision = 0;  ///< How much longer than half a second it cuts after it has met something.
    layerMask targetToDamageLayer = layersCalled("Can Be Hit");
    ref<collider> mainCollider, triggerCollider;
    std::vector<ref<sceneObject>> objectsDetected;
    std::vector<ref<collider>> collidersToIgnoreList;
    ref<surfaceToSlice> currentSurfaceToSlice;
    ref<collider> currentColliderFound;

    void setSliceActiveState(bool state);

    void disableSliceActiveWithDelay() { disableRoutine = disableSliceActiveRoutine(); }

    void stopDisableSliceActiveWithDelay() { disableRoutine.stop(); }

    void disableIgnoreCollisionList();
    void checkObjectDetected(ref<collider> col);
    void processObject(ref<sceneObject> obj);
    void sliceCurrentObject(ref<sceneObject> obj, ref<material> crossSectionMaterial);

protected:
    void triggerEntered(ref<collider> col) override { checkObjectDetected(col); }

    void collisionEntered(const collision&) override;

    void switchedOff() override {
        if (sliceActive) setSliceActiveState(false);
    }

private:
    routine disableSliceActiveRoutine();
    routineSlot disableRoutine;
};

#pragma once
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class collider;
class playerCamera;

/// Holds a grenade or the like in a hand, and throws it so that it lands where one looks.
class throwObjectTrayectorySystem : public component {
public:
    bool throwObjectEnabled = true;
    layerMask layerToCheckThrowObject = layersCalled("Can Be Hit");
    float maxRaycastDistance = 30;
    bool useMaxDistanceWhenNoSurfaceFound = false;
    float maxDistanceWhenNoSurfaceFound = 0;
    bool addLaunchObjectComponent = false, addGrabbedObjectStateComponent = false, rotateObjectTowardThrowDirection = false;
    bool checkIfLockedCameraActive = false;
    ref<playerCamera> mainPlayerCamera;
    ref<sceneObject> playerControllerSceneObject;  ///< Who throws. He and what is his are found when it hangs on him.
    ref<transform> throwPosition;                  ///< Its own when empty.
    ref<transform> targetPositionTransform;        ///< Where it goes when nothing is hit; empty: `maxRaycastDistance` ahead.
    ref<sceneObject> objectToThrow;                ///< The template.
    ref<sceneObject> playerCameraSceneObject;      ///< Its up is up.
    ref<transform> mainCameraTransform;
    ref<collider> playerCollider;

    void inputInstantiateObject() {
        if (throwObjectEnabled) instantiateObject();
    }

    void inputCalculateThrowDirection() {
        if (throwObjectEnabled) calculateThrowDirection();
    }

    void inputThrowObject() {
        if (throwObjectEnabled) throwObject();
    }

    void instantiateObject();
    void calculateThrowDirection();
    void throwObject();
    void setCurrentObjectToThrow(ref<sceneObject> newObject);

protected:
    void created() override;

private:
    ref<sceneObject> releaseObject();
    routine restoreThrowerCollisionLater(ref<sceneObject> object);
    ref<sceneObject> currentObjectToThrow;
    vector3 currentTargetPosition;
};

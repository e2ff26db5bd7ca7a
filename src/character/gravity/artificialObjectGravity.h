#pragma once
#include "platform/scene/component.h"

class collider;
class frictionMaterial;
class rigidBody;

/// The object whose loose rigid body the part belongs to. Parts of characters, and what has none, stand for themselves.
ref<sceneObject> looseObjectOf(const ref<sceneObject>& part);

/// Pulls a loose object its own way, toward a wall, a ceiling or a point, and holds it on what it lands on.
class artificialObjectGravity : public component {
public:
    bool active = true;
    vector3 normal;  ///< Where it is pulled.
    float gravityForce = 9.8f;
    layerMask layer{1};
    float rayDistance = 0.1f;                    ///< How far below it the ground may be.
    ref<frictionMaterial> highFrictionMaterial;  ///< While it rests.
    float groundAdherence = 10;
    bool useCenterPointActive = false, useInverseDirectionToCenterPoint = false;
    ref<transform> currentCenterPoint;
    bool useCenterPointListForRigidbodies = false;
    std::vector<ref<transform>> centerPointList;
    bool onGround = false;

    /// The wall it hits becomes its floor.
    void enableGravity(layerMask newLayer, ref<frictionMaterial> newHighFrictionMaterial, vector3 normalDirection);
    void setCurrentGravity(vector3 newNormal);
    void setUseCenterPointActiveState(bool state, ref<transform> newCenterPoint);

    void setUseInverseDirectionToCenterPointState(bool state) { useInverseDirectionToCenterPoint = state; }

    void setUseCenterPointListForRigidbodiesState(bool state, const std::vector<ref<transform>>& newCenterPointList);
    void setGravityForceValue(bool setOriginal, float newValue);
    void removeGravity();                       ///< Back to the world's gravity.
    vector3 gravityAt(vector3 position) const;  ///< As an acceleration.
    void removeGravityComponent();
    void removeJustGravityComponent();

private:
    void created() override;
    void step() override;
    void collisionEntered(const collision&) override;
    void collisionStayed(const collision&) override;
    void initialize();
    vector3 pullDirection(vector3 position, ref<transform>& chosenCenter) const;
    void restOnGround(vector3 direction);
    routine mountTurret();
    routineSlot mountRoutine;

    ref<rigidBody> mainRigidbody;
    ref<collider> mainCollider;
    float originalGravityForce = 9.8f;
    vector3 hitPoint;
    bool normalAssigned = false, objectActivated = false, highFrictionApplied = false;
};

#pragma once
#include "platform/scene/component.h"

class decalManager;
class noiseMeshSystem;

/// Makes a noise when the object hits something. NPCs within the radius hear it.
class noiseSystem : public component {
public:
    bool useNoise = false;
    float noiseRadius = 0, noiseExpandSpeed = 0;
    bool useNoiseDetection = false;  ///< Else it is only shown.
    layerMask noiseDetectionLayer = layerMask::all;
    float noiseDecibels = 1;
    bool usedOnRigidbody = false;
    bool useRigidbodyCollisionSpeed = false;  ///< Harder hits carry further …
    float maxCollisionSpeedValue = 0;         ///< … up to so many metres …
    float collisionNoiseMultiplier = 1;       ///< … this many for each metre a second.
    bool enableOnlyUsedByPlayer = false;      ///< One noise for each throw.
    std::string mainDecalManagerName = "Decal Manager", mainNoiseMeshManagerName = "Noise Mesh Manager";
    bool showNoiseDetectionGizmo = false;
    ref<noiseMeshSystem> noiseMeshManager;
    float extraNoiseRadiusValue = 0, extraNoiseExpandSpeedValue = 0, collisionSpeed = 0;
    ref<sceneObject> impactObject;
    ref<decalManager> impactDecalManager;

    void activateNoise();

    void activateNoiseExternally() { activateNoise(); }

    void setUseNoiseState(bool state) { useNoise = state; }

    void setimpactObject(ref<sceneObject> newObject) { impactObject = newObject; }

protected:
    void collisionEntered(const collision&) override;

private:
    bool impactSurfaceMakesNoise();
};

#pragma once
#include "damage/breaking/breakableObject.h"
#include "platform/physics/forceMode.h"

class mapObjectInformation;
class soundSource;

/// Falls apart into the very parts that it is built of, when it is told to.
class destroyableObject : public breakableObject {
public:
    bool explosionEnabled = true;         ///< Off: nothing destroys it.
    ref<sceneObject> destroyedParticles;  ///< A template.
    ref<soundClip> destroyedSound;
    bool useExplosionForceWhenDestroyed = false;  ///< It hurts and pushes all around.
    float explosionRadius = 0, explosionForce = 0, explosionDamage = 0;
    bool ignoreShield = false;
    int damageTypeID = -1;
    bool killObjectsInRadius = false;
    ::forceMode forceMode = ::forceMode::force;
    bool applyExplosionForceToVehicles = true;
    float explosionForceToVehiclesMultiplier = 0.2f;
    bool pushCharactersOnExplosion = true;
    bool userLayerMask = false;  ///< Off: it reaches all layers.
    layerMask layer;
    bool useRemoteEventOnObjectsFound = false;
    std::string removeEventName;
    float timeToFadePieces = 0;      ///< Seconds until they fade.
    bool storeRendererParts = true;  ///< Its meshes become pieces.
    bool disableColliders = true;    ///< Of the parts that show nothing.
    bool destroyObjectAfterFacePieces = true;
    float meshesExplosionForce = 500, meshesExplosionRadius = 50;  ///< Drives the pieces apart.
    ::forceMode meshesExplosionForceMode = ::forceMode::force;
    bool useEventOnObjectDestroyed = false;
    event<> eventOnObjectDestroyed;
    bool destroyed = false;
    bool showGizmo = false;                           ///< For editors.
    ref<mapObjectInformation> mapInformationManager;  ///< None: its own, like the next.
    ref<soundSource> destroyedSource;

    void destroyObject();

protected:
    void start() override;
    void frame() override;

private:
    void blast();
};

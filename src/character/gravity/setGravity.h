#pragma once
#include "blocks/occupants.h"
#include "character/gravity/pendingGravityChanges.h"
#include "platform/scene/component.h"

class artificialObjectGravity;
class clipPlayer;
class gravitySystem;

/// A zone, or a list of objects, in which characters, vehicles and loose things have another gravity.
class setGravity : public component {
public:
    enum class triggerType { enter, exit, both };

    // Who is affected
    bool useWithPlayer = false, useWithNPC = false, useWithVehicles = false, useWithAnyRigidbody = false;
    bool checkOnlyForArtificialGravitySystem = false;  ///< Of loose things, the marked ones only.
    triggerType typeOfTrigger = triggerType::enter;

    // What characters get: the first one set in the second line, else another up
    bool setGravityMode = true;
    bool setRegularGravity = false, setZeroGravity = false, movePlayerToGravityPosition = false;
    bool disableZeroGravity = false;
    bool changeGravityDirectionActive = false;  ///< Turns them in place; off: they fly to the surface.
    bool rotateToSurfaceSmoothly = true, preservePlayerVelocity = true, storeSetGravityManager = true;
    ref<transform> raycastPositionToGetGravityPosition;
    layerMask layermaskToGetGravityPosition{1};
    float teleportSpeed = 10, rotationSpeed = 2;

    // Where things are pulled
    bool useCustomGravityDirection = false;
    vector3 customGravityDirection;  ///< In the world: it doesn't turn with the zone.
    bool useCenterPoint = false;
    ref<transform> centerPoint;  ///< Itself when empty.
    bool useCenterPointList = false;
    std::vector<ref<transform>> centerPointList;
    bool useCenterIfPointListTooClose = true;

    // Loose things
    bool useCenterPointForRigidbodies = false, useCenterPointListForRigidbodies = false, useInverseDirectionToCenterPoint = false;
    bool setCustomGravityForce = false;
    float customGravityForce = 9.8f;
    bool setRigidbodiesParent = false;
    std::vector<ref<artificialObjectGravity>> artificialObjectGravityList;

    // How characters follow surfaces in it
    bool setCircumnavigateSurfaceState = false, circumnavigateSurfaceState = false;
    bool setCheckSurfaceInFrontState = false, checkSurfaceInFrontState = false;
    bool setCheckSurfaceBelowLedgeState = false, checkSurfaceBelowLedgeState = false;
    bool setTargetParent = false;
    ref<sceneObject> targetParent;

    bool useAnimation = true;
    std::string animationName = "arrowAnim";
    ref<clipPlayer> mainAnimation;
    bool dropObjectIfGabbed = true, dropObjectOnlyIfNotGrabbedPhysically = false;
    bool useInitialObjectsOnGravityList = false;
    std::vector<ref<sceneObject>> initialObjectsOnGravityList;

    void checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter);
    void checkTriggerType(ref<collider> other, bool isEnter);

    void checkObjectGravityOnEnter(ref<sceneObject> newObject) { checkObjectOnGravitySystem(newObject, true); }

    void checkObjectGravityOnExit(ref<sceneObject> newObject) { checkObjectOnGravitySystem(newObject, false); }

    /// Who was set down, or let go by a vehicle or a room: where he is counts, not where he was. He floats on only if a zone there says so.
    static void reapplyZonesLater(sceneObject&);
    vector3 getGravityDirection(vector3 objectPosition) const;
    void reverseGravityDirection();

private:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;
    bool acceptsCharacter(const sceneObject&) const;
    bool isReachedByCenterOf(sceneObject&, vector3 fallDirection) const;
    void updateGravityOf(sceneObject&);
    void handleExit(sceneObject&);
    static ref<setGravity> remainingZoneOf(sceneObject&);
    bool affects(sceneObject&) const;
    void changeCharacterGravity(gravitySystem&, bool isEnter);
    void applyWallWalkingSettings(gravitySystem&);
    void changeUpDirection(gravitySystem&);
    bool acceptsThing(const sceneObject&) const;
    void changeThingGravity(sceneObject&);
    void changeLimbGravity(sceneObject&);
    void changeLooseThingGravity(sceneObject&);
    void setArtificialGravity(sceneObject&);

    bool initialObjectLisChecked = false;
    occupants zoneOccupants;
    pendingGravityChanges pendingObjects;  // who came or went
};

#pragma once
#include "blocks/occupants.h"
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class clipPlayer;
class electronicDevice;
class usingDevicesSystem;
class worldText;

/// Gives one object at each use, and the next one when that has been taken. Its own trigger is where the object lies;
/// the one that players use is a thing of its own, with the adapter.
class objectDistributorSystem : public component {
public:
    bool distributorEnabled = true;
    ref<sceneObject> objectToSpawn;
    bool useSpawnLimit = false;
    int spawnLimit = 0, currentUnitsAmount = 0;
    bool useUnitsText = false;
    ref<worldText> unitsText;
    ref<transform> positionToSpawn;
    std::string animationName;
    event<> eventOnOpenDistributor, eventOnCloseDistributor, eventOnEmptyUnits;
    bool useEventOnObjectInstatiated = false;
    onlyWith(useEventOnObjectInstatiated) eventParameters::eventToCallWithSceneObject evenOnObjectInstantiated;
    ref<sceneObject> currentObjectSpawned;
    bool objectSpawned = false;
    ref<clipPlayer> mainAnimation;
    ref<collider> mainCollider;
    ref<electronicDevice> electronicDeviceManager;
    ref<sceneObject> currentPlayer;
    ref<usingDevicesSystem> usingDevicesManager;
    routineSlot playAnimationRoutine;

    void spawnObject();

    void stopDistributorRoutine() { playAnimationRoutine.stop(); }

    void removeDeviceFromList();

protected:
    void created() override;
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOn() override;

private:
    void showUnits();
    void close();
    void finishClosing();
    routine callSpawnEvent();
    routine finishClosingAfterClip();
    routine recheckTrigger();
    occupants spawnedInTrigger;
    bool isClosing = false;
};

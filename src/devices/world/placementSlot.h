#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

/// What slots have in common: when a thing stands right, how it glides into its place, and which others come first.
class placementSlot : public component {
public:
    float placeObjectPositionSpeed = 0;  ///< Metres a second; 0 is at once.
    bool useRotationLimit = false;
    float maxUpRotationAngle = 30, maxForwardRotationAngle = 30;  ///< Degrees.
    bool usePositionLimit = false;
    /// Metres from the slot's own place. Without any limit it takes what comes in.
    onlyWith(usePositionLimit) float maxPositionDistance = 0;
    bool needsOtherObjectPlacedBefore = false;
    int numberOfObjectsToPlaceBefore = 0;  ///< Exactly so many.
    event<> objectPlacedEvent;

    bool objectPlaced = false, objectInsideTrigger = false;
    bool objectInCorrectPosition = false, objectInCorrectRotation = false;
    int currentNumberObjectsPlaced = 0;  ///< Of others.

    void increaseNumberObjectsPlaced() { ++currentNumberObjectsPlaced; }

    void resetNumberObjectsPlaced();
    void stopMoveObjectToPlaceRoutine();

protected:
    bool isWaitingForOtherObjects() const {
        return needsOtherObjectPlacedBefore && currentNumberObjectsPlaced != numberOfObjectsToPlaceBefore;
    }

    bool checkLimits(const transform& objectTransform);
    /// With `callsEvent`, its event comes when the thing is there, or after three seconds.
    void startGlide(const ref<sceneObject>& object, const ref<transform>& target, bool callsEvent);
    occupants candidates;           ///< Things that fit. One may have several colliders.
    bool isPlacedEventDue = false;  ///< When the thing arrives.
    void resumeInterruptedGlide();  ///< Each frame: goes on after the slot was switched off.

private:
    routine glideToPlace();
    routineSlot placeObjectRoutine;
    ref<sceneObject> movingObject_;
    ref<transform> target_;
};

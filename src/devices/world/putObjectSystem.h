#pragma once
#include "blocks/timestamp.h"
#include "devices/world/placementSlot.h"

class objectToPlaceSystem;
class soundClip;
class soundSource;

/// A place for a thing that somebody carries there. The right one is taken out of the hands and glides in; it can be taken
/// out again. Its trigger says who comes.
class putObjectSystem : public placementSlot {
public:
    bool useCertainObjectToPlace = false;
    ref<sceneObject> certainObjectToPlace;
    std::string objectNameToPlace;           ///< Otherwise: whatever is called so.
    ref<transform> placeToPutObject;         ///< It hangs there from then on.
    bool disableObjectOnceIsPlaced = false;  ///< For good.
    bool waitToObjectPlacedToCallEvent = false;
    bool useLimitToCheckIfObjectRemoved = false;
    onlyWith(useLimitToCheckIfObjectRemoved) float minDistanceToRemoveObject = 0;  ///< Let go nearer than this, it glides back.
    float minWaitToPutSameObjectAgain = 0.7f;                                      ///< Seconds.
    bool updateTriggerStateAfterWait = false;                                      ///< Takes it then, if it is still there.
    event<> objectRemovedEvent;
    bool useSoundEffectOnObjectPlaced = false, useSoundEffectOnObjectRemoved = false;
    ref<soundClip> soundEffectOnObjectPlaced, soundEffectOnObjectRemoved;
    ref<soundSource> mainAudioSource;
    ref<collider> mainTrigger;

    ref<sceneObject> currentObjectPlaced;  ///< In it, or about to be.
    ref<objectToPlaceSystem> currentObjectToPlaceSystem;
    bool checkingIfObjectIsRemoved = false;  ///< Drawn out, but not far yet.

    void checkTriggerInfo(bool isEnter, ref<sceneObject> objectToCheck);
    ref<sceneObject> canBeDragged(ref<sceneObject> objectToCheck);  ///< The thing that fits, or none.
    void checkIfCanBePlaced(bool objectPlacedPreviously);
    void moveObjectToPlace(bool objectPlacedPreviously);
    void removePlacedObject();  ///< A hand has it.
    void removeObject();

    void pausePutObject() { pauseRoutine = retriggerAfterWait(); }

    void stopPausePutObjectRoutine() { pauseRoutine.stop(); }

    void playSound(ref<soundClip> soundToPlay);
    void disableObjectPlacedFromGrab();

    void decreaseNumberObjectsPlaced() { currentNumberObjectsPlaced = std::max(currentNumberObjectsPlaced - 1, 0); }

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;

private:
    routine retriggerAfterWait();
    void adoptCandidate(const ref<sceneObject>& object);
    bool belongsToOtherSlot();
    routineSlot pauseRoutine;
    timestamp lastTimeObjectRemoved;
    ref<sceneObject> lastObjectPlaced;
    bool takenFromOtherSlot = false;  // it comes when the hand that took it there lets go
    bool raisesRemovedEvent = false;  // also when it is destroyed
};

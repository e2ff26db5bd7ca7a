#pragma once
#include "platform/scene/component.h"
#include "platform/scene/transform.h"
#include "platform/time/routine.h"

class deviceStringAction;
class soundClip;
class soundSource;
class usingDevicesSystem;

/// A closet whose doors or drawers open by themselves, each a device of its own. What lies behind them is there only while
/// one is open, so nobody reaches it through a closed door.
class closetSystem : public component {
public:
    enum class doorOpenType { translate, rotate };

    struct objectToSpawInfo {
        ref<sceneObject> objectToSpawn;  ///< A template.
        ref<transform> positionToSpawn;  ///< Where the copy lies, and hangs.
    };

    struct closetDoorInfo {
        std::string Name;
        float openSpeed = 0;                             ///< Drawers: metres a second. Doors: turns take 1 / this seconds. 0 is at once.
        ref<transform> doorTransform;                    ///< What moves; operations name the door by it.
        ref<transform> openedPosition, rotatedPosition;  ///< Marks of the open drawer, the open door.
        bool canBeOpened = true, canBeClosed = true;
        bool opened = false, closed = false;  ///< At rest.
        std::vector<ref<sceneObject>> objectsInDoor;
        bool spawnObjectsInsideAtStart = false;  ///< When it is first opened, rather.
        std::vector<shared<objectToSpawInfo>> objectToSpawInfoList;
        bool objectsInsideSpawned = false;
        bool onlyOneDoor = false;  ///< Its things are its own; otherwise all doors show all.
        std::vector<ref<transform>> othersDoors;
        ref<soundClip> openSound, closeSound;
        bool useCloseRotationTransform = false;
        ref<transform> closeRotationTransform;  ///< Closed, it is turned like this, and not as it was at first.

        ref<soundSource> mainAudioSource;
        vector3 originalPosition;  ///< Closed, in its parent.
        rotation originalRotation;
        routineSlot doorMovement;
        bool moving = false, opening = false;  ///< On its way; it opens or has opened.
        ref<deviceStringAction> deviceStringActionManager;
    };

    std::vector<shared<closetDoorInfo>> closetDoorList;
    doorOpenType openType = doorOpenType::translate;
    bool useSounds = false;
    int numberOfDoors = 0;  ///< Closed ones, when it last counted.
    ref<sceneObject> currentPlayer;
    ref<usingDevicesSystem> currentUsingDevicesSystem;
    ref<sceneObject> objectToAddToCloset, objectToRemoveFromCloset;  ///< Whose `simpleActionButton` names the thing.

    void changeDoorOpenCloseState(ref<transform> currentDoor);
    void setCurrentPlayer(ref<sceneObject> player);
    void removeDeviceFromList(ref<sceneObject> objectToRemove);

    void setObjectToAddToCloset(ref<sceneObject> objectToAdd) { objectToAddToCloset = objectToAdd; }

    void setObjectToRemoveFromCloset(ref<sceneObject> objectToRemove) { objectToRemoveFromCloset = objectToRemove; }

    void addObjectToCloset(ref<transform> door);
    void removeObjectFromCloset(ref<transform> door);
    void spawnObjectsOnPlace(shared<closetDoorInfo> currentDoorInfo);

protected:
    void start() override;
    void frame() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    struct pose {
        vector3 localPosition;
        rotation localRotation;
    };

    pose targetPose(const closetDoorInfo&, bool opens) const;  // in its parent

    bool countsAsShut(const closetDoorInfo& d) const { return !d.opened && !d.opening; }

    void showContents(const shared<closetDoorInfo>&);
    void showLinkedContents(const closetDoorInfo&);
    void hideContentsIfAllClosed(const closetDoorInfo&);  // if no other door is open
    void hideContents(closetDoorInfo&);
    void hideObject(const ref<sceneObject>& object);
    void toggleDoor(shared<closetDoorInfo> door);
    routine openOrCloseDoorRoutine(shared<closetDoorInfo> door, bool opens);
    std::vector<shared<closetDoorInfo>> closedWhileInactive;  // their things are still to be hidden
    std::vector<ref<sceneObject>> objectsBeingExamined;       // behind a closed door as soon as it is put back
};

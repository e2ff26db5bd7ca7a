#pragma once
#include "blocks/timestamp.h"
#include "blocks/occupants.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"
#include <optional>

class clipPlayer;
class deviceStringAction;
class hologramDoor;
class mapObjectInformation;
class soundClip;
class soundSource;

/// A door with any number of leaves that slide, turn or play a clip. It opens by somebody coming near, by a button, by its
/// hologram or by a shot, and can be locked.
class doorSystem : public component {
public:
    enum class doorMovementType { translate, rotate, animation };
    enum class doorType { trigger, button, hologram, shoot };
    enum class doorCurrentState { closed, opened };

    struct singleDoorInfo {
        ref<sceneObject> doorMesh;                         ///< The leaf.
        ref<sceneObject> openedPosition, rotatedPosition;  ///< Where it is when open: one for sliding, one for turning.
        bool openedPositionFound = false, rotatedPositionFound = false;
        vector3 originalPosition;
        rotation originalRotation;
        vector3 currentTargetPosition;
        rotation currentTargetRotation;
    };

    std::vector<shared<singleDoorInfo>> doorsInfo;
    std::vector<std::string> tagListToOpen;
    doorMovementType movementType = doorMovementType::translate;
    ref<soundClip> openSound, closeSound;
    doorType doorTypeInfo = doorType::trigger;
    doorCurrentState doorState = doorCurrentState::closed;  ///< As it last rested: `closed` while it opens.
    bool locked = false, openDoorWhenUnlocked = true;
    bool useSoundOnUnlock = false;
    onlyWith(useSoundOnUnlock) ref<soundClip> unlockSound;
    ref<::soundSource> unlockAudioSource;
    float openSpeed = 0;  ///< Metres, or ten degrees, a second; 0 is at once.
    ref<sceneObject> hologram;
    bool closeAfterTime = false;
    onlyWith(closeAfterTime) float timeToClose = 0;
    bool rotateInBothDirections = false;  ///< Away from who opens it.
    std::string animationName;
    bool closeDoorOnTriggerExit = true;
    bool closesBehindLast = false;          ///< Else behind each one who leaves, whoever is still in the doorway.
    ref<transform> currentPlayerTransform;  ///< Who came last.
    bool useEventOnOpenAndClose = false;
    event<> openEvent, closeEvent;
    bool useEventOnUnlockDoor = false, useEventOnLockDoor = false;
    onlyWith(useEventOnUnlockDoor) event<> evenOnUnlockDoor;
    event<> eventOnLockDoor;
    bool useEventOnDoorFound = false;
    onlyWith(useEventOnDoorFound) event<> eventOnLockedDoorFound, eventOnUnlockedDoorFound;  ///< The first time that somebody comes.
    ref<::soundSource> soundSource;
    ref<mapObjectInformation> mapObjectInformationManager;
    ref<clipPlayer> mainAnimation;
    ref<hologramDoor> hologramDoorManager;
    ref<deviceStringAction> deviceStringActionManager;
    bool setMapIconsOnDoor = true;

    float originalOpenSpeed = 0;                       ///< As the data says.
    bool moving = false, enter = false, exit = false;  ///< Under way; opening; closing.
    bool doorFound = false;
    bool disableDoorOpenCloseAction = false;

    void changeDoorsStateByButton();
    void openDoors();
    void closeDoors();

    void openDoorsIfClosed() {
        if (isDoorClosed()) openDoors();
    }

    void closeDoorsIfOpened() {
        if (isDoorOpened()) closeDoors();
    }

    void lockDoor();
    void unlockDoor();
    void openOrCloseElevatorDoor();
    void doorsShooted(ref<sceneObject> projectile);

    bool isDisableDoorOpenCloseActionActive() const { return disableDoorOpenCloseAction; }

    void setEnableDisableDoorOpenCloseActionValue(bool state) { disableDoorOpenCloseAction = state; }

    bool doorIsMoving() const { return moving; }

    bool isDoorOpened() const { return doorState == doorCurrentState::opened && !moving; }

    bool isDoorClosed() const { return doorState == doorCurrentState::closed && !moving; }

    /// While it closes: `doorState` changes only at the end of a movement.
    bool isDoorOpening() const { return doorState == doorCurrentState::opened && moving; }

    /// While it opens.
    bool isDoorClosing() const { return doorState == doorCurrentState::closed && moving; }

    void setReducedVelocity(float newValue) { openSpeed = newValue; }

    void setNormalVelocity() { openSpeed = originalOpenSpeed; }

    bool checkIfTagCanOpen(const std::string& tagToCheck) const;

protected:
    void dataLoaded() override { originalOpenSpeed = openSpeed; }

    void copiedFrom(const component&) override;
    void created() override;
    void switchedOn() override;
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    enum class phase { closed, opening, opened, closing };
    void setDoorState(phase);  // writes `enter`, `exit`, `moving` and, at rest, `doorState`
    void readClosedPoses();    // once: a copy may be open
    bool knowsClosedPoses = false;
    void openOrClose(bool opens);
    void setLeafTargets(bool opens);  // all leaves, at their end of the way
    bool opensBackward() const;       // away from who stands in front
    bool tryFinishMoving();           // true: all leaves have arrived
    bool moveLeaf(singleDoorInfo&);   // true: it was there already
    void playDoorAnimation(bool playForward);
    void playSound(const ref<soundClip>& clipSound);
    void setDeviceStringActionState(bool state);
    void handleOccupantLeft();  // it may close
    void setMapIcon(const std::string& mapIconType);
    void scheduleLockChange(bool locks);
    void applyLockChange();
    bool hasLockableHologram() const;
    void lockNow();
    void unlockNow();
    routine lockDoorRoutine();
    routine unlockDoorRoutine();
    routineSlot lockStateRoutine;
    std::optional<bool> pendingLockState;
    occupants zoneOccupants;  // of those who can open it
    timestamp lastTimeOpened;
};

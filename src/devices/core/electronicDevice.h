#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class moveCameraToDevice;
class moveDeviceToCamera;
class usingDevicesSystem;

/// Turns the use of a thing into what it does: on and off, locked and open, and events for all of it. It knows who is near
/// and, of those things that keep somebody, who that is: only that one can leave it.
class electronicDevice : public component {
public:
    bool useOnlyForTrigger = false;  ///< Pressed, not occupied.
    std::string functionToSetPlayer;
    bool useFreeInteraction = false;  ///< Used again while in use, it goes on and does something else.
    bool useFreeInteractionEvent = false;
    event<> freeInteractionEvent;
    bool useMoveCameraToDevice = false;
    bool disableDeviceWhenStopUsing = false;
    bool stopUsingDeviceWhenUnlock = false, disableAndRemoveDeviceWhenUnlock = false;
    event<> functionToUseDevice;  ///< At each change.
    event<> unlockFunctionCall, lockFunctionCall;
    bool activateEventOnTriggerStay = false;
    onlyWith(activateEventOnTriggerStay) event<> triggerStayEvent;
    float eventOnTriggerStayRate = 0;
    bool activateEventOnTriggerEnter = false;
    onlyWith(activateEventOnTriggerEnter) event<> triggerEnterEvent;
    bool activateEventOnTriggerExit = false;
    onlyWith(activateEventOnTriggerExit) event<> triggerExitEvent;
    bool sendPlayerOnTriggerEnter = false, sendPlayerOnTriggerExit = false;
    onlyWith(sendPlayerOnTriggerEnter) eventParameters::eventToCallWithSceneObject eventToSendPlayerOnTriggerEnter;
    onlyWith(sendPlayerOnTriggerExit) eventParameters::eventToCallWithSceneObject eventToSendPlayerOnTriggerExit;
    bool activateEventIfUnableToUseDevice = false;
    onlyWith(activateEventIfUnableToUseDevice) event<> unableToUseDeviceEvent;
    bool sendCurrentPlayerOnEvent = false;
    onlyWith(sendCurrentPlayerOnEvent) eventParameters::eventToCallWithSceneObject setCurrentPlayerEvent;
    bool useEventOnStartUsingDevice = false, useEventOnStopUsingDevice = false;
    event<> eventOnStartUsingDevice, eventOnStopUsingDevice;
    bool deviceCanBeUsed = true;

    bool usingDevice = false;
    ref<sceneObject> currentPlayer;  ///< Who uses it, or came last.
    bool playerInside = false;
    std::vector<ref<sceneObject>> playerFoundList;  ///< Who is near, in the order in which they came.
    ref<moveCameraToDevice> cameraMovementManager;
    ref<moveDeviceToCamera> deviceMovementManager;

    void activateDevice();
    void setCurrentUser(ref<sceneObject> newPlayer);
    void setDeviceState(bool state);
    void moveCamera();
    void setPlayerManually(ref<sceneObject> playerToSet);
    void checkTriggerInfo(ref<collider> col, bool isEnter);

    void setUsingDeviceState(bool state) { usingDevice = state; }

    bool isOccupiedByOther(const sceneObject& player) const;  ///< `player` has to wait.

    ref<sceneObject> getCurrentPlayer() const { return currentPlayer; }

    void unlockObject();
    void lockObject();
    void stopUsindDevice();
    void stopUseDeviceToPlayer();  ///< Who uses it leaves it, the usual way.
    void cancelUseElectronicDevice();

    void setDeviceCanBeUsedState(bool state) { deviceCanBeUsed = state; }

    void removeDeviceFromList();  ///< Nobody can use it any more.
    void removeDeviceFromListExternalCall();
    void removeDeviceFromListWithoutDisablingDevice();
    void addDeviceToList();
    void reloadDeviceStringActionOnPlayer();

protected:
    void created() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    ref<usingDevicesSystem> activeUser() const;         // the part of `currentPlayer` that uses this thing now
    void assignPlayer(const ref<sceneObject>& player);  // whose next use it is
    void playerEntered(const ref<sceneObject>& player, bool isNew);
    void playerLeft(const ref<sceneObject>& player);
    void updatePlayerFoundList();
    void callOnPlayersInside(void (usingDevicesSystem::*method)(ref<sceneObject>));
    ref<sceneObject> requestingPlayer;  // for the use that follows, and no other
    bool isAssigningPlayer = false;
    int stateChangeCount = 0;
    occupants zoneOccupants;
    timestamp lastTimeEventOnTriggerStay;
};

#pragma once
#include "blocks/timestamp.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSettings.h"
#include "platform/physics/collider.h"
#include "platform/time/routine.h"

class canvas;
class collider;
class grabObjects;
class playerCamera;
class playerController;
class playerInputManager;

/// Finds the things around a character that can be used, shows which one the key would use, and uses it. Whatever a thing
/// does about it is its own business: it gets two messages, first who uses it, then that it is used.
///
/// Who is around and which of them is chosen (…List.cpp, …Choice.cpp); using and leaving (usingDevicesSystem.cpp, …Use.cpp),
/// keys and messages (…Input.cpp); the icon, its texts and the line around the thing (…Icon.cpp, …Parts.cpp, …Highlight.cpp).
class usingDevicesSystem : public component, public usingDevicesSettings {
public:
    /// A thing in reach, with what its label says.
    struct deviceInfo : deviceLabelSettings {
        ref<collider> contact;  // the one of its colliders that the body touches; none when somebody added it from afar
        int activationId = 0;
        ref<sceneObject> deviceSceneObject;
        ref<transform> deviceTransform, positionToIcon;
        bool useSeparatedTransformForEveryView = false;
        ref<sceneObject> deviceIcon;
        ref<uiRect> deviceIconRectTransform;
        ref<deviceStringAction> label;  // looked up once, when it came into reach
    };

    ref<playerController> playerControllerManager;
    ref<grabObjects> grabObjectsManager;
    ref<playerInputManager> playerInput;
    ref<camera> mainCamera;
    ref<playerCamera> playerCameraManager;
    ref<transform> mainCameraTransform;
    ref<collider> mainCollider;

    bool usedByAI = false, driving = false;
    std::vector<shared<deviceInfo>> deviceList;
    std::vector<ref<sceneObject>> deviceSceneObjectList;  ///< Their objects, in the same order.
    bool deviceListContainsElements = false;
    ref<sceneObject> objectToUse;          ///< The one that the key would use.
    shared<deviceInfo> currentDeviceInfo;  ///< The one under the icon.
    ref<deviceStringAction> deviceStringManager;
    ref<sceneObject> currentVehicle;
    ref<sceneObject> currentDeviceToUseFound;  ///< The one with the line around it.
    ref<sceneObject> objectToRemoveAferStopUse;
    bool usingDevicePreviously = false;
    bool useDeviceButtonEnabled = true, holdingButton = false;
    bool iconButtonCanBeShown = true, iconButtonActive = false;
    bool currentDeviceIsPickup = false;
    bool searchingDevicesWithRaycast = false, secondaryDeviceFound = false;
    bool examiningObject = false, firstPersonActive = false;
    shared<iconButtonInfo> currentIconButtonInfo;
    std::string currentDeviceActionText, currenDeviceActionName;

    // Using
    void useDevice();  ///< The chosen one; or leaves the one in use.
    void useCurrentDevice(ref<sceneObject> currentObjectToUse);

    void checkIfStopUseDevice() { letGo(); }

    void letGo();                                        ///< Leaves what it uses, for sure; harmless when it uses nothing.
    void leaveViewOfDevice(ref<sceneObject> attacker);   ///< Struck by somebody whom he can't see, since a thing in use has his view.
    bool isUsing(const ref<sceneObject>& device) const;  ///< This one keeps this character now.
    void checkIfRemoveDeviceFromList();

    void setObjectToRemoveAferStopUse(ref<sceneObject> newObject) { objectToRemoveAferStopUse = newObject; }

    void takePickupsAround();
    void checkIfPickObjectsAround();
    void inputActivateDevice();
    void inputHoldToPickObjectsAround();
    void inputReleaseToPickObjectsAround();
    void setUseDeviceButtonEnabledState(bool state);
    void setPauseUseDeviceButtonForDurationState(float pauseDuration);
    void stopSetPauseUseDeviceButtonForDurationState();
    void checkShowObjectMessage(const std::string& message, float waitTime);  ///< 0 seconds: until it is stopped.
    void stopShowObjectMessage();

    // Who is around
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    int getclosestDevice(bool activeDevicesIcons, bool checkForCameraDistance);  ///< Its place in the list; -1 for none.

    void updateClosestDeviceList() { getclosestDevice(false, false); }

    bool existInDeviceList(ref<sceneObject> objecToCheck) const;
    bool isInTagsForDevicesList(ref<sceneObject> objectToCheck) const;

    /// If so, the key only uses it.
    bool hasDeviceToUse() const { return objectToUse || coyoteTarget() || lastUseFrame == gameTime().frame; }

    void addDeviceToList(ref<sceneObject> deviceToAdd);
    void removeDeviceFromList(ref<sceneObject> objectToRemove);
    void removeDeviceFromListExternalCall(ref<sceneObject> objectToRemove);  ///< A moment later.
    void removeDeviceFromListUsingParent(ref<sceneObject> objectToRemove);   ///< And all below it.
    void clearDeviceList();
    void clearDeviceListButOne(ref<sceneObject> objectToKeep);

    // Who is driving, or led by the game
    void setDrivingState(bool state);

    void setCurrentVehicle(ref<sceneObject> vehicle) { currentVehicle = vehicle; }

    void setCurrentVehicleSceneObject(ref<sceneObject> vehicle) { currentVehicle = vehicle; }

    void removeCurrentVehicle(ref<sceneObject> vehicle);
    void removeVehicleFromList();
    void disableIcon();
    void setUsedByAIState(bool state);

    // Icon, texts, highlight
    void setIconButtonCanBeShownState(bool state) { iconButtonCanBeShown = state; }

    bool getCurrentIconButtonState() const { return iconButtonActive; }

    void setIconButtonState(bool state);
    void enableOrDisableIconButton(bool state);
    void updateCurrentIconButtonInfo(bool state);
    void enableOrDisableTouchButton(bool state);
    void setCurrentDeviceStringManagerInfo(shared<deviceInfo> deviceToCheck);
    void setKeyText(bool state);
    void setActionAndNameText(const std::string& newActionText, const std::string& newObjectNameText);
    void setInteractionButtonName();
    void checkDeviceName();
    void reloadDeviceStringActionOnPlayer(ref<sceneObject> objectToCheck);

    std::string getCurrentDeviceActionText() const { return currentDeviceActionText; }

    void checkIfSetNewShaderToDeviceFound(ref<sceneObject> objectToCheck);
    void checkIfSetOriginalShaderToPreviousDeviceFound(ref<sceneObject> objectToCheck);

    bool isCurrentDeviceToUseFound(ref<sceneObject> objectToCheck) const {
        return objectToCheck && objectToCheck == currentDeviceToUseFound;
    }

    void removeSecondaryDeviceInfo();

    void setExamineteDevicesCameraState(bool state, bool useExamineDevicesBlurPanel);

    ref<camera> getExaminateDevicesCamera() const { return examinateDevicesCamera; }

    bool isExaminingObject() const { return examiningObject; }

    ref<sceneObject> getExamineObjectRenderTexturePanel() const { return examineObjectRenderTexturePanel; }

    ref<transform> getExamineObjectBlurPanelParent() const { return examineObjectBlurPanelParent; }

protected:
    void start() override;
    void step() override;
    void beforeDrawing() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    friend class electronicDevice;

    /// Lives while a device starts, by the key or by itself. If it then keeps its user, it is noted as in use, so that he can leave it.
    struct deviceStartScope {
        deviceStartScope(const ref<usingDevicesSystem>& userSystem, const ref<sceneObject>& device);
        ~deviceStartScope();
        deviceStartScope(const deviceStartScope&) = delete;
        ref<usingDevicesSystem> user;     // may be nobody
        ref<sceneObject> previousDevice;  // which may still keep the user
    };

    // Using
    ref<sceneObject> interactionTarget() const;     // for key and icon alike
    ref<sceneObject> vehicleOrDeviceInUse() const;  // what has this character now; starting may be refused, leaving it never
    bool canUse(const ref<sceneObject>& device) const;
    void chooseExplicitly(const ref<sceneObject>& device);
    void toggleUse(ref<sceneObject> device);               // starts it, or leaves it
    void sendUseMessages(const ref<sceneObject>& device);  // who uses it, with each use, and that it is used
    void updateUseState();                                 // also notices when somebody else ended it
    void setLabelInUse(const ref<sceneObject>& device, bool inUse);
    void applyPressSettings(const ref<sceneObject>& device);
    bool isUseKeyEnabled() const;
    bool actsOnRelease() const;
    ref<sceneObject> startedDevice, lastFinishedDevice;
    std::uint64_t lastUseFrame = 0;  // what was used may be gone at once
    routine pauseUseDeviceButton(float pauseDuration);
    routine showObjectMessage(std::string message, float waitTime);
    routineSlot pauseUseDeviceButtonForDuration, showObjectMessageRoutine;
    timestamp lastTimePressedButton;

    // Who is around
    void addDeviceInReach(const ref<sceneObject>& device);
    void removeUnlessDriven(const ref<sceneObject>& device);
    bool updateContact(deviceInfo&) const;  // asks the physics, and notes by which collider

    /// Who is destroyed or switched off sends no exit. Each thing is asked in each choice, so the usual case is short.
    bool isInReach(deviceInfo& d) const { return (d.contact && d.contact->activationId() == d.activationId) || recheckReach(d); }

    bool recheckReach(deviceInfo&) const;
    void resetStaleContacts();
    void removeOutOfReach();  // destroyed, switched off, or out of reach unseen
    void onListChanged();
    shared<deviceInfo> makeDeviceInfo(const ref<sceneObject>& device) const;
    void updateFromLabel(deviceInfo&) const;
    template <class F>
    void removeWhere(F&&);
    routine removeDeviceFromListExternalCallRoutine(ref<sceneObject> objectToRemove);
    int lastBodyActivationId = 0;  // of the main collider, when the contacts were last known to be complete

    // Which one
    void chooseDevice(shared<deviceInfo>);  // alone writes `objectToUse`
    shared<deviceInfo> chosenDeviceInfo;
    ref<sceneObject> coyoteTarget() const;
    void handleUsePress();
    double lastUsePressTime = 0;        // the key, in real time
    bool wasUsingAtLastPress = false;   // at the last press that was heeded
    ref<sceneObject> lastChosenDevice;  // and not used since
    timestamp lastTimeTargetInReach;
    int indexInList(const ref<sceneObject>& device) const;  // -1 for none
    bool canBeChosen(const deviceInfo&, bool checkForCameraDistance) const;
    bool isOccupiedByOther(const sceneObject& device) const;
    bool isFacing(const deviceInfo&) const;
    bool isBehindObstacle(const deviceInfo&) const;
    std::uint64_t lastChoiceFrame = 0;  // its further steps keep what the first one chose

    // Icon, marks, highlight
    void allowIconIfRequested(const deviceInfo& chosen);
    bool wantsIcon(const deviceInfo&) const;
    void updateIcon();
    bool tryPlaceIcon();  // false: it is out of sight
    vector3 iconPoint(const deviceInfo&) const;
    void placeDeviceMarks();
    void updatePickupState();

    /// An element of the icon as it looks now; what a look lacks is the usual one's.
    template <class T>
    const ref<T>& iconPart(ref<T> iconButtonInfo::*member, const ref<T>& fallback) const {
        return useIconButtonInfoList && currentIconButtonInfo && (*currentIconButtonInfo).*member ? (*currentIconButtonInfo).*member
                                                                                                  : fallback;
    }

    void updateSecondaryDevice();
    ref<sceneObject> objectAtViewCenter() const;
    void updateHighlight();  // a line around what the key would start to use
    ref<canvas> mainCanvas;
    ref<sceneObject> currentRaycastFoundObject;
    shared<deviceInfo> secondaryDeviceInfo;
    vector2 originalDeviceIconPosition;
    int currentDeviceNameTextFontSize = 0;
    bool labelAskedForIcon = false;
};

#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class collider;
class deviceStringAction;
class grabbedObjectState;
class inventoryManager;
class inventoryObject;
class pickupType;
class pickUpManager;
class pickUpsScreenInfo;
class rigidBody;
class soundClip;
class sphereCollider;
class texture;
class vehicleHUDManager;

enum class pickUpMode { trigger, button };

/// A thing that lies there to be taken, by touch or by the use key. It finds out who comes, asks the `pickupType` beside it,
/// flies to whom it belongs now and vanishes. What finds no room stays, for whoever comes next.
class pickUpObject : public component {
public:
    int amount = 0;  ///< At least 1 from its start on.
    bool useAmountPerUnit = false;
    int amountPerUnit = 0;
    ref<soundClip> pickUpSound;  ///< Heard from whoever takes it.
    bool staticPickUp = false;
    bool moveToPlayerOnTrigger = true;
    pickUpMode pickUpOption = pickUpMode::trigger;
    bool canBeExamined = false;  ///< The first use only looks at it.
    bool usableByAnything = false, usableByPlayer = true, usableByVehicles = true, usableByCharacters = false;
    bool showPickupInfoOnTaken = true, usePickupIconOnTaken = false;
    ref<texture> pickupIcon;  ///< Otherwise that of the catalogue.
    bool takeWithTrigger = true;
    bool usePickupIconOnScreen = true;
    std::string pickupIconGeneralName, pickupIconName;
    bool useEventOnTaken = false, useEventOnRemainingAmount = false;
    event<> eventOnTaken, eventOnRemainingAmount;
    bool sendPickupFinder = false;
    onlyWith(sendPickupFinder) eventParameters::eventToCallWithSceneObject sendPickupFinderEvent;
    ref<pickupType> mainPickupType;
    std::string mainPickupManagerName = "Pickup Manager";
    float targetPositionOffset = 1.5f;  ///< Metres above the feet of whom it flies to …
    float distanceToByUsed = 1;         ///< … until it is that near.

    ref<sceneObject> player, vehicle, npc, finder;  ///< `player` may drive `vehicle`.
    bool finderIsPlayer = false, finderIsVehicle = false, finderIsCharacter = false;
    bool ignoreExamineObjectBeforeStoreEnabled = false;  ///< Taken at once, not looked at first.
    ref<inventoryObject> inventoryObjectManager;
    ref<deviceStringAction> deviceStringActionManager;
    ref<sphereCollider> mainSphereCollider;  ///< Who is in it has touched it.
    ref<collider> mainCollider;
    ref<rigidBody> mainRigidbody;
    ref<vehicleHUDManager> vehicleHUD;
    ref<inventoryManager> playerInventoryManager;
    int inventoryAmountPicked = 0;  ///< What inventory or weapons took last.
    vector3 pickUpTargetPosition;
    ref<pickUpManager> mainPickupManager;
    ref<grabbedObjectState> currentGrabbedObject;
    ref<pickUpsScreenInfo> pickUpsScreenInfoManager;
    bool examiningObject = false, touched = false, pickupIconRemoved = false;  ///< The first two follow its phase.
    std::vector<ref<sceneObject>> playerFoundList;
    bool initialAmountConfigured = false;
    ref<sceneObject> sceneObjectDetected;

    // Taking
    void checkTriggerInfo(ref<collider> col);
    void setCurrentUser(ref<sceneObject> user);  ///< Told before the use key's message.
    void pickObjectByButton();

    void confirmTakePickupByButton() { pickObject(); }

    void cancelPickObject();
    void confirmTakePickupByTrigger();
    void pickObject();
    bool checkIfCanBePicked() const;
    void setFinderType(bool isPlayer, bool isVehicle, bool isCharacter);
    void activatePickupMovement();
    void checkIfGrabbed();  ///< A player who carries it lets go of it.

    bool isAvailable() const { return currentPhase == phase::idle || currentPhase == phase::beingExamined; }

    // For its kind
    bool tryToPickUpObject();  ///< Into the player's inventory.

    int getLastinventoryAmountPicked() const { return inventoryAmountPicked; }

    float getAmountPicked() const { return static_cast<float>(useAmountPerUnit ? amount * amountPerUnit : amount); }

    void playPickupSound();
    void removePickupFromLevel();
    void stayUsedUp();  ///< It lies there for all to see, and for nobody to take.
    void leaveRest();   ///< It lies there again.
    void checkEventOnRemainingAmount();
    void showRecieveInfo(const std::string& message);

    // How many, and its icon
    void setPickUpAmount(int amountToSet);
    void setNewAmount(int newAmount);
    void setAmount(int newAmount);
    void getInventoryInfo();  ///< Tells its inventory object how many there are, once the catalogue knows it.
    void getComponents();     ///< Finds its parts and prepares it, once.
    void assignComponents();

    void pausePickupIconState() { setIconPaused(true); }

    void resumePickupIconState() { setIconPaused(false); }

    void removePickupIcon();
    void removePickupInfo();
    void activateObjectTrigger();

    ref<sphereCollider> getPickupTrigger() const { return mainSphereCollider; }

    void removeDeviceFromListExternalCall(ref<sceneObject> deviceSceneObject);
    void assignPickupElementsOnEditor();

protected:
    void start() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void collisionEntered(const collision&) override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    // only the first two can be taken; puttingBack: its device lets go of the user
    enum class phase { idle, beingExamined, puttingBack, flying, usedUp };
    phase currentPhase = phase::idle;
    void setPhase(phase next);
    bool componentsInitialized = false;
    void setIconPaused(bool state);
    void setUpIcon();
    void checkEventOnTaken();
    void prepareFlightTo(const ref<sceneObject>& taker);  // whose body doesn't stop it
    bool wasKinematic = false, wasTrigger = false, flightPrepared = false;
    ref<collider> ignoredCollider;
    routine activatePickupMovementRoutine();
    routineSlot movementRoutine;
};

/// Who is in it touches the thing: the first sphere that is a trigger. A round thing is a sphere itself.
ref<sphereCollider> triggerSphereOf(const sceneObject& pickup);

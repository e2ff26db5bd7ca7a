#pragma once
#include "blocks/occupants.h"
#include "devices/world/riderCarrier.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class doorSystem;
class mapObjectInformation;

/// The cabin of a lift, a kinematic body; its trigger tells who is in it. It goes where a switch outside or somebody
/// inside wants it, once its door and that of the floor are closed, and opens both where it arrives.
class elevatorSystem : public component, public riderCarrier {
public:
    struct floorInfo {
        std::string name;
        int floorNumber = 0;           ///< On its button in the cabin.
        ref<transform> floorPosition;  ///< Where the cabin stops, and how it is turned there.
        ref<sceneObject> floorButton;  ///< The switch outside.
        ref<sceneObject> outsideElevatorDoor;
        ref<doorSystem> outsideElevatorDoorSystem;  ///< Found when it is needed.
        bool outsideElevatorDoorLocated = false;
        bool useEventsOnMoveStartAndEnd = false;
        onlyWith(useEventsOnMoveStartAndEnd) event<> eventOnMoveStart, eventOnMoveEnd;  ///< When the cabin sets out for it, and arrives.
    };

    std::vector<shared<floorInfo>> floors;
    int currentFloor = 0;      ///< Where it is, or is going to.
    float elevatorSpeed = 20;  ///< Metres a second; 0 is at once.
    ref<sceneObject> insideElevatorDoor;
    bool changeIconFloorWhenMoving = false;
    bool useEventsOnMoveStartAndEnd = false;
    onlyWith(useEventsOnMoveStartAndEnd) event<> eventOnMoveStart, eventOnMoveEnd;
    ref<mapObjectInformation> mapObjectInformationManager;

    bool moving = false, closingDoors = false;  ///< Under way; waiting for its doors.
    bool doorsClosed = true;                    ///< The inner one, as it was last told.
    bool inside = false;                        ///< Somebody is.
    bool lockedElevator = false;                ///< The last call was refused: the door there is locked.
    int previousFloorIndex = 0;                 ///< The floor that it leaves.
    int currentDirectionToMove = 1;
    ref<doorSystem> insideElevatorDoorSystem;
    bool insideElevatorDoorLocated = false;
    shared<floorInfo> currentFloorInfo;  ///< The one that it last set out for.

    void callElevator(ref<sceneObject> button);  ///< From outside.

    void nextFloor() { getFloorNumberToMove(1); }  ///< From inside, like the next four: somebody must be there.

    void previousFloor() { getFloorNumberToMove(-1); }

    void moveBetweenTwoPositions();
    void getFloorNumberToMove(int direction);
    bool goToNumberFloor(int floorNumber);  ///< By its place in the list. False: refused.
    void openOrCloseElevatorDoors();

    void checkIfInsideElevatorDoorSystem() { outsideDoorOf(currentFloor); }

    void checkElevatorMovement() { elevatorMovement = moveElevator(); }

    void checkEventsOnMove(bool isStart);

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    bool hasFloor(int floor) const { return floor >= 0 && floor < static_cast<int>(floors.size()); }

    int cabinFloor() const { return closingDoors ? previousFloorIndex : currentFloor; }

    ref<doorSystem> outsideDoorOf(int floor);
    std::vector<ref<doorSystem>> doorsAtCabin();  // the cabin's first
    bool trySetDoorsOpen(bool open);              // called each frame until true: they are so, or can never be
    void headFor(int floor);
    void handlePassengerExit(const ref<sceneObject>& occupant);
    void arrive();
    routine moveElevator();
    routineSlot elevatorMovement;

    struct {
        vector3 localPosition;
        rotation localRotation;
    } destination;  // in the frame of the cabin's parent

    bool openingDoors = false, arrivedWhileInactive = false;
    occupants cabinOccupants;
};

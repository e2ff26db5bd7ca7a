#pragma once
#include "platform/scene/component.h"

class putObjectSystem;

/// On a thing that fits a slot made for it.
class objectToPlaceSystem : public component {
public:
    bool objectToPlacedEnabled = true;
    bool objectCanCallPlacedEvent = true, objectCanCallRemovedEvent = true;  ///< Of the slot.
    std::string objectName;                                                  ///< By which slots know it.
    ref<putObjectSystem> currentPutObjectSystem;                             ///< In which it is.
    bool objectInGrabbedState = false, objectPlaced = false;

    std::string getObjectName() const { return objectName; }

    void assignPutObjectSystem(ref<putObjectSystem> putObjectSystemToAssign) { currentPutObjectSystem = putObjectSystemToAssign; }

    void setObjectPlaceState(bool state) { objectPlaced = state; }

    void setObjectInGrabbedState(bool state);  ///< Hands say so.

    bool isObjectInGrabbedState() const { return objectInGrabbedState; }

    void setObjectToPlacedEnabledState(bool state) { objectToPlacedEnabled = state; }

    bool canObjectCanCallPlacedEvent() const { return objectCanCallPlacedEvent; }

    bool canObjectCanCallRemovedEvent() const { return objectCanCallRemovedEvent; }
};

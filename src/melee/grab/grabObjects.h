#pragma once
#include "platform/scene/component.h"

class grabbedObjectMeleeAttackSystem;

/// Takes things up, carries and throws them.
class grabObjects : public component {
public:
    bool carryingPhysicalObject = false, pauseCameraMouseWheelWhileObjectGrabbed = false;
    bool IKSystemEnabledOnCurrentGrabbedObject = false;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    bool grabObjectsInputPaused = false;

    void checkIfDropObject(ref<sceneObject> objectToCheck);
    void checkIfDropObject();
    void dropObject();
    void checkPhysicalObjectGrabbedPosition(bool firstPersonActive);
    void checkIfDropObjectIfNotPhysical(bool disableAimState);
    void setAimingState(bool state);
    bool isGrabbedObject();
    void keepOrCarryGrabbebObject(bool keepGrabbedObject);
    void checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    void increaseStrengthAmountAndUpdateStat(float newValue);
};

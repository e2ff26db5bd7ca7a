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
    bool useObjectToGrabFoundShader = false;           ///< A line around what the hands would take.

    void checkIfDropObject(ref<sceneObject> objectToCheck);
    void checkIfDropObject();
    void dropObject();
    void checkPhysicalObjectGrabbedPosition(bool firstPersonActive);
    void checkIfDropObjectIfNotPhysical(bool disableAimState);
    void setAimingState(bool state);
    bool isGrabbedObject();
    bool isCarryingMeleeWeapon();
    bool isCurrentObjectToGrabFound(ref<sceneObject> objectToCheck);
    void keepOrCarryGrabbebObject(bool keepGrabbedObject);
    void checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    void enableOrDisableGeneralCursorFromExternalComponent(bool state);
    void increaseStrengthAmountAndUpdateStat(float newValue);
};

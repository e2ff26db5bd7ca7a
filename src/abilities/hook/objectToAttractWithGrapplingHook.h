#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/scene/component.h"

/// A thing that a hook draws to whoever threw it. Having arrived it may slow down for a while before it flies on.
class objectToAttractWithGrapplingHook : public component {
public:
    bool attractObjectEnabled = true, attractingObjectActive = false;
    bool enableGravityOnDeactivateAttract = true;  ///< It falls again after the pull, and not during it.
    bool useReducedVelocityOnDisableAttract = false;
    float maxReducedSpeed = 0, reducedSpeedDuration = 0;
    float newSpeedAfterReducedDurationMultiplier = 1;  ///< Of the speed with which it came.
    ref<rigidBody> mainRigidbody;
    bool useRigidbodyList = false;  ///< All of these slow down and fall with it.
    std::vector<ref<rigidBody>> rigidbodyList;

    float customMinDistanceToStopAttractObject = 5;  ///< These five in place of the hook's own.
    bool useCustomForceAttractionValues = false;
    bool customAddUpForceForAttraction = false;
    float customUpForceForAttraction = 0, customAddUpForceForAttractionDuration = 0;

    bool useEventsOnAttractState = false;
    event<> eventOnActivateAttract, eventOnDeactivateAttract;
    bool useEventAfterReduceSpeed = false;
    event<> eventAfterReduceSpeed;
    bool attractionHookRemovedByDistance = false, reducedSpeedInProcess = false;

    bool setAttractObjectState(bool state);  ///< True: it comes.

    ref<rigidBody> getRigidbodyToAttract() const { return mainRigidbody; }

    void setAttractionHookRemovedByDistanceState(bool state) { attractionHookRemovedByDistance = state; }

    void stopCheckToReduceSpeed() { slowDownRoutine.stop(); }

    void stopGrapplingHookAndResumeValues();
    void stopGrapplingHookAndResumeValuesWithoutForce();
    void searchRigidbodyElements();

private:
    std::vector<ref<rigidBody>> bodies() const;
    void setVelocities(vector3 velocity, vector3 angularVelocity, bool setsAngular) const;
    void restoreSpeed();
    void finishSlowDown();
    routine slowDown();
    vector3 speedDirection, previousAngularVelocity;
    float previousSpeed = 0;
    routineSlot slowDownRoutine;
};

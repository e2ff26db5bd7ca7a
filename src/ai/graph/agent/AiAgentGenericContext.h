/*
 * Gathers what an agent's graph elements need into one component, which is both the context and
 * its provider. Movement and scanners are fields that created() takes from the same object, so
 * their getters are of use only after it has run, while move target and waypoints are public and
 * set from outside. Jobs go through a handler that the component owns and finishes when it is
 * switched off. Two small components beside it make their objects known to scans.
 */
#pragma once
#include "ai/graph/contexts.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCognet::Content {

/// Whoever walks about and thinks by graphs, and is no fighter: its object's movement, scanners and waypoints in one.
class AiAgentGenericContext : public component,
                              public IContext,
                              public IContextProvider,
                              public AI::Contexts::IMovementProvider,
                              public AI::Contexts::IMovementScannerProvider,
                              public AI::Contexts::IEnvironmentScannerProvider,
                              public AI::Contexts::IMoveTargetProvider,
                              public AI::Contexts::IWaypointsProvider,
                              public AI::Contexts::INearbyObjectsProvider,
                              public IJobHandlerProvider {
public:
    ref<transform> moveTarget;  ///< Whom it follows.
    std::vector<ref<transform>> waypoints;

    ref<IContext> GetContext() override { return this; }

    ref<IMovement> Movement() const override { return movement; }

    ref<Scanners::IMovementScanner> MovementScanner() const override { return movementScanner; }

    ref<Scanners::IEnvironmentScanner> EnvironmentScanner() const override { return environmentScanner; }

    ref<transform> FollowTarget() const override { return moveTarget; }

    void FollowTarget(ref<transform> value) override { moveTarget = value; }

    // Valid ids for GetWaypointPosition() end one below this: with three waypoints they are 0 to
    // 2.
    int WaypointsCount() const override { return static_cast<int>(waypoints.size()); }

    vector3 GetWaypointPosition(int id) const override;

    // Hands out the list itself, so that what one caller changes is seen by the next.
    std::vector<ref<objectBase>>& NearbyObjects() override { return nearbyObjects; }

    ref<TaskHandler> AiJobHandler() const override;

protected:
    void created() override;
    void switchedOff() override;  ///< Its jobs end.
    // Called by created(). An override has to set aiJobHandler, as AiJobHandler() and
    // switchedOff() work with that field.
    virtual void CreateAiJobHandler();
    shared<TaskHandler> aiJobHandler;

private:
    ref<IMovement> movement;
    ref<Scanners::IMovementScanner> movementScanner;
    ref<Scanners::IEnvironmentScanner> environmentScanner;
    std::vector<ref<objectBase>> nearbyObjects;
};

/// Is scanned, and hears what its own scans find.
class AiAgent : public component, public Scanners::IScannable, public IObjectDetectionCallbacks {
public:
    ref<objectBase> GetObject() override { return this; }

    // Returned by reference, so that listeners enter themselves in the list kept below.
    callbackList<ref<objectBase>>& OnNewObjectDetected() override { return onNewObjectDetected; }

    callbackList<ref<objectBase>>& OnObjectNotDetectedAnymore() override { return onObjectNotDetectedAnymore; }

private:
    callbackList<ref<objectBase>> onNewObjectDetected, onObjectNotDetectedAnymore;
};

/// Is seen by scans.
class Obstacle : public component, public Scanners::IScannable {
public:
    ref<objectBase> GetObject() override { return this; }
};

}

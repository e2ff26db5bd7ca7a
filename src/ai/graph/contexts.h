#pragma once
#include "blocks/callbackList.h"
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class component;
class sceneObject;
class transform;

namespace PlixModules::PlixLoadBalancer::Tasks {
class TaskHandler;
}

// What a graph can know of whom it thinks for. Whoever is a context has as many of these as suit him; elements of graphs
// ask for what they need and say what is missing.
namespace PlixModules::PlixCognet {

using PlixLoadBalancer::Tasks::TaskHandler;

/// Whom a graph thinks for.
class IContext {
public:
    virtual ~IContext() = 0;
};

class IContextProvider {
public:
    virtual ~IContextProvider() = default;
    virtual ref<IContext> GetContext() = 0;
};

/// Runs the jobs that graphs begin.
class IJobHandlerProvider {
public:
    virtual ~IJobHandlerProvider() = default;
    virtual ref<TaskHandler> AiJobHandler() const = 0;
};

/// Hears what comes into somebody's surroundings and what leaves them.
class IObjectDetectionCallbacks {
public:
    virtual ~IObjectDetectionCallbacks() = default;
    virtual callbackList<ref<objectBase>>& OnNewObjectDetected() = 0;
    virtual callbackList<ref<objectBase>>& OnObjectNotDetectedAnymore() = 0;
};

/// Works out anew what it keeps of its context.
class IForceUpdate {
public:
    virtual ~IForceUpdate() = default;
    virtual void ForceUpdate() = 0;
};

class IEngineComponent {
public:
    virtual ~IEngineComponent() = default;
    virtual ref<component> ToEngineComponent() const = 0;
};

namespace Content {

/// How somebody moves. A destination of zero is none.
class IMovement {
public:
    virtual ~IMovement() = default;
    virtual bool AtDestination() const = 0;  ///< Or as near as one can get.
    virtual vector3 Destination() const = 0;
    virtual void Destination(vector3) = 0;
    virtual vector3 Velocity() const = 0;
    virtual float MovementSpeed() const = 0;
    virtual void MovementSpeed(float) = 0;
    virtual bool UpdatePosition() const = 0;  ///< Whether he walks by himself …
    virtual void UpdatePosition(bool) = 0;
    virtual bool UpdateRotation() const = 0;  ///< … and turns where he goes.
    virtual void UpdateRotation(bool) = 0;
    virtual vector3 Position() const = 0;
    virtual void Position(vector3) = 0;
    virtual rotation Rotation() const = 0;
    virtual ref<transform> Transform() const = 0;
    virtual bool ReserveDestinationPosition() const = 0;  ///< Nobody else goes where he goes.
    virtual void ReserveDestinationPosition(bool) = 0;
};

namespace Scanners {

using positionList = shared<std::vector<vector3>>;  ///< Handed on, not copied; each scan makes its own.

/// What a scan notices.
class IScannable {
public:
    virtual ~IScannable() = default;
    virtual ref<objectBase> GetObject() = 0;  ///< Whom it reports.
};

class IEnvironmentScanner {
public:
    virtual ~IEnvironmentScanner() = default;
    virtual const std::vector<ref<objectBase>>& ScanEnvironment(vector3 position, float range) = 0;
};

/// Finds places where one can stand: at once, or so many at a time.
class IMovementScanner {
public:
    virtual ~IMovementScanner() = default;
    virtual const positionList& FindWalkablePositions(vector3 position, float range) = 0;
    virtual void SetPositionForLoadBalancedScanning(vector3 position, float range) = 0;
    virtual bool FindWalkablePositionsLoadBalanced(positionList& found, int scans) = 0;  ///< True when it is done.
};

}

namespace AI::Contexts {

class IMovementProvider {
public:
    virtual ~IMovementProvider() = default;
    virtual ref<IMovement> Movement() const = 0;
};

class IMovementScannerProvider {
public:
    virtual ~IMovementScannerProvider() = default;
    virtual ref<Scanners::IMovementScanner> MovementScanner() const = 0;
};

class IEnvironmentScannerProvider {
public:
    virtual ~IEnvironmentScannerProvider() = default;
    virtual ref<Scanners::IEnvironmentScanner> EnvironmentScanner() const = 0;
};

class IMoveTargetProvider {
public:
    virtual ~IMoveTargetProvider() = default;
    virtual ref<transform> FollowTarget() const = 0;
    virtual void FollowTarget(ref<transform>) = 0;
};

class IWaypointsProvider {
public:
    virtual ~IWaypointsProvider() = default;
    virtual int WaypointsCount() const = 0;
    virtual vector3 GetWaypointPosition(int id) const = 0;  ///< Throws when there is none of that number.
};

class INearbyObjectsProvider {
public:
    virtual ~INearbyObjectsProvider() = default;
    virtual std::vector<ref<objectBase>>& NearbyObjects() = 0;  ///< The list itself: scans fill it.
};

}
}
}

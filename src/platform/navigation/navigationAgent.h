#pragma once
#include "platform/navigation/paths.h"
#include "platform/scene/component.h"

class pathFollower;

/// Finds the way for a character and says how fast to go where. It plans from where its transform is, and moves nothing
/// unless `updatePosition` is on.
class navigationAgent : public component {
public:
    float speed = 3.5f;  ///< Metres a second.
    float acceleration = 8;
    float turnSpeed = 120;                ///< Degrees a second, when it turns its object.
    float stoppingDistance = 0;           ///< Metres before the destination.
    float radius = 0.5f, baseOffset = 0;  ///< The second: its origin above the ground.
    int priority = 50;                    ///< 0 to 99. Those with a lower number need not give way to others who walk.
    bool updatePosition = false;          ///< It walks by itself.
    bool updateRotation = true;           ///< And turns, while it walks by itself.

    /// Finds the path within the call; false when there is none.
    bool setDestination(vector3);

    vector3 destination() const { return destination_; }

    void resetPath();
    bool hasPath() const;
    pathStatus status() const;                         ///< Of the path to the destination.
    const std::vector<vector3>& corners() const;       ///< What remains of it, from where it stands.
    float remainingDistance() const;                   ///< Along the path; 0 without one.
    bool findPath(vector3 to, navigationPath&) const;  ///< Another one, from where it stands.

    vector3 desiredVelocity() const;  ///< Along the path, round others in the way.

    vector3 velocity() const { return velocity_; }  ///< What its acceleration has made of that.

    void setStopped(bool);  ///< It keeps its path meanwhile.

    bool isStopped() const { return stopped_; }

    void warp(vector3);              ///< Puts its object there and forgets the path.
    vector3 positionOnMesh() const;  ///< Where it stands, on the ground of the mesh.
    void setPosition(vector3);       ///< Moves its object there; the path goes on from there.

    // A navigationLink that the path leads over. It lasts until the character stands at its end, or says that it is over.
    bool isOnLink() const;
    vector3 linkStart() const;
    vector3 linkEnd() const;
    void completeLink();

protected:
    void switchedOn() override;
    void switchedOff() override;

private:
    friend class pathFollower;
    friend class navigationSystem;
    vector3 destination_, velocity_;
    bool stopped_ = false;
    pathFollower* follower_ = nullptr;  // while switched on
};

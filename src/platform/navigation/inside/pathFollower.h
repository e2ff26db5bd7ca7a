#pragma once
#include "platform/navigation/navigationAgent.h"
#include "platform/navigation/inside/walkableMesh.h"
#include <DetourPathCorridor.h>

/// An agent's path, and where on it it is.
class pathFollower {
public:
    explicit pathFollower(navigationAgent&);
    bool planPath(vector3 to);
    void clearPath();
    void updatePath();            ///< From where its transform is now.
    vector3 preferredVelocity();  ///< Along the path.
    void advance(float seconds);  ///< Moves it along its path.
    void leaveLink();

    bool hasPath = false, isOnLink = false;
    pathStatus status = pathStatus::invalid;
    std::vector<vector3> corners;
    vector3 linkStart, linkEnd, steeringVelocity;  ///< `steeringVelocity`: as wanted now, round others.
    bool hasSteeringVelocity = false;

private:
    vector3 feet() const;
    void setFeet(vector3 feet);
    void startLinkIfNear();
    bool hasStrayedFromLink(vector3 currentFeet) const;
    void moveCorridorStart(vector3 to);
    void findCorners();
    void advanceOnLink(float seconds);

    navigationAgent& agent_;
    dtPathCorridor corridor_;
    std::vector<unsigned char> cornerFlags_;
    std::vector<dtPolyRef> cornerPolygons_;
    vector3 lastFeet_;
    unsigned meshVersion_ = 0;
    float linkProgress_ = 0;  // 0 to 1
};

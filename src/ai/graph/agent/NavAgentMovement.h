#pragma once
#include "ai/graph/contexts.h"
#include "platform/scene/component.h"

class navigationAgent;

namespace PlixModules::PlixCognet::Content {

/// Walks to its destination, around obstacles. A trigger that only scans notice reserves its place there.
class NavAgentMovement : public component, public IMovement {
public:
    bool reserveDestinationPosition = true;
    int destinationBlockLayer = 9;        ///< Of that trigger.
    bool randomAvoidancePriority = true;  ///< Who gives way to whom is drawn by lot.
    float atDestinationDistance = 0.2f;   ///< Metres, x and z added, at which it has arrived.

    bool AtDestination() const override;

    vector3 Destination() const override { return destination; }

    void Destination(vector3) override;  ///< Zero is none.
    vector3 Velocity() const override;
    float MovementSpeed() const override;
    void MovementSpeed(float) override;
    bool UpdatePosition() const override;
    void UpdatePosition(bool) override;
    bool UpdateRotation() const override;
    void UpdateRotation(bool) override;
    vector3 Position() const override;
    void Position(vector3) override;
    rotation Rotation() const override;
    ref<transform> Transform() const override;

    bool ReserveDestinationPosition() const override { return reserveDestinationPosition; }

    void ReserveDestinationPosition(bool) override;

    int DestinationBlockLayer() const { return destinationBlockLayer; }

    void DestinationBlockLayer(int);

    const ref<sceneObject>& DestinationBlocker() const { return destPosBlocker; }

protected:
    void created() override;

    void switchedOn() override { setBlockerActive(true); }

    void switchedOff() override { setBlockerActive(false); }  ///< Who is not there reserves no place.

    void removedFromScene() override;
    virtual void CreateDestinationBlocker();

private:
    float distanceToDestination() const;
    bool isStuck() const;
    void setBlockerActive(bool) const;
    ref<navigationAgent> agent;
    ref<sceneObject> destPosBlocker;
    vector3 destination;
    mutable vector3 lastProgressPosition;
    mutable double lastProgressTime = 0;
};

}

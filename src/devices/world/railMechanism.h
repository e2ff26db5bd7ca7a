#pragma once
#include "platform/scene/component.h"

/// On a thing that slides along a rail while somebody has hold of it: a lever, a block, a carriage. At one point of the rail
/// it is taken from his hands and rests; at the end it engages, for good.
class railMechanism : public component {
public:
    bool checkIfFinalPositionReached = true;  ///< Off: at the end it is only let go.
    bool usePositionToMoveOnFinal = false;    ///< Engaged, it goes on to that place.
    bool resetToInitialPositionOndrop = false;
    float resetToInitialPositionSpeed = 0;  ///< Metres a second, like the next two.
    float displaceRailSpeed = 1;            ///< In somebody's hands.
    float movementSpeed = 2;                ///< By itself.
    float multiplierValue = 1;              ///< On all that it does by itself.
    bool mechanismCanBeEngaged = true;      ///< Off: it rests at the end, too.
    ref<transform> objectOnRail;            ///< Its own object when empty.
    ref<transform> stopPosition, finalPosition, positionToMoveOnFinal, positionToMoveOnStop;
    ref<transform> initialPositionTransform;  ///< Nobody pulls it back beyond that.
    bool moveObjectsWhileRailIsMoving = false;
    /// Go along their own z as far as it has come nearer to the end.
    onlyWith(moveObjectsWhileRailIsMoving) std::vector<ref<transform>> objectsToMoveList;
    event<> eventOnMechanismConnected, eventOnMechanismStopped;
    bool useEventOnUsingRail = false, useEventOnDropRail = false;
    event<> eventOnUsingRail, eventOnDropRail;
    bool activated = false;  ///< Engaged.
    bool usingRail = false;  ///< Somebody has hold of it.

    void setUsingRailState(bool state);

    float getDisplaceRailSpeed() const { return displaceRailSpeed; }

    void engageRailAutomatically();
    void setReducedVelocity(float newMultiplierValue);  ///< And it goes back to where it began.

    void setNormalVelocity() { multiplierValue = originalMultiplierValue; }

    void setMechanismCanBeEngagedState(bool state) { mechanismCanBeEngaged = state; }

    void checkToDropObjectOnRail();
    void resetPosition(ref<transform> targetTransform, float resetMovementSpeed, bool engagesOnArrival);
    void stopResetRoutine();
    void engaged();

protected:
    void start() override;
    void frame() override;
    void switchedOn() override;

private:
    void clampToRailStart();
    void restIfAtStop();
    void finishIfAtEnd();
    void moveToRest();
    void moveObjects();
    bool hasReached(const ref<transform>& mark) const;  // in this frame
    routine moveTo(vector3 target, float seconds);
    routineSlot resetRoutine;

    struct goal {
        ref<transform> target;
        float speed = 0;
        bool engages = false;
    };

    goal destination;  // where it goes by itself; switched off on the way, it goes on when it is back
    float originalMultiplierValue = 1;
    float distanceToPositionToMoveOnFinal = 0, distanceToFinalPosition = 0;  // beyond the end; the whole rail
    vector3 lastPosition;
};

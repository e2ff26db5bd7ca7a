#pragma once
#include "character/traversal/characterZone.h"

class playerComponentsManager;
class playerLadderSystem;

/// A ladder's trigger: whoever is inside it can climb. Its up is the way to climb, its forward leads from the climber to the rungs.
class ladderSystem : public characterZone {
public:
    bool ladderActive = true;
    bool useLadderHorizontalMovement = true;               ///< One may go aside, and off it; else only onto a floor there.
    bool moveInLadderCenter = false;                       ///< Who does not go aside is drawn to the middle.
    bool useLocalMovementDirection = false;                ///< Who looks across it climbs with left and right.
    bool useEventsEnterExitLadder = false;
    event<ref<sceneObject>> eventToSendCurrentPlayerOnEnter, eventToSendCurrentPlayerOnExit;
    bool showGizmo = true;                                 ///< For editors, like the next two.
    color gizmoColor{1, 0, 0, 1};
    float gizmoLength = 4;
    ref<transform> ladderDirectionTransform, ladderRaycastDirectionTransform;   ///< Its axes and its middle; toward the wall. Else its own.
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<playerLadderSystem> mainPlayerLadderSystem;

    void configure(playerLadderSystem&);                       ///< Says how it is climbed.

private:
    bool isZoneActive() const override { return ladderActive; }
    void setZoneState(const ref<sceneObject>& character, bool isEnter) override;
};

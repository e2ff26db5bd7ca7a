#pragma once
#include "character/traversal/characterZone.h"

class playerComponentsManager;
class playerLadderSystem;

/// A ladder's trigger: whoever is inside it can climb. Its up is the way to climb, its forward leads from the climber to the rungs.
class ladderSystem : public characterZone {
public:
    bool ladderActive = true;
    bool useLadderHorizontalMovement = true;  ///< One can climb sideways, and off it; else only sideways onto a floor.
    bool moveInLadderCenter = false;          ///< Who does not go aside is drawn to the middle.
    bool useLocalMovementDirection = false;   ///< Who looks across it climbs with left and right.
    bool useEventsEnterExitLadder = false;
    event<ref<sceneObject>> eventToSendCurrentPlayerOnEnter, eventToSendCurrentPlayerOnExit;
    bool showGizmo = true;  ///< For editors, like the next two.
    color gizmoColor{1, 0, 0, 1};
    float gizmoLength = 4;
    /// Its axes and middle; the way to the wall. Empty: this object's.
    ref<transform> ladderDirectionTransform, ladderRaycastDirectionTransform;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<playerLadderSystem> mainPlayerLadderSystem;

    void configureClimber(playerLadderSystem&);  ///< For this ladder.

private:
    bool isZoneActive() const override { return ladderActive; }

    void handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) override;
};

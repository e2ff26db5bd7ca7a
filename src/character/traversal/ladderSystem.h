#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class collider;
class playerComponentsManager;
class playerLadderSystem;

/// A ladder's trigger: whoever is inside it can climb. Its up is the way to climb, its forward leads from the climber to the rungs.
class ladderSystem : public component {
public:
    std::string tagToCheck;
    bool ladderActive = true;
    bool useLadderHorizontalMovement = true;
    bool moveInLadderCenter = false;                       ///< Who does not go aside is drawn to the middle.
    bool useLocalMovementDirection = false;                ///< Who looks across it climbs with left and right.
    bool useEventsEnterExitLadder = false;
    event<ref<sceneObject>> eventToSendCurrentPlayerOnEnter, eventToSendCurrentPlayerOnExit;
    bool showGizmo = true;                                 ///< For editors, like the next two.
    color gizmoColor{1, 0, 0, 1};
    float gizmoLength = 4;
    ref<transform> ladderDirectionTransform, ladderRaycastDirectionTransform;   ///< Its axes and its middle; toward the wall. Else its own.
    ref<sceneObject> currentPlayer;                        ///< Who came or went last.
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<playerLadderSystem> mainPlayerLadderSystem;

    void checkTriggerInfo(ref<collider> col, bool entering);
    void guide(playerLadderSystem&);                       ///< Says how it is climbed.

protected:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void frame() override;
    void switchedOff() override;

private:
    void change(const ref<sceneObject>& character, bool entering);
    occupants inside;
};

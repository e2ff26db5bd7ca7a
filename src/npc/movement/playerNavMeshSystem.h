#pragma once
#include "npc/movement/navMeshWalker.h"
#include "npc/movement/playerNavMeshSettings.h"
#include "platform/math/shapes.h"
#include "platform/physics/rayHit.h"

class pointAndClickElement;

/// Walks a player's character to where the player has clicked, or where an action begins.
class playerNavMeshSystem : public navMeshWalker, public playerNavMeshSettings {
public:
    playerNavMeshSystem() { showPathRenderer = true; }

    bool usingPlayerNavmeshExternally = false;  ///< Controlled by the scene; clicks do nothing.
    ref<transform> targetToReach;
    bool targetIsSurface = false, targetSelected = false, useCustomElementMinDistance = false, canUseTargetParticles = true;
    float customElementMinDistance = 0;
    vector3 positionToReach;

    ref<sceneObject> currentElementToUse, previousElementToUse;  ///< Clicked on; waiting for the second click.
    ref<pointAndClickElement> currentPointAndClickElement, currentHoverPointAndClickElement;
    bool insideADeviceElement = false, playerIsUsingDevice = false;
    std::string currentElementDeviceActionText;

    // The mode
    virtual void setPlayerNavMeshEnabledState(bool state);
    void enablePlayerNavmeshWithoutPointAndClick(bool state);  ///< Without the cursor.

    bool isPlayerNavMeshEnabled() const { return playerNavMeshEnabled; }

    void setUsingPlayerNavmeshExternallyState(bool state) { usingPlayerNavmeshExternally = state; }

    void endUsingPlayerNavmeshExternally();  ///< Back to the mode of the current view.

    bool isUsingPlayerNavmeshExternallyActive() const { return usingPlayerNavmeshExternally; }

    void setShowCursorPausedState(bool state) { showCursorPaused = state; }

    void pauseAI(bool state);

    // Where to
    void setPlayerTargetPosition(vector3 newPosition);
    virtual void checkRaycastPositionWithVector3(vector3 raycastPosition);  ///< As if the ground below were clicked on.
    void checkRaycastPosition(ray newRay);

    void setTarget(ref<transform> newTarget) { targetToReach = newTarget; }

    void setTargetType(bool isFriendly, bool isObject, bool isSurface);
    void removeTarget();

    void setCanUseTargetParticlesState(bool state) { canUseTargetParticles = state; }

    void jumpEnded();

    // Things that can be clicked on
    bool checkPointAndClickElementPressed();  ///< True: go there.
    void startToUseDevice();
    void stopToUseDevice();
    void disablePanelInfo();
    void setStartAndStopUseDeviceButtonsState(bool startState, bool stopState);

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;

private:
    void suspend();
    void enableIfPointAndClick();
    void updateAgentEnabled();
    bool suspended = false;  // until alive and enabled again

    // One frame
    bool isBehindMenu() const;
    void walk();
    void swim();
    float stoppingDistance() const;
    bool hasPathAhead() const;
    void arrive();
    void beginCrossing();
    void updateCrossing();
    void dropPath();
    void turnView(vector3 forward);
    void moveNavMesh(vector3 move, bool jump);
    vector3 _currLink;  // the jump's end
    float crossingDuration = 0;

    // Presses
    void handlePointerInput();
    void updateHover(vector2 position);
    void setHovered(const ref<sceneObject>& found);
    bool isOnPanel(vector2 position) const;
    bool findPressed(const ray&);
    void moveTargetOntoVehicle();
    bool acceptGroundClick();  // true: go there
    void goToPosition();
    void showTargetParticles();
    rayHit hit;  ///< What the last press met.
    ref<sceneObject> currentObjectPressed, currentHoverSceneObjectDetected;
    timestamp lastTimePressed;

    // Things
    void updatePanelVisibility();
    void resetDoubleClick();
    bool acceptDeviceClick();                   // true: go there
    bool isAtPosition(vector3 position) const;  // horizontally
    std::string elementActionText() const;
    void showElementTexts();
    bool isElementInReach() const;
    bool confirmMoveClick(bool isFirstClick);
    void showUseButton();
    void setPanelActive(bool state);
    bool playerIsUsingDeviceChecked = false, currentElementUseOnOffDeviceState = false;
};

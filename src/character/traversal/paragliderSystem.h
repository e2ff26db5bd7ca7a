#pragma once
#include "blocks/timestamp.h"
#include "character/traversal/airborneBehavior.h"

/// Opens a sail over a falling character while its key is held, even if that was pressed before the jump: it sinks
/// slowly, goes where it is steered, and wind carries it. Zones of wind count as overlapping until the last one is left.
class paragliderSystem : public airborneBehavior {
public:
    bool paragliderModeEnabled = true;
    float gravityForce = -9.8f, gravityMultiplier = 0;  ///< The controller's under the sail.
    float minWaitTimeToActivateParaglider = 0.6f;       ///< So long the key is held before it opens.
    float airSpeed = 25, airControl = 10;
    int paragliderID = 1;  ///< The controller's `currentAirID` under the sail.
    bool showDebugPrint = false;

    bool paragliderModePaused = false, paragliderModeActive = false;
    bool playerIsMoving = false;
    bool externalForceActive = false;
    vector3 externaForceDirection;  ///< The wind.
    float externalForceAmount = 0;
    int externalForcesCounter = 0;  ///< Zones of wind that it is in.
    bool checkingToActivateParaglider = false, useLastTimeParagliderPauseActive = false;
    float useLastTimeParagliderPauseActiveDuration = 0;

    void inputSetParagliderActiveState(bool state);
    void enableOrDisableParagliderMode(bool state);
    void setParagliderModePausedState(bool state);
    void setUseLastTimeParagliderPauseActive(float newDuration);  ///< The key does not open it for so long.
    void stopCheckingToActivateParagliderRoutine();

    void updateControllerBehavior() override;
    bool isCharacterOnGround() override;  ///< Or under no sail.

    bool isBehaviorActive() override { return paragliderModeActive; }

    void setExternalForceActiveState(bool state) override;
    void updateExternalForceActiveState(vector3 forceDirection, float forceAmount) override;
    void disableExternalControllerState() override;

protected:
    void step() override;

private:
    void closeSail();
    bool canGlide() const;
    bool isOpeningPaused();
    bool isFallingFast() const;
    bool isOpeningBuffered = false;  // the key was pressed on the ground, a wall or with a jetpack: it opens as soon as he falls
    routine openAfterWait();
    routineSlot checkingToActivateRoutine;
    timestamp lastTimeParagliderPauseActive;
};

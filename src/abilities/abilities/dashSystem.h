/*
 * Holds the settings and the state of a dash, with the calls that start it, end it and shut it
 * off. Third person has two pauses, one for the whole system and one in each dashInfo, while
 * dashEnabled turns off key presses and frame updates alike. setCurrentDashID picks the profile
 * that third person dashes use, and start() does so with the number set beforehand. As a lasting
 * power that moves the body it can be told to let go, which simply ends the dash.
 */
#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "character/locomotion/directionGrace.h"
#include "platform/scene/component.h"
#include <optional>

class playerCamera;
class playerController;
class playerInputManager;
class staminaSystem;

/// A quick step or roll aside: by its key, by a direction tapped twice, or by an AI. In first person
/// it pushes the character itself; in third person it only raises events, to which actions are bound.
class dashSystem : public component, public lastingPower {
public:
    // The values index the event table in callDashEvent, so a new one or another order must be
    // followed there.
    enum class thirdPersonStrafeDashDirection { forward, backward, right, left, forwardRight, forwardLeft, backwardRight, backwardLeft };

    /// A dash in third person.
    struct dashInfo {
        std::string Name;
        // Should be unique: of duplicates, the last in the list is used.
        int dashID = 0;
        bool isCurrentState = false;
        event<> eventOnDashOnThirdPerson;
        // Counted in seconds from the start of the dash, whatever redirects come between.
        float dashDurationOnThirdPerson = 0;
        bool useDoubleTapToDashOnThirdPersonEnabled = false;
        bool checkDashInStrafeState = true;  ///< While strafing it raises the event for that direction.
        event<> eventOnDashOnThirdPersonForward, eventOnDashOnThirdPersonBackward, eventOnDashOnThirdPersonLeft,
                eventOnDashOnThirdPersonRight;
        // Off, an input of (1, 1) counts as forward; on, as forwardRight.
        bool checkDiagonalInputInStrafeState = true;
        event<> eventOnDashOnThirdPersonForwardRight, eventOnDashOnThirdPersonForwardLeft, eventOnDashOnThirdPersonBackwardRight,
                eventOnDashOnThirdPersonBackwardLeft;
        bool useGeneralEventOnDashOnThirdPerson = false;
        event<> generalEventOnDashOnThirdPerson;
        bool useStamina = false;
        // Taken once when the dash begins, not again when it changes direction.
        float amountOfStaminaToUse = 0, refillStaminaWaitTime = 0;
        // Also keeps a running dash from changing direction, even in first person.
        bool dashOnThirdPersonPaused = false;
    };

    bool dashEnabled = true;
    // From the release of a direction to its next press, in seconds; at 0 no double tap can
    // succeed.
    float maxTimeBetweenInputPress = 0;
    bool useDashCoolDown = false;
    float dashCoolDownTime = 0;  ///< From the beginning of one to that of the next.
    bool forgivesHands = false;  ///< A press slightly too early is buffered.
    bool canUseDashWhileActionActive = false;
    // Matters only when the controller says he cannot move and an action is running; empty, it
    // lets no action through.
    std::vector<std::string> actionCategoryToUseDash;
    bool useDashOnFirstPerson = true;
    // Both shape the first person dash. The duration is in seconds, and a redirect can make the
    // whole dash last longer, as what was covered in the old direction is made good.
    float dashDuration = 0, dashSpeed = 0;
    std::string dashCameraState;
    // Counted from the start of the dash; the camera is let go at its end in any case.
    float timeToDisableDashCamera = 0;
    bool onlyDashOnGround = false, useDoubleTapToDashOnFirstPersonEnabled = false;
    bool useDashOnThirdPerson = false;
    int currentDashID = 0;
    // Entries must not be null: setCurrentDashID reads each one without a check.
    std::vector<shared<dashInfo>> dashInfoList;
    bool showDebugPrint = false;

    shared<dashInfo> currentDashInfo;
    bool dashActive = false, dashCanBeUsedCurrently = false, dashOnThirdPersonInTransition = false;
    ref<playerController> mainPlayerController;
    ref<playerInputManager> playerInput;
    ref<playerCamera> mainPlayerCamera;
    ref<staminaSystem> mainStaminaSystem;
    thirdPersonStrafeDashDirection thirdPersonStrafeDashDirectionResult = thirdPersonStrafeDashDirection::forward;
    bool dashOnThirdPersonPaused = false;

    void inputActivateDashState();
    void activateDashStateWithoutGroundCheck();
    void activateDashStateWithCustomDirection(vector3 dashDirection);  ///< x: to the right, y: forward.
    bool canUseDash() const;
    void checkDoubleTapDash();
    // Starts without asking canUseDash; the callers inside this class do that first.
    void enableDashState();
    // Does nothing when no dash runs, so letGo may come at any time.
    void disableDashState();
    bool checkIfActionToUseOnDashIsOnCategoryList() const;
    void setCurrentDashID(int newValue);
    void setDashEnabledState(bool state);

    void setUseDashOnFirstPersonState(bool state) { useDashOnFirstPerson = state; }

    void setUseDashOnThirdPersonState(bool state) { useDashOnThirdPerson = state; }

    void setDashOnThirdPersonPausedState(bool state) { dashOnThirdPersonPaused = state; }

    void setDashOnThirdPersonInTransitionState(bool state);
    void setDashInfoOnThirdPersonPausedState(bool state, const std::string& dashInfoName);

    void pauseDashInfoOnThirdPerson(const std::string& dashInfoName) { setDashInfoOnThirdPersonPausedState(true, dashInfoName); }

    void resumeDashInfoOnThirdPerson(const std::string& dashInfoName) { setDashInfoOnThirdPersonPausedState(false, dashInfoName); }

    void setDashInfoOnThirdPersonPausedByStaminaState(bool state, const std::string& dashInfoName);  ///< Only those that use stamina.

    void pauseByStaminaDashInfoOnThirdPerson(const std::string& dashInfoName) {
        setDashInfoOnThirdPersonPausedByStaminaState(true, dashInfoName);
    }

    void resumeByStaminaDashInfoOnThirdPerson(const std::string& dashInfoName) {
        setDashInfoOnThirdPersonPausedByStaminaState(false, dashInfoName);
    }

    void letGo() override { disableDashState(); }

    bool movesBody() const override { return true; }

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    // One side of the double tap: whether it was held, and when it came to rest.
    struct tap {
        bool isPressed = false;
        timestamp releasedAt;
    };

    vector2 inputDirection() const;
    vector3 toWorldDirection(vector2 input) const;
    void updateTap(tap&, bool isPressed, bool isAtRest);
    void updateDashDirection();
    void dropSidewaysSpeed();
    void updateDash();
    void endDashCamera();
    void startThirdPersonDash();
    void callDashEvent();
    void turnToInput();
    thirdPersonStrafeDashDirection dashDirectionOf(vector2 input) const;
    tap right, left, up, down;
    vector2 dashMovementDirection, coveredDash, bufferedDirection;  // the first two: their length is a time in seconds
    directionGrace dashDirectionGrace;
    std::optional<vector2> customDashDirection;
    timestamp lastTimeDashActive, directionSetAt, lastTimePressBuffered;
    // Meaningful only during a first person dash, which puts it back at its end.
    float originalNoAnimatorSpeedValue = 1;
    std::string originalCameraStateName;
    bool dashCameraActive = false, dashActivatedOnFirstPerson = false, checkGroundPaused = false;
};

#pragma once
#include "character/locomotion/playerController.h"

/// What others can hold of a character (`playerController::hold`). It stands apart because it grows with every new way to
/// keep a character busy, and half of the game reads the controller.
enum class playerController::held : int {
    // Off for as long as anybody holds it; ownBody is the body before its own eyes: others who share the screen see it on;
    // without steering it stands, and may still dash out of what it does
    movement, steering, look, jump, capsule, solidBody, gravity, groundCheck, falls, friction, strafing, actionKeys, animation,
    cameraKeys, viewChange, wheel, headBob, headTracking, feet, hands, footsteps, useKey, useIcon, body, ownBody, sprint,
    // On; the body is seen in its own view, too, and whoever hides it; busy is as if it used a device
    bodyShown, usingDevice, busy, acting, movingAct, rootMotion, posedUnseen, turningToRun, weaponLowered,
    // At the value of the newest holder: whether it looks ahead while it walks, and in which stances it stands and moves
    gravityForce, gravityMultiplier, strafeMode, strafeID, crouchID, idleID, playerStatusID,
    // At most the smallest value that is held
    walkSpeed,
    count
};

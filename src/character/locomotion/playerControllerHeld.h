#pragma once
#include "character/locomotion/playerController.h"

/// What others can hold of a character (`playerController::hold`). It stands apart because it grows with every new way to
/// keep a character busy, and half of the game reads the controller.
enum class playerController::held : int {
    // Off for as long as anybody holds it
    movement,   ///< It walks, whoever leads it.
    moveInput,  ///< The same, but it may still dash out of what it does.
    jump,
    sprint,
    strafing,    ///< It looks ahead while it walks; stronger than `strafeMode`.
    look,        ///< The player turns his view.
    cameraKeys,  ///< Keys of the view …
    viewChange,  ///< … only the one for first or third person.
    cameraZoom,
    actionKeys,   ///< Those of the body: jump, run, crouch …
    useKey,       ///< The one for what stands before it …
    useIcon,      ///< … and its picture there.
    capsule,      ///< Others meet it, zones too.
    solidBody,    ///< Walls stop it. Zones notice it anyway.
    gravity,      ///< It is pulled down, flies, swims and the like.
    groundCheck,  ///< It finds what it stands on.
    fallDamage,
    friction,
    animation,     ///< The figure moves at all.
    headBob,       ///< The view sways with its steps.
    headTracking,  ///< The head turns to what it sees.
    footIK,
    handIK,         ///< Feet and hands reach for steps and walls.
    footsteps,      ///< Heard and seen.
    body,           ///< Everybody sees it.
    bodyInOwnView,  ///< The same in first person; other cameras go on seeing it.

    // On
    bodyShown,  ///< Also in its own view; stronger than `body`.
    usingDevice,
    busy,                ///< As if it used a device.
    inAction,            ///< An action has it …
    inMovingAction,      ///< … and it turns where it walks.
    rootMotion,          ///< The animation moves it.
    animatedOffscreen,   ///< Its bones move while no camera sees it.
    facingRunDirection,  ///< It looks where it runs, and walks as `strafeMode` says.
    weaponLowered,

    // At the value of the newest holder
    gravityForce,
    gravityMultiplier,
    jumpPower,
    strafeMode,  ///< Whether it looks ahead while it walks.
    strafeID,
    crouchID,
    idleID,          ///< Its stances in strafing, crouching, standing …
    playerStatusID,  ///< … and moving.

    // At most the smallest value that is held
    walkSpeed,
    count
};

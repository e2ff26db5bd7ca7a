#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"
#include "platform/scene/transform.h"

class playerController;

/// One jumps up through it and lands on it. Who stands on it drops through by pulling back, or by crouching. Its trigger
/// reaches above and below it.
class oneWayPlatformSystem : public component {
public:
    ref<collider> platformCollider;    ///< The solid one.
    ref<transform> platformTransform;  ///< As high as its top.
    std::vector<std::string> tagToCheck;
    bool playerNeedsToCrouchToIgnore = false, useOnlyCrouchToIgnore = false;
    bool ignoreCollisionOnTop = false;     ///< One can drop through it …
    bool ignoreCollisionOnBottom = false;  ///< … and jump up through it.

    bool ignoringPlayerCollider = false, playerFound = false;  ///< Somebody comes from below; somebody is there.
    ref<transform> currentPlayerTransform;                     ///< Who came last.
    ref<collider> currentPlayerCollider;
    ref<playerController> currentPlayerControllerManager;

protected:
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    /// What it does to one of them, and gives back to him alone.
    struct visitor {
        ref<sceneObject> character;
        std::vector<ref<collider>> colliders;
        ref<playerController> controller;
        bool comesFromBelow = false, isDropping = false;
    };

    float depthBelowTop(const visitor&) const;  // how much higher it is than he, along his own up

    bool isBelowTop(const visitor& v) const { return depthBelowTop(v) > 0; }

    bool standsHigher(const visitor&) const;
    bool wantsToDrop(const visitor&) const;
    bool hasLandedBelow(const visitor&) const;
    void setDropping(visitor&, bool state);
    void setSolidFor(const visitor&, bool state);
    void removeVisitor(const ref<sceneObject>& character);
    void updatePlayerFlags();
    std::vector<shared<visitor>> visitors;
    occupants zoneOccupants;
};

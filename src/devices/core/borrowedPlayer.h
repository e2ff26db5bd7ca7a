#pragma once
#include "platform/scene/component.h"

class gravitySystem;
class headBob;
class headTrack;
class menuPause;
class otherPowers;
class playerCamera;
class playerController;
class playerWeaponsManager;
class usingDevicesSystem;

/// A player's parts, and all that a thing in use takes from the player: legs, view, cursor, HUD, weapon, sight of the body.
/// It gives back what it took, once, however the use ends.
class borrowedPlayer {
public:
    struct wishes {
        bool cursor = true;
        bool hidesBody = true, showsMeshInFirstPerson = false;
        bool keepsWeapon = false, onlyInFirstPerson = false, atOnce = false, drawsWeaponAgain = false, hidesWeaponsCamera = false;
        bool hidesSecondaryHUD = true, hidesAllHUD = false, hidesTouchControls = false;
    };

    void know(const ref<sceneObject>& player);         ///< Whose parts these are.
    void take(const wishes&, const ref<component>& by);
    void giveBack();                                   ///< Harmless when nothing was taken.
    bool isTaken() const { return bool(by_); }

    ref<sceneObject> player;
    ref<playerController> controller;
    ref<playerCamera> camera;
    ref<usingDevicesSystem> devices;
    ref<headBob> head;
    ref<headTrack> eyes;
    ref<menuPause> menus;
    ref<playerWeaponsManager> weapons;
    ref<otherPowers> powers;

private:
    ref<component> by_;
    wishes wishes_;
    bool drawsWeapon_ = false, bodyHidden_ = false;
};

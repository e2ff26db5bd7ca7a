#pragma once
#include "platform/scene/component.h"

class grabObjects;
class headBob;
class headTrack;
class menuPause;
class otherPowers;
class playerCamera;
class playerController;
class playerWeaponsManager;

/// A player's parts, and all that a thing in use takes from the player: legs, view, cursor, HUD, weapon, sight of the body.
/// It gives back what it took, once, however the use ends.
class borrowedPlayer {
public:
    struct wishes {
        bool cursor = true;
        float cursorSpeed = 0;                         ///< Of a gamepad's cursor; 0 leaves it as it is.
        bool hidesBody = true, showsMeshInFirstPerson = false;
        bool keepsWeapon = false, onlyInFirstPerson = false, atOnce = false, drawsWeaponAgain = false, hidesWeaponsCamera = false;
        bool hidesSecondaryHUD = true, hidesAllHUD = false, hidesTouchControls = false;
    };

    void know(const ref<sceneObject>& player);         ///< Whose parts these are. Not while they are taken.
    void take(const wishes&, const ref<component>& by);
    void giveBack();                                   ///< Harmless when nothing was taken.
    bool isTaken() const { return bool(by_); }
    void lowerWeapon(bool state);                      ///< In hand, but out of the way.

    ref<sceneObject> player;
    ref<playerController> controller;
    ref<playerCamera> camera;
    ref<headBob> head;
    ref<headTrack> eyes;
    ref<menuPause> menus;
    ref<playerWeaponsManager> weapons;
    ref<grabObjects> hands;
    ref<otherPowers> powers;

private:
    void takeWeapon(const wishes&);
    void takeBody(const wishes&);
    void takeScreen(const wishes&);
    ref<component> by_;
    ref<sceneObject> hiddenBody_, hiddenWeaponsCamera_;
    float cursorSpeed_ = 0;                            // before, if it was changed
    bool drawsWeapon_ = false, weaponLowered_ = false, inFirstPerson_ = false, meshShown_ = false;
};

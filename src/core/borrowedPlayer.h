#pragma once
#include "platform/scene/component.h"

class grabObjects;
class headBob;
class headTrack;
class meleeWeaponsGrabbedManager;
class menuPause;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerWeaponsManager;

/// A player's components, and what a device, a cutscene or remote control takes from him meanwhile: movement, view, input,
/// weapon, body, cursor, HUD. `release` gives back what was taken, once. Several may borrow the same player: what two of
/// them have taken is back when both have ended.
class borrowedPlayer {
public:
    struct options {
        // The character
        bool freezesPlayer = true;                                 ///< No movement, no looking around, no use icons.
        bool usesDevice = true;                                    ///< Otherwise he only counts as busy.
        bool stopsHeadTracking = false, blocksActionKeys = false;  ///< The keys for actions and camera.
        bool hidesBody = false, showsBody = false;                 ///< In its own view. Shown wins.
        bool freesHands = false;                                   ///< Of what they carry; of a weapon only if it says so:
        bool holstersWeapon = false, holstersOnlyInFirstPerson = false, holstersInstantly = false, drawsWeaponAgain = false,
             hidesWeaponsCamera = false;
        bool blocksAllInput = false, blocksPauseKey = false;
        // The screen
        bool showsCursor = false, countsAsMenu = false;  ///< Others take it for a menu.
        float cursorSpeed = 0;                           ///< Of a gamepad's cursor; 0 leaves it as it is.
        bool hidesAllHUD = false, hidesSecondaryHUD = false, hidesVehicleHUD = false, hidesDynamicElements = false;
        bool hidesTouchZones = false, hidesTouchControls = false;
    };

    void setPlayer(const ref<sceneObject>& newPlayer);  ///< Finds his components, after releasing another one.
    void borrow(const options&, const ref<component>& borrower);
    void release();  ///< Harmless when nothing was taken.

    bool isBorrowed() const { return bool(borrower_); }

    void setWeaponLowered(bool state, const ref<component>& borrower);  ///< In hand, but out of the way.

    ref<sceneObject> player;
    ref<playerController> controller;
    ref<playerCamera> camera;
    ref<headBob> headBobbing;
    ref<headTrack> headTracking;
    ref<menuPause> pauseManager;
    ref<playerInputManager> input;
    ref<playerWeaponsManager> weapons;
    ref<grabObjects> grabber;
    ref<meleeWeaponsGrabbedManager> meleeWeapons;
    ref<otherPowers> powers;

private:
    void holdCharacter(const options&);
    void hideCarriedFromSelf();
    void copyFlashlightToCamera(const ref<sceneObject>& light);
    void freeHands(const options&);
    void holdScreen(const options&);
    void setInputBlocked(bool state);
    void updateGrabReticle() const;
    ref<component> borrower_;
    ref<sceneObject> hiddenWeaponsCamera_, cameraFlashlight_;
    std::vector<std::pair<ref<sceneObject>, int>> previousLayers_;  // of what he carries
    float previousCursorSpeed_ = 0;                                 // 0: not changed
    bool restoresWeapon_ = false, restoresMeleeWeapon_ = false, weaponLowered_ = false;
};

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

/// A player's parts, and all that somebody takes from the player: a thing in use, a film, a thing steered from afar. Legs,
/// view, keys, weapon, sight of the body, cursor, HUD: it gives back what it took, once, however that ends. Several may have
/// the same player; what two of them have taken is back when the second one ends, in any order.
class borrowedPlayer {
public:
    struct options {
        // The character
        bool freezesPlayer = true;                            ///< It neither moves nor looks around, and nothing near it offers itself.
        bool usesDevice = true;                         ///< Otherwise it is just as busy.
        bool stopsHeadTracking = false, blocksActionKeys = false;     ///< The head follows nothing; the keys for acts and camera do nothing.
        bool hidesBody = false, showsBody = false;     ///< In its own view. Shown counts for more.
        bool freesHands = false;                       ///< Of what they carry; of a weapon only if it says so:
        bool holstersWeapon = false, onlyInFirstPerson = false, holstersInstantly = false, drawsWeaponAgain = false, hidesWeaponsCamera = false;
        bool blocksAllInput = false, blocksPauseKey = false;
        // The screen
        bool showsCursor = false, isMenu = false;           ///< Others take it for a menu.
        float cursorSpeed = 0;                         ///< Of a gamepad's cursor; 0 leaves it as it is.
        bool hidesAllHUD = false, hidesSecondaryHUD = false, hidesVehicleHUD = false, hidesDynamicElements = false;
        bool hidesTouchZones = false, hidesTouchControls = false;
    };

    void setPlayer(const ref<sceneObject>& player);         ///< Whose parts these are. Another one's are given back.
    void borrow(const options&, const ref<component>& borrower);
    void release();                                   ///< Harmless when nothing was taken.
    bool isBorrowed() const { return bool(borrower_); }
    void lowerWeapon(bool state, const ref<component>& borrower);    ///< In hand, but out of the way.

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
    void holdBody(const options&);
    void hideCarried();
    void keepFlashlightOn(const ref<sceneObject>& light);
    void freeHands(const options&);
    void holdScreen(const options&);
    void blockInput(bool state);
    void showGrabCursorUnlessLowered() const;
    ref<component> borrower_;
    ref<sceneObject> hiddenWeaponsCamera_, cameraFlashlight_;
    std::vector<std::pair<ref<sceneObject>, int>> hiddenCarried_;         // and the layers where it was
    float cursorSpeed_ = 0;                            // before, if it was changed
    bool restoresWeapon_ = false, restoresMeleeWeapon_ = false, weaponLowered_ = false;
};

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
    struct wishes {
        // The character
        bool stands = true;                            ///< It neither moves nor looks around, and nothing near it offers itself.
        bool usesThing = true;                         ///< Otherwise it is just as busy.
        bool restsHead = false, restsKeys = false;     ///< The head follows nothing; the keys for acts and camera do nothing.
        bool hidesBody = false, showsBody = false;     ///< In its own view. Shown counts for more.
        bool freesHands = false;                       ///< Of what they carry; of a weapon only if it says so:
        bool keepsWeapon = false, onlyInFirstPerson = false, atOnce = false, drawsWeaponAgain = false, hidesWeaponsCamera = false;
        bool closesAllKeys = false, closesPauseKey = false;
        // The screen
        bool cursor = false, isMenu = false;           ///< Others take it for a menu.
        float cursorSpeed = 0;                         ///< Of a gamepad's cursor; 0 leaves it as it is.
        bool hidesAllHUD = false, hidesSecondaryHUD = false, hidesVehicleHUD = false, hidesMarks = false;
        bool hidesTouchZones = false, hidesTouchControls = false;
    };

    void know(const ref<sceneObject>& player);         ///< Whose parts these are. Another one's are given back.
    void take(const wishes&, const ref<component>& by);
    void giveBack();                                   ///< Harmless when nothing was taken.
    bool isTaken() const { return bool(by_); }
    void lowerWeapon(bool state, const ref<component>& by);    ///< In hand, but out of the way.

    ref<sceneObject> player;
    ref<playerController> controller;
    ref<playerCamera> camera;
    ref<headBob> head;
    ref<headTrack> eyes;
    ref<menuPause> menus;
    ref<playerInputManager> keys;
    ref<playerWeaponsManager> weapons;
    ref<grabObjects> hands;
    ref<meleeWeaponsGrabbedManager> blades;
    ref<otherPowers> powers;

private:
    void takeBody(const wishes&);
    void hideLoad();
    void shineAsBefore(const ref<sceneObject>& lamp);
    void takeWeapon(const wishes&);
    void takeScreen(const wishes&);
    void closeKeys(bool state);
    void showGrabCursorUnlessLowered() const;
    ref<component> by_;
    ref<sceneObject> hiddenWeaponsCamera_, lampAtEyes_;
    std::vector<std::pair<ref<sceneObject>, int>> unseenLoad_;         // and the layers where it was
    float cursorSpeed_ = 0;                            // before, if it was changed
    bool drawsWeapon_ = false, drawsBlade_ = false, weaponLowered_ = false;
};

/*
 * Looks each frame for who stands in the lane's zone and, when that changes, passes the lane's
 * weapon from one shooter to the next. setShooter does the whole exchange: it ends the firing,
 * gives the old shooter his own weapons back, holds off those of the new one and takes over his
 * camera. The key (holds) and the weapon (fires) are tracked apart, because a burst can outlast a
 * short press. Counted shots end a burst, and the board is rewritten when the score or the rounds
 * change.
 */
#include "weapons/range/shootingLane.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "platform/graphics/worldText.h"
#include "platform/ui/canvas.h"
#include "weapons/firing/firingComponent.h"
#include "weapons/manager/playerWeaponsManager.h"

void shootingLane::start() {
    if (mount) atRest = mount->localRotation();
    for (const auto& target : object().allBelow<health>(true)) {
        target->useEventOnDamageWithAttacker = true;
        target->eventOnDamageWithAttacker.bind(this, "noteHit");
    }
}

// Who stands there
ref<sceneObject> shootingLane::whoShoots() const {
    // The first one who qualifies is taken, so with two in the zone its order decides.
    for (const auto& who : inside.all()) {
        const auto parts = who->get<playerComponentsManager>();
        const auto hands = parts ? parts->getPlayerInputManager() : nullptr;
        if (hands && parts->getPlayerCamera() && who->tag() == "Player" && !hands->isPlayerDead()) return who;
    }
    return {};
}
void shootingLane::setShooter(const ref<sceneObject>& who) {
    if (weapon) weapon->letGo();
    holds = false;
    letGo();
    // Works on whoever shooter names at that moment, so the old one must get his things back
    // before the next line replaces him.
    lendHands(false);
    shooter = who;
    lendHands(true);
    view = {};
    if (who) {
        lastShooter = who;
        const auto parts = who->get<playerComponentsManager>();
        // Neither the parts nor the camera is checked here: whoShoots returns only somebody who
        // has both.
        view = parts->getPlayerCamera()->getCameraTransform();
        if (sight) sight->setDrawnBy(parts->getPlayerCamera()->getMainCamera());
        for (const auto& each : object().allBelow<firingComponent>(true)) {
            each->playerControllerSceneObject = who;
            each->mainCamera = parts->getPlayerCamera()->getMainCamera();
        }
    } else if (mount) mount->setLocalRotation(atRest);
    if (sight) sight->object().setActive(bool(who));
    manned(bool(who));
    shooterChanged(who);
}
/// His own weapons rest as long as he has this one, and his fists, too. Then he has in hand again what he had.
void shootingLane::lendHands(bool state) {
    const auto parts = shooter ? shooter->get<playerComponentsManager>() : nullptr;
    if (!parts) return;
    const auto hands = parts->getPlayerInputManager();
    const auto weapons = parts->getPlayerWeaponsManager();
    if (state) {
        // Only groups for which holdGroupOff returns true are noted, and just these are let go
        // again later.
        for (const char* name : {"Weapons", "Fighting"}) if (hands->holdGroupOff(name, this)) heldKeys.push_back(name);
        // Read before the weapons are told of the change, so that it records what he had as he
        // came.
        tookWeapon = weapons && (weapons->isUsingWeapons() || weapons->changingWeapon);
        if (weapons) weapons->checkIfKeepSingleOrDualWeapon();
    }
    if (const auto buttons = shooter->get<remoteEventSystem>()) {
        buttons->setEnabledOrDisabledEventState(!state, "Buttons For Bare Hands");     // whenever his fists go down
        buttons->callRemoteEvent(state ? "Buttons For Weapon" : "Buttons For Bare Hands");      // his own weapon renames them as it goes and comes
    }
    if (state) return;
    // The exchange empties the list, so a second call finds nothing to give back.
    for (const auto& name : std::exchange(heldKeys, {})) hands->letGroupGo(name, this);
    if (std::exchange(tookWeapon, false) && weapons && !hands->isPlayerDead()) weapons->checkIfDrawSingleOrDualWeapon();
}
/// The lane hears what his own hands would: not in a menu, not from another's gamepad.
void shootingLane::giveKeys() {
    if (!keys) return;
    keys->inputEnabled = bool(shooter);
    if (!shooter) return;
    const playerInputManager& own = *shooter->get<playerComponentsManager>()->getPlayerInputManager();
    if (keys->getPlayerID() != own.getPlayerID()) keys->switchPlayerID(own.getPlayerID());
    keys->useOnlyKeyboard = own.useOnlyKeyboard;
    keys->setInputCurrentlyActiveState(own.inputEnabled && own.inputCurrentlyActive && !own.isInputPaused());
}
void shootingLane::showHint() {
    if (!shooter) return;
    const playerInputManager& own = *shooter->get<playerComponentsManager>()->getPlayerInputManager();
    const bool pad = own.isPlayedByGamepad(), fingers = own.isUsingTouchControlsOnGameManager();
    if (keysHint) keysHint->setActive(!pad && !fingers);
    if (gamepadHint) gamepadHint->setActive(pad && !fingers);
}
void shootingLane::frame() {
    inside.takeGone(&object());
    if (const auto who = whoShoots(); who != shooter) setShooter(who);
    giveKeys();
    showHint();
    // With 2 of 3 shots left, a reload sets the count to 0 and sends released, even if the key is
    // still down.
    if (leftOfBurst && weapon && weapon->reloading) letGo();     // what is left of it is lost
    if (!board) return;
    if (weapon) rounds = weapon->getCurrentAmmoText();
    // The test stores the new score as it compares, so the text is built only in frames where a
    // count or the rounds differ.
    if (const std::tuple score(shots, hits, rounds); std::exchange(shownScore, score) != score)
        board->setText(title + "\nShots " + std::to_string(shots) + "   Hits " + std::to_string(hits) + (rounds.empty() ? "" : "\nRounds " + rounds));
}
void shootingLane::beforeDrawing() {
    if (!view) return;
    if (eye) eye->setPose(view->position(), view->rotation());
    if (mount) mount->setRotation(view->rotation());
}
void shootingLane::switchedOff() {
    inside.clear();
    if (shooter) setShooter({});
}

// The trigger
void shootingLane::press() {
    if (!shooter || holds) return;
    holds = true;
    // A press during a running burst marks the key as down but starts no second burst.
    if (fires) return;
    fires = true;
    // Set before pressed goes out, so that a shot counted during that call already comes off the
    // burst.
    leftOfBurst = shotsPerPress;
    pressed();
}
void shootingLane::release() {
    holds = false;
    // With shotsPerPress 0 the firing ends here; while a burst has shots left, countShot ends it
    // instead.
    if (!leftOfBurst) letGo();
}
void shootingLane::letGo() {
    leftOfBurst = 0;
    if (std::exchange(fires, false)) released();
}
void shootingLane::reload() { if (shooter && weapon) weapon->manualReload(); }
void shootingLane::takeRounds(int amount) { if (weapon) weapon->getAndUpdateAmmo(amount); }
void shootingLane::countShot() {
    ++shots;
    // A burst of 3 counts down 2, 1, 0, and the third shot lets go. Without a burst the count is 0
    // and is not touched.
    if (leftOfBurst && !--leftOfBurst) letGo();
}
void shootingLane::countHit() {
    const std::uint64_t now = gameTime().frame;
    if (now == lastHitFrame) return;
    lastHitFrame = now;
    ++hits;
}

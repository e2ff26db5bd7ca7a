/*
 * Ties a mounted weapon to whoever stands in the zone: his camera aims it, his input settings are
 * copied to the lane's keys, and his own weapons are suspended until he leaves. frame finds the
 * shooter first and calls setShooter on a change, so that the keys and hints after it work with
 * the current one. press, release, countShot and a reload together decide when pressed and
 * released go out. Hits are counted at most once a frame, and the board shows the totals.
 */
#include "weapons/shootingRange/shootingLane.h"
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
    if (mount) mountRestRotation = mount->localRotation();
    // Binds only the targets that are below the lane at the start; any added later have to report
    // their hits in another way.
    for (const auto& target : object().allBelow<health>(true)) {
        target->useEventOnDamageWithAttacker = true;
        target->eventOnDamageWithAttacker.bind(this, "noteHit");
    }
}

// Who stands there
ref<sceneObject> shootingLane::findShooter() const {
    for (const auto& character : shooterZone.all()) {
        const auto components = character->get<playerComponentsManager>();
        const auto input = components ? components->getPlayerInputManager() : nullptr;
        // A dead player no longer qualifies, so frame takes the weapon from him even while he is
        // still in the zone.
        if (input && components->getPlayerCamera() && character->tag() == "Player" && !input->isPlayerDead()) return character;
    }
    return {};
}

void shootingLane::setShooter(const ref<sceneObject>& newShooter) {
    if (weapon) weapon->letGo();
    isKeyDown = false;
    // Ends a burst as well as a held shot, and sends released before the lane passes to somebody
    // else.
    endFiring();
    setShootersWeaponsSuspended(false);
    shooter = newShooter;
    // Does nothing when nobody has come, since there is no shooter to take components from.
    setShootersWeaponsSuspended(true);
    shooterCamera = {};
    if (newShooter) {
        // Not cleared when he leaves, so noteHit can still credit him with a shot that lands
        // afterwards.
        lastShooter = newShooter;
        const auto components = newShooter->get<playerComponentsManager>();
        shooterCamera = components->getPlayerCamera()->getCameraTransform();
        if (sight) sight->setDrawnBy(components->getPlayerCamera()->getMainCamera());
        // Each firing component below the lane gets the new shooter and camera, not just weapon.
        // When he leaves they keep these until the next one comes.
        for (const auto& each : object().allBelow<firingComponent>(true)) {
            each->playerControllerSceneObject = newShooter;
            each->mainCamera = components->getPlayerCamera()->getMainCamera();
        }
    } else if (mount) mount->setLocalRotation(mountRestRotation);
    if (sight) sight->object().setActive(bool(newShooter));
    manned(bool(newShooter));
    shooterChanged(newShooter);
}

/// His own weapons rest as long as he has this one, and his fists, too. Then he has in hand again what he had.
void shootingLane::setShootersWeaponsSuspended(bool state) {
    const auto components = shooter ? shooter->get<playerComponentsManager>() : nullptr;
    if (!components) return;
    const auto input = components->getPlayerInputManager();
    const auto weapons = components->getPlayerWeaponsManager();
    if (state) {
        for (const char* name : {"Weapons", "Fighting"})
            if (input->blockGroupIfOn(name, this)) suspendedInputGroups.push_back(name);
        hadWeaponDrawn = weapons && (weapons->isUsingWeapons() || weapons->changingWeapon);
        if (weapons) weapons->checkIfKeepSingleOrDualWeapon();
    }
    if (const auto remoteEvents = shooter->get<remoteEventSystem>()) {
        remoteEvents->setEnabledOrDisabledEventState(!state, "Buttons For Bare Hands");  // whenever his fists go down
        // his own weapon renames them as it goes and comes
        remoteEvents->callRemoteEvent(state ? "Buttons For Weapon" : "Buttons For Bare Hands");
    }
    if (state) return;
    for (const auto& name : std::exchange(suspendedInputGroups, {})) input->unblockGroup(name, this);
    // He draws again only if he had a weapon out, or was changing it, as he came, and if he is
    // alive. The exchange clears the flag for the next shooter.
    if (std::exchange(hadWeaponDrawn, false) && weapons && !input->isPlayerDead()) weapons->checkIfDrawSingleOrDualWeapon();
}

/// The lane hears what his own hands would: not in a menu, not from another's gamepad.
void shootingLane::updateKeys() {
    if (!keys) return;
    keys->inputEnabled = bool(shooter);
    if (!shooter) return;
    const playerInputManager& shooterInput = *shooter->get<playerComponentsManager>()->getPlayerInputManager();
    // The player ID is switched only when it differs, not in every frame.
    if (keys->getPlayerID() != shooterInput.getPlayerID()) keys->switchPlayerID(shooterInput.getPlayerID());
    keys->useOnlyKeyboard = shooterInput.useOnlyKeyboard;
    keys->setInputCurrentlyActiveState(shooterInput.inputEnabled && shooterInput.inputCurrentlyActive && !shooterInput.isInputPaused());
}

void shootingLane::updateHints() {
    if (!shooter) return;
    const playerInputManager& shooterInput = *shooter->get<playerComponentsManager>()->getPlayerInputManager();
    const bool usesGamepad = shooterInput.showsGamepadButtons(), usesTouch = shooterInput.isUsingTouchControlsOnGameManager();
    // At most one of the two hints shows; touch controls hide both.
    if (keysHint) keysHint->setActive(!usesGamepad && !usesTouch);
    if (gamepadHint) gamepadHint->setActive(usesGamepad && !usesTouch);
}

void shootingLane::frame() {
    shooterZone.removeInactive(&object());
    if (const auto newShooter = findShooter(); newShooter != shooter) setShooter(newShooter);
    updateKeys();
    updateHints();
    // Applies to bursts alone: with the key held and shotsPerPress 0, a reload leaves isFiring
    // set.
    if (burstShotsLeft && weapon && weapon->reloading) endFiring();  // what is left of it is lost
    if (!board) return;
    if (weapon) ammoText = weapon->getCurrentAmmoText();
    // shownScore starts with -1 shots, which no real count equals, so the first frame with a board
    // writes the text.
    if (const std::tuple score(shots, hits, ammoText); std::exchange(shownScore, score) != score)
        board->setText(title + "\nShots " + std::to_string(shots) + "   Hits " + std::to_string(hits)
                + (ammoText.empty() ? "" : "\nRounds " + ammoText));
}

void shootingLane::beforeDrawing() {
    if (!shooterCamera) return;
    if (eye) eye->setPose(shooterCamera->position(), shooterCamera->rotation());
    // Sets the rotation in world space, while the resting one was read, and is put back, as a
    // local rotation.
    if (mount) mount->setRotation(shooterCamera->rotation());
}

void shootingLane::switchedOff() {
    shooterZone.clear();
    // With nobody as the new shooter, this returns his weapons, hides the sight and turns the
    // mount back.
    if (shooter) setShooter({});
}

// The trigger
void shootingLane::press() {
    if (!shooter || isKeyDown) return;
    isKeyDown = true;
    if (isFiring) return;
    isFiring = true;
    // Must be set before pressed goes out: a weapon that shoots at once calls countShot, which
    // needs the count.
    burstShotsLeft = shotsPerPress;
    pressed();
}

void shootingLane::release() {
    isKeyDown = false;
    // If the key comes up after the first shot of 3, the other 2 still follow and countShot ends
    // the firing.
    if (!burstShotsLeft) endFiring();
}

void shootingLane::endFiring() {
    burstShotsLeft = 0;
    // isFiring is cleared before released goes out, so each pressed is answered by one released,
    // however often this is called.
    if (std::exchange(isFiring, false)) released();
}

void shootingLane::reload() {
    if (shooter && weapon) weapon->manualReload();
}

void shootingLane::takeRounds(int amount) {
    if (weapon) weapon->getAndUpdateAmmo(amount);
}

void shootingLane::countShot() {
    ++shots;
    if (burstShotsLeft && !--burstShotsLeft) endFiring();
}

void shootingLane::countHit() {
    const std::uint64_t now = gameTime().frame;
    // Five pellets that arrive in the same frame add 1 to the hits, not 5.
    if (now == lastHitFrame) return;
    lastHitFrame = now;
    ++hits;
}

/*
 * Takes control, weapon and parts of the screen from a player on behalf of one borrower, and gives
 * them back. setPlayer looks up the components, borrow hands the wanted options to holdCharacter,
 * freeHands, setInputBlocked and holdScreen, and release undoes the loan. Where a component offers
 * holds, they are registered under the borrower and dropped together by letGoAll. Layers, the
 * weapons camera and the cursor speed have no such hold, so private fields remember them until
 * release. A set borrower_ marks a running loan.
 */
#include "core/borrowedPlayer.h"
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "devices/core/flashlight.h"
#include "input/playerInputManager.h"
#include "input/touch/mouseCursorController.h"
#include "melee/grab/grabObjects.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void borrowedPlayer::setPlayer(const ref<sceneObject>& newPlayer) {
    // Naming the same player again during a loan changes nothing; without a loan his components
    // are looked up afresh.
    if (isBorrowed() && player == newPlayer) return;
    // Must come before the fields change, because release gives back through the old player's
    // controller, camera and weapons.
    release();
    player = newPlayer;
    controller = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
    camera = partOf(newPlayer, &playerComponentsManager::mainPlayerCamera);
    headBobbing = partOf(newPlayer, &playerComponentsManager::mainHeadBob);
    headTracking = partOf(newPlayer, &playerComponentsManager::mainHeadTrack);
    pauseManager = partOf(newPlayer, &playerComponentsManager::mainPauseManager);
    input = partOf(newPlayer, &playerComponentsManager::mainPlayerInputManager);
    weapons = partOf(newPlayer, &playerComponentsManager::mainPlayerWeaponsManager);
    grabber = partOf(newPlayer, &playerComponentsManager::mainGrabObjects);
    meleeWeapons = partOf(newPlayer, &playerComponentsManager::mainMeleeWeaponsGrabbedManager);
    powers = partOf(newPlayer, &playerComponentsManager::mainOtherPowers);
}

// Takes the holds whose flag is set and leaves the others alone, so a false option does not lift a
// hold taken earlier.
template <class Owner, class What>
static void holdWanted(Owner& owner, const ref<component>& borrower, std::initializer_list<std::pair<What, bool>> list) {
    for (const auto& [what, wanted] : list)
        if (wanted) owner.hold(what, borrower);
}

void borrowedPlayer::borrow(const options& wanted, const ref<component>& borrower) {
    // A second borrow before release is ignored, even with other options or another borrower.
    if (isBorrowed() || !controller) return;
    // Set before the helpers run, since they register their holds under it. It must not be empty,
    // or release would return at once.
    borrower_ = borrower;
    // Looked up before the hands are freed, because holstering may change the current weapon or
    // put out its light.
    const auto flashlightInHand =
            weapons && weapons->currentWeaponSystem ? weapons->currentWeaponSystem->object().get<flashlight>() : nullptr;
    const ref<sceneObject> light = flashlightInHand && flashlightInHand->isActivated ? flashlightInHand->mainLight : nullptr;
    holdCharacter(wanted);
    if (wanted.freesHands) freeHands(wanted);
    // Checked after the hands are freed: a light that still shines needs no copy.
    if (light && !light->isActiveInScene() && camera && camera->getMainCamera()) copyFlashlightToCamera(light);
    if (wanted.blocksAllInput) setInputBlocked(true);
    if (pauseManager) holdScreen(wanted);
}

void borrowedPlayer::holdCharacter(const options& wanted) {
    using held = playerController::held;
    if (wanted.freezesPlayer) {
        if (const auto gravity = partOf(player, &playerComponentsManager::mainGravitySystem);
                gravity && wanted.usesDevice && !wanted.countsAsMenu)
            gravity->disableGravityPowerIfOnAir();
        if (headBobbing) headBobbing->stopAllHeadbobMovements();
        controller->hold({held::movement, held::look, held::headBob, held::footsteps, held::useIcon,
                                 wanted.usesDevice ? held::usingDevice : held::busy},
                borrower_);
    }
    if (wanted.blocksActionKeys) controller->hold({held::actionKeys, held::cameraKeys, held::viewChange, held::cameraZoom}, borrower_);
    holdWanted<playerController, held>(*controller, borrower_,
            {{held::headTracking, wanted.stopsHeadTracking}, {held::bodyInOwnView, wanted.hidesBody}, {held::bodyShown, wanted.showsBody}});
    if (wanted.hidesBody) hideCarriedFromSelf();
}

/// The flashlight in hand is hidden or put away: a copy shines from the camera.
void borrowedPlayer::copyFlashlightToCamera(const ref<sceneObject>& light) {
    cameraFlashlight_ = world().copy(light, &camera->getMainCamera()->object());
    // The empty local pose puts the copy right at the camera, without the offset it had in the
    // hand.
    cameraFlashlight_->transform.setLocalPose({}, {});
    // The source is not active at this point, so the copy has to be switched on itself.
    cameraFlashlight_->setActive(true);
}

/// In split screen what it carries goes onto its body's layer, which only its own view leaves out.
void borrowedPlayer::hideCarriedFromSelf() {
    // Without a camera the layer counts as -1, and any negative layer ends the method before
    // something is changed.
    const int ownBodyLayer = camera ? camera->layerOfOwnBody : -1;
    const auto body = ownBodyLayer >= 0 ? controller->getGravityCenter() : nullptr;
    if (!body) return;
    for (const auto& rendered : body->object().allBelow<renderer>(true)) {
        // The old layer is noted before it is overwritten, as release needs it.
        previousLayers_.push_back({&rendered->object(), rendered->object().layer()});
        rendered->object().setLayer(ownBodyLayer);
    }
}

void borrowedPlayer::freeHands(const options& wanted) {
    if (powers) {
        powers->letGo();
        powers->stopRun();
    }
    if (weapons) {
        weapons->setUsingDeviceState(true);
        // With holstersOnlyInFirstPerson the weapon stays out in third person. Being in the middle
        // of a weapon change counts as armed.
        const bool mayHolster = !wanted.holstersOnlyInFirstPerson || controller->isPlayerOnFirstPerson(),
                   isArmed = weapons->isUsingWeapons() || weapons->changingWeapon;
        const bool holsters = wanted.holstersWeapon && mayHolster && isArmed;
        // Drawing again is noted only for a weapon put away here: with drawsWeaponAgain but empty
        // hands, holsters is false and release draws nothing.
        restoresWeapon_ = holsters && wanted.drawsWeaponAgain;
        if (holsters) wanted.holstersInstantly ? weapons->checkIfDisableCurrentWeapon() : weapons->checkIfKeepSingleOrDualWeapon();
        if (wanted.hidesWeaponsCamera && weapons->carryingWeaponInFirstPerson && weapons->weaponsCamera) {
            // Kept so that release switches on this very object, even if the weapons manager
            // refers to another camera by then.
            hiddenWeaponsCamera_ = &weapons->weaponsCamera->object();
            hiddenWeaponsCamera_->setActive(false);
        }
    }
    // Noted before the grabber is called, which may take the weapon out of hand. It depends on
    // drawsWeaponAgain alone, not on holstersWeapon.
    if (meleeWeapons && wanted.drawsWeaponAgain) meleeWeapons->noteDrawnWeapon(), restoresMeleeWeapon_ = true;
    if (grabber) grabber->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
}

void borrowedPlayer::holdScreen(const options& wanted) {
    using held = menuPause::held;
    holdWanted<menuPause, held>(*pauseManager, borrower_,
            {{held::dynamicElements, wanted.hidesDynamicElements}, {held::touchZones, wanted.hidesTouchZones},
                    {held::touchControls, wanted.hidesTouchControls}, {held::HUD, wanted.hidesAllHUD},
                    {held::secondaryHUD, wanted.hidesSecondaryHUD && !wanted.hidesAllHUD}, {held::vehicleHUD, wanted.hidesVehicleHUD},
                    {held::cursor, wanted.showsCursor}, {held::device, wanted.countsAsMenu}, {held::subMenu, wanted.countsAsMenu},
                    {held::pauseKey, wanted.blocksPauseKey}});
    const auto& pointer = pauseManager->mouseCursorControllerManager;
    // A wanted speed of 0 changes nothing. If the pointer runs at 5 and 2 is wanted, 5 goes into
    // previousCursorSpeed_ and release hands it back.
    if (wanted.showsCursor && pointer && wanted.cursorSpeed > 0)
        previousCursorSpeed_ = std::exchange(pointer->cursorSpeedOnGame, wanted.cursorSpeed);
}

// Both holds are taken or lifted under borrower_, so release has to call this before it clears
// that field.
void borrowedPlayer::setInputBlocked(bool state) {
    using held = playerInputManager::held;
    if (input)
        for (const held what : {held::avoidInputActive, held::inputPausedForExternalComponents}) input->hold(what, borrower_, state);
}

void borrowedPlayer::release() {
    if (!borrower_) return;
    setInputBlocked(false);
    // From here on isBorrowed is false, while the local copy still names whose holds are to end.
    const auto borrower = std::exchange(borrower_, nullptr);
    if (const auto flashlightCopy = std::exchange(cameraFlashlight_, nullptr)) world().destroy(flashlightCopy);
    if (const auto weaponsCamera = std::exchange(hiddenWeaponsCamera_, nullptr)) weaponsCamera->setActive(true);
    // Only objects still on the body's layer go back; one that has been moved to another layer
    // meanwhile keeps that.
    for (const auto& [object, layer] : std::exchange(previousLayers_, {}))
        if (object && camera && object->layer() == camera->layerOfOwnBody) object->setLayer(layer);
    if (controller) controller->letGoAll(borrower);
    if (weapons) weapons->setUsingDeviceState(false);
    // Comes after letGoAll, which may have ended the lowered hold, so that the reticle follows the
    // weapon's present position.
    if (std::exchange(weaponLowered_, false)) updateGrabReticle();
    const bool isAlive = controller && !controller->isPlayerDead();
    // The flag is cleared even if the player is dead or already armed, so a later release does not
    // draw a weapon for this loan.
    if (std::exchange(restoresWeapon_, false) && isAlive && weapons && !weapons->isUsingWeapons()) weapons->checkIfDrawSingleOrDualWeapon();
    if (std::exchange(restoresMeleeWeapon_, false) && isAlive && meleeWeapons) meleeWeapons->drawNotedWeapon();
    if (!pauseManager) return;
    if (const float speed = std::exchange(previousCursorSpeed_, 0.f); speed > 0)
        pauseManager->setMouseCursorControllerSpeedOnGameValue(speed);
    pauseManager->letGoAll(borrower);
}

// Works without a loan, too, but then release returns at once and only a call with false raises
// the weapon again.
void borrowedPlayer::setWeaponLowered(bool state, const ref<component>& borrower) {
    weaponLowered_ = state;
    if (controller) controller->hold({playerController::held::weaponLowered}, borrower, state);
    updateGrabReticle();
}

void borrowedPlayer::updateGrabReticle() const {
    if (grabber) grabber->enableOrDisableGeneralCursorFromExternalComponent(!weapons || !weapons->isCarryWeaponInLowerPositionActive());
}

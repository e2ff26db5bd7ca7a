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

void borrowedPlayer::know(const ref<sceneObject>& who) {
    if (isTaken() && player == who) return;
    giveBack();
    player = who;
    controller = partOf(who, &playerComponentsManager::mainPlayerController);
    camera = partOf(who, &playerComponentsManager::mainPlayerCamera);
    head = partOf(who, &playerComponentsManager::mainHeadBob);
    eyes = partOf(who, &playerComponentsManager::mainHeadTrack);
    menus = partOf(who, &playerComponentsManager::mainPauseManager);
    keys = partOf(who, &playerComponentsManager::mainPlayerInputManager);
    weapons = partOf(who, &playerComponentsManager::mainPlayerWeaponsManager);
    hands = partOf(who, &playerComponentsManager::mainGrabObjects);
    blades = partOf(who, &playerComponentsManager::mainMeleeWeaponsGrabbedManager);
    powers = partOf(who, &playerComponentsManager::mainOtherPowers);
}

/// Holds what is wanted of a list.
template <class Owner, class What> static void holdWanted(Owner& owner, const ref<component>& by, std::initializer_list<std::pair<What, bool>> list) {
    for (const auto& [what, wanted] : list) if (wanted) owner.hold(what, by);
}

void borrowedPlayer::take(const wishes& wanted, const ref<component>& by) {
    if (isTaken() || !controller) return;
    by_ = by;
    const auto torch = weapons && weapons->currentWeaponSystem ? weapons->currentWeaponSystem->object().get<flashlight>() : nullptr;
    const ref<sceneObject> lamp = torch && torch->isActivated ? torch->mainLight : nullptr;
    takeBody(wanted);
    if (wanted.freesHands) takeWeapon(wanted);
    if (lamp && !lamp->isActiveInScene() && camera && camera->getMainCamera()) shineAsBefore(lamp);
    if (wanted.closesAllKeys) closeKeys(true);
    if (menus) takeScreen(wanted);
}
void borrowedPlayer::takeBody(const wishes& wanted) {
    using held = playerController::held;
    if (wanted.stands) {
        if (const auto power = partOf(player, &playerComponentsManager::mainGravitySystem); power && wanted.usesThing && !wanted.isMenu) power->disableGravityPowerIfOnAir();
        if (head) head->stopAllHeadbobMovements();
        controller->hold({held::movement, held::look, held::headBob, held::footsteps, held::useIcon, wanted.usesThing ? held::usingDevice : held::busy}, by_);
    }
    if (wanted.restsKeys) controller->hold({held::actionKeys, held::cameraKeys, held::viewChange, held::wheel}, by_);
    holdWanted<playerController, held>(*controller, by_, {{held::headTracking, wanted.restsHead}, {held::ownBody, wanted.hidesBody}, {held::bodyShown, wanted.showsBody}});
    if (wanted.hidesBody) hideLoad();
}
/// The body is hidden with the lamp in its hand, or has put it away.
void borrowedPlayer::shineAsBefore(const ref<sceneObject>& lamp) {
    lampAtEyes_ = world().copy(lamp, &camera->getMainCamera()->object());
    lampAtEyes_->transform.setLocalPose({}, {});
    lampAtEyes_->setActive(true);
}
/// Where others share the screen, what it carries goes where its body is, which only its own view leaves out.
void borrowedPlayer::hideLoad() {
    const int own = camera ? camera->layerOfOwnBody : -1;
    const auto body = own >= 0 ? controller->getGravityCenter() : nullptr;
    if (!body) return;
    for (const auto& its : body->object().allBelow<renderer>(true)) {
        unseenLoad_.push_back({&its->object(), its->object().layer()});
        its->object().setLayer(own);
    }
}
void borrowedPlayer::takeWeapon(const wishes& wanted) {
    if (powers) {
        powers->letGo();
        powers->stopRun();
    }
    if (weapons) {
        weapons->setUsingDeviceState(true);
        const bool isMeant = !wanted.onlyInFirstPerson || controller->isPlayerOnFirstPerson(), isArmed = weapons->isUsingWeapons() || weapons->changingWeapon;
        const bool keeps = wanted.keepsWeapon && isMeant && isArmed;
        drawsWeapon_ = keeps && wanted.drawsWeaponAgain;
        if (keeps) wanted.atOnce ? weapons->checkIfDisableCurrentWeapon() : weapons->checkIfKeepSingleOrDualWeapon();
        if (wanted.hidesWeaponsCamera && weapons->carryingWeaponInFirstPerson && weapons->weaponsCamera) {
            hiddenWeaponsCamera_ = &weapons->weaponsCamera->object();
            hiddenWeaponsCamera_->setActive(false);
        }
    }
    if (blades && wanted.drawsWeaponAgain) blades->noteDrawnWeapon(), drawsBlade_ = true;
    if (hands) hands->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
}
void borrowedPlayer::takeScreen(const wishes& wanted) {
    using held = menuPause::held;
    holdWanted<menuPause, held>(*menus, by_, {
        {held::dynamicElements, wanted.hidesMarks}, {held::touchZones, wanted.hidesTouchZones}, {held::touchControls, wanted.hidesTouchControls},
        {held::HUD, wanted.hidesAllHUD}, {held::secondaryHUD, wanted.hidesSecondaryHUD && !wanted.hidesAllHUD}, {held::vehicleHUD, wanted.hidesVehicleHUD},
        {held::cursor, wanted.cursor}, {held::device, wanted.isMenu}, {held::subMenu, wanted.isMenu}, {held::pauseKey, wanted.closesPauseKey}});
    const auto& pointer = menus->mouseCursorControllerManager;
    if (wanted.cursor && pointer && wanted.cursorSpeed > 0) cursorSpeed_ = std::exchange(pointer->cursorSpeedOnGame, wanted.cursorSpeed);
}
void borrowedPlayer::closeKeys(bool state) {
    using held = playerInputManager::held;
    if (keys) for (const held what : {held::avoidInputActive, held::inputPausedForExternalComponents}) keys->hold(what, by_, state);
}

void borrowedPlayer::giveBack() {
    if (!by_) return;
    closeKeys(false);
    const auto by = std::exchange(by_, nullptr);
    if (const auto lamp = std::exchange(lampAtEyes_, nullptr)) world().destroy(lamp);
    if (const auto eye = std::exchange(hiddenWeaponsCamera_, nullptr)) eye->setActive(true);
    for (const auto& [thing, layer] : std::exchange(unseenLoad_, {})) if (thing && camera && thing->layer() == camera->layerOfOwnBody) thing->setLayer(layer);
    if (controller) controller->letGoAll(by);
    if (weapons) weapons->setUsingDeviceState(false);
    if (std::exchange(weaponLowered_, false)) showGrabCursorUnlessLowered();
    const bool isAlive = controller && !controller->isPlayerDead();
    if (std::exchange(drawsWeapon_, false) && isAlive && weapons && !weapons->isUsingWeapons()) weapons->checkIfDrawSingleOrDualWeapon();
    if (std::exchange(drawsBlade_, false) && isAlive && blades) blades->drawNotedWeapon();
    if (!menus) return;
    if (const float speed = std::exchange(cursorSpeed_, 0.f); speed > 0) menus->setMouseCursorControllerSpeedOnGameValue(speed);
    menus->letGoAll(by);
}
void borrowedPlayer::lowerWeapon(bool state, const ref<component>& by) {
    weaponLowered_ = state;
    if (controller) controller->hold({playerController::held::weaponLowered}, by, state);
    showGrabCursorUnlessLowered();
}
void borrowedPlayer::showGrabCursorUnlessLowered() const {
    if (hands) hands->enableOrDisableGeneralCursorFromExternalComponent(!weapons || !weapons->isCarryWeaponInLowerPositionActive());
}

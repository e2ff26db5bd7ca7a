/*
 * Sets up the rig of a carried weapon, works out which places and hands count for the way it is
 * held, and passes state on to the firearm component. Set-up runs once and skips what needs
 * weaponSystemManager if that is still unset, so the references have to be there first. The state
 * setters tolerate a missing firearm component, while most of the plain queries dereference it.
 * The flags for one-handed use, shared by nearly all pose and hand lookups, decide between the
 * two-handed data and that of one hand.
 */
#include "weapons/manager/IKWeaponSystem.h"
#include "inventory/inventoryInfo.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/rules.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

static bool hasWrongPickup(const IKWeaponSystem& gun) {
    // Nothing to compare is no fault: without a template, a pickup, a firearm component or a
    // pickup name the answer is false.
    const auto pickup = gun.weaponTemplateModel ? gun.weaponTemplateModel->getBelow<weaponPickup>(true) : nullptr;
    return pickup && gun.weaponSystemManager && !pickup->weaponName.empty()
            && pickup->weaponName != gun.weaponSystemManager->weaponSettings.Name;
}

static const faults models[] = {
        {hasWrongPickup, "dropped, it is another weapon: its weaponTemplateModel needs a weaponPickup with its own name"}};

void IKWeaponsPosition::stopFollowingGrip() {
    // The follower is put on the grip before the hand is switched to it, or the hand would jump to
    // wherever the follower was left.
    if (waypointFollower && position) waypointFollower->setPose(position->position(), position->rotation());
    transformFollowByHand = waypointFollower;
}

void IKWeaponsPosition::followGrip() {
    // Brings the follower along to the grip, though the next line replaces it as the target.
    stopFollowingGrip();
    transformFollowByHand = position;
    // Both are set, so no gradual change of weight is left for the IK to make.
    HandIKWeight = targetValue = 1;
}

// Where its places and its hands stand

weaponPoses& IKWeaponSystem::poses(bool firstPerson) const {
    IKWeaponInfo& info = *viewInfo(firstPerson);
    // True while disablingDualWeapon is set, too, so the places of the one hand stay in force
    // until both flags are cleared.
    if (isUsingDualWeapon()) return dualInfoOf(info);
    return info;
}

// The hands come from the third-person data in either view. A weapon wielded in one hand but not
// as one of a pair still gets the full two-handed list.
std::vector<shared<IKWeaponsPosition>> IKWeaponSystem::activeHands() const {
    const auto& all = thirdPersonWeaponInfo->handsInfo;
    if (!isOneOfPair()) return all;
    const auto& pairHands = dualInfoOf(*thirdPersonWeaponInfo).handsInfo;
    // One of a pair has one hand at most; the check keeps front() off an empty list.
    return pairHands.empty() ? pairHands : std::vector{pairHands.front()};
}

std::vector<shared<IKWeaponsPosition>> IKWeaponSystem::drawingHands() const {
    auto drawing = activeHands();
    // Erases from a copy, so the rig keeps its hands. The single hand of a pair is not filtered:
    // it draws the weapon whatever its usedToDrawWeapon says.
    if (!isOneOfPair()) std::erase_if(drawing, [](const auto& hand) { return !hand->usedToDrawWeapon; });
    return drawing;
}

bool IKWeaponSystem::drawsWithRightHand() const {
    for (const auto& hand : drawingHands())
        if (hand->isRight()) return true;
    return false;
}

ref<transform> IKWeaponSystem::carryPosition(bool firstPerson) const {
    const weaponPoses& viewPoses = poses(firstPerson);
    // A crouch changes the place only in first person, and only if one is set for it; otherwise it
    // is the walking one.
    return firstPerson && crouchingActive && viewPoses.crouchPosition ? viewPoses.crouchPosition : viewPoses.walkPosition;
}

// Set-up

void IKWeaponSystem::created() { initializeComponents(); }

void IKWeaponSystem::initializeComponents() {
    // The flag is set before the work starts, so a second call, from created() or elsewhere,
    // returns at once.
    if (std::exchange(componentsInitialized, true)) return;
    defaultWeaponState = std::make_shared<inventoryInfo>();
    // Taken at set-up, so that it holds the firearm's state from before anyone has used it.
    if (weaponSystemManager) writeWeaponState(*defaultWeaponState);
    if (weaponSystemManager && weaponSystemManager->weaponSettings.weaponMesh)
        mainWeaponMeshTransform = &weaponSystemManager->weaponSettings.weaponMesh->transform;
    if (weaponSceneObject) weaponTransform = &weaponSceneObject->transform;
    thirdPersonWeaponInfo->weapon = firstPersonWeaponInfo->weapon = weaponSceneObject;
    currentHeadLookTarget =
            thirdPersonWeaponInfo->useWeaponRotationPoint ? thirdPersonWeaponInfo->weaponRotationPointHeadLookTarget : headLookTarget;
    setCurrentSwayInfo(true);
    activateWeaponUpdate();
}

void IKWeaponSystem::switchedOff() {
    // The weapon is settled at its target first, as its update is stopped next.
    snapToTarget();
    stopActivateWeaponUpdate();
    if (world().isClearing() || editingAttachments) return;
    for (const bool firstPerson : {false, true}) snapLeftHand(firstPerson);  // it may have been on its way back
}

void IKWeaponSystem::setWeaponSystemManager() {
    // A missing scene object or player leaves the reference concerned as it was.
    if (weaponSceneObject) weaponSystemManager = weaponSceneObject->get<playerWeaponSystem>();
    if (player) weaponsManager = player->get<playerWeaponsManager>();
}

void IKWeaponSystem::setHandTransform(ref<transform> rightHand, ref<transform> leftHand) {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    for (const auto& hand : info.handsInfo) hand->handTransform = hand->isRight() ? rightHand : leftHand;
    // The lists for one hand go by side, not by limb, and only their first entry is filled, the
    // one that activeHands() returns.
    if (!info.rightHandDualWeaopnInfo.handsInfo.empty()) info.rightHandDualWeaopnInfo.handsInfo.front()->handTransform = rightHand;
    if (!info.leftHandDualWeaponInfo.handsInfo.empty()) info.leftHandDualWeaponInfo.handsInfo.front()->handTransform = leftHand;
}

void IKWeaponSystem::attachHolsterPositions(ref<transform> parent) {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    for (const auto& holster : {info.keepPosition, info.rightHandDualWeaopnInfo.keepPosition, info.leftHandDualWeaponInfo.keepPosition})
        if (holster) holster->setParent(parent);
}

// Owned, selected, visible

void IKWeaponSystem::setWeaponEnabledState(bool state) {
    weaponEnabled = state;
    if (weaponSystemManager) weaponSystemManager->checkEventsOnWeaponActivatedOrDeactivated(state);
}

void IKWeaponSystem::setCurrentWeaponState(bool state) {
    currentWeapon = state;
    if (weaponSystemManager) weaponSystemManager->setCurrentWeaponState(state);
    if (state) return;
    // Marks when the weapon was given up, not when it was chosen: the early return above skips it
    // on selection.
    lastTimeWeaponActive.setToNow();
    IKPausedOnHandsActive = handsBusyWithAct = false;  // from now on it doesn't hear when the act ends
}

void IKWeaponSystem::enableOrDisableWeaponMesh(bool state) {
    if (mainWeaponMeshTransform) mainWeaponMeshTransform->object().setActive(state);
}

void IKWeaponSystem::setInitialWeaponState() {
    // This only hides. A weapon that is owned and may be seen on its holster keeps the visibility
    // it has.
    if (!weaponEnabled || hideWeaponIfKeptInThirdPerson) enableOrDisableWeaponMesh(false);
}

static void setArmsShown(const ref<sceneObject>& arms, bool state, playerWeaponsManager& weapons) {
    if (!arms) return;
    arms->setActive(state);
    if (state) weapons.setWeaponPartLayerFromCameraView(arms, true);
}

void IKWeaponSystem::enableOrDisableFirstPersonArms(bool state) {
    // Comes before the check for firstPersonArms, so the separate arms of a pair are switched even
    // if there are no two-handed ones.
    enableOrDisableFirstPersonArmsDualWeapons(state && isUsingDualWeapon());
    if (!firstPersonArms) return;
    const bool shown = state && !isUsingDualWeapon();
    // Either the whole object is switched, or it stays active and only its meshes are.
    if (!disableOnlyFirstPersonArmsMesh) return setArmsShown(firstPersonArms, shown, *weaponsManager);
    if (firstPersonArmsMesh) firstPersonArmsMesh->setEnabled(shown);
    for (const auto& mesh : extraFirstPersonArmsMeshes) mesh->setEnabled(shown);
}

void IKWeaponSystem::enableOrDisableFirstPersonArmsDualWeapons(bool state) {
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    // Both sides are set on each call, so a change of hand hides the other arm: with state and
    // usingRightHandDualWeapon true, the right one shows and the left one goes.
    setArmsShown(info.rightHandDualWeaopnInfo.firstPersonHandMesh, state && usingRightHandDualWeapon, *weaponsManager);
    setArmsShown(info.leftHandDualWeaponInfo.firstPersonHandMesh, state && !usingRightHandDualWeapon, *weaponsManager);
}

// What the firearm knows

std::string IKWeaponSystem::getAmmoText() { return weaponSystemManager->getCurrentAmmoText(); }

void IKWeaponSystem::checkSniperSightUsedOnWeapon(bool state) { weaponsManager->checkSniperSightUsedOnWeapon(state); }

std::string IKWeaponSystem::getWeaponSystemName() { return weaponSystemManager->getWeaponSystemName(); }

std::string IKWeaponSystem::getWeaponSystemAmmoName() { return weaponSystemManager->getWeaponSystemAmmoName(); }

int IKWeaponSystem::getWeaponSystemKeyNumber() { return weaponSystemManager->getWeaponNumberKey(); }

int IKWeaponSystem::getProjectilesInMagazine() { return weaponSystemManager->getProjectilesInMagazine(); }

bool IKWeaponSystem::isCurrentMagazineEmpty() { return weaponSystemManager->isCurrentMagazineEmpty(); }

bool IKWeaponSystem::isRemainAmmoEmpty() { return weaponSystemManager->isRemainAmmoEmpty(); }

bool IKWeaponSystem::isUseRemainAmmoFromInventoryActive() { return weaponSystemManager->isUseRemainAmmoFromInventoryActive(); }

void IKWeaponSystem::setRemainAmmoAmount(int newRemainAmmoAmount) { weaponSystemManager->setRemainAmmoAmount(newRemainAmmoAmount); }

void IKWeaponSystem::setInitialProjectilesInMagazine(int newProjectilesInMagazine) {
    weaponSystemManager->setInitialProjectilesInMagazine(newProjectilesInMagazine);
}

// Blocks only if all three hold: a surface is detected, there is a firearm component, and it is
// aimed in third person. Before a wall in first person this still returns true.
bool IKWeaponSystem::weaponCanFire() { return !surfaceDetected || !weaponSystemManager || !weaponSystemManager->aimingInThirdPerson; }

bool IKWeaponSystem::weaponUseJumpPositions() { return viewInfo(inFirstPerson)->useJumpPositions; }

bool IKWeaponSystem::isUseReticleEnabled() {
    const weaponInfo& s = weaponSystemManager->weaponSettings;
    // inFirstPerson tells where the weapon hangs, which can lag behind the camera during a change
    // of view.
    return inFirstPerson ? s.useReticleFirstPerson : s.useReticleThirdPerson;
}

bool IKWeaponSystem::isUseReticleOnAimingEnabled() {
    const weaponInfo& s = weaponSystemManager->weaponSettings;
    return inFirstPerson ? s.useAimReticleFirstPerson : s.useAimReticleThirdPerson;
}

// In one hand

void IKWeaponSystem::setUsingDualWeaponState(bool state) {
    // Passing false does not clear disablingDualWeapon, so isUsingDualWeapon() can stay true
    // afterwards.
    usingDualWeapon = state;
    if (weaponSystemManager) weaponSystemManager->setUsingDualWeaponState(state);
}

void IKWeaponSystem::setUsingRightHandDualWeaponState(bool state) {
    // This picks the set of one-handed places, so a change during one-handed use redirects the
    // pose lookups at once.
    usingRightHandDualWeapon = state;
    if (weaponSystemManager) weaponSystemManager->setUsingRightHandDualWeaponState(state);
}

void IKWeaponSystem::setWeaponConfiguredAsDualWepaonState(bool state, const std::string& newWeaponName) {
    weaponConfiguredAsDualWeapon = state;
    // Stored whatever the state is, so a caller that passes false has to pass an empty name as
    // well to drop the link.
    linkedDualWeaponName = newWeaponName;
}

// The weapons that a character could have, found by name, and the places on the body that they share.
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "platform/animation/animator.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/weaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"
#include "weapons/thrown/launchTrayectory.h"

using pocket = playerWeaponsManagerSettings::weaponPocket;
using subPocket = playerWeaponsManagerSettings::weaponListOnPocket;

// Compares with getWeaponSystemName, not with the name of the scene object. The first match wins,
// and -1 means that there is none, so callers must test the result before using it as an index.
int playerWeaponsManager::getWeaponIndexByName(const std::string& weaponName) {
    for (std::size_t i = 0; i < weaponsList.size(); ++i)
        if (weaponsList[i]->getWeaponSystemName() == weaponName) return static_cast<int>(i);
    return -1;
}

ref<IKWeaponSystem> playerWeaponsManager::getIKWeaponSystem(const std::string& weaponName) {
    const int index = getWeaponIndexByName(weaponName);
    return index < 0 ? nullptr : weaponsList[index];
}

ref<playerWeaponSystem> playerWeaponsManager::getWeaponSystemByName(const std::string& weaponName) {
    const auto weapon = getIKWeaponSystem(weaponName);
    return weapon ? weapon->weaponSystemManager : nullptr;
}

// Looks past a disabled weapon to a later enabled one of the same name, which a lookup through
// getWeaponIndexByName would not do.
bool playerWeaponsManager::checkIfWeaponIsAvailable(const std::string& weaponName) {
    return std::any_of(weaponsList.begin(), weaponsList.end(),
            [&](const auto& weapon) { return weapon->weaponEnabled && weapon->getWeaponSystemName() == weaponName; });
}

// Made while the game runs

void playerWeaponsManager::instantiateWeaponInRunTime(const std::string& weaponName) {
    if (!useUsableWeaponTemplateInfoList || checkIfWeaponExists(weaponName)) return;
    // The last argument is false, so the new copy joins the list disabled and has to be enabled
    // separately.
    if (const auto entry = firstNamed(usableWeaponTemplateInfoList, weaponName))
        addWeaponToListInRunTime(entry->usableWeaponTemplate, false, true, false);
}

// Serves two cases. Without addingOnRunTime it registers an object that is already in the scene,
// as setWeaponList does; with it, the object is a template to be copied first. Nothing here looks
// for duplicates, so callers clear the list or check the name beforehand.
void playerWeaponsManager::addWeaponToListInRunTime(ref<sceneObject> weaponObject, bool showDebugInfo, bool addingOnRunTime,
        bool weaponEnabledState) {
    if (addingOnRunTime) {
        const std::string templateName = weaponObject->name;
        weaponObject = world().copy(weaponObject, object().transform.position(), object().transform.rotation(),
                weaponsParent ? &weaponsParent->object() : &object());
        weaponObject->name = templateName;  // the inventory knows it by that
    }
    const ref<IKWeaponSystem> weapon = weaponObject->get<IKWeaponSystem>();
    if (!weapon || !weapon->weaponSceneObject) return;
    // Has to run before weaponSystemManager is used below, because setUpWeapon is where
    // setWeaponSystemManager gets called.
    inner->setUpWeapon(*weapon);
    const playerWeaponSystem& gun = *weapon->weaponSystemManager;
    if (showDebugInfo || showDebugLog)
        logInformation("Weapon " + gun.weaponSettings.Name + " hangs on "
                + (gun.getWeaponsParent() ? gun.getWeaponsParent()->object().name : "nothing"));
    weaponsList.push_back(weapon);
    // A weapon already in the scene is finished here. What follows enables, places and initializes
    // a fresh copy.
    if (!addingOnRunTime) return;

    weapon->setWeaponEnabledState(weaponEnabledState);
    // Works because the copy took its template's name above: the pocket entry of that name is
    // swapped for the copy.
    addWeaponToPocketByTemplate(weaponObject->name, weaponObject);
    transform& rig = weaponObject->transform;
    if (thirdPersonParent) {  // its holster needs it there
        rig.setParent(thirdPersonParent);
        rig.setLocalPose(originalWeaponsPositionThirdPerson, originalWeaponsRotationThirdPerson);
    }
    // Both parts initialize while the weapon still has its third person pose, so the move to
    // weaponsParent must stay below them.
    weapon->initializeComponents();
    weapon->weaponSystemManager->initializeComponents();
    if (weaponsParent) rig.setParent(weaponsParent);
    rig.setLocalPose({}, {});
    inner->setUpForView(*weapon, isFirstPersonActive(), true);
}

/// It learns whose it is, and whose hands hold it.
void playerWeaponsManager::internals::setUpWeapon(IKWeaponSystem& weapon) {
    // Comes first because the default parent and the animator handed to the gun below are found by
    // this call.
    manager.getAnimatorElements();
    const ref<playerWeaponSystem> gun = weapon.weaponSceneObject->get<playerWeaponSystem>();
    weapon.player = &manager.object();
    gun->setCharacter(&manager.object(), manager.playerCameraManager ? &manager.playerCameraManager->object() : nullptr);
    weapon.setHandTransform(manager.rightHandTransform, manager.leftHandTransform);
    // Only a gun without a parent gets the default one, so a parent chosen earlier is kept.
    if (!gun->getWeaponsParent()) gun->setWeaponParent(manager.temporalWeaponsParent, manager.mainCharacterAnimator);
    weapon.setWeaponSystemManager();
    weapon.checkWeaponBuilder();
    gun->getWeaponComponents();
    if (const auto trajectory = weapon.object().getBelow<launchTrayectory>(true)) {
        trajectory->character = &manager.object().transform;
        trajectory->mainCameraTransform = manager.mainCameraTransform;
    }
    for (const auto& mounted : weapon.object().allBelow<weaponSystem>(true)) mounted->getWeaponComponents(&manager);
    weapon.setWeaponAttachmentSystem(weapon.object().getBelow<weaponAttachmentSystem>(true));
}

void playerWeaponsManager::getAnimatorElements() {
    // The flag is set before the search, so the search runs once even if no animator was found. A
    // later call will not look again while the flag stays true.
    if (std::exchange(animatorInfoAssigned, true)) return;
    mainCharacterAnimator = object().getBelow<animator>(true);
    if (!mainCharacterAnimator) return;
    const auto bone = [&](bodyBone which) { return mainCharacterAnimator->bone(which); };
    chest = bone(bodyBone::chest);
    spine = bone(bodyBone::spine);
    temporalWeaponsParent = chest;
    // Without a chest bone the parent is found by climbing from the head. In a chain spine, A,
    // neck, head, two steps up give A, which sits on the spine and is kept. In spine, A, B, neck,
    // head they give B, whose parent is not the spine, so one more step gives A.
    if (const auto head = bone(bodyBone::head); !chest && head && head->parent()) {
        temporalWeaponsParent = head->parent()->parent();
        if (temporalWeaponsParent && temporalWeaponsParent->parent() != spine) temporalWeaponsParent = temporalWeaponsParent->parent();
    }
}

// Places on the body: a character has one weapon of each

shared<subPocket> playerWeaponsManager::internals::subPocketOf(const IKWeaponSystem& weapon) const {
    // Matches by scene object, not by name. The first pocket with a match ends the search, but
    // inside that pocket the last matching group is the one returned.
    for (const auto& bodyPocket : manager.weaponPocketList) {
        shared<subPocket> found;
        for (const auto& weaponGroup : bodyPocket->weaponOnPocketList)
            if (std::find(weaponGroup->weaponList.begin(), weaponGroup->weaponList.end(), ref<sceneObject>(&weapon.object()))
                    != weaponGroup->weaponList.end())
                found = weaponGroup;
        if (found) return found;
    }
    return nullptr;
}

bool playerWeaponsManager::checkIfWeaponIsOnSamePocket(const std::string& firstWeaponName, const std::string& secondWeaponName) {
    const auto first = getIKWeaponSystem(firstWeaponName), second = getIKWeaponSystem(secondWeaponName);
    if (!first || !second) return false;
    const auto firstSubPocket = inner->subPocketOf(*first);
    // Compares the group objects themselves, so two groups with equal names still differ, as do
    // two groups of one pocket. A weapon that is in no group gives false, even against itself.
    return firstSubPocket && firstSubPocket == inner->subPocketOf(*second);
}

void playerWeaponsManager::addWeaponToPocketByTemplate(const std::string& newWeaponName, ref<sceneObject> newWeaponObject) {
    for (const auto& bodyPocket : weaponPocketList)
        for (const auto& weaponGroup : bodyPocket->weaponOnPocketList)
            for (auto& entry : weaponGroup->weaponList) {
                // Empty entries can occur in these lists, so that test must come before the name
                // is read.
                if (!entry || entry->name != newWeaponName) continue;
                // entry is a reference, so the weapon takes over the same position in its group.
                // Only the first match is replaced.
                entry = newWeaponObject;
                return;
            }
}

// The two names are looked up differently: weaponToGetPocket must be the name of a scene object in
// a pocket, while newWeaponName must be a weapon system name in weaponsList. If either is not
// found, a warning is logged and the pockets stay unchanged.
void playerWeaponsManager::addWeaponToSamePocket(const std::string& newWeaponName, const std::string& weaponToGetPocket) {
    logInformation("Adding weapon  " + newWeaponName + " to same pocket as " + weaponToGetPocket);
    shared<subPocket> found;
    for (const auto& bodyPocket : weaponPocketList) {
        for (const auto& weaponGroup : bodyPocket->weaponOnPocketList)
            if (std::any_of(weaponGroup->weaponList.begin(), weaponGroup->weaponList.end(),
                        [&](const auto& entry) { return entry && entry->name == weaponToGetPocket; }))
                found = weaponGroup;
        if (found) break;
    }
    const auto weapon = getIKWeaponSystem(newWeaponName);
    if (!found) logWarning("WARNING: Pocket of weapon " + weaponToGetPocket + " hasn't been found");
    else if (!weapon) logWarning("WARNING: Weapon " + newWeaponName + " not found on weapon list");
    else {
        found->weaponList.push_back(&weapon->object());
        logInformation("Weapon " + newWeaponName + " added to pocket " + found->Name);
    }
}

// For tools

void playerWeaponsManager::setWeaponList() {
    // The list is emptied first because addWeaponToListInRunTime only appends, so rebuilding would
    // otherwise list the weapons twice.
    weaponsList.clear();
    logInformation("SETTING WEAPONS INFO");
    for (const auto& weapon : object().allBelow<IKWeaponSystem>(false)) addWeaponToListInRunTime(&weapon->object(), true, false, false);
    getAvailableWeaponListString();
    removeAllNullWeaponsFromPocketList();
}

void playerWeaponsManager::addPocket() { weaponPocketList.push_back(std::make_shared<pocket>(pocket{"New Pocket", {}, {}})); }

void playerWeaponsManager::addSubPocket(int index) {
    weaponPocketList.at(index)->weaponOnPocketList.push_back(std::make_shared<subPocket>(subPocket{"New Subpocket", {}}));
}

void playerWeaponsManager::removePocket(int index) {
    // A copy of the pointer is needed here. A reference into the vector would change its meaning
    // while std::erase shifts the elements.
    const auto removed = weaponPocketList.at(index);
    std::erase(weaponPocketList, removed);
}

void playerWeaponsManager::removeSubPocket(int pocketIndex, int subPocketIndex) {
    auto& list = weaponPocketList.at(pocketIndex)->weaponOnPocketList;
    // at() checks the pocket index above, but the iterator made here is not checked, so
    // subPocketIndex must be a valid position.
    list.erase(list.begin() + subPocketIndex);
}

void playerWeaponsManager::removeWeaponFromSubPocket(int pocketIndex, int subPocketIndex, int weaponIndex) {
    auto& list = weaponPocketList.at(pocketIndex)->weaponOnPocketList.at(subPocketIndex)->weaponList;
    // As with removeSubPocket, the last index has to be valid, while the two outer ones are
    // checked by at().
    list.erase(list.begin() + weaponIndex);
}

// Hands f the lists by reference, so it can edit them in place. f must not add or remove pockets
// or groups, since the loops are still walking over them.
template <class F>
static void forEachWeaponList(const std::vector<shared<pocket>>& pockets, F&& f) {
    for (const auto& bodyPocket : pockets)
        for (const auto& weaponGroup : bodyPocket->weaponOnPocketList) f(weaponGroup->weaponList);
}

void playerWeaponsManager::removeAllWeaponsFromPocketList() {
    forEachWeaponList(weaponPocketList, [](auto& list) { list.clear(); });
}

// Groups that end up empty are kept, so their place in the pocket survives.
void playerWeaponsManager::removeAllNullWeaponsFromPocketList() {
    forEachWeaponList(weaponPocketList, [](auto& list) { std::erase_if(list, [](const auto& entry) { return !entry; }); });
}

void playerWeaponsManager::removeWeaponFromList(int weaponIndex) {
    // Kept in a local before the erase, because the pockets and the log message still need the
    // weapon. For an empty slot only the list entry goes and the logged name is blank.
    const ref<IKWeaponSystem> weapon = weaponsList.at(weaponIndex);
    weaponsList.erase(weaponsList.begin() + weaponIndex);
    if (weapon) forEachWeaponList(weaponPocketList, [&](auto& list) { std::erase(list, ref<sceneObject>(&weapon->object())); });
    logInformation("Weapon " + (weapon ? weapon->getWeaponSystemName() : "") + " removed from weapon list");
}

void playerWeaponsManager::clearWeaponList() {
    removeAllWeaponsFromPocketList();
    weaponsList.clear();
    // With no weapons left, the names come from the templates if useUsableWeaponTemplateInfoList
    // is on, and otherwise the list ends up empty.
    getAvailableWeaponListString();
}

void playerWeaponsManager::removeWeaponsFromPlayerBody() {
    removeAllWeaponsFromPocketList();
    // The exchange empties weaponsList before the first object is destroyed, so code that runs
    // during destruction does not find dying weapons in it.
    for (const auto& weapon : std::exchange(weaponsList, {})) world().destroyNow(&weapon->object());
}

void playerWeaponsManager::enableOrDisableWeaponSceneObjectList(bool state) {
    // Loops over a copy of the child list, so a change to the children during activation cannot
    // upset the loop.
    for (transform* weapon : std::vector(weaponsParent->children())) {
        logInformation(weapon->object().name);
        weapon->object().setActive(state);
    }
    setWeaponList();
}

void playerWeaponsManager::enableOrDisableWeaponsList(bool value) {
    for (const auto& weapon : weaponsList) weapon->setWeaponEnabledState(value);
    getAvailableWeaponListString();
}

void playerWeaponsManager::getAvailableWeaponListString() {
    avaliableWeaponList.clear();
    for (const auto& weapon : weaponsList)
        if (weapon->weaponEnabled) avaliableWeaponList.push_back(weapon->getWeaponSystemName());
    // Templates stand in only when no listed weapon is enabled. With three disabled weapons and
    // two templates, the result is the two template names.
    if (avaliableWeaponList.empty() && useUsableWeaponTemplateInfoList)
        for (const auto& entry : usableWeaponTemplateInfoList) avaliableWeaponList.push_back(entry->Name);
    logInformation(std::to_string(avaliableWeaponList.size()) + " weapons available to use");
    // The names have been rebuilt, so an old index could point at another weapon or past the end.
    weaponToStartIndex = 0;
}

// Unlike getAvailableWeaponListString, this includes disabled weapons and never falls back on
// templates. It also resets the start indexes of a pair.
void playerWeaponsManager::getWeaponListString() {
    avaliableWeaponList.clear();
    for (const auto& weapon : weaponsList) avaliableWeaponList.push_back(weapon->getWeaponSystemName());
    weaponToStartIndex = rightWeaponToStartIndex = leftWeaponToStartIndex = 0;
}

void playerWeaponsManager::instantiateUsableWeaponTemplateInfoListFromEditor() {
    // Runs only while weaponsList is empty, so the templates are not copied next to weapons that
    // are already listed.
    if (!useUsableWeaponTemplateInfoList || !weaponsList.empty()) return;
    for (const auto& entry : usableWeaponTemplateInfoList) {
        const auto weaponObject = world().copy(entry->usableWeaponTemplate, {}, {}, &weaponsParent->object());
        weaponObject->transform.setLocalPose({}, {});
        weaponObject->name = entry->usableWeaponTemplate->name;
    }
    setWeaponList();
    // Switched off only after setWeaponList, whose name list can still use the templates if no
    // copy is enabled. From then on instantiateWeaponInRunTime does nothing until the flag is set
    // again.
    useUsableWeaponTemplateInfoList = false;
}

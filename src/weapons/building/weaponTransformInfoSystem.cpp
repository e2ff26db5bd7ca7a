/*
 * Lists the transforms of a weapon by name, stores their local poses in a shared asset and sets
 * them again later. Lists are matched by name and the places in them by index, so both must stay
 * the same between copyTransformValuesToBuffer() and pasteTransformValuesToBuffer(). The asset
 * keeps the places of one weapon at a time, told by its ID. Apart from that, groups of places are
 * gathered below given parents and then raised together by an offset.
 */
#include "weapons/building/weaponTransformInfoSystem.h"
#include "blocks/named.h"
#include "weapons/building/objectTransformData.h"
#include "weapons/manager/IKWeaponSystem.h"

using transformList = std::vector<ref<transform>>;

// Goes depth first and puts each child in before its own children; raiseTransforms() relies on
// that order. An excepted transform is left out itself, but what lies below it is still listed.
static void addDescendants(transformList& list, const transform& parent, const transformList& except = {}) {
    for (transform* child : parent.children()) {
        if (std::find(except.begin(), except.end(), child) == except.end()) list.push_back(child);
        addDescendants(list, *child, except);
    }
}

static void fillWithDescendants(transformList& list, const transformList& parents) {
    list.clear();
    for (const auto& parent : parents) addDescendants(list, *parent, parents);
    for (const auto& place : list) logInformation(place->object().name);
}

/// Targets first, since a place moves along with the one above it.
static void raiseTransforms(const transformList& list, float amount) {
    // If a place is raised by 0.2 and its child at height 1.0 moves along to 1.2, reading the
    // child only then would send it to 1.4. Fixed targets also mean that a place listed twice is
    // raised once.
    std::vector<vector3> targetPositions;
    for (const auto& place : list) targetPositions.push_back(place->position() + vector3::up * amount);
    for (std::size_t i = 0; i < list.size(); ++i) list[i]->setPosition(targetPositions[i]);
}

// The lists

void weaponTransformInfoSystem::addNewList() {
    if (!newListToAddParent) return logWarning("WARNING: Please, configure a list name and set a parent to get it's child transform data.");
    if (newListToAddName.empty()) {
        newListToAddName = newListToAddParent->object().name;
        logInformation("No name for the list used, using the name of the parent, called " + newListToAddName);
    }
    // Names must be unique because stored lists are found by them. On a clash the parent and the
    // name stay in their fields, so only the name needs changing.
    if (firstNamed(weaponsTransformInfoList, newListToAddName))
        return logWarning("WARNING: A list called '" + newListToAddName
                + "' already exists! Configure a new list name and set a parent to get the child transform data.");
    const auto added = std::make_shared<weaponsTransformInfo>(weaponsTransformInfo{std::exchange(newListToAddName, {}), {}});
    // Takes everything below the parent but not the parent itself. Both input fields are empty
    // afterwards, ready for the next list.
    addDescendants(added->objectTransformInfoList, *std::exchange(newListToAddParent, nullptr));
    weaponsTransformInfoList.push_back(added);
}

void weaponTransformInfoSystem::addNewEmptyList() {
    // Give it a name of its own before copying: of two lists with one name, the later would
    // overwrite the stored places of the earlier.
    weaponsTransformInfoList.push_back(std::make_shared<weaponsTransformInfo>(weaponsTransformInfo{"New List", {}}));
}

// Stored and brought back

int weaponTransformInfoSystem::getListIndex(const std::string& listName) const {
    return indexNamed(mainWeaponTransformData->objectsTransformInfoList, listName);
}

void weaponTransformInfoSystem::cleanPositionsOnScriptable() {
    mainWeaponTransformData->weaponID = -1;
    mainWeaponTransformData->objectsTransformInfoList.clear();
}

void weaponTransformInfoSystem::copyTransformValuesToBuffer() {
    auto& stored = mainWeaponTransformData->objectsTransformInfoList;
    // If the asset held weapon 3 and this one is 5, the exchange returns 3 and the old lists go.
    // For the same weapon they stay and are refreshed by name.
    if (std::exchange(mainWeaponTransformData->weaponID, weaponID) != weaponID) stored.clear();
    for (const auto& list : weaponsTransformInfoList) {
        currentListName = list->Name;
        const int index = getListIndex(currentListName);
        const auto storedList =
                index < 0 ? std::make_shared<objectsTransformInfo>(objectsTransformInfo{currentListName, {}}) : stored[index];
        storedList->objectTransformInfoList.clear();
        for (const auto& place : list->objectTransformInfoList) {
            // An empty place gets a record too, with default values, so that the indices of the
            // stored list and the live one keep matching.
            storedList->objectTransformInfoList.push_back(std::make_shared<objectTransformInfo>());
            if (place) storedList->objectTransformInfoList.back()->copyFrom(*place);
        }
        if (index < 0) stored.push_back(storedList);
    }
}

/// A place that has gone since, or one that is new, changes nothing for the others.
void weaponTransformInfoSystem::pasteTransformValuesToBuffer() {
    if (weaponID != mainWeaponTransformData->weaponID)
        return logWarning(
                "WARNING: You are trying to use the stored positions from another weapon, make sure to make a note of the positions of this weapon before pasting the new values.");
    numberOfElements = 0;
    for (const auto& list : weaponsTransformInfoList) {
        currentListName = list->Name;
        const int index = getListIndex(currentListName);
        if (index < 0) continue;
        const auto& stored = mainWeaponTransformData->objectsTransformInfoList[index]->objectTransformInfoList;
        // The lists may have grown or shrunk since. With 5 stored and 4 live places, one of them
        // empty, 3 are set and numberOfElements ends at 3.
        const std::size_t count = std::min(stored.size(), list->objectTransformInfoList.size());
        for (std::size_t i = 0; i < count; ++i) {
            if (!list->objectTransformInfoList[i]) continue;
            stored[i]->applyTo(*list->objectTransformInfoList[i]);
            ++numberOfElements;
        }
    }
}

// Whole groups

void weaponTransformInfoSystem::getMainWeaponPositionChildsThirdPerson() {
    fillWithDescendants(mainWeaponPositionChildsThirdPerson, mainWeaponPositionsParentThirdPerson);
}

void weaponTransformInfoSystem::getMainWeaponPositionChildsFirstPerson() {
    fillWithDescendants(mainWeaponPositionChildsFirstPerson, mainWeaponPositionsParentFirstPerson);
}

void weaponTransformInfoSystem::setCurrentOffsetParentOnThirdPerson() {
    // The offset is added to where the places are now, so each call raises them further. The list
    // must have been filled by getMainWeaponPositionChildsThirdPerson() before.
    raiseTransforms(mainWeaponPositionChildsThirdPerson, currentOffsetParentThirdPerson);
}

void weaponTransformInfoSystem::setCurrentOffsetParentOnFirstPerson() {
    raiseTransforms(mainWeaponPositionChildsFirstPerson, currentOffsetParentFirstPerson);
}

void weaponTransformInfoSystem::adjustDrawKeepPositionToWeaponPosition() {
    // Uses the world pose, as the keep positions and the weapon may have different parents.
    if (const auto rig = object().get<IKWeaponSystem>())
        for (const auto& weaponInfo : {rig->thirdPersonWeaponInfo, rig->firstPersonWeaponInfo})
            weaponInfo->keepPosition->setPose(mainWeaponTransform->position(), mainWeaponTransform->rotation());
}

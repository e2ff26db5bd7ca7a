#include "inventory/pickups/chestSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/playForwardOrBack.h"
#include "core/MVX_Utils.h"
#include "core/mainManagerAdministrator.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"
#include "platform/scene/rules.h"
#include "world/map/mapObjectInformation.h"
#include "world/missions/objectiveEventSystem.h"

static const faults chests[] = {
        {[](const chestSystem&) { return !checkedScene::find<pickUpManager>() && !checkedScene::find<mainManagerAdministrator>(); },
                "stays empty: add { \"template\": \"managers/pickups\" }"},
        {[](const chestSystem& chest) {
            return findRandomLootFault(chest.randomContent, chest.chestPickUpList,
                    &chestSystem::chestPickUpElementInfo::chestPickUpTypeList);
        }},
};

static bool isItemStep(const shared<objectiveEventSystem::objectiveInfo>& step) { return step->Name.empty(); }

int chestSystem::firstItemStep() const {
    return static_cast<int>(std::ranges::find_if(memory->objectiveInfoList, isItemStep) - memory->objectiveInfoList.begin());
}

/// Adds a step without a name to the memory for each item, to mark it as taken. Loading needs them, also of an inactive chest.
void chestSystem::dataLoaded() {
    if (!memory) return;
    std::erase_if(memory->objectiveInfoList, isItemStep);  // of what its template holds
    for (const auto& group : chestPickUpList)
        for (const auto& entry : group->chestPickUpTypeList)
            for (int i = 0; i < maxCountOf(*entry); ++i) {
                const auto step = std::make_shared<objectiveEventSystem::objectiveInfo>();
                step->objectiveEnabled = false;
                memory->objectiveInfoList.push_back(step);
            }
}

void chestSystem::start() {
    ensureInitialized();
    if (isLocked && mainCollider) mainCollider->setEnabled(false);
}

void chestSystem::ensureInitialized() {
    if (const auto first = object().transform.child(0); !objectsParent && first) objectsParent = &first->object();
    assignMissing(object(), chestAnim, mainCollider, mapObjectInformationManager);
    if (managerPickUpList.empty()) getManagerPickUpList();
}

void chestSystem::getManagerPickUpList() {
    mainPickupManager = MVX_Utils::findOrCreateManager<pickUpManager>(mainPickupManagerName);
    if (mainPickupManager) managerPickUpList = mainPickupManager->mainPickUpList;
    resolveIndices(chestPickUpList, &chestPickUpElementInfo::chestPickUpTypeList, managerPickUpList);
}

void chestSystem::openOrCloseChest() {
    ensureInitialized();
    if (opened || refillRoutine.running() || (chestAnim && chestAnim->isPlaying(openAnimationName))) return;
    open();
    if (useEventOnOpenChest) eventOnOpenChest();
}

void chestSystem::openAsLeft() {
    ensureInitialized();
    if (!opened) open();
}

void chestSystem::open() {
    if (chestAnim) playForwardOrBack(*chestAnim, openAnimationName, true);
    opened = true;
    setUsable(false);
    fill();
}

int chestSystem::maxCountOf(const chestPickUpTypeElementInfo& entry) const {
    return randomContent ? toInt(entry.amountLimits.y) : entry.amount;
}

void chestSystem::fill() {
    std::vector<ref<sceneObject>> items;
    const bool isRestored = memory && memory->isObjectiveComplete();
    int nextStep = memory ? firstItemStep() : 0;
    for (const auto& group : chestPickUpList)
        for (const auto& entry : group->chestPickUpTypeList) {
            const ref<sceneObject> pickupTemplate = lootTemplate(managerPickUpList, group->typeIndex, entry->nameIndex);
            const int count = !pickupTemplate ? 0 : isRestored ? maxCountOf(*entry) : entry->rollCount(randomContent), firstStep = nextStep;
            if (memory) itemsByStep.resize(nextStep += maxCountOf(*entry));
            for (int i = 0; i < count; ++i) {
                if (isRestored && memory->objectiveInfoList[firstStep + i]->subObjectiveComplete) continue;
                const ref<sceneObject> spawned = world().copy(pickupTemplate, object().transform.position());
                if (const auto pickup = spawned->get<pickUpObject>()) pickup->amount = entry->rollStackSize(randomContent);
                spawned->transform.setLocalScale(vector3::one * pickUpScale);
                if (objectsParent) spawned->transform.setParent(&objectsParent->transform);
                const auto pickupTrigger = triggerSphereOf(*spawned);
                if (pickupTrigger && !enablePickupsTriggerAtStart) pickupTrigger->setEnabled(false);
                else if (pickupTrigger && setNewPickupTriggerRadius) pickupTrigger->setRadius(newPickupTriggerRadius);
                if (memory) itemsByStep[firstStep + i] = spawned;
                items.push_back(spawned);
            }
        }
    numberOfObjects = static_cast<int>(items.size());
    arrangeItems(items);
}

/// Row by row, to the back, then the next layer. Without a number of them, one row goes on without end.
void chestSystem::arrangeItems(const std::vector<ref<sceneObject>>& items) const {
    if (!placeWhereInstantiatePickUps) return;
    const transform& place = *placeWhereInstantiatePickUps;
    const int columns = roundToInt(amount.y), rows = roundToInt(amount.x);
    const vector3 origin = place.position() + place.right() * placeOffset.x + place.up() * placeOffset.y + place.forward() * placeOffset.z;
    int column = 0, row = 0, layer = 0;
    for (const auto& item : items) {
        item->transform.setPosition(origin + place.right() * (space.x * static_cast<float>(column))
                + place.up() * (space.y * static_cast<float>(layer)) - place.forward() * (space.z * static_cast<float>(row)));
        if (++column != columns) continue;
        column = 0;
        if (++row == rows) row = 0, ++layer;
    }
}

/// By somebody whose saved game has it.
static bool isOwnedBlade(const ref<sceneObject>& item) {
    return std::ranges::any_of(world().all<meleeWeaponsGrabbedManager>(), [&](const auto& its) {
        return std::ranges::any_of(its->meleeWeaponGrabbedInfoList, [&](const auto& owned) { return owned->weaponStored == item; });
    });
}

/// What is only carried, or lies beside the chest, is in it again.
void chestSystem::recordTaken() {
    for (int i = firstItemStep(); i < static_cast<int>(itemsByStep.size()); ++i) {
        const ref<sceneObject> item = itemsByStep[i];
        const bool isTaken = !item || (item->parent() != objectsParent && isOwnedBlade(item));
        if (isTaken != memory->objectiveInfoList[i]->subObjectiveComplete) memory->setStepComplete(i, isTaken);
    }
}

/// What comes out of somebody's pockets is another object than went in.
bool chestSystem::tryPutBack(const ref<sceneObject>& laidDown) {
    const auto infoOf = [](const ref<sceneObject>& thing) {
        const auto item = thing ? thing->getBelow<inventoryObject>(true) : nullptr;
        return item ? item->completeInfo() : std::make_shared<inventoryInfo>();
    };
    const auto pickup = laidDown->get<pickUpObject>();
    const std::string name = infoOf(laidDown)->Name;
    if (!opened || !memory || name.empty()) return false;
    int step = firstItemStep();
    for (const auto& group : chestPickUpList)
        for (const auto& entry : group->chestPickUpTypeList) {
            const auto its = infoOf(lootTemplate(managerPickUpList, group->typeIndex, entry->nameIndex));
            const bool isLikeIt = its->Name == name && (!pickup || std::max(pickup->amount, 1) >= entry->quantity * its->piecesPerBox());
            for (int i = 0; i < maxCountOf(*entry); ++i, ++step) {
                if (!isLikeIt || !memory->objectiveInfoList[step]->subObjectiveComplete) continue;
                itemsByStep[step] = laidDown;
                memory->setStepComplete(step, false);
                return true;
            }
        }
    return false;
}

void chestSystem::putBack(const ref<sceneObject>& laidDown) {
    for (const auto& chest : world().all<chestSystem>())
        if (chest->tryPutBack(laidDown)) return;
}

void chestSystem::frame() {
    if (opened && memory) recordTaken();
    if (!opened || !refillChestAfterDelay || (objectsParent && objectsParent->transform.childCount() > 0)) return;
    opened = false;
    refillRoutine = waitTimeOpened();
    if (useEventOnCloseChest) eventOnCloseChest();
}

routine chestSystem::waitTimeOpened() {
    co_await seconds(timeOpenedAfterEmpty);
    if (chestAnim) playForwardOrBack(*chestAnim, openAnimationName, false);
    const float length = chestAnim ? chestAnim->length(openAnimationName) : 0;
    co_await seconds(length + refilledTime);
    setUsable(true);
}

/// While it is inactive nothing waits: it comes back closed.
void chestSystem::switchedOff() {
    if (opened) return;
    object().setTag("device");
    if (!chestAnim || chestAnim->time(openAnimationName) <= 0) return;
    chestAnim->setSpeed(openAnimationName, -1);
    chestAnim->play(openAnimationName);
    chestAnim->setTime(openAnimationName, 0);
}

void chestSystem::setLockedState(bool state) {
    ensureInitialized();
    isLocked = state;
    if (mapObjectInformationManager) mapObjectInformationManager->addMapObject(state ? "Locked Chest" : "Chest");
    if (mainCollider) mainCollider->setEnabled(!state);
    if (state) return;
    refreshOccupants();
    if (!openWhenUnlocked) return;
    if (!useElectronicDeviceManager) return openOrCloseChest();
    if (!enter || opened) return;
    object().send("setCurrentUser", currentPlayer);  // the adapter wants to know who uses it
    object().send("activateDevice");
}

// Who stands before it

void chestSystem::updateCurrentPlayer() {
    zoneOccupants.removeInactive();
    const auto players = zoneOccupants.all();
    enter = !players.empty();
    currentPlayer = enter ? players.front() : nullptr;
    usingDevicesManager = partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem);
}

void chestSystem::refreshOccupants() {
    if (!mainCollider) return;
    zoneOccupants.clear();
    const bounds box = mainCollider->box();
    for (const auto& c : overlapBox(box.center, box.halfSize))
        if (c->object().hasTag("Player") && mainCollider->touches(c)) zoneOccupants.enter(c);
    updateCurrentPlayer();
}

/// An open chest must not be chosen before its contents, nor a locked one at all.
void chestSystem::setUsable(bool state) {
    object().setTag(state ? "device" : "Untagged");
    updateCurrentPlayer();
    if (state && isLocked) return;
    for (const auto& player : zoneOccupants.all())
        if (const auto user = partOf(player, &playerComponentsManager::mainUsingDevicesSystem); user && mainCollider)
            user->checkTriggerInfo(mainCollider, state);
}

void chestSystem::triggerEntered(ref<collider> c) {
    if (!c->object().hasTag("Player")) return;
    zoneOccupants.enter(c);
    updateCurrentPlayer();
}

void chestSystem::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) updateCurrentPlayer();
}

#include "world/missions/objectiveStationSystem.h"
#include "blocks/allWithInactive.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/interactiveDevice.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveStationUISystem.h"

void objectiveStationSystem::dataLoaded() {
    if (!objectiveInfoList.empty() || !missionsList.empty()) return;
    for (const auto& mission : object().allBelow<objectiveEventSystem>(true))
        objectiveInfoList.push_back(std::make_shared<objectiveInfo>(objectiveInfo{mission->generalObjectiveName, mission}));
}

/// It keeps its player while open.
void objectiveStationSystem::setCurrentPlayer(ref<sceneObject> player) {
    if (usingObjectiveStation) return;
    currentPlayer = player;
    mainPlayerComponentsManager = player ? player->get<playerComponentsManager>() : nullptr;
    if (mainPlayerComponentsManager) currentObjectiveStationUISystem = mainPlayerComponentsManager->mainObjectiveStationUISystem;
}

void objectiveStationSystem::activateObjectiveStation() {
    setMenuOpen(adapterInUse(object().get<electronicDevice>()).value_or(!usingObjectiveStation));
}

void objectiveStationSystem::setMenuOpen(bool state) {
    if (state == usingObjectiveStation) return;
    usingObjectiveStation = state;
    if (const auto controller = partOf(currentPlayer, &playerComponentsManager::mainPlayerController))
        controller->hold({playerController::held::usingDevice}, this, state);
    if (currentObjectiveStationUISystem) {
        if (state) currentObjectiveStationUISystem->setCurrentObjectiveStationSystem(this);
        currentObjectiveStationUISystem->openOrCloseObjectiveStationMenu(state);
    }
    if (!state) checkMissionsState();
}

void objectiveStationSystem::switchedOff() {
    if (!usingObjectiveStation || world().isClearing()) return;
    setDeviceUnused(&object());
    setMenuOpen(false);
}

void objectiveStationSystem::checkMissionsState() {
    const bool isFirstCheck = !std::exchange(firstTimeMissionsStateChecked, true);
    for (std::size_t i = 0; i < objectiveInfoList.size(); ++i) {
        const auto mission = objectiveInfoList[i]->mainObjectiveEventSystem;
        if (!mission) {
            logWarning(
                    "WARNING: There is a list of missions configured in this mission station but the element is empty or missing! Please make sure the mission system is configured properly.",
                    this);
            continue;
        }
        if (!mission->isObjectiveComplete() || !mission->isRewardsObtained()) return eventOnMissionAvailables();
        if (isFirstCheck) setCurrentCharacterObjectiveIndex(static_cast<int>(i) + 1);
    }
    eventOnAllMissionsComplete();
}

bool objectiveStationSystem::isThereMissionsAvailableOnStation(int indexMissionToCheck) const {
    return indexMissionToCheck >= currentCharacterObjectiveIndex && std::ranges::any_of(objectiveInfoList, [](const auto& info) {
        return info->mainObjectiveEventSystem && !info->mainObjectiveEventSystem->isObjectiveComplete();
    });
}

static ref<objectiveEventSystem> missionOf(const ref<sceneObject>& picked) {
    const auto parentMission = picked ? picked->getAbove<objectiveEventSystem>() : nullptr;
    return parentMission ? parentMission : picked ? picked->getBelow<objectiveEventSystem>(true) : nullptr;
}

/// What he has accepted stays until he is paid, and comes first in a loaded game.
void objectiveStationSystem::getActiveMissionsSystemInParent() {
    const auto isOver = [](const auto& info) {
        const auto& mission = info->mainObjectiveEventSystem;
        return !mission || !mission->isMissionAccepted() || mission->isRewardsObtained();
    };
    const auto offer = [this](const ref<objectiveEventSystem>& mission) {
        if (mission) objectiveInfoList.push_back(std::make_shared<objectiveInfo>(objectiveInfo{mission->generalObjectiveName, mission}));
    };
    std::erase_if(missionsList, [&](const ref<sceneObject>& missionObject) {
        const auto mission = missionOf(missionObject);
        const bool isAccepted = mission && mission->isMissionAccepted();
        if (isAccepted) offer(mission);
        return isAccepted;
    });
    std::erase_if(objectiveInfoList, isOver);
    const int maxCount = static_cast<int>(objectiveInfoList.size()) + maxDailyMissions;
    while (!missionsList.empty() && static_cast<int>(objectiveInfoList.size()) < maxCount) {
        const int index = randomIntBelow(0, static_cast<int>(missionsList.size()));
        offer(missionOf(missionsList[index]));
        missionsList.erase(missionsList.begin() + index);
    }
}

void objectiveStationSystem::getAllMissionsSystemOnLevel() {
    objectiveInfoList.clear();
    for (const auto& mission : allWithInactive<objectiveEventSystem>())
        objectiveInfoList.push_back(std::make_shared<objectiveInfo>(objectiveInfo{mission->generalObjectiveName, mission}));
}

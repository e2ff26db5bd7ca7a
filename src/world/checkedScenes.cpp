#include "core/gameManager.h"
#include "core/remoteEventSystem.h"
#include "platform/scene/checkedScenes.h"
#include "platform/scene/gameSettings.h"
#include "save/levelManagerIngame.h"
#include "world/dialog/dialogContentSystem.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/screenObjectivesSystem.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveStationSystem.h"
#include <map>
#include <set>

/// Where ways lead from each scene that was asked about.
static std::map<std::string, std::set<std::string>> goals;
static const checkedScenes ways([](const std::vector<sceneObject*>& all) -> std::string {
    const auto& scenes = assetNamed<gameSettings>("game.json")->scenes;
    auto& its = goals[checkedScenes::file];
    for (const sceneObject* o : all) for (const auto& way : o->allBelow<levelManagerIngame>(true))
        if (const auto to = static_cast<std::size_t>(way->sceneNumberToLoad); to < scenes.size()) its.insert(scenes[to]);
    return {};
});
/// Saved games would take one for the other, also where the player comes from one scene into the other.
/// `goesOn`: by which one sees that another scene takes it up on purpose.
template <class T> static std::string sameNumbers(const std::vector<sceneObject*>& all, int T::* scene, int T::* id, std::string T::* goesOn = nullptr) {
    struct owner { std::string path, name; };
    static std::map<std::string, std::map<std::pair<int, int>, owner>> knownIn;
    const std::string& here = checkedScenes::file;
    auto& known = knownIn[here] = {};
    for (const sceneObject* o : all) for (const auto& c : o->allBelow<T>(true)) {
        const std::pair numbers{(*c).*scene, (*c).*id};
        const std::string path = c->object().path(), name = goesOn ? (*c).*goesOn : std::string();
        for (const auto& [there, others] : knownIn) if (there == here || goals[here].contains(there) || goals[there].contains(here))
            if (const auto other = others.find(numbers); other != others.end() && (there == here || name.empty() || name != other->second.name))
                return path + " has the numbers of " + other->second.path + (there == here ? "" : " in " + there + ", where a way leads") + ": "
                    + std::to_string(numbers.first) + " and " + std::to_string(numbers.second);
        known.emplace(numbers, owner{path, name});
    }
    return {};
}
static const checkedScenes missions([](const std::vector<sceneObject*>& all) {
    return sameNumbers(all, &objectiveEventSystem::missionScene, &objectiveEventSystem::missionID, &objectiveEventSystem::generalObjectiveName);
});
static const checkedScenes forgotten([](const std::vector<sceneObject*>& all) -> std::string {
    const auto game = checkedScenes::find<gameManager>(all);
    if (!game || !game->loadEnabled) return {};
    std::set<const sceneObject*> known;
    for (const sceneObject* o : all) for (const auto& station : o->allBelow<objectiveStationSystem>(true)) {
        for (const auto& its : station->objectiveInfoList) if (its->mainObjectiveEventSystem) known.insert(&its->mainObjectiveEventSystem->object());
        for (const auto& drawn : station->missionsList) if (const auto mission = drawn ? drawn->getBelow<objectiveEventSystem>(true) : nullptr) known.insert(&mission->object());
    }
    for (const sceneObject* o : all) for (const auto& mission : o->allBelow<objectiveEventSystem>(true))
        if (mission->addObjectiveToPlayerLogSystem && !known.contains(&mission->object())) return mission->object().path() + ": no saved game knows this mission: it hangs below no objectiveStationSystem";
    return {};
});
static const checkedScenes conversations([](const std::vector<sceneObject*>& all) { return sameNumbers(all, &dialogContentSystem::dialogContentScene, &dialogContentSystem::dialogContentID); });
/// No line ends it, and the last one leads back. What can be answered once only comes to an end, and an event may lead away.
static bool isEndless(const std::shared_ptr<completeDialogInfo>& talk) {
    const auto& lines = talk->dialogInfoList;
    const auto mayBeGone = [](const auto& answer) { return answer->disableLineAfterSelect || answer->useStatToShowLine; };
    const auto ends = [&](const auto& line) {
        return line->isEndOfDialog || line->eventOnDialog.hasListener() || line->useEventToSendPlayer
            || (line->useNexLineButton ? line == lines.back() && !line->changeToDialogInfoID : std::ranges::all_of(line->dialogLineInfoList, mayBeGone));
    };
    return !lines.empty() && !talk->playDialogWithoutPausingPlayerActions && !talk->stopDialogIfPlayerDistanceTooFar && std::ranges::none_of(lines, ends);
}
/// An event of the speaker that takes whom he speaks to.
static bool isUnanswered(const dialogContentSystem& its) {
    const auto speaker = its.dialogOwner ? its.dialogOwner->get<remoteEventSystem>() : nullptr;
    const auto answers = [&](const std::string& name) {
        return speaker && std::ranges::any_of(speaker->eventInfoList, [&](const auto& event) { return event->Name == name && event->useSceneObjectOnEvent; });
    };
    return std::ranges::any_of(its.completeDialogInfoList, [&](const auto& talk) {
        return std::ranges::any_of(talk->dialogInfoList, [&](const auto& line) { return line->activateRemoteTriggerSystem && !answers(line->remoteTriggerName); });
    });
}
static const checkedParts talks[] = {
    {[](const dialogContentSystem& its) { return its.completeDialogInfoList.empty(); }, "has nothing to say: it has no completeDialogInfoList"},
    {[](const dialogContentSystem& its) { return std::ranges::any_of(its.completeDialogInfoList, isEndless); }, "nobody gets out of this talk: its last line needs \"isEndOfDialog\": true"},
    {isUnanswered, "a line has a remoteTriggerName that nobody answers: its dialogOwner needs a remoteEventSystem with that event, and \"useSceneObjectOnEvent\": true there"},
};
static const checkedParts calls[] = {
    {[](const externalDialogTriggerSystem& its) { return its.mainDialogContentSystem && !its.mainElectronicDevice; }, "begins no talk: its mainElectronicDevice, by which one speaks to him, is missing"},
};
/// Its kind of marker on the players' screens; none: it has no marker.
static std::string markerOf(const mapObjectInformation& its) { return its.disableWhenPlayerHasReached ? its.typeName : its.useCustomValues ? its.objectiveIconName : ""; }
static bool isUnmarked(const mapObjectInformation& its) {
    const auto screens = checkedScenes::find<screenObjectivesSystem>();
    return screens && !markerOf(its).empty() && std::ranges::none_of(screens->objectiveIconList, [&](const auto& kind) { return kind->name == markerOf(its); });
}
static const checkedParts places[] = {
    {[](const mapObjectInformation& its) { return its.activateAtStart && its.typeName.empty(); }, "it is on no map: say its typeName, or \"activateAtStart\": false if somebody else puts it there"},
    {isUnmarked, "nobody sees a marker: the screenObjectivesSystem has none of this kind in its objectiveIconList"},
};

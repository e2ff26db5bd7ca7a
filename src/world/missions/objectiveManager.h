/*
 * Declares the lookup from mission numbers to the missions of a scene, along with helpers that
 * place and number them. Everything rests on the station list: an empty list is gathered on
 * demand, while one that has entries is used as it stands, even if stations were added since.
 */
#pragma once
#include "platform/scene/component.h"

class objectiveEventSystem;
class objectiveStationSystem;

/// Finds the missions of a scene, by the stations that offer them.
class objectiveManager : public component {
public:
    int missionScene = 0;  ///< The scene's number, given to its missions.
    std::vector<ref<objectiveStationSystem>> objectiveStationSystemList;
    layerMask layerToPlaceObjects;
    ref<sceneObject> missionStationTemplate, missionSystemTemplate, emptyMissionStationTemplate, characterMissionSystemTemplate;
    std::string explanation;  ///< For tools.
    ref<objectiveStationSystem> currentObjectiveStationSystem;

    ref<objectiveEventSystem> getObjectiveEventSystem(int missionID, int missionSceneToSearch);
    // Does a step of a mission without a reference to it, only by the step's name and the
    // mission's number.
    void addSubObjectiveCompleteRemotely(const std::string& subObjectiveName, int missionID);
    // Replaces the whole list, including entries made by hand.
    void getAllStationSystemOnLevel();

    // For tools
    void getAllStationSystemOnLevelAndAssignInfoToAllMissions();

    void getAllStationSystemOnLevelByEditor() { getAllStationSystemOnLevel(); }

    // The next search or start gathers the stations again.
    void clearStationSystemList() { objectiveStationSystemList.clear(); }

    void instantiateMissionStation() { spawnTemplate(missionStationTemplate); }

    void instantiateMissionSystem() { spawnTemplate(missionSystemTemplate); }

    void instantiateEmptyMissionSystem() { spawnTemplate(emptyMissionStationTemplate); }

    void instantiateCharacterMissionSystem() { spawnTemplate(characterMissionSystemTemplate); }

protected:
    void start() override;

private:
    // Its body is in the source file, so it can only be used there.
    template <class F>
    ref<objectiveEventSystem> findMission(F matches);
    void spawnTemplate(const ref<sceneObject>& source);
};

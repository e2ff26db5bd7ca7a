#pragma once
#include "world/map/screenObjectivesSystem.h"

class camera;
class canvas;
class playerCamera;

/// The markers on one player's screen: over what is marked, or at the edge, turned toward it.
class playerScreenObjectivesSystem : public component {
public:
    using objectiveInfo = screenObjectivesSystem::objectiveInfo;
    bool showObjectivesActive = true, showObjectivesPaused = false;
    float iconOffset = 0;  ///< Of half the screen: how far out markers at the edge go.
    float minDifferenceToUpdateDistanceToObject = 0.4f;
    std::string mainManagerName = "Screen Objectives Manager";
    std::vector<shared<objectiveInfo>> objectiveList;
    ref<transform> objectiveIconParent, player;
    ref<camera> mainCamera;
    ref<screenObjectivesSystem> screenObjectivesManager;
    ref<playerCamera> mainPlayerCamera;
    ref<mapCreator> mapCreatorManager;

    // Told by the scene's markers
    void addElementToList(const objectiveInfo& newObjectiveToAdd, ref<sceneObject> screenIconTemplate, int objectID);
    void removeElementFromList(int objectID);

    void addElementToPlayerList(const objectiveMark&);  ///< This player marks something.
    bool objectAlreadyOnList(ref<sceneObject> objectToCheck) const;
    void removeElementFromListByPlayer(shared<objectiveInfo> objectiveListElement);  ///< He has reached it.
    void removeElementFromListByPlayer(ref<sceneObject> objectToCheck);  ///< He no longer marks it; others may, and a marker for all stays.

    void pauseOrResumeShowObjectives(bool state) { showObjectivesPaused = state, updateVisibility(); }  ///< True pauses.

    void setHiddenByMenus(bool state) { isHiddenByMenus = state, updateVisibility(); }  ///< A pause of its own.

    void setShowObjectivesActiveState(bool state) { showObjectivesActive = state, updateVisibility(); }

    void getMapCreatorManagerComponent();

protected:
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void step() override;
    void beforeDrawing() override;
    void removedFromScene() override;

private:
    void updateVisibility();
    void updateMarker(objectiveInfo&);
    void updateDistanceText(objectiveInfo&, float metres) const;
    ref<canvas> iconCanvas;
    bool isHiddenByMenus = false;
};

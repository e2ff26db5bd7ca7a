#pragma once
#include "platform/scene/component.h"

class mapCreator;
class material;
class playerScreenObjectivesSystem;
class uiRect;
class uiText;
struct objectiveMark;

/// On the pattern of a marker: its parts.
class objectiveIconInfo : public component {
public:
    ref<sceneObject> onScreenIcon, offScreenIcon;  ///< Over its thing; at the edge, turned toward it.
    ref<uiText> iconText;                          ///< How many metres away.
};

/// The markers on things, for all players of a scene. A thing has one marker; each player has a copy of it on the screen.
class screenObjectivesSystem : public component {
public:
    /// A kind of marker.
    struct objectiveIconElement {
        std::string name;
        ref<objectiveIconInfo> iconInfoElement;  ///< The pattern.
        bool changeObjectiveColors = true;       ///< It tints the marked thing …
        color objectiveColor;                    ///< … like this.
        float minDefaultDistance = 10;           ///< Whoever is that near has reached it, where the mark itself doesn't say.
    };

    /// A marker, here or a player's copy.
    struct objectiveInfo {
        std::string Name;
        ref<sceneObject> mapObject;
        ref<uiRect> iconTransform;  ///< These four: of copies.
        ref<sceneObject> onScreenIcon, offScreenIcon;
        ref<uiText> iconText;
        int ID = 0;
        bool useCloseDistance = false;
        float closeDistance = 0;
        bool showOffScreenIcon = false, showDistance = false, showDistanceOffScreen = false;
        float iconOffset = 0;
        bool showIconPaused = false;  ///< Hidden.
        float lastDistance = 0;       ///< As its text says.
        bool iconRemoved = false;     ///< It is about to go; colours fade back.
        std::vector<ref<material>> materials;
        std::vector<color> originalColor;  ///< Of the same.
        shared<objectiveIconElement> kind;
        bool isForAll = false;  ///< Players who come later get it, too.
    };

    bool showObjectivesActive = true;  ///< Otherwise nothing is marked.
    std::vector<shared<objectiveIconElement>> objectiveIconList;
    std::vector<shared<objectiveInfo>> objectiveList;
    std::vector<ref<playerScreenObjectivesSystem>> playerScreenObjectivesList;
    ref<mapCreator> mapCreatorManager;
    int currentID = 0;  ///< The next one to give away.

    void addNewPlayer(ref<playerScreenObjectivesSystem> newPlayer);
    void removePlayer(ref<playerScreenObjectivesSystem> playerToRemove);
    void addElementToScreenObjectiveList(const objectiveMark&);                                            ///< For every player.
    void addElementFromPlayerList(const objectiveMark&, ref<playerScreenObjectivesSystem> currentPlayer);  ///< Marked by one.
    bool isShown(int markerId) const;                                                                      ///< By any player.

    int getCurrentID() const { return currentID; }

    void increaseCurrentID() { ++currentID; }

    void removeElementFromList(shared<objectiveInfo> objectiveListElement);
    void removeSceneObjectFromList(ref<sceneObject> objectToSearch);
    void takeSceneObjectAway(ref<sceneObject> objectToSearch);  ///< The same, but nobody has reached it.
    void removeSceneObjectListFromList(const std::vector<ref<sceneObject>>& list);
    void removeElementFromObjectiveList(shared<objectiveInfo> objectiveListElement);
    void removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer);
    void checkObjectiveInfoOnMapSystem(shared<objectiveInfo> objectiveListElement);

    void changeObjectColors(shared<objectiveInfo> objectiveListElement, bool removeElement) {
        run(fadeColorsBack(objectiveListElement, removeElement));
    }

    void setScreenObjectiveVisibleState(bool state, ref<sceneObject> mapObject);  ///< True hides its marker.

protected:
    void created() override;

private:
    enum class endReason { reached, cancelled };
    shared<objectiveInfo> createMarker(const objectiveMark&);
    void addToPlayer(const objectiveInfo&, playerScreenObjectivesSystem& player) const;
    void removeMarker(shared<objectiveInfo>, endReason, bool hidesAtOnce);
    void finishOnMap(const objectiveInfo&, endReason);
    static void restoreColors(objectiveInfo&);
    routine fadeColorsBack(shared<objectiveInfo> marker, bool removeElement);
};

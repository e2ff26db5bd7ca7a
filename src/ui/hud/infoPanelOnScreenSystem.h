#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

/// A trigger that shows a hint to the players inside: over a thing, or at a fixed place of their screens.
class infoPanelOnScreenSystem : public component {
public:
    bool infoPanelEnabled = true;
    std::vector<std::string> tagsToCheck;         ///< Who gets it …
    layerMask layermaskToCheck = layerMask::all;  ///< … and on which layers.
    ref<transform> objectToFollow;                ///< By default its own.
    std::string panelName = "Default";            ///< One of the player's panels.
    std::string panelOnScreenText;                ///< "-ACTION NAME-" becomes the key of that action:
    std::string includedActionNameOnText;
    vector3 panelOffset;  ///< Metres.
    bool useFixedPanelPosition = false;
    bool useSeparatedTransformForEveryView = false;
    ref<transform> transformForThirdPerson, transformForFirstPerson;
    std::vector<ref<sceneObject>> playerFoundList;
    ref<sceneObject> currentPlayer;  ///< The last one who came.

    // For tools.
    bool showGizmo = false;
    color gizmoLabelColor = color::green, gizmoColor = color::white;
    float gizmoRadius = 0.3f;
    std::string panelNameExplanation, explanation;

    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void enableOrdisablePanelInfoFromPlayer(ref<sceneObject> playerToCheck, bool enablePanel);
    void disablePanelText();  ///< For good.
    void disablePanelInfoFromAllPlayersRemotely();

protected:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void step() override;
    void switchedOff() override;

private:
    void handlePlayerLeft(const ref<sceneObject>&);

    occupants playersInside;
};

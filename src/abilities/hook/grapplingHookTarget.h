#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

/// A target for hooks: it shows on the screen of whoever enters its zone.
class grapplingHookTarget : public component {
public:
    bool grapplingHookTargetEnabled = true;
    std::vector<std::string> tagsToCheck;
    layerMask layermaskToCheck{1};
    bool showGizmo = false;  ///< For editors.
    color gizmoLabelColor = color::green, gizmoColor = color::white;
    float gizmoRadius = 0.3f;

protected:
    void triggerEntered(ref<collider> other) override;
    void triggerLeft(ref<collider> other) override;

    void step() override { removeAsTargetOf(zoneOccupants.removeInactive(&object())); }  // got into a seat and drove away

    void switchedOff() override;  // nobody hears that he has left

private:
    void removeAsTargetOf(const std::vector<ref<sceneObject>>& characters);
    occupants zoneOccupants;
};

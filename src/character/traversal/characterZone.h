#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

/// A place that changes what characters can do while they are inside. Who is hidden, limp or destroyed in there leaves it,
/// too, and all do when it is switched off.
class characterZone : public component {
public:
    std::string tagToCheck;
    ref<sceneObject> currentPlayer;  ///< Who came or went last.

    void checkTriggerInfo(ref<collider> col, bool isEnter);

protected:
    void triggerEntered(ref<collider> col) override { checkTriggerInfo(col, true); }

    void triggerLeft(ref<collider> col) override { checkTriggerInfo(col, false); }

    void frame() override { handleDepartures(zoneOccupants.removeInactive(&object())); }

    void switchedOff() override;

private:
    virtual bool isZoneActive() const = 0;
    virtual void handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) = 0;

    /// Whoever leaves gets his usual settings back, so others of its kind that he is still in have to set theirs again.
    virtual bool resetsWhoLeaves() const { return false; }

    void tell(const ref<sceneObject>& character, bool isEnter);
    void handleDepartures(const std::vector<ref<sceneObject>>&);
    occupants zoneOccupants;
};

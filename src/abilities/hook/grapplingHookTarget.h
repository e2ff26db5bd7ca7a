#pragma once
#include "platform/scene/component.h"

class grapplingHookTargetsSystem;

/// A place made for hooks: whoever comes into its zone has it offered on the screen.
class grapplingHookTarget : public component {
public:
    bool grapplingHookTargetEnabled = true;
    std::vector<std::string> tagsToCheck;
    layerMask layermaskToCheck{1};
    bool showGizmo = false;                                ///< For editors.
    color gizmoLabelColor = color::green, gizmoColor = color::white;
    float gizmoRadius = 0.3f;

protected:
    void triggerEntered(ref<collider> who) override { tell(who, true); }
    void triggerLeft(ref<collider> who) override { tell(who, false); }
    void switchedOff() override;                           // nobody hears that he has left

private:
    void tell(const ref<collider>& who, bool isThere);
    std::vector<ref<grapplingHookTargetsSystem>> told;
};

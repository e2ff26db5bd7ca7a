#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class collider;

/// Water: its trigger hands whoever comes in the height of its surface, and lets him go again. Whoever should not splash
/// about ankle-deep gets a trigger that begins as deep as he floats.
class swimTriggerSystem : public component {
public:
    std::string tagToCheck;
    bool swimZoneActive = true;
    ref<transform> swimZoneTransform;                      ///< It lies on the surface.
    ref<sceneObject> currentPlayer;                        ///< Who came or went last.

protected:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void frame() override;
    void switchedOff() override;

private:
    void change(const ref<sceneObject>& character, bool isEnter);
    occupants inside;
};

#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

/// Watches a plate that sinks under what lies on it, by a `springJoint` of its own. Its object is the zone over the plate.
/// Ignored tags, at first the player's, press nothing.
class pressurePlate : public component {
public:
    float minDistance = 0;  ///< Metres over its place below at which it counts as down.
    std::vector<std::string> tagsToIgnore = {"Player"};
    event<> unlockFunctionCall, lockFunctionCall;  ///< It is down; it is up again.
    ref<sceneObject> plate;
    ref<transform> finalPosition;  ///< Its place below.

protected:
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;

private:
    ref<sceneObject> pressingObject(const ref<collider>&) const;  // none: it does not count
    bool isDown() const;
    bool usingPlate = false;            // something lies on it, or did a second ago
    bool activeFunctionCalled = false;  // it was down when it was looked at last
    occupants objects;
    timestamp lastExitTime;
};

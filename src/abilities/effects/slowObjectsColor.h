#pragma once
#include "platform/scene/component.h"

class renderer;
class slowObject;

/// Hangs on a thing for as long as it is slowed: tints it, and brings speed and colours back.
class slowObjectsColor : public component {
public:
    color slowColor;
    bool changeToSlow = true, changeToNormal = false;  ///< Slow for 0.8 of the time, then back.
    float slowDownDuration = 0;
    float timer = 0;  ///< Seconds since the last change.
    std::string setNormalVelocityString = "setNormalVelocity", setReducedVelocityString = "setReducedVelocity";
    std::vector<ref<renderer>> rendererParts;  ///< One entry for each material, as in the next two.
    std::vector<color> originalColor, transistionColor;
    bool renderPartsStored = false;
    float slowValue = 0;
    ref<slowObject> slowObjectManager;
    ref<sceneObject> objectToCallFunction;
    bool useSlowObjectColor = false;

    /// Again, while it lasts: it begins anew.
    void startSlowObject(bool useSlowObjectColorValue, color newSlowColor, float newSlowValue, float newSlowDownDuration,
            ref<slowObject> newSlowObjectComponent);

protected:
    void frame() override;
    void switchedOff() override;

private:
    void collectMaterials();
    void blendColors(float fraction);
    void finish();
    std::vector<int> materialIndices;  // parallel to `rendererParts`
};

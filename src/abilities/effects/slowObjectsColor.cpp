#include "abilities/effects/slowObjectsColor.h"
#include "abilities/effects/slowObject.h"
#include "platform/graphics/renderer.h"

void slowObjectsColor::startSlowObject(bool useSlowObjectColorValue, color newSlowColor, float newSlowValue, float newSlowDownDuration,
        ref<slowObject> newSlowObjectComponent) {
    slowObjectManager = newSlowObjectComponent;
    useSlowObjectColor = useSlowObjectColorValue;
    slowColor = newSlowColor;
    slowDownDuration = newSlowDownDuration;
    timer = 0;
    changeToSlow = true;
    changeToNormal = false;
    slowValue = newSlowValue;
    objectToCallFunction = &object();
    if (slowObjectManager) {
        if (slowObjectManager->objectToCallFunction) objectToCallFunction = slowObjectManager->objectToCallFunction;
        if (slowObjectManager->useCustomSlowSpeed) slowValue = slowObjectManager->customSlowSpeed;
    }
    if (!std::exchange(renderPartsStored, true) && useSlowObjectColor) collectMaterials();
    else if (useSlowObjectColor) transistionColor.assign(rendererParts.size(), slowColor);
    else transistionColor = originalColor;  // slowed again, without a tint: the first one goes
    if (slowObjectManager) slowObjectManager->checkEventOnReducedSpeed();
    if (objectToCallFunction) objectToCallFunction->broadcast(setReducedVelocityString, slowValue);
}

void slowObjectsColor::collectMaterials() {
    for (const auto& part : objectToCallFunction->allBelow<renderer>()) {
        if (slowObjectManager && slowObjectManager->useMeshesToIgnore
                && slowObjectManager->checkChildsObjectsToIgnore(&part->object().transform))
            continue;
        const auto& materials = part->useOwnMaterials();
        if (materials.empty() || !materials.front() || !materials.front()->has("_Color")) continue;
        for (std::size_t i = 0; i < materials.size(); ++i) {
            rendererParts.push_back(part);
            materialIndices.push_back(static_cast<int>(i));
            originalColor.push_back(materials[i] ? materials[i]->mainColor() : color());
            transistionColor.push_back(slowColor);
        }
    }
}

void slowObjectsColor::blendColors(float fraction) {
    for (std::size_t i = 0; i < rendererParts.size(); ++i)
        if (const auto& part = rendererParts[i])
            if (const auto ownMaterial = part->useOwnMaterial(materialIndices[i]))
                ownMaterial->setMainColor(lerp(ownMaterial->mainColor(), transistionColor[i], fraction));
}

void slowObjectsColor::frame() {
    timer += frameTime();
    // as a lerp by timer, 60 times a second: (1 − timer)^(60 dt) of the difference is left
    blendColors(1 - std::pow(1 - clamp01(timer), frameTime() * 60));
    if (changeToSlow && timer >= slowDownDuration * 0.8f) {
        changeToSlow = false;
        changeToNormal = true;
        transistionColor = originalColor;
        timer = 0;
    }
    if (changeToNormal && timer >= slowDownDuration * 0.2f) finish();
    if (!changeToSlow && !changeToNormal) world().destroyNow(this);
}

/// However it ends, speed and colours come back: also when the thing is put away while it is slow.
void slowObjectsColor::switchedOff() {
    if ((changeToSlow || changeToNormal) && !world().isClearing()) finish();
}

void slowObjectsColor::finish() {
    changeToSlow = changeToNormal = false;
    transistionColor = originalColor;
    blendColors(1);
    if (objectToCallFunction) objectToCallFunction->broadcast(setNormalVelocityString);
    if (slowObjectManager) slowObjectManager->checkEventOnRegularSpeed();
}

/*
 * Finds a size by its name and eases the object to it over several frames, with an event before
 * and after.
 */
#include "core/behaviours/setObjectScaleSystem.h"
#include "blocks/easedMove.h"

void setObjectScaleSystem::setScaleState(const std::string& scaleStateName) {
    for (const auto& entry : std::vector(scaleStateInfoList)) {
        if (entry->Name != scaleStateName) continue;
        currentScaleStateInfo = entry;
        changeScale(entry->objectScale);
    }
}

void setObjectScaleSystem::changeScale(vector3 newScale) { scaleRoutine = scaleTo(newScale); }

routine setObjectScaleSystem::scaleTo(vector3 target) {
    if (!objectToScale) objectToScale = &object().transform;
    // Kept for the whole run, so the closing event belongs to the same entry as the opening one
    // even if another size is chosen meanwhile.
    const auto state = currentScaleStateInfo;
    if (state) state->eventOnStartChangeScale();
    constexpr float tolerance = 0.01f;
    // A speed of 4 gives 0.25 seconds; 0 must not be divided by.
    easedMove easing(changeScaleSpeed > 0 ? 1 / changeScaleSpeed : 0);
    do {
        if (objectToScale) objectToScale->setLocalScale(lerp(objectToScale->localScale(), target, easing.nextLerpFactor()));
        co_await nextFrame();
    } while (objectToScale && distance(objectToScale->localScale(), target) > tolerance);
    // This is reached within 0.01 of the target, or when the object is gone.
    if (state) state->eventOnStopChangeScale();
}

#include "core/behaviours/simpleEventSystem.h"
#include "devices/world/doorSystem.h"
#include "platform/scene/checkedScenes.h"

/// `--check-data` tells events that nobody calls as things are set: a story stops there without a word.
static const checkedScenes steps([](const std::vector<sceneObject*>& all) -> std::string {
    for (const sceneObject* o : all) for (const auto& step : o->allBelow<simpleEventSystem>(true))
        if (step->useEventsOnActivateAndDisabled && step->regularEventToCall.hasListener())
            return step->object().path() + ": simpleEventSystem.regularEventToCall: nobody calls it without \"useEventsOnActivateAndDisabled\": false";
    return {};
});
static const checkedScenes doors([](const std::vector<sceneObject*>& all) -> std::string {
    for (const sceneObject* o : all) for (const auto& door : o->allBelow<doorSystem>(true))
        if (!door->useEventOnOpenAndClose && (door->openEvent.hasListener() || door->closeEvent.hasListener()))
            return door->object().path() + ": doorSystem: nobody calls its openEvent and closeEvent without \"useEventOnOpenAndClose\": true";
    return {};
});

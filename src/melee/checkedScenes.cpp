#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "platform/scene/checkedScenes.h"

// `--check-data` tells what is made to be carried and what nobody takes, since hands go by tags.
static bool isForNobody(const grabPhysicalObjectSystem& thing) {
    if (thing.objectIsCharacter || thing.objectToGrabParent) return false;
    bool isAnybodyThere = false;
    for (const sceneObject* o : checkedScenes::roots) for (const auto& hands : o->allBelow<grabObjects>(true)) {
        if (hands->checkTypeObject(&thing.object())) return false;
        isAnybodyThere = true;
    }
    return isAnybodyThere;
}
static const checkedParts things[] = {{isForNobody, "nobody can take it: hands go by its tag, which their ableToGrabTags must name, as they do \"box\""}};

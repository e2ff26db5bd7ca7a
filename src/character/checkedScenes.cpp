#include "abilities/hook/grapplingHookTarget.h"
#include "character/ik/headTrackTarget.h"
#include "character/traversal/characterZone.h"
#include "core/behaviours/playSoundOnTriggerEnter.h"
#include "platform/scene/checkedScenes.h"
#include "save/checkpointElement.h"

// `--check-data` tells a ladder, a pool, a ledge or a checkpoint that is for nobody.
static const checkedParts zones[] = {
    {[](const characterZone& its) { return its.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"},
    {[](const checkpointElement& its) { return its.tagToSave.empty(); }, "it is for nobody: say tagToSave"},
    {[](const grapplingHookTarget& its) { return its.tagsToCheck.empty(); }, "it is for nobody: say tagsToCheck"},
    {[](const headTrackTarget& its) { return its.tagsToLocate.empty(); }, "nobody looks at it: say tagsToLocate"},
    {[](const playSoundOnTriggerEnter& its) { return its.tagListToCheck.empty() && !its.useEventTriggerSystem; }, "nobody sets it off: say tagListToCheck"},
};

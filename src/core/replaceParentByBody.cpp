#include "core/replaceParentByBody.h"
#include "core/playerComponentsManager.h"
#include "vehicles/hub/vehicleHUDManager.h"

static bool isCharacterOrVehicle(const sceneObject& o) { return o.get<playerComponentsManager>() || o.get<vehicleHUDManager>(); }

void replaceParentByBody(ref<sceneObject>& reference) {
    if (!reference || isCharacterOrVehicle(*reference)) return;
    for (const transform* part : reference->transform.children())
        if (isCharacterOrVehicle(part->object())) reference = &part->object();
}

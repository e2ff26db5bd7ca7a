#include "core/meantBody.h"
#include "core/playerComponentsManager.h"
#include "vehicles/hub/vehicleHUDManager.h"

static bool isBody(const sceneObject& o) { return o.get<playerComponentsManager>() || o.get<vehicleHUDManager>(); }
void meanBody(ref<sceneObject>& named) {
    if (!named || isBody(*named)) return;
    for (const transform* part : named->transform.children()) if (isBody(part->object())) named = &part->object();
}

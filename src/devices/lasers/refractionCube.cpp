#include "devices/lasers/refractionCube.h"
#include "blocks/getFrom.h"
#include "devices/lasers/laserDevice.h"
#include "platform/graphics/renderer.h"

void refractionCube::start() {
    if (const auto look = object().get<renderer>()) look->setColor(refractionCubeColor);
    const auto first = object().transform.child(0);
    if (!cubeLaserDeviceSceneObject && first) cubeLaserDeviceSceneObject = &first->object();
    const auto emitter = getFrom<laserDevice>(cubeLaserDeviceSceneObject);
    if (emitter && !emitter->laserConnector) emitter->laserConnector = cubeLaserConnectorSceneObject;
}

#include "devices/lasers/refractionCube.h"
#include "blocks/getFrom.h"
#include "devices/lasers/laserDevice.h"
#include "platform/graphics/renderer.h"

void refractionCube::start() {
    if (const auto cubeRenderer = object().get<renderer>()) cubeRenderer->setColor(refractionCubeColor);
    const auto firstChild = object().transform.child(0);
    if (!cubeLaserDeviceSceneObject && firstChild) cubeLaserDeviceSceneObject = &firstChild->object();
    const auto emitter = getFrom<laserDevice>(cubeLaserDeviceSceneObject);
    if (emitter && !emitter->laserConnector) emitter->laserConnector = cubeLaserConnectorSceneObject;
}

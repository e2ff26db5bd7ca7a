#include "devices/lasers/laserConnector.h"
#include "blocks/getFrom.h"
#include "devices/lasers/laserDevice.h"
#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/refractionCube.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"
#include "platform/scene/eachOf.h"

bool laserConnector::tryLink(ref<sceneObject> emitter, vector3 from, ref<sceneObject> target, ref<laser> redirectedLaser) {
    const auto targetReceiver = getFrom<laserReceiver>(target);
    const auto targetCube = getFrom<refractionCube>(target);
    if (targetReceiver ? !(redirectedLaser->beamColor() == targetReceiver->colorNeeded) : !targetCube || targetCube->isRefracting())
        return false;
    if (targetReceiver) targetReceiver->laserConnected(redirectedLaser->beamColor());
    const auto device = getFrom<laserDevice>(emitter);
    const auto connector = device ? getFrom<laserConnector>(device->laserConnector) : nullptr;
    if (!connector || !target || !redirectedLaser) return false;
    redirectedLaser->object().setActive(false);
    if (targetCube && targetCube->isRefracting()) {  // somebody else feeds it
        targetCube->setRefractingLaserState(false);
        return false;
    }
    transform& connectorTransform = connector->object().transform;
    connectorTransform.setPosition(from);
    connectorTransform.lookAt(target->transform.position());
    connector->setCurrentLaser(emitter);
    connector->receiver = target;
    if (targetCube) {
        connector->setCubeRefractionLaser(target);
        if (targetCube->cubeLaserDeviceSceneObject)
            targetCube->cubeLaserDeviceSceneObject->transform.setRotation(connectorTransform.rotation());
        targetCube->setRefractingLaserState(true);
    }
    connector->object().setActive(true);
    connector->setColor();
    emitter->send("assignLaser");
    return true;
}

void laserConnector::setColor() {
    if (const auto emitter = getFrom<laser>(currentLaser)) setBeamColor(emitter->beamColor());
}

void laserConnector::start() { run(laserAnimation()); }

void laserConnector::frame() {
    if (frameTime() == 0) return;
    const transform& ownTransform = object().transform;
    rayHit hit;
    ownBeam.cast({ownTransform.position(), ownTransform.forward()}, hit, endless, layer);
    if (!getFrom<laserReceiver>(hit.object) && !getFrom<refractionCube>(hit.object)) return disableRefractionState();
    laserDistance = hit.distance;
    if (!receiver) receiver = hit.object;
    activateCubeBeam();
    if (lRenderer) lRenderer->setPoints({{}, {0, 0, laserDistance}});
    animateLaser();
}

void laserConnector::activateCubeBeam() {
    const auto cube = getFrom<refractionCube>(cubeRefractionLaser);
    if (!cube || laser2 || !cube->cubeLaserDeviceSceneObject) return;
    laser2 = cube->cubeLaserDeviceSceneObject;
    laser2->setActive(true);
    if (const auto beam = laser2->get<laser>()) beam->setBeamColor(cube->refractionCubeColor);
}

void laserConnector::disableRefractionState() {
    if (const auto beam = std::exchange(laser2, nullptr)) beam->setActive(false);
    if (const auto cube = getFrom<refractionCube>(std::exchange(cubeRefractionLaser, nullptr))) cube->setRefractingLaserState(false);
    if (const auto emitter = getFrom<laserDevice>(currentLaser)) emitter->setAssignLaserState(false);
    const auto previousReceiver = getFrom<laserReceiver>(std::exchange(receiver, nullptr));
    object().setActive(false);
    const bool isStillFed = anyOf<laserConnector>([&](const laserConnector& other) {
        return previousReceiver && getFrom<laserReceiver>(other.receiver) == previousReceiver;
    });
    if (previousReceiver && !isStillFed) previousReceiver->laserDisconnected();
}

#include "devices/lasers/laserConnector.h"
#include "blocks/on.h"
#include "devices/lasers/laserDevice.h"
#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/refractionCube.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"

bool laserConnector::link(ref<sceneObject> emitter, vector3 from, ref<sceneObject> goal, ref<laser> by) {
    const auto wants = on<laserReceiver>(goal);
    const auto cube = on<refractionCube>(goal);
    if (wants ? !(by->beamColor() == wants->colorNeeded) : !cube || cube->isRefracting()) return false;
    if (wants) wants->laserConnected(by->beamColor());
    const auto device = on<laserDevice>(emitter);
    const auto its = device ? on<laserConnector>(device->laserConnector) : nullptr;
    if (!its || !goal || !by) return false;
    by->object().setActive(false);
    if (cube && cube->isRefracting()) {                 // somebody else feeds it
        cube->setRefractingLaserState(false);
        return false;
    }
    transform& own = its->object().transform;
    own.setPosition(from);
    own.lookAt(goal->transform.position());
    its->setCurrentLaser(emitter);
    its->receiver = goal;
    if (cube) {
        its->setCubeRefractionLaser(goal);
        if (cube->cubeLaserDeviceSceneObject) cube->cubeLaserDeviceSceneObject->transform.setRotation(own.rotation());
        cube->setRefractingLaserState(true);
    }
    its->object().setActive(true);
    its->setColor();
    emitter->send("assignLaser");
    return true;
}
void laserConnector::setColor() { if (const auto its = on<laser>(currentLaser)) setBeamColor(its->beamColor()); }
void laserConnector::start() { run(laserAnimation()); }
void laserConnector::frame() {
    if (frameTime() == 0) return;
    const transform& own = object().transform;
    rayHit hit;
    const bool touches = way.cast({own.position(), own.forward()}, hit, endless, layer);
    laserDistance = touches ? hit.distance : 1000;
    if (touches && !on<laserReceiver>(hit.object) && !on<refractionCube>(hit.object)) return disableRefractionState();
    if (touches) {
        if (!receiver) receiver = hit.object;
        feedCube();
    }
    if (lRenderer) lRenderer->setPoints({{}, {0, 0, laserDistance}});
    animateLaser();
}
void laserConnector::feedCube() {
    const auto cube = on<refractionCube>(cubeRefractionLaser);
    if (!cube || laser2 || !cube->cubeLaserDeviceSceneObject) return;
    laser2 = cube->cubeLaserDeviceSceneObject;
    laser2->setActive(true);
    if (const auto its = laser2->get<laser>()) its->setBeamColor(cube->refractionCubeColor);
}
void laserConnector::disableRefractionState() {
    if (const auto beam = std::exchange(laser2, nullptr)) beam->setActive(false);
    if (const auto cube = on<refractionCube>(std::exchange(cubeRefractionLaser, nullptr))) cube->setRefractingLaserState(false);
    if (const auto its = on<laserDevice>(currentLaser)) its->setAssignLaserState(false);
    const auto reached = on<laserReceiver>(std::exchange(receiver, nullptr));
    object().setActive(false);
    if (reached) reached->laserDisconnected();
}

#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/laser.h"
#include "devices/lasers/refractionCube.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/rules.h"

static color colorOf(const laser& beam) {
    ref<renderer> beamRenderer = beam.mainRenderer;
    if (!beamRenderer) beamRenderer = beam.lRenderer;
    if (!beamRenderer) beamRenderer = beam.object().get<lineDrawer>();
    const auto beamMaterial = beamRenderer ? beamRenderer->materialOf(0) : nullptr;
    return beamMaterial ? beamMaterial->color("_TintColor") * beamRenderer->color() : color::white;
}

static bool hasNoMatchingBeam(const laserReceiver& receiver) {
    return std::ranges::none_of(checkedScene::all<laser>(), [&](const auto& beam) { return colorOf(*beam) == receiver.colorNeeded; })
            && std::ranges::none_of(checkedScene::all<refractionCube>(),
                    [&](const auto& cube) { return cube->refractionCubeColor == receiver.colorNeeded; });
}

static const faults receivers[] = {{hasNoMatchingBeam,
        "no beam here has its colorNeeded: a laserDevice has that of its lineDrawer, a refractionCube its refractionCubeColor"}};

void laserReceiver::start() {
    children = object().transform.child(0);
    if (const auto indicator = children ? children->object().get<renderer>() : nullptr) indicator->setColor(colorNeeded);
}

void laserReceiver::frame() {
    if (connected && children) children->turn({0, 100 * frameTime(), 0});
}

void laserReceiver::laserConnected(color col) {
    if (!(col == colorNeeded) || std::exchange(connected, true)) return;
    sendState();
}

void laserReceiver::laserDisconnected() {
    if (std::exchange(connected, false)) sendState();
}

void laserReceiver::sendState() {
    if (objectToConnect && !activeFunctionName.empty()) objectToConnect->send(activeFunctionName, anyValue(connected));
}

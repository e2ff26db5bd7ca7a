#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/laser.h"
#include "devices/lasers/refractionCube.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/rules.h"

static color colorOf(const laser& beam) {
    ref<renderer> look = beam.mainRenderer;
    if (!look) look = beam.lRenderer;
    if (!look) look = beam.object().get<lineDrawer>();
    const auto tint = look ? look->materialOf(0) : nullptr;
    return tint ? tint->color("_TintColor") * look->color() : color::white;
}
static bool isBlind(const laserReceiver& eye) {
    return std::ranges::none_of(checkedScene::all<laser>(), [&](const auto& beam) { return colorOf(*beam) == eye.colorNeeded; })
        && std::ranges::none_of(checkedScene::all<refractionCube>(), [&](const auto& cube) { return cube->refractionCubeColor == eye.colorNeeded; });
}
static const faults eyes[] = {{isBlind, "no beam here has its colorNeeded: a laserDevice has that of its lineDrawer, a refractionCube its refractionCubeColor"}};

void laserReceiver::start() {
    children = object().transform.child(0);
    if (const auto look = children ? children->object().get<renderer>() : nullptr) look->setColor(colorNeeded);
}
void laserReceiver::frame() { if (connected && children) children->turn({0, 100 * frameTime(), 0}); }
void laserReceiver::laserConnected(color col) {
    if (!(col == colorNeeded) || std::exchange(connected, true)) return;
    tell();
}
void laserReceiver::laserDisconnected() { if (std::exchange(connected, false)) tell(); }
void laserReceiver::tell() { if (objectToConnect && !activeFunctionName.empty()) objectToConnect->send(activeFunctionName, argument(connected)); }

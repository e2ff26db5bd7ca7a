#include "devices/lasers/laserReceiver.h"
#include "platform/graphics/renderer.h"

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

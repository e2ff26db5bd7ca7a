#pragma once
#include "platform/scene/component.h"

/// Switches something on while a beam of its colour reaches it. Its first child shows the colour, and spins meanwhile.
class laserReceiver : public component {
public:
    color colorNeeded;
    bool connected = false;
    ref<sceneObject> objectToConnect;
    std::string activeFunctionName;  ///< Sent to that one, with whether it is connected.

    void laserConnected(color col);
    void laserDisconnected();

protected:
    void start() override;
    void frame() override;

private:
    void sendState();
    ref<transform> children;
};

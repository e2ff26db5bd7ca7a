#pragma once
#include "platform/network/room.h"
#include "platform/scene/component.h"

/// Only for tests: writes down what it hears on its way into a room.
class roomGuest : public component, public roomListener {
public:
    std::string heard;
    bool asksAgain = false;

    void disconnected() override {
        heard += "disconnected ";
        if (asksAgain) room::connect("nowhere:0");
    }

    void connected() override { heard += "connected "; }

    void opened() override { heard += "opened "; }

    void joined() override { heard += "joined "; }

    void masterChanged() override { heard += "masterChanged "; }

    void openFailed() override { heard += "openFailed "; }

    void joinFailed() override { heard += "joinFailed "; }
};

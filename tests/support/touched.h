#pragma once
#include "platform/ui/pointerInfo.h"
#include "platform/scene/component.h"

/// Only for tests: writes down what pointers do with its object.
class touched : public component {
public:
    static std::string story;  ///< "down:button drag:list", in order.

    void hear(const std::string& what) { note(what.c_str()); }

protected:
    void pointerEntered(const pointerInfo&) override { note("enter"); }

    void pointerLeft(const pointerInfo&) override { note("exit"); }

    void pointerDown(const pointerInfo&) override { note("down"); }

    void pointerUp(const pointerInfo&) override { note("up"); }

    void pointerClicked(const pointerInfo&) override { note("click"); }

    void note(const char* what);
};

/// The same for whatever can be dragged.
class draggedAround : public touched {
protected:
    void dragBegan(const pointerInfo&) override { note("begin"); }

    void dragged(const pointerInfo&) override { note("drag"); }

    void dragEnded(const pointerInfo&) override { note("end"); }
};

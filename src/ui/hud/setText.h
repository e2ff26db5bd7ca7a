#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class uiText;
class worldText;

/// A sign that can be read by whoever stands in its trigger. "|" in its text begins a new line.
class setText : public component {
public:
    bool editingText = false, showGizmo = false;  ///< For tools.
    ref<uiText> text;                             ///< What it says; by default on its own object.
    ref<worldText> textMesh;                      ///< Where it is read; by default on its own object, as well.

protected:
    void start() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void step() override;
    void switchedOff() override;

private:
    void hideIfNobodyReads();

    occupants readers;
};

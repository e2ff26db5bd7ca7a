#pragma once
#include "platform/scene/component.h"

class uiRect;

/// Lies over whichever label is shown, so that a thumb can tap on it: labels hang on things, below the controls.
class tapOnLabel : public component {
public:
    std::vector<ref<uiRect>> labels;
    float leastHeight = 88;  ///< For a thumb, in the units of its own canvas.

protected:
    void beforeDrawing() override;
};

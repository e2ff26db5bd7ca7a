#pragma once
#include "platform/ui/uiText.h"

/// Writes how long it has run, such as "20:36".
class stopwatch : public component {
public:
    ref<uiText> text;
    float seconds = 0;

protected:
    void frame() override;
};

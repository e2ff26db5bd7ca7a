#pragma once
#include "camera/cameraAxis.h"

/// On the template of a fixed view: which of its objects are its axis, its camera and so on.
class cameraAxisComponentsInfo : public component {
public:
    cameraAxis cameraAxisInfo;
};

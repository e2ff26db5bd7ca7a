#pragma once
#include "camera/cameraAxis.h"

/// What a template of a view is made of, for the tool that makes one.
class cameraAxisComponentsInfo : public component {
public:
    cameraAxis cameraAxisInfo;
};

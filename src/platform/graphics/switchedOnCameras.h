#pragma once
#include "platform/scene/componentList.h"

class camera;

/// All of the scene. Who asks for them when it is installed has its turn in a frame behind the picture's.
const componentList<camera>& switchedOnCameras();

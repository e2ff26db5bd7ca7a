#pragma once
#include "platform/scene/component.h"

/// Does nothing; scenes may carry it.
class CheckCameraRotation : public component {};

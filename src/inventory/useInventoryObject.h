#pragma once
#include "platform/scene/component.h"

/// A thing that is used with something from the pockets.
class useInventoryObject : public component {};

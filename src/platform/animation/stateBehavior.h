#pragma once
#include "platform/scene/asset.h"

class animator;

/// What hangs on a state of an animator controller and hears when an animator comes and goes; one serves all of them.
/// In the controller's data: "behaviors": [ { "itsClass": { its public fields } } ].
class stateBehavior : public asset {
public:
    virtual void entered(ref<animator>, int layer) = 0;
    virtual void exited(ref<animator>, int layer) = 0;
};

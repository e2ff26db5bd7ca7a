#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"

class rigidBody;

/// Things to throw about: a while after the first has left its place all of them stand there again.
class heap : public component {
public:
    float delay = 8;

protected:
    void start() override;
    void frame() override;

private:
    struct thing {
        ref<rigidBody> body;
        vector3 originalPosition;
        rotation originalOrientation;
    };

    std::vector<thing> things;
    float disturbedSeconds = 0;
};

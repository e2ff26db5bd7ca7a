#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

class uiImage;

/// Before something is lost: its button says "Really?", and is meant when it is pressed again.
class lastQuestion {
public:
    bool isMeant(const ref<uiImage>& button);  ///< False: it has only asked. One without a caption is meant at once.
    void takeBack();                           ///< The button is as it was.

private:
    ref<uiImage> asking_;
    std::string caption_;
    color shown_;
    double askedAt_ = 0;
};

#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

class uiImage;

/// Before something is lost: its button says "Really?", and is meant when it is pressed again.
class confirmation {
public:
    bool tryConfirm(const ref<uiImage>& button);  ///< False: it has only asked. One without a caption is meant at once.
    void reset();                                 ///< The button is as it was.

private:
    ref<uiImage> button_;
    std::string originalCaption_;
    color originalColor_;
    double askedAt_ = 0;
};

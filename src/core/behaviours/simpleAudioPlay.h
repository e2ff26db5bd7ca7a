#pragma once
#include "platform/scene/component.h"

class soundSource;

/// Plays its source at the start.
class simpleAudioPlay : public component {
public:
    ref<soundSource> mainAudioSource;

protected:
    void start() override;
};

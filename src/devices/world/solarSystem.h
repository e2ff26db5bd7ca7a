#pragma once
#include "platform/scene/component.h"
#include "platform/scene/transform.h"

/// Whatever is tagged "moving" on it or below it turns around the sun.
class solarSystem : public component {
public:
    ref<sceneObject> sun;
    float speed = 0;           ///< Degrees a second …
    bool useDistance = false;  ///< … 20 metres away: twice as far, half as fast.
    std::vector<ref<transform>> planets;

protected:
    void start() override;
    void frame() override;
};

#pragma once
#include "ai/support/tools/ObjectPool.h"
#include "platform/scene/component.h"

class particles;

namespace PlixModules::PlixCommonGameLibrary::Effects {

/// Plays all particles on its object and below when a pool hands it out, and goes back when the last one has died. None of
/// them may loop, or it never does.
class ParticleEffect : public component, public PlixUtilities::IPoolable {
public:
    const std::vector<ref<particles>>& ParticleSystems() const { return particleSystems; }

private:
    void created() override;
    void play();
    void end();
    void despawnIfFinished(float deltaTime);  // back into its pool
    std::vector<ref<particles>> particleSystems;
};

}

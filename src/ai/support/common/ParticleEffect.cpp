#include "ai/support/common/ParticleEffect.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/graphics/particles.h"

namespace PlixModules::PlixCommonGameLibrary::Effects {

using PlixLoadBalancer::LB;

void ParticleEffect::created() {
    particleSystems = object().allBelow<particles>(true);
    OnSpawn.add({this, &ParticleEffect::play});
    OnDespawn.add({this, &ParticleEffect::end});
}

void ParticleEffect::play() {
    object().setActive(true);
    LB::Register(this, PlixLoadBalancer::balancedCall::to<&ParticleEffect::despawnIfFinished>(this), 10);
    for (const auto& p : particleSystems)
        if (p) p->play();
}

void ParticleEffect::despawnIfFinished(float) {
    if (std::none_of(particleSystems.begin(), particleSystems.end(), [](const auto& p) { return p && p->isPlaying(); })) OnDespawn();
}

void ParticleEffect::end() {
    LB::Unregister(this);
    for (const auto& p : particleSystems)
        if (p) p->stop(), p->clear();
    object().setActive(false);
}

}

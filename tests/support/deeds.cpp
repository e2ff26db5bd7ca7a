#include "tests/support/deeds.h"
#include "ai/character/CharacterAi.h"
#include "platform/platform.h"

void deed::Execute(float deltaTime) {
    lastTime = deltaTime;
    done += Name() + " ";
    if (switchesOff) switchesOff->setActive(false);
    if (fails) throw std::runtime_error("this deed fails");
}

float opinion::Score(float) {
    ++asked;
    if (fails) throw std::runtime_error("no opinion");
    return score;
}

std::string sightNote::nameOfObject(const ref<objectBase>& e) {
    const auto* const part = dynamic_cast<component*>(e.get());
    return part ? part->object().name : "?";
}

ref<PlixModules::PlixLoadBalancer::Tasks::ILoadBalancedTask> runningJob::begin() {
    using namespace PlixModules::PlixLoadBalancer;
    task = std::make_shared<Tasks::LoadBalancedTask>(balancedCall::to<&runningJob::turn>(this), callbackList<>(),
            delegate<>(this, &runningJob::ended), 0, "running");
    return task.get();
}

void runningJob::ended() { object().get<PlixVorhalAI::CharacterAi>()->CharacterState(PlixVorhalAI::CharacterState::Normal); }

/*
 * Reads the current target, and what is remembered of it, from the context at each call. Where
 * something is missing the answer is a zero vector or an empty ref.
 */
#include "ai/character/characterProviders.h"

namespace PlixVorhalAI::Content::Ai {

static ref<TargetInfo> targetInfoOf(const ref<ITargetProvider>& provider) { return provider ? provider->TargetInfo() : ref<TargetInfo>(); }

vector3 DataProviders::TargetLastSeenPositionProvider::ProvideData() {
    const auto info = targetInfoOf(ContextAs<ITargetProvider>());
    return info ? info->lastSeenPosition : vector3();
}

// Lets a reader tell a real position at zero from no knowledge at all.
bool DataProviders::TargetLastSeenPositionProvider::ValidateData() const { return bool(targetInfoOf(ContextAs<ITargetProvider>())); }

ref<ITarget> DataProviders::TargetProvider::ProvideData() {
    const auto provider = ContextAs<ITargetProvider>();
    return provider ? provider->Target() : ref<ITarget>();
}

// Needs an entry with a target; `ValidateData` tests for both.
vector3 TargetInfoAiDebugger::DataPosition(const ref<TargetInfo>& info) const { return info->target->Transform()->position(); }

}

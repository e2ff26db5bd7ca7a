#include "ai/character/characterProviders.h"

namespace PlixVorhalAI::Content::Ai {

static ref<TargetInfo> infoOf(const ref<ITargetProvider>& by) { return by ? by->TargetInfo() : ref<TargetInfo>(); }
vector3 DataProviders::TargetLastSeenPositionProvider::ProvideData() {
    const auto info = infoOf(ContextAs<ITargetProvider>());
    return info ? info->lastSeenPosition : vector3();
}
bool DataProviders::TargetLastSeenPositionProvider::ValidateData() const { return bool(infoOf(ContextAs<ITargetProvider>())); }
ref<ITarget> DataProviders::TargetProvider::ProvideData() {
    const auto by = ContextAs<ITargetProvider>();
    return by ? by->Target() : ref<ITarget>();
}
vector3 TargetInfoAiDebugger::DataPosition(const ref<TargetInfo>& of) const { return of->target->Transform()->position(); }

}

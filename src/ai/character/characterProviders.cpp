#include "ai/character/characterProviders.h"
#include "platform/platform.h"

namespace PlixVorhalAI::Content::Ai {

vector3 DataProviders::TargetLastSeenPositionProvider::ProvideData() {
    const auto by = ContextAs<ITargetProvider>();
    const auto info = by ? by->TargetInfo() : ref<TargetInfo>();
    return info ? info->lastSeenPosition : vector3();
}
ref<ITarget> DataProviders::TargetProvider::ProvideData() {
    const auto by = ContextAs<ITargetProvider>();
    return by ? by->Target() : ref<ITarget>();
}
vector3 TargetInfoAiDebugger::DataPosition(const ref<TargetInfo>& of) const { return of->target->Transform()->position(); }

}

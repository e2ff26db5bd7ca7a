/*
 * Turns what a brain answers through its interfaces into plain values for graph elements. Some
 * providers cast the context once, when it is updated, and keep the ref; others cast it at each
 * read. Those that override `ValidateData` let the reader find out first whether there is a value.
 */
#pragma once
#include "ai/character/TargetInfo.h"
#include "ai/graph/agent/VisualDebugger.h"
#include "ai/graph/providers/DataProvider.h"

// What a character's brain knows, for the elements of his graph.
namespace PlixVorhalAI::Content::Ai::DataProviders {

using namespace Cognet::Content::AI::DataProviders;

class DangerPositionProvider : public Vector3Provider {
public:
    // The ref comes from the last context update, so this needs a context that implements the
    // interface.
    vector3 ProvideData() override { return dangerPositionProvider->DangerPosition(); }

private:
    void OnContextUpdated() override { dangerPositionProvider = ContextAs<IDangerPositionProvider>(); }

    ref<IDangerPositionProvider> dangerPositionProvider;
};

class DetectionRangeProvider : public FloatProvider {
public:
    float ProvideData() override { return detectionRangeProvider->DetectionRange(); }

private:
    void OnContextUpdated() override { detectionRangeProvider = ContextAs<IDetectionRangeProvider>(); }

    ref<IDetectionRangeProvider> detectionRangeProvider;
};

class DetectionRangeMulProvider : public FloatProvider {
public:
    ref<FloatProvider> rangeMultiplier;

    // A range of 20 with a multiplier of 1.5 gives 30. The multiplier is itself a provider and is
    // read anew each time.
    float ProvideData() override { return ContextAs<IDetectionRangeProvider>()->DetectionRange() * rangeMultiplier->GetData(); }
};

/// Zero without a target.
class TargetPositionProvider : public Vector3Provider {
public:
    vector3 ProvideData() override { return ValidateData() ? targetProvider->Target()->Transform()->position() : vector3(); }

    // The provider is tested before its target, and `ProvideData` relies on this test before it
    // follows either.
    bool ValidateData() const override { return targetProvider && targetProvider->Target(); }

private:
    // Only the provider is kept. The target is asked for at each read, so a change of target needs
    // no new context update.
    void OnContextUpdated() override { targetProvider = ContextAs<ITargetProvider>(); }

    ref<ITargetProvider> targetProvider;
};

// Needs only a record of the target, not sight of it, so it still answers while the target is
// hidden.
class TargetLastSeenPositionProvider : public Vector3Provider {
public:
    vector3 ProvideData() override;
    bool ValidateData() const override;
};

class TargetProvider : public DataProvider<ref<ITarget>> {
public:
    // An empty ref means either no target or a context that has none to give.
    ref<ITarget> ProvideData() override;
};

}

namespace PlixVorhalAI::Content::Ai {

/// Shows whom somebody knows, each where he is.
class TargetInfoAiDebugger : public Cognet::Content::VisualDebugger<ref<TargetInfo>> {
public:
    vector3 DataPosition(const ref<TargetInfo>& info) const override;

    bool ValidateData(const ref<TargetInfo>& info) const override { return info && info->target; }
};

}

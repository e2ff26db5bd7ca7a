// What a character sees, and whom he remembers.
#include "ai/character/CharacterAi.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/agent/scanners.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixVorhalAI::Content::Ai::Tasks {

void CheckVisibleObjects::OnContextUpdated() {
    AiScanSurrounding::OnContextUpdated();
    fovMaskProvider = ContextAs<IFovMaskProvider>();
    fovPositionProvider = ContextAs<IFovPositionProvider>();
    ourChar = dynamic_cast<entity*>(context.get());
    const auto whose = ContextAs<ICharacterProvider>();
    ourBody = whose ? dynamic_cast<entity*>(whose->Character().get()) : nullptr;
}
void CheckVisibleObjects::findView() {
    const auto* const mind = dynamic_cast<const CharacterAi*>(context.get());
    now.place = movement->Position();
    now.heading = headingOf(movement->Rotation() * vector3::forward);
    now.half = fovAngle || !mind ? told(fovAngle) : mind->fovAngle / 2;
    now.near = alwaysVisibleDistance || !mind ? told(alwaysVisibleDistance) : mind->alwaysVisibleRange;
    if (!checkVisibilityWithRaycast) return;
    now.eye = fovPositionProvider->FovPosition();
    now.range = range();
    now.mask = fovMaskProvider->FovMask();
    now.own = movement->Transform();
}
bool CheckVisibleObjects::sees(entity& one) const {
    const auto* const part = dynamic_cast<component*>(&one);
    if (!part) return false;
    if (ourChar == &one || ourBody == &one) return true;
    const vector3 place = part->object().transform.position();
    if (distance(place, now.place) < now.near) return true;
    const auto* const target = dynamic_cast<ITarget*>(&one);
    const vector3 point = target ? target->VisibilityCheckTransform()->position() : place;
    if (std::fabs(deltaAngle(now.heading, headingOf(point - now.place))) > now.half) return false;
    if (!checkVisibilityWithRaycast) return true;
    rayHit hit;
    if (!findSolid(now.eye, point - now.eye, hit, now.range, now.mask, {now.own})) return false;
    if (hit.object == &part->object()) return true;
    const auto met = Cognet::Content::Scanners::whoIsIn(hit.object)->getAbove<IScannable>();       // whatever he holds before him is his
    return met && met->GetObject() == &one;
}
void CheckVisibleObjects::check(const ref<entity>& one) { if (one && sees(*one)) visibleObjects.push_back(one); }

void CheckVisibleObjects::Execute(float) {
    Scan(false);
    visibleObjects.clear();
    findView();
    for (const auto& one : NearbyObjects()) check(one);
    refill(visibleObjects, hasDetectionCallbacks);
}
bool CheckVisibleObjects::StartExecuting() {
    Scan(false);
    if (NearbyObjects().empty()) return false;
    nearbyTemp = NearbyObjects();
    NearbyObjects() = visibleObjects;          // readers go on seeing the last result
    visibleObjects.clear();
    currentObjectId = 0;                       // the last time it may have been stopped half way
    return true;
}
void CheckVisibleObjects::Executing(float) {
    findView();
    for (int left = std::max(checksPerTick, 1); left && currentObjectId < nearbyTemp.size(); --left) {
        check(nearbyTemp[currentObjectId++]);
        if (left == 1) return;
    }
    currentObjectId = 0;
    refill(visibleObjects, hasDetectionCallbacks);
    StopExecuting();
}

// Whom he remembers

UpdateTargetList::~UpdateTargetList() = default;
void UpdateTargetList::OnContextUpdated() {
    CharacterTask::OnContextUpdated();
    targetsDetectionCallbacks = GetComponentFromContext<ITargetsDetectionCallbacks>();
    if (!targetInfoPool) targetInfoPool = std::make_unique<PlixModules::PlixUtilities::ObjectPool<TargetInfo>>([this]() -> ref<TargetInfo> {
        made.push_back(std::make_unique<TargetInfo>());
        return made.back().get();
    });
}
void UpdateTargetList::notice(const ref<entity>& one) {
    const ref<ITarget> target = as<ITarget>(one);
    if (!target) return;
    if (const auto info = targetInfoProvider->TargetInfosDict(target)) {
        info->lastSeenTime = ::now();
        info->lastSeenPosition = target->Transform()->position();
        if (!std::exchange(info->visible, true) && targetsDetectionCallbacks) targetsDetectionCallbacks->OnTargetVisibleAgain()(target);
        return;
    }
    const auto* const who = dynamic_cast<IRelationshipProvider*>(one.get());
    if (!who || !who->IsEnemy(ourCharacter, false) || contains(newTargets, target)) return;
    newTargets.push_back(target);
    if (targetsDetectionCallbacks) targetsDetectionCallbacks->OnNewTargetDetected()(target);
}
void UpdateTargetList::remember(const ref<ITarget>& target) {
    if (!target) return;
    const auto info = targetInfoPool->GetObject();
    info->target = target;
    info->lastSeenTime = ::now();
    info->lastSeenPosition = target->Transform()->position();
    info->visible = true;
    targetInfoProvider->TargetInfos().push_back(info);
}
void UpdateTargetList::forgetSome() {
    const float span = told(targetNotSeenMemorySpan);
    auto& infos = targetInfoProvider->TargetInfos();
    tisToRemove.clear();
    for (std::size_t i = 0; i < infos.size(); ++i) {
        const auto info = infos[i];
        if (!info) continue;
        const ref<ITarget> target = info->target;
        const bool near = target && std::any_of(NearbyObjects().begin(), NearbyObjects().end(), [&](const auto& e) { return e == target; });
        if (!near && std::exchange(info->visible, false) && targetsDetectionCallbacks) targetsDetectionCallbacks->OnTargetNotSeenAnymore()(target);
        const auto* const who = dynamic_cast<IRelationshipProvider*>(target.get());
        const bool friends = who && !who->IsEnemy(ourCharacter, false);                    // they have made peace meanwhile
        if (target && !friends && ::now() <= info->lastSeenTime + span) continue;
        tisToRemove.push_back(info);
        if (targetsDetectionCallbacks) targetsDetectionCallbacks->OnTargetForget()(target);
    }
    for (const auto& info : tisToRemove) {
        if (targetProvider && targetProvider->TargetInfo() == info) targetProvider->TargetInfo({});       // or he would turn on whoever gets the record next
        std::erase(infos, info);
        if (info) info->OnDespawn();
    }
    std::erase_if(infos, [](const auto& info) { return !info; });
    tisToRemove.clear();
}
void UpdateTargetList::Execute(float) {
    newTargets.clear();
    for (std::size_t i = 0; i < NearbyObjects().size(); ++i) notice(NearbyObjects()[i]);
    for (std::size_t i = 0; i < newTargets.size(); ++i) remember(newTargets[i]);
    forgetSome();
}
void UpdateTargetListSimple::Execute(float) {
    auto& targets = ContextAs<ITargetListProvider>()->Targets();
    targets.clear();
    for (const auto& one : NearbyObjects()) {
        const ref<ITarget> target = as<ITarget>(one);
        const auto* const who = dynamic_cast<IRelationshipProvider*>(one.get());
        if (target && who && who->IsEnemy(ourCharacter, false)) targets.push_back(target);
    }
}

}

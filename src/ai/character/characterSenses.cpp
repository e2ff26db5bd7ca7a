// What a character sees, and whom he remembers.
#include "ai/character/CharacterAi.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/agent/scanners.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixVorhalAI::Content::Ai::Tasks {

// The context may change, so the casts are done here once and kept. Where the context or its
// character is missing or of another type, the reference stays null, and canSee then matches
// nobody with it.
void CheckVisibleObjects::OnContextUpdated() {
    AiScanSurrounding::OnContextUpdated();
    fovMaskProvider = ContextAs<IFovMaskProvider>();
    fovPositionProvider = ContextAs<IFovPositionProvider>();
    ourChar = dynamic_cast<objectBase*>(context.get());
    const auto provider = ContextAs<ICharacterProvider>();
    controlledCharacter = provider ? dynamic_cast<objectBase*>(provider->Character().get()) : nullptr;
}

// Fills the snapshot that canSee measures against. Execute calls it once for the whole list,
// Executing once in each turn, so in a pass spread over several turns the later candidates are
// judged from where he stands by then.
void CheckVisibleObjects::updateFieldOfView() {
    const auto* const brain = dynamic_cast<const CharacterAi*>(context.get());
    fov.position = movement->Position();
    fov.heading = headingOf(movement->Rotation() * vector3::forward);
    // A provider set on the task wins over the brain. canSee compares with the angle to one side,
    // so the brain's full angle is halved: 120 there gives 60 here.
    fov.halfAngle = fovAngle || !brain ? valueOrDefault(fovAngle) : brain->fovAngle / 2;
    fov.alwaysVisibleRange = alwaysVisibleDistance || !brain ? valueOrDefault(alwaysVisibleDistance) : brain->alwaysVisibleRange;
    // The rest serves the ray alone, and canSee returns before reading it when there is no ray.
    // With the ray on, the context must supply both the position and the mask provider, as they
    // are used unchecked.
    if (!checkVisibilityWithRaycast) return;
    fov.eye = fovPositionProvider->FovPosition();
    fov.range = range();
    fov.mask = fovMaskProvider->FovMask();
    fov.body = movement->Transform();
}

// Goes from the cheapest test to the dearest: identity, nearness, angle, and only then the ray.
bool CheckVisibleObjects::canSee(objectBase& one) const {
    const auto* const asComponent = dynamic_cast<component*>(&one);
    if (!asComponent) return false;
    // He and the character he controls pass before anything is measured.
    if (ourChar == &one || controlledCharacter == &one) return true;
    const vector3 position = asComponent->object().transform.position();
    // Nearness beats both angle and ray: with a range of 2, somebody 1.5 behind his back or behind
    // a wall is still seen.
    if (distance(position, fov.position) < fov.alwaysVisibleRange) return true;
    // A target may name another point to be looked at than its origin. Angle and ray both use that
    // point, while nearness above went by the origin.
    const auto* const target = dynamic_cast<ITarget*>(&one);
    const vector3 point = target ? target->VisibilityCheckTransform()->position() : position;
    // Headings come from atan2 and jump from 180 to -180, so 170 and -170 must not simply be
    // subtracted. They are made of x and z only, so height plays no part.
    if (std::fabs(deltaAngle(fov.heading, headingOf(point - fov.position))) > fov.halfAngle) return false;
    if (!checkVisibilityWithRaycast) return true;
    rayHit hit;
    // The ray starts at the eye, though the angle was taken from his position. A ray that meets
    // nothing means not seen, so the target itself or something that counts as it has to be hit.
    if (!findSolid(fov.eye, point - fov.eye, hit, fov.range, fov.mask, {fov.body})) return false;
    if (hit.object == &asComponent->object()) return true;
    // whatever he holds before him is his
    const auto hitScannable = Cognet::Content::Scanners::driverOrSelf(hit.object)->getAbove<IScannable>();
    return hitScannable && hitScannable->GetObject() == &one;
}

void CheckVisibleObjects::addIfVisible(const ref<objectBase>& one) {
    if (one && canSee(*one)) visibleObjects.push_back(one);
}

// The whole check in one call. The visible ones are gathered in a list of their own and handed
// over after the loop, so the list being walked does not change under it.
void CheckVisibleObjects::Execute(float) {
    Scan(false);
    visibleObjects.clear();
    updateFieldOfView();
    for (const auto& one : NearbyObjects()) addIfVisible(one);
    setNearbyObjects(visibleObjects, hasDetectionCallbacks);
}

bool CheckVisibleObjects::StartExecuting() {
    Scan(false);
    if (NearbyObjects().empty()) return false;
    // Executing works through this copy of the raw scan over several turns, because the next line
    // overwrites the original with the former result.
    nearbyTemp = NearbyObjects();
    NearbyObjects() = visibleObjects;  // readers go on seeing the last result
    visibleObjects.clear();
    currentObjectId = 0;  // the last time it may have been stopped half way
    return true;
}

// Checks a share of the candidates and publishes once none is left. With 12 candidates and 5
// checks a turn, the turns take 5, 5 and 2, and the third one publishes.
void CheckVisibleObjects::Executing(float) {
    updateFieldOfView();
    // At least one check a turn, or a setting of 0 would publish an empty list at once.
    for (int remaining = std::max(checksPerTick, 1); remaining && currentObjectId < nearbyTemp.size(); --remaining) {
        addIfVisible(nearbyTemp[currentObjectId++]);
        // The share is used up, and currentObjectId keeps the place. With exactly 10 candidates
        // the second turn ends here too, and a third one publishes.
        if (remaining == 1) return;
    }
    currentObjectId = 0;
    setNearbyObjects(visibleObjects, hasDetectionCallbacks);
    StopExecuting();
}

// Whom he remembers

UpdateTargetList::~UpdateTargetList() = default;

void UpdateTargetList::OnContextUpdated() {
    CharacterTask::OnContextUpdated();
    targetsDetectionCallbacks = GetComponentFromContext<ITargetsDetectionCallbacks>();
    // Built once only: a new pool at each change of context would lose track of the records
    // already lent.
    if (!targetInfoPool)
        targetInfoPool = std::make_unique<PlixModules::PlixUtilities::ObjectPool<TargetInfo>>([this]() -> ref<TargetInfo> {
            pooledInfos.push_back(std::make_unique<TargetInfo>());
            return pooledInfos.back().get();
        });
}

// A known target gets its record refreshed; an unknown enemy is only queued, and addTargetInfo
// makes the record after all sightings are through.
void UpdateTargetList::registerSighting(const ref<objectBase>& one) {
    const ref<ITarget> target = as<ITarget>(one);
    if (!target) return;
    if (const auto info = targetInfoProvider->TargetInfosDict(target)) {
        info->lastSeenTime = ::now();
        info->lastSeenPosition = target->Transform()->position();
        // The exchange reports only the step from hidden to visible, not every run in which he
        // stays in view.
        if (!std::exchange(info->visible, true) && targetsDetectionCallbacks) targetsDetectionCallbacks->OnTargetVisibleAgain()(target);
        return;
    }
    const auto* const other = dynamic_cast<IRelationshipProvider*>(one.get());
    // Queued targets have no record yet, so the search in newTargets is what keeps one listed
    // twice from getting two records.
    if (!other || !other->IsEnemy(ourCharacter, false) || contains(newTargets, target)) return;
    newTargets.push_back(target);
    if (targetsDetectionCallbacks) targetsDetectionCallbacks->OnNewTargetDetected()(target);
}

void UpdateTargetList::addTargetInfo(const ref<ITarget>& target) {
    if (!target) return;
    // A pooled record may have served for somebody else, so all that this task reads from it is
    // set anew.
    const auto info = targetInfoPool->GetObject();
    info->target = target;
    info->lastSeenTime = ::now();
    info->lastSeenPosition = target->Transform()->position();
    info->visible = true;
    targetInfoProvider->TargetInfos().push_back(info);
}

void UpdateTargetList::updateKnownTargets() {
    const float memorySpan = valueOrDefault(targetNotSeenMemorySpan);
    auto& infos = targetInfoProvider->TargetInfos();
    tisToRemove.clear();
    // The size is read again in each round, so the loop stays valid if a callback adds a record.
    for (std::size_t i = 0; i < infos.size(); ++i) {
        const auto info = infos[i];
        if (!info) continue;
        const ref<ITarget> target = info->target;
        const bool isSeen =
                target && std::any_of(NearbyObjects().begin(), NearbyObjects().end(), [&](const auto& e) { return e == target; });
        if (!isSeen && std::exchange(info->visible, false) && targetsDetectionCallbacks)
            targetsDetectionCallbacks->OnTargetNotSeenAnymore()(target);
        const auto* const other = dynamic_cast<IRelationshipProvider*>(target.get());
        const bool isNoEnemy = other && !other->IsEnemy(ourCharacter, false);  // they have made peace meanwhile
        // With a memory of 10 seconds, one last seen at 100 is kept up to 110 and forgotten after
        // that. Who has no relationships to ask about goes by time alone.
        if (target && !isNoEnemy && ::now() <= info->lastSeenTime + memorySpan) continue;
        tisToRemove.push_back(info);
        if (targetsDetectionCallbacks) targetsDetectionCallbacks->OnTargetForget()(target);
    }
    for (const auto& info : tisToRemove) {
        // or he would turn on whoever gets the record next
        if (targetProvider && targetProvider->TargetInfo() == info) targetProvider->TargetInfo({});
        // Out of the list before OnDespawn, so that the list never holds a record that has been
        // given up.
        std::erase(infos, info);
        if (info) info->OnDespawn();
    }
    // The loop above skips empty entries; they go here.
    std::erase_if(infos, [](const auto& info) { return !info; });
    tisToRemove.clear();
}

// The order matters: sightings renew lastSeenTime before anything is forgotten, and new records
// are in the list when updateKnownTargets goes through it.
void UpdateTargetList::Execute(float) {
    newTargets.clear();
    for (std::size_t i = 0; i < NearbyObjects().size(); ++i) registerSighting(NearbyObjects()[i]);
    for (std::size_t i = 0; i < newTargets.size(); ++i) addTargetInfo(newTargets[i]);
    updateKnownTargets();
}

// Rebuilds the list from nothing in each run, so an enemy out of sight is gone at once, without
// any memory.
void UpdateTargetListSimple::Execute(float) {
    auto& targets = ContextAs<ITargetListProvider>()->Targets();
    targets.clear();
    for (const auto& one : NearbyObjects()) {
        const ref<ITarget> target = as<ITarget>(one);
        const auto* const other = dynamic_cast<IRelationshipProvider*>(one.get());
        if (target && other && other->IsEnemy(ourCharacter, false)) targets.push_back(target);
    }
}

}

/*
 * Announces a point worth looking at to characters that enter its trigger, and answers their
 * questions about it. checkTriggerInfo() puts the target into a character's headTrack or takes it
 * out; while it is listed there, that headTrack asks getLookPositon() and lookTargetVisible() in
 * its passes. headTrackFoundList is filled here only with storeHeadTrackFound, and the methods
 * that withdraw the target from characters work from that list.
 */
#include "character/ik/headTrackTarget.h"
#include "character/ik/headTrack.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

static const faults sights[] = {
        {[](const headTrackTarget& target) { return target.tagsToLocate.empty(); }, "nobody looks at it: say tagsToLocate"}};

void headTrackTarget::triggerEntered(ref<collider> other) { checkTriggerInfo(&other->object(), true); }

void headTrackTarget::triggerLeft(ref<collider> other) { checkTriggerInfo(&other->object(), false); }

void headTrackTarget::checkTriggerInfo(ref<sceneObject> character, bool isEnter) {
    const auto head = character->get<headTrack>();
    if (!head) return;
    if (!isEnter) {  // whatever has changed since he came
        std::erase(headTrackFoundList, head);
        return head->removeHeadTrackTarget(this);
    }
    // A character whose head tracking is off at this moment is not registered and has to enter
    // again.
    if (!head->headTrackEnabled || !contains(tagsToLocate, character->tag())) return;
    head->checkHeadTrackTarget(this);
    if (storeHeadTrackFound && !contains(headTrackFoundList, head)) headTrackFoundList.push_back(head);
}

vector3 headTrackTarget::getLookPositon() const {
    return targetToLook ? targetToLook->position() + positionOffset : object().transform.pointToWorld(positionOffset);
}

bool headTrackTarget::lookTargetVisible(vector3 headPosition, layerMask layer) {
    const vector3 toTarget = getLookPositon() - headPosition;
    if (!targetEnabled || length(toTarget) > minDistanceToLook) return false;
    if (visibilityTypes == targetVisibilityTypes::None) return true;
    rayHit hit;
    const transform& lookTarget = targetToLook ? *targetToLook : object().transform;
    // The way is free if the ray meets nothing, this object, or an object the look target belongs
    // to, such as a body around the eyes looked at.
    return !findSolid(headPosition, toTarget, hit, length(toTarget), useCustomLayer ? customLayer : layer) || hit.object == &object()
            || lookTarget.isSameOrBelow(&hit.object->transform);
}

void headTrackTarget::findCollider() {
    if (!mainCollider) mainCollider = object().get<collider>();
}

void headTrackTarget::addTagToLocate(const std::string& tag) {
    if (contains(tagsToLocate, tag)) return;
    tagsToLocate.push_back(tag);
    findCollider();
    if (!mainCollider) return;
    mainCollider->setEnabled(false);  // whoever is inside enters anew
    mainCollider->setEnabled(true);
}

void headTrackTarget::removeTagToLocate(const std::string& tag) {
    if (!std::erase(tagsToLocate, tag) || !storeHeadTrackFound) return;
    std::erase_if(headTrackFoundList, [&](const ref<headTrack>& head) {
        // Heads of other tags stay; empty references fall out along with the heads that carry this
        // one.
        if (head && !head->object().hasTag(tag)) return false;
        if (head) head->removeHeadTrackTarget(this);
        return true;
    });
}

void headTrackTarget::removeAllHeadTracksFoundAndDisableHeadTrack() {
    for (const auto& head : std::exchange(headTrackFoundList, {}))
        if (head) head->removeHeadTrackTarget(this);
    findCollider();
    if (mainCollider) mainCollider->setEnabled(false);
    // Heads that were not stored may still list this target; through this flag lookTargetVisible()
    // refuses them.
    targetEnabled = false;
}

void headTrackTarget::enableHeadTrack() {
    targetEnabled = true;
    findCollider();
    if (mainCollider) mainCollider->setEnabled(true);
}

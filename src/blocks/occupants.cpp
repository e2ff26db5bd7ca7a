#include "blocks/occupants.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

ref<sceneObject> occupants::bodyObjectOf(const ref<collider>& c) {
    if (!c) return {};
    const auto body = c->body();
    return body ? &body->object() : &c->object();
}

bool occupants::isTriggerOnBody(const ref<collider>& c) { return c->isTrigger && bodyObjectOf(c) != &c->object(); }

bool occupants::isInZone(const sceneObject& zone, const ref<collider>& c) {
    return std::ranges::any_of(zone.all<collider>(), [&](const auto& own) { return own->isTrigger && own->touches(c); });
}

bool occupants::isZoneOff(const sceneObject& zone) {
    const auto own = zone.all<collider>();
    return !own.empty() && std::none_of(own.begin(), own.end(), [](const auto& c) { return c->isEnabled(); });
}

bool occupants::entry::hasStayedActive() const {
    return activationId && enteredCollider && (enteredCollider->activationId() == activationId || enteredCollider->wasDisabledAlone());
}

bool occupants::enter(const ref<collider>& c, const ref<sceneObject>& owner) {
    if (!owner) return false;
    const bool isNew = std::none_of(inside_.begin(), inside_.end(),
            [&](const entry& e) { return (e.owner == owner || e.enteredCollider == c) && e.hasStayedActive(); });
    seenActivationChanges_ = 0;
    for (entry& e : inside_)
        if (e.enteredCollider == c) {
            e.activationId = c->activationId();
            return isNew;
        }
    inside_.push_back({c, owner, c->activationId()});
    return isNew;
}

bool occupants::leave(const ref<collider>& c) {
    const auto at = std::find_if(inside_.begin(), inside_.end(), [&](const entry& e) { return e.enteredCollider == c; });
    if (at == inside_.end()) return false;
    const auto owner = at->owner;
    inside_.erase(at);
    return !has(owner);
}

template <class F>
std::vector<ref<sceneObject>> occupants::removeIf(F&& isGone) {
    std::vector<ref<sceneObject>> gone;
    std::erase_if(inside_, [&](const entry& e) {
        if (!isGone(e)) return false;
        if (!contains(gone, e.owner)) gone.push_back(e.owner);
        return true;
    });
    std::erase_if(gone, [&](const auto& owner) { return has(owner); });
    return gone;
}

/// Who lies still isn't looked for again.
bool occupants::isNear(const sceneObject& zone, const entry& e) {
    const vector3 position = e.owner->transform.position(), offset = position - zone.transform.position();
    if (e.lastOffset && distance(*e.lastOffset, offset) < 0.1f) return true;
    const auto around = overlapSphere(position, 1);
    if (std::none_of(around.begin(), around.end(), [&](const auto& c) { return &c->object() == &zone || bodyObjectOf(c) == &zone; }))
        return false;
    e.lastOffset = offset;
    return true;
}

std::vector<ref<sceneObject>> occupants::removeInactive(const sceneObject* zone) {
    if (empty() || !collider::hasAnyActivationChanged(seenActivationChanges_)) return {};
    return zone && isZoneOff(*zone) ? removeAllExcept({}) : removeSwitchedOff(nullptr);
}

std::vector<ref<sceneObject>> occupants::removeGone(const sceneObject& zone) {
    if (empty() || !collider::hasAnyActivationChanged(seenActivationChanges_)) return {};
    if (isZoneOff(zone)) clear();
    return removeSwitchedOff(&zone);
}

std::vector<ref<sceneObject>> occupants::removeSwitchedOff(const sceneObject* zoneToSearch) {
    return removeIf([&](const entry& e) {
        const int activationId = e.enteredCollider ? e.enteredCollider->activationId() : 0;
        if (activationId && activationId == e.activationId) return false;
        seenActivationChanges_ = 0;  // he may move, or go altogether
        if (activationId) return e.enteredCollider->hasBeenSimulated();
        e.activationId = 0;
        return !zoneToSearch || !e.enteredCollider || !e.owner || !isNear(*zoneToSearch, e);
    });
}

std::vector<ref<sceneObject>> occupants::removeAllExcept(const std::vector<ref<collider>>& stillInside) {
    return removeIf([&](const entry& e) { return !contains(stillInside, e.enteredCollider); });
}

bool occupants::has(const ref<sceneObject>& owner) const {
    return std::any_of(inside_.begin(), inside_.end(), [&](const entry& e) { return e.owner == owner; });
}

std::vector<ref<sceneObject>> occupants::all() const {
    std::vector<ref<sceneObject>> r;
    for (const entry& e : inside_)
        if (e.owner && !contains(r, e.owner)) r.push_back(e.owner);
    return r;
}

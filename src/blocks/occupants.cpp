#include "blocks/occupants.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

ref<sceneObject> occupants::ownerOf(const ref<collider>& c) {
    if (!c) return {};
    const auto body = c->body();
    return body ? &body->object() : &c->object();
}
bool occupants::isPart(const ref<collider>& c) { return c->isTrigger && ownerOf(c) != &c->object(); }
bool occupants::isIn(const sceneObject& zone, const ref<collider>& c) {
    return std::ranges::any_of(zone.all<collider>(), [&](const auto& own) { return own->isTrigger && own->touches(c); });
}
bool occupants::isOff(const sceneObject& zone) {
    const auto own = zone.all<collider>();
    return !own.empty() && std::none_of(own.begin(), own.end(), [](const auto& c) { return c->isEnabled(); });
}
bool occupants::entry::isUp() const { return placing && with && (with->placing() == placing || with->wasOffAlone()); }
bool occupants::enter(const ref<collider>& c, const ref<sceneObject>& who) {
    if (!who) return false;
    const bool isNew = std::none_of(inside_.begin(), inside_.end(), [&](const entry& e) { return (e.who == who || e.with == c) && e.isUp(); });
    allThereAt_ = 0;
    for (entry& e : inside_) if (e.with == c) { e.placing = c->placing(); return isNew; }
    inside_.push_back({c, who, c->placing()});
    return isNew;
}
bool occupants::leave(const ref<collider>& c) {
    const auto at = std::find_if(inside_.begin(), inside_.end(), [&](const entry& e) { return e.with == c; });
    if (at == inside_.end()) return false;
    const auto who = at->who;
    inside_.erase(at);
    return !has(who);
}
template <class F> std::vector<ref<sceneObject>> occupants::takeThose(F&& isGone) {
    std::vector<ref<sceneObject>> gone;
    std::erase_if(inside_, [&](const entry& e) {
        if (!isGone(e)) return false;
        if (!contains(gone, e.who)) gone.push_back(e.who);
        return true;
    });
    std::erase_if(gone, [&](const auto& who) { return has(who); });
    return gone;
}
/// Who lies still isn't looked for again.
bool occupants::isNear(const sceneObject& zone, const entry& e) {
    const vector3 place = e.who->transform.position(), fromHere = place - zone.transform.position();
    if (e.foundAt && distance(*e.foundAt, fromHere) < 0.1f) return true;
    const auto around = overlapSphere(place, 1);
    if (std::none_of(around.begin(), around.end(), [&](const auto& c) { return &c->object() == &zone || ownerOf(c) == &zone; })) return false;
    e.foundAt = fromHere;
    return true;
}
std::vector<ref<sceneObject>> occupants::takeGone(const sceneObject* zone) {
    if (empty() || !collider::anyCameOrWent(allThereAt_)) return {};
    return zone && isOff(*zone) ? keepOnly({}) : takeAbsent(nullptr);
}
std::vector<ref<sceneObject>> occupants::takeMovedAway(const sceneObject& zone) {
    if (empty() || !collider::anyCameOrWent(allThereAt_)) return {};
    if (isOff(zone)) clear();
    return takeAbsent(&zone);
}
std::vector<ref<sceneObject>> occupants::takeAbsent(const sceneObject* zoneOfLying) {
    return takeThose([&](const entry& e) {
        const int placing = e.with ? e.with->placing() : 0;
        if (placing && placing == e.placing) return false;
        allThereAt_ = 0;                       // he may move, or go altogether
        if (placing) return e.with->isSettled();
        e.placing = 0;
        return !zoneOfLying || !e.with || !e.who || !isNear(*zoneOfLying, e);
    });
}
std::vector<ref<sceneObject>> occupants::keepOnly(const std::vector<ref<collider>>& stillInside) {
    return takeThose([&](const entry& e) { return !contains(stillInside, e.with); });
}
bool occupants::has(const ref<sceneObject>& who) const {
    return std::any_of(inside_.begin(), inside_.end(), [&](const entry& e) { return e.who == who; });
}
std::vector<ref<sceneObject>> occupants::all() const {
    std::vector<ref<sceneObject>> r;
    for (const entry& e : inside_) if (e.who && !contains(r, e.who)) r.push_back(e.who);
    return r;
}

#include "blocks/occupants.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

ref<sceneObject> occupants::ownerOf(const ref<collider>& c) {
    if (!c) return {};
    const auto body = c->body();
    return body ? &body->object() : &c->object();
}
bool occupants::isPart(const ref<collider>& c) { return c->isTrigger && ownerOf(c) != &c->object(); }
bool occupants::enter(const ref<collider>& c, const ref<sceneObject>& who) {
    if (!who) return false;
    const bool isNew = !has(who);
    for (entry& e : inside_) if (e.with == c) { e.placing = c->placing(); return false; }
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
std::vector<ref<sceneObject>> occupants::takeGone() {
    return takeThose([](const entry& e) { return !e.with || !e.with->placing() || (e.with->placing() != e.placing && e.with->isSettled()); });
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

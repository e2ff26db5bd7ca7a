#include "platform/scene/frameHooks.h"
#include "platform/scene/listSnapshot.h"
#include "platform/scene/scene.h"
#include "platform/scene/versions.h"
#include <algorithm>

unsigned callbacksVersion = 0;

std::string component::label() const {
    const std::string_view full = type_->name;
    return std::string(full.substr(full.rfind(':') + 1)) + " on " + object_->path();
}

void component::setEnabled(bool state) {
    if (enabled_ == state) return;
    enabled_ = state;
    world().setSwitchedOn(*this, state && object_->isActiveInScene());
    if (switchedOn_ && onEnabledWhileActive) onEnabledWhileActive(*this);
}

sceneObject::sceneObject() {
    transform.object_ = this;
    transform.type_ = &classOf<::transform>();
}

const classInfo& sceneObject::type() const { return classOf<sceneObject>(); }

ref<sceneObject> sceneObject::parent() const { return transform.parent_ ? &transform.parent_->object() : nullptr; }

std::string sceneObject::path() const { return transform.parent_ ? transform.parent_->object().path() + "/" + name : name; }

void sceneObject::setTag(const std::string& t) { tag_ = t; }

void sceneObject::setLayer(int l) {
    layer_ = clamp(l, 0, 31);
    // Physics (0, or 5 for what rays don't see) and picture (1) take a new layer for a move.
    if (transform.isWatchedBy(0) || transform.isWatchedBy(5)) world().movedByWatcher_[0].push_back(&transform);
    if (transform.isWatchedBy(1)) world().movedByWatcher_[1].push_back(&transform);
}

void sceneObject::setLayerBelow(int l) {
    setLayer(l);
    for (::transform* c : transform.children_) c->object().setLayerBelow(l);
}

void sceneObject::setActive(bool state) {
    if (active_ == state) return;
    active_ = state;
    if (!state) world().detachThoseOutlivingParent(*this);
    updateActiveOrDefer();
}

void sceneObject::updateActiveOrDefer() {
    if (world().callbackDeferralDepth_) {
        world().deferredObjects_.push_back(this);
        return;
    }
    const scene::creationScope together(world().serial_);
    updateActiveInScene(!transform.parent_ || transform.parent_->object().activeInScene_);
}

void sceneObject::updateActiveInScene(bool parentActive) {
    const bool shouldBeActive = active_ && parentActive && !isTemplate_ && !removed_;
    const bool changed = shouldBeActive != activeInScene_;
    activeInScene_ = shouldBeActive;
    const listSnapshot<component> parts(components_);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i].removed_) continue;
        if (shouldBeActive) createAndSwitchOn(parts[i]);
        else if (activeInScene_ == shouldBeActive) world().setSwitchedOn(parts[i], false);  // else a callback has just changed it again
        if (!shouldBeActive && changed) stopRoutines(parts[i]);
    }
    if (!changed && !shouldBeActive) return;
    const listSnapshot<::transform> children(transform.children_);
    for (std::size_t i = 0; i < children.size(); ++i)
        if (sceneObject& o = children[i].object(); children[i].parent_ == &transform && activeInScene_ == shouldBeActive)
            o.updateActiveInScene(shouldBeActive);
}

void sceneObject::createAndSwitchOn(component& c) {
    if (!c.created_) {
        c.created_ = true;
        world().callIfOverridden(c, callbackKind::created);
    }
    if (!c.toldAllCreated_) scene::creationScope::add(c);
    if (activeInScene_) world().setSwitchedOn(c, c.enabled_);
}

component* sceneObject::add(const classInfo& type) {
    if (removed_) return nullptr;
    auto* c = type.table.makeObject ? dynamic_cast<component*>(type.table.makeObject()) : nullptr;
    if (!c) throw std::logic_error(std::string(type.name) + " cannot be added to an object");
    c->object_ = this;
    c->type_ = &type;
    c->serial_ = ++world().serial_;
    components_.push_back(c);
    types_.push_back(&type);
    callbacksVersion += activeInScene_ && (type.overriddenCallbacks & ~overriddenCallbacks_);
    overriddenCallbacks_ |= type.overriddenCallbacks;
    if (!isTemplate_) type.instances.add(*c);
    if (world().callbackDeferralDepth_) updateActiveOrDefer();
    else if (activeInScene_) {
        const scene::creationScope alone(world().serial_);
        createAndSwitchOn(*c);  // its neighbours may be in the middle of their own creation
    }
    return c;
}

void sceneObject::unlistComponent(component& c) {
    const auto index = std::ranges::find(components_, &c) - components_.begin();
    expects(components_.size() == types_.size(), "each component has its type beside it");
    expects(index < std::ssize(components_), "a component is listed by its object until it is destroyed");
    components_.erase(components_.begin() + index);
    types_.erase(types_.begin() + index);
    callbacksVersion += activeInScene_;
    overriddenCallbacks_ = 0;
    for (const classInfo* t : types_) overriddenCallbacks_ |= t->overriddenCallbacks;
}

void* sceneObject::cast(component& c, const classInfo& to) {
    expects(c.type_->is(to), "a component is read as what it is");
    void* mostDerived = dynamic_cast<void*>(&c);
    return c.type_ == &to ? mostDerived : static_cast<char*>(mostDerived) + c.type_->offsetOf(to);
}

component* sceneObject::first(const classInfo& t) const {
    if (transform.type_ == &t) return const_cast<::transform*>(&transform);
    for (std::size_t i = 0; i < types_.size(); ++i)
        if (types_[i] == &t || types_[i]->is(t)) return components_[i];
    return nullptr;
}

component* sceneObject::firstBelow(const classInfo& t, bool inactiveToo) const {
    if (component* c = first(t)) return c;
    for (::transform* child : transform.children_)
        if (inactiveToo || child->object().active_)
            if (component* c = child->object().firstBelow(t, inactiveToo)) return c;
    return nullptr;
}

component* sceneObject::firstAbove(const classInfo& t) const {
    for (const ::transform* up = &transform; up; up = up->parent_)
        if (component* c = up->object().first(t)) return c;
    return nullptr;
}

std::vector<component*> sceneObject::findAll(const classInfo& t, bool below, bool inactiveToo) const {
    std::vector<component*> found;
    const auto visit = [&](auto&& self, const sceneObject& o) -> void {
        if (o.transform.type_ == &t) found.push_back(const_cast<::transform*>(&o.transform));
        for (std::size_t i = 0; i < o.types_.size(); ++i)
            if (o.types_[i]->is(t)) found.push_back(o.components_[i]);
        if (below)
            for (::transform* child : o.transform.children_)
                if (inactiveToo || child->object().active_) self(self, child->object());
    };
    visit(visit, *this);
    return found;
}

/// What the object itself can do counts, too, as it does for events.
void sceneObject::send(std::string_view operation, const anyValue& a) {
    if (const auto own = type().findOperation(operation, a); own.operation) callOperation(*this, own, a);
    const listSnapshot<component> parts(components_);
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (const auto found = parts[i].type_->findOperation(operation, a); found.operation && !parts[i].removed_)
            callOperation(parts[i], found, a);
}

void sceneObject::broadcast(std::string_view operation, const anyValue& a) {
    send(operation, a);
    const listSnapshot<::transform> children(transform.children_);
    for (std::size_t i = 0; i < children.size(); ++i) children[i].object().broadcast(operation, a);
}

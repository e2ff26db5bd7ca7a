#include "platform/scene/scene.h"
#include "platform/reflection/fieldValues.h"
#include "platform/scene/listSnapshot.h"
#include <algorithm>

// never destroyed: other statics may still ask it
scene& world() {
    static scene& s = *new scene;
    return s;
}

gameClock& gameTime() {
    static gameClock c;
    return c;
}

scene::callbackDeferral::callbackDeferral() {
    if (!world().callbackDeferralDepth_++) world().serialBeforeDeferral_ = world().serial_;
}

scene::callbackDeferral::~callbackDeferral() {
    scene& s = world();
    if (--s.callbackDeferralDepth_) return;
    const auto all = std::exchange(s.deferredObjects_, {});
    for (const auto& o : all) {  // so that all can be found before the first callback runs
        const bool isActive = o && o->active_ && (!o->parent() || o->parent()->activeInScene_);
        if (isActive && !o->isTemplate_) o->activeInScene_ = true;
    }
    const creationScope together(s.serialBeforeDeferral_);
    for (const auto& o : all)
        if (o) o->updateActiveInScene(!o->parent() || o->parent()->activeInScene_);
}

// Objects

sceneObject& scene::make(std::string name, transform* parent, bool isTemplate) {
    expects(!parent || !parent->object().removed_, "nothing new hangs on what is destroyed: nobody would take it down");
    auto* o = new sceneObject;
    o->name = std::move(name);
    o->isTemplate_ = isTemplate;
    o->transform.serial_ = ++serial_;
    o->transform.parent_ = parent;
    if (parent) parent->children_.push_back(&o->transform), parent->onSubtreeChanged();
    else if (!isTemplate) roots_.push_back(&o->transform);
    o->transform.invalidate();
    o->updateActiveOrDefer();
    return *o;
}

/// Neither the scene that is being torn down nor a tree that is being destroyed gets anything new.
bool scene::refusesNewBelow(const ref<sceneObject>& parent) const { return clearing_ || (parent && parent->removed_); }

ref<sceneObject> scene::create(std::string name, ref<sceneObject> parent) {
    if (refusesNewBelow(parent)) return {};
    return &make(std::move(name), parent ? &parent->transform : nullptr, parent && parent->isTemplate_);
}

/// Trees that were made inert become part of the scene. All of them can be found before the first callback runs.
void scene::bringIntoScene(const std::vector<sceneObject*>& trees) {
    const std::uint64_t serialBefore = serial_;
    const auto join = [this](auto&& self, sceneObject& o, bool active) -> void {
        o.isTemplate_ = false;
        o.activeInScene_ = active = active && o.active_;
        o.transform.serial_ = ++serial_;
        for (component* c : o.components_) {
            c->serial_ = ++serial_;
            c->type_->instances.add(*c);
        }
        for (transform* child : o.transform.children_) self(self, child->object(), active);
    };
    for (sceneObject* o : trees) {
        const transform* above = o->transform.parent_;
        if (!above) roots_.push_back(&o->transform);
        join(join, *o, !above || above->object().activeInScene_);
    }
    const std::vector<ref<sceneObject>> all(trees.begin(), trees.end());
    const creationScope together(serialBefore);
    for (const auto& o : all)
        if (o) o->updateActiveOrDefer();
}

/// The copy is inert, like a template, until it enters the scene.
sceneObject& scene::cloneStructure(const sceneObject& from, transform* parent, copyMap& m) {
    sceneObject& o = make(from.name, parent, true);
    o.tag_ = from.tag_;
    o.layer_ = from.layer_;
    o.active_ = from.active_;
    o.transform.localPosition_ = from.transform.localPosition_;
    o.transform.localRotation_ = from.transform.localRotation_;
    o.transform.localScale_ = from.transform.localScale_;
    o.transform.followsParent_ = from.transform.followsParent_;
    m.copiesBySlot[from.id().slot] = &o;
    m.copiesBySlot[from.transform.id().slot] = &o.transform;
    for (component* c : from.components_) {
        component* n = o.add(c->type());
        n->enabled_ = c->enabled_;
        m.copiesBySlot[c->id().slot] = n;
    }
    for (transform* child : from.transform.children_) cloneStructure(child->object(), &o.transform, m);
    return o;
}

sceneObject& scene::copyTree(const sceneObject& original, transform* parent) {
    copyMap m;
    sceneObject& o = cloneStructure(original, nullptr, m);
    const auto fill = [&m](auto&& self, const sceneObject& from, sceneObject& to) -> void {
        for (std::size_t i = 0; i < from.components_.size(); ++i) {
            copyFields(from.components_[i]->type(), dynamic_cast<void*>(from.components_[i]), dynamic_cast<void*>(to.components_[i]), m);
            callIfOverridden(*to.components_[i], callbackKind::copiedFrom, from.components_[i]);
        }
        for (std::size_t i = 0; i < from.transform.children_.size(); ++i)
            self(self, from.transform.children_[i]->object(), to.transform.children_[i]->object());
    };
    fill(fill, original, o);
    if (parent) {  // only now: the original may be the parent itself
        o.transform.parent_ = parent;
        parent->children_.push_back(&o.transform);
        parent->onSubtreeChanged();
        o.transform.invalidate();  // a callback may have read its pose
    }
    return o;
}

ref<sceneObject> scene::copy(ref<sceneObject> original, vector3 position, rotation orientation, ref<sceneObject> parent) {
    if (refusesNewBelow(parent) || !original) return {};
    sceneObject& o = copyTree(*original, parent ? &parent->transform : nullptr);
    o.name += "(Clone)";
    o.transform.setPose(position, orientation);
    if (!parent || !parent->isTemplate_) bringIntoScene({&o});
    return &o;
}

ref<sceneObject> scene::copy(ref<sceneObject> original, ref<sceneObject> parent) {
    if (refusesNewBelow(parent) || !original) return {};
    sceneObject& o = copyTree(*original, parent ? &parent->transform : nullptr);
    o.name += "(Clone)";
    if (!parent || !parent->isTemplate_) bringIntoScene({&o});
    return &o;
}

void scene::keepAcrossScenes(ref<sceneObject> o) {
    if (!o) return;
    o->transform.setParent({});
    if (!contains(survivors_, o)) survivors_.push_back(o);
}

// Destruction: references are empty at once, memory is freed when the frame ends, since callers may still be inside.

void scene::destroy(ref<objectBase> e, float delay) {
    if (e) doomed_.push_back({e, gameTime().time + delay});
}

void scene::destroyNow(ref<objectBase> e) {
    if (auto* o = dynamic_cast<sceneObject*>(e.get())) tearDown(*o);
    else if (dynamic_cast<transform*>(e.get())) logWarning("a transform cannot be taken from its object", e.get());
    else if (auto* c = dynamic_cast<component*>(e.get())) tearDown(*c);
}

void scene::tearDown(component& c) {
    if (std::exchange(c.removed_, true)) return;
    setSwitchedOn(c, false);
    if (c.created_) callIfOverridden(c, callbackKind::removedFromScene);
    stopRoutines(c);
    c.object_->unlistComponent(c);
    c.type_->instances.remove(c);
    c.releaseHandle();
    pendingDeletes_.push_back(&c);
}

void scene::detachThoseOutlivingParent(sceneObject& o) {
    for (std::size_t i = 0; i < outlivingTransforms_.size(); ++i) {
        const auto descendant = outlivingTransforms_[i];
        if (!descendant || !descendant->parent_ || !descendant->parent_->isSameOrBelow(&o.transform)) continue;
        if (!clearing_ || contains(survivors_, &descendant->object())) descendant->setParent({});
    }
}

void scene::tearDown(sceneObject& o) {
    if (o.removed_) return;
    detachThoseOutlivingParent(o);
    o.removed_ = true;
    o.updateActiveInScene(false);
    const listSnapshot<component> parts(o.components_);
    for (std::size_t i = 0; i < parts.size(); ++i) tearDown(parts[i]);
    const listSnapshot<transform> below(o.transform.children_);
    // not those that were set free
    for (std::size_t i = 0; i < below.size(); ++i)
        if (below[i].parent_ == &o.transform) tearDown(below[i].object());
    o.transform.children_.clear();
    // one of them may be just going, and have taken it along
    expects(std::ranges::all_of(o.components_, [](const component* c) { return c->removed_; }),
            "what is destroyed takes its components along");
    transform* above = o.transform.parent_;  // if it goes too, it lets all go at once, as `clear` does
    if (above ? !above->object().removed_ : !clearing_) std::erase(above ? above->children_ : roots_, &o.transform);
    o.transform.removed_ = true;
    o.transform.releaseHandle();
    o.releaseHandle();
    pendingDeletes_.push_back(&o);
}

void scene::runDeferredDestruction() {
    for (std::size_t i = 0; i < doomed_.size(); ++i) {
        if (doomed_[i].due > gameTime().time) continue;
        const ref<objectBase> target = std::exchange(doomed_[i].target, {});
        destroyNow(target);
    }
    std::erase_if(doomed_, [](const doomed& d) { return !d.target; });
    componentListBase::closeAllGaps();
    for (auto& classes : classesByPass_) std::erase(classes, nullptr);
    for (objectBase* e : std::exchange(pendingDeletes_, {})) {
        expects(resolve(e->id()) != e, "no reference leads to what is deleted");
        delete e;
    }
}

void scene::clear(bool survivorsToo) {
    expects(!survivorsToo || (!currentScope_ && !callbackDeferralDepth_), "no callback runs at the end of all");
    clearing_ = true;
    if (survivorsToo) survivors_.clear();
    for (bool more = true; std::exchange(more, false);)  // again, since some are set free by those who go
        for (transform* t : std::vector(roots_))
            if (!t->object().removed_ && !t->parent_ && !contains(survivors_, &t->object())) tearDown(t->object()), more = true;
    std::erase_if(roots_, [](transform* t) { return t->removed_; });
    if (survivorsToo)
        for (objectBase* e : std::exchange(pendingDeletes_, {})) delete e;
    std::erase_if(doomed_, [](const doomed& d) { return !d.target; });
    // the next scene has its own order
    for (int i = 0; i < 4; ++i)
        for (auto& type : classesByPass_[i])
            if (type && type->componentsByPass[i].empty()) type = nullptr;
    clearing_ = false;
    stepAccumulator_ = 0;  // scenes that begin alike go on alike
    for (frameSystem* s : systems_) s->sceneCleared();
}

// Lookups

component* scene::first(const classInfo& t) const {
    component* best = nullptr;
    for (const classInfo* c : t.concreteClasses())
        for (component& x : c->instances) {
            if (!x.object_->activeInScene_) continue;
            if (!best || x.serial_ < best->serial_) best = &x;
            break;
        }
    return best;
}

std::vector<component*> scene::all(const classInfo& t) const {
    std::vector<component*> found;
    for (const classInfo* c : t.concreteClasses())
        for (component& x : c->instances)
            if (x.object_->activeInScene_) found.push_back(&x);
    std::sort(found.begin(), found.end(), [](component* a, component* b) { return a->serial_ < b->serial_; });
    return found;
}

ref<sceneObject> scene::find(std::string_view path) const {
    const auto cut = std::min(path.find('/'), path.size());
    for (transform* t : roots_) {
        if (t->object().name != path.substr(0, cut)) continue;
        if (const auto found = t->find(path.substr(std::min(cut + 1, path.size())))) return &found->object();
    }
    return {};
}

/// Each stands before those below it.
template <class F>
static ref<sceneObject> firstActive(const std::vector<transform*>& list, F&& fits) {
    for (transform* t : list) {
        if (!t->object().isActiveInScene()) continue;
        if (fits(t->object())) return &t->object();
        if (const auto below = firstActive(t->children(), fits)) return below;
    }
    return {};
}

ref<sceneObject> scene::findByName(std::string_view name) const {
    return firstActive(roots_, [&](const sceneObject& o) { return o.name == name; });
}

ref<sceneObject> scene::findByTag(std::string_view tag) const {
    return firstActive(roots_, [&](const sceneObject& o) { return o.hasTag(tag); });
}

std::vector<ref<sceneObject>> scene::allWithTag(std::string_view tag) const {
    std::vector<ref<sceneObject>> found;
    firstActive(roots_, [&](sceneObject& o) {
        if (o.hasTag(tag)) found.push_back(&o);
        return false;
    });
    return found;
}

const std::vector<ref<transform>>& scene::takeMovedTransforms(int watcherIndex) {
    movedTaken_[watcherIndex].clear();
    std::swap(movedByWatcher_[watcherIndex], movedTaken_[watcherIndex]);
    return movedTaken_[watcherIndex];
}

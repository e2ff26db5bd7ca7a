#pragma once
#include "platform/scene/transform.h"

/// A thing in the scene: a name, a place, and the components that make it what it is.
class sceneObject final : public objectBase {
public:
    std::string name;
    ::transform transform;  ///< Always there; `ref<transform>` names it like any component.

    const std::string& tag() const { return tag_; }

    void setTag(const std::string&);

    bool hasTag(std::string_view t) const { return tag_ == t; }

    int layer() const { return layer_; }  ///< 0 to 31. Children keep their own.

    void setLayer(int);
    void setLayerBelow(int);  ///< Of itself and all descendants.

    bool isActive() const { return active_; }  ///< Its own flag.

    bool isActiveInScene() const { return activeInScene_; }  ///< Its own and all its parents'.

    void setActive(bool state);  ///< Takes effect within the call, callbacks included.

    bool isTemplate() const { return isTemplate_; }

    std::string path() const;  ///< "hall/gate"

    std::string label() const override { return path(); }

    const classInfo& type() const override;

    ref<sceneObject> parent() const;

    const std::vector<component*>& components() const { return components_; }

    /// Whether any component overrides one of these callbacks, one bit a callback.
    bool overridesAny(std::uint64_t callbacks) const { return overriddenCallbacks_ & callbacks; }

    /// Its creation callback has run when the call returns, if the object is active. Empty when the object is being destroyed.
    component* add(const classInfo&);

    template <class T>
    ref<T> add() {
        return refAs<T>(add(classOf<T>()));
    }

    template <class T>
    ref<T> getOrAdd() {
        const auto r = get<T>();
        return r ? r : add<T>();
    }

    // By class, base class or interface, else empty. "Below" (depth first) and "above" begin with itself.
    template <class T>
    ref<T> get() const {
        return refAs<T>(first(classOf<T>()));
    }

    template <class T>
    ref<T> getBelow(bool inactiveToo = false) const {
        return refAs<T>(firstBelow(classOf<T>(), inactiveToo));
    }

    template <class T>
    ref<T> getAbove() const {
        return refAs<T>(firstAbove(classOf<T>()));
    }

    template <class T>
    std::vector<ref<T>> all() const {
        return refAs<T>(findAll(classOf<T>(), false, false));
    }

    template <class T>
    std::vector<ref<T>> allBelow(bool inactiveToo = false) const {
        return refAs<T>(findAll(classOf<T>(), true, inactiveToo));
    }

    component* first(const classInfo&) const;
    component* firstBelow(const classInfo&, bool inactiveToo) const;
    component* firstAbove(const classInfo&) const;
    std::vector<component*> findAll(const classInfo&, bool below, bool inactiveToo) const;

    /// Calls the operation of that name on the object itself and on every component that has it. No receiver is no fault.
    void send(std::string_view operation, const anyValue& = {});
    void broadcast(std::string_view operation, const anyValue& = {});  ///< The same with all descendants.

    template <class T>
    static ref<T> refAs(component* c) {
        return c ? ref<T>(refBase{cast(*c, classOf<T>()), c->id()}) : ref<T>();
    }

private:
    friend class scene;
    friend class transform;
    friend class component;
    friend void callBack(sceneObject&, callbackKind, const void*);
    sceneObject();
    void unlistComponent(component&);
    static void* cast(component&, const classInfo&);

    template <class T>
    static std::vector<ref<T>> refAs(const std::vector<component*>& from) {
        std::vector<ref<T>> r;
        for (component* c : from) r.push_back(refAs<T>(c));
        return r;
    }

    void updateActiveInScene(bool parentActive);
    void createAndSwitchOn(component&);
    void updateActiveOrDefer();

    std::string tag_ = "Untagged";
    std::vector<component*> components_;
    std::vector<const classInfo*> types_;    // of the components, so that a search need not look at each of them
    std::uint64_t overriddenCallbacks_ = 0;  // what all of them override
    int layer_ = 0;
    bool active_ = true, activeInScene_ = false, isTemplate_ = false, removed_ = false;
};

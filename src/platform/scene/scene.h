#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/time/clock.h"
#include <list>
#include <map>

class sceneLoader;

/// A part of the platform that has its turn in every frame: physics, animation, sound, picture. Made once, never removed.
class frameSystem {
public:
    virtual ~frameSystem() = default;

    virtual void startFrame() {}  ///< First of all: devices, pointer events.

    virtual void carryRiders() {}  ///< After the callbacks of each class, and after routines: what moved takes others along.

    virtual void beforeSteps() {}  ///< Before the steps of a frame, also when there are none.

    virtual void simulate(float) {}  ///< After the step callbacks; raises the contacts.

    virtual void afterSteps() {}  ///< Also when there was no step: interpolated poses.

    virtual void animate(float) {}  ///< Between frame and late callbacks.

    virtual void present() {}  ///< Layout and picture.

    virtual void frameEnded() {}  ///< After the deferred destruction; here a scene may be exchanged.

    virtual void sceneCleared() {}  ///< All objects but the survivors are gone.
};

/// The running game. Nothing else is global but its clock.
class scene {
public:
    // Objects. What is created or copied has had its creation callbacks when the call returns.
    ref<sceneObject> create(std::string name, ref<sceneObject> parent = {});
    ref<sceneObject> copy(ref<sceneObject> original, vector3 position, rotation = {},
            ref<sceneObject> parent = {});                                           ///< Named "name(Clone)".
    ref<sceneObject> copy(ref<sceneObject> original, ref<sceneObject> parent = {});  ///< In the original's own local pose.
    void destroy(ref<objectBase>, float delay = 0);  ///< An object with its subtree, or one component, at the end of the frame.
    void destroyNow(ref<objectBase>);                ///< References are empty at once; memory stays until the frame ends.
    void keepAcrossScenes(ref<sceneObject>);         ///< Survives the loading of another scene; detached from its parent.

    // Lookups see active things only, in the order of their creation. A miss is empty.
    template <class T>
    ref<T> first() const {
        return sceneObject::refAs<T>(first(classOf<T>()));
    }

    template <class T>
    std::vector<ref<T>> all() const {
        std::vector<ref<T>> r;
        for (component* c : all(classOf<T>())) r.push_back(sceneObject::refAs<T>(c));
        return r;
    }

    component* first(const classInfo&) const;
    std::vector<component*> all(const classInfo&) const;
    ref<sceneObject> find(std::string_view path) const;  ///< "hall/gate", from the top; the inactive ones too.
    ref<sceneObject> findByName(std::string_view name) const;
    ref<sceneObject> findByTag(std::string_view tag) const;
    std::vector<ref<sceneObject>> allWithTag(std::string_view tag) const;

    const std::vector<transform*>& roots() const { return roots_; }

    void runFrame(float seconds);
    void install(frameSystem&);  ///< Its turn comes after those installed before.

    bool isClearing() const { return clearing_; }  ///< The scene is being torn down: nothing is created any more.

    void clear(bool survivorsToo = false);  ///< With the survivors it is the end of all: no callback may be running.

    /// Transforms that somebody watches and that were written since the watcher last asked.
    /// The list is the caller's until it asks again; each pose must be read, or the next move goes unnoticed.
    const std::vector<ref<transform>>& takeMovedTransforms(int watcherIndex);

    /// While one lives, new objects stay asleep, so that data can be complete before any callback.
    class callbackDeferral {
    public:
        callbackDeferral();
        ~callbackDeferral();  ///< Wakes them all.
        callbackDeferral(const callbackDeferral&) = delete;
    };

private:
    friend class component;
    friend class sceneObject;
    friend class transform;
    friend class sceneLoader;
    friend void callBack(component&, callbackKind, const void*);
    bool refusesNewBelow(const ref<sceneObject>& parent) const;
    sceneObject& make(std::string name, transform* parent, bool isTemplate);
    sceneObject& cloneStructure(const sceneObject&, transform* parent, class copyMap&);
    sceneObject& copyTree(const sceneObject&, transform* parent);
    void bringIntoScene(const std::vector<sceneObject*>& trees);

    /// Those who come to life together. When it ends, all of them have been created and are told so.
    class creationScope {
    public:
        /// Who was made later than that and before now belongs to it, also when a callback of another one wakes him.
        explicit creationScope(std::uint64_t afterSerial);
        ~creationScope();
        creationScope(const creationScope&) = delete;
        static void add(component&);

    private:
        creationScope* const outer_;  // of somebody whose callback caused this one
        const std::uint64_t afterSerial_, lastSerial_;
        std::vector<ref<component>> members_;
    };

    static void callIfOverridden(component&, callbackKind, const void* data = nullptr);
    static void dispatchCallback(component&, callbackKind, const void* data);
    static void callDataLoaded(sceneObject&);  // and all below it
    void runPass(int pass);
    void startNewComponents();
    void runRoutines(waitKind);

    void carryRiders() {
        for (frameSystem* s : systems_) s->carryRiders();
    }

    void runSteps(float seconds);
    void setSwitchedOn(component&, bool state);
    void detachThoseOutlivingParent(sceneObject&);  // those who hang on it or below
    void tearDown(sceneObject&);
    void tearDown(component&);
    void runDeferredDestruction();

    std::vector<transform*> roots_;
    std::vector<ref<sceneObject>> survivors_;
    std::vector<ref<component>> unstarted_;
    std::vector<ref<transform>> outlivingTransforms_;

    struct doomed {
        ref<objectBase> target;
        double due;
    };

    std::vector<doomed> doomed_;
    std::vector<objectBase*> pendingDeletes_;         // callers may still be inside
    std::vector<const classInfo*> classesByPass_[4];  // step, frame, late, drawing: classes in the order of their first component
    std::list<frameSystem*> systems_;                 // some install themselves while all have their turn
    std::vector<ref<transform>> movedByWatcher_[8];
    std::vector<ref<sceneObject>> deferredObjects_;  // until the deferral ends
    std::uint64_t serial_ = 0;
    std::vector<ref<transform>> movedTaken_[8];
    double stepAccumulator_ = 0;
    float lastValidFixedStep_ = 0.02f;
    int callbackDeferralDepth_ = 0;
    std::uint64_t serialBeforeDeferral_ = 0;
    creationScope* currentScope_ = nullptr;  // the innermost
    bool clearing_ = false;
};

scene& world();

/// Calls a callback of a component, if its class overrides it, from a system of the platform. `data` points to the
/// callback's argument. What it throws is logged.
void callBack(component&, callbackKind, const void* data = nullptr);
/// The same on all components of an object; disabled ones hear it too, but of contacts only the end.
void callBack(sceneObject&, callbackKind, const void* data = nullptr);

#pragma once
#include "platform/scene/scene.h"

namespace PlixModules::PlixUtilities {

/// A manager of which the game has one: `class AudioManager : public SceneSingleton<AudioManager>`. The first who asks for it
/// finds the scene's, or makes one. It outlives its scene; one that stands in the next scene takes its place.
template <class T>
class SceneSingleton : public component {
public:
    std::string name;         ///< Of its object; empty: its class's own.
    bool isSingleton = true;  ///< Off: it is never taken for the manager.
    bool dontDestroy = true;  ///< Moves to the top and outlives its scene, with all that is on its object: music there would play twice.

    /// Empty only while a scene is torn down, when nothing can be made.
    static ref<T> Instance() {
        if (initialized && instance) return instance;
        if (!instance) {
            for (const ref<T>& one : world().all<T>())
                if (one->isSingleton) instance = one;
            if (!instance) {
                const auto host = world().create(className());
                if (!host) return {};
                const ref<T> added = host->template add<T>();  // may have become the manager by itself
                if (initialized && instance) return instance;
                instance = added;
            }
        }
        initialized = true;  // first: it may ask for itself
        SceneSingleton& self = *instance;
        if (self.dontDestroy) world().keepAcrossScenes(&self.object());
        self.SingletonInitialization();
        self.object().name = self.Name();
        return instance;
    }

    static ref<T> existing() { return instance; }  ///< Makes none.

    static void DestroySingleton() {
        const ref<T> manager = Instance();
        if (!manager) return;
        const ref<sceneObject> host = &manager->object();
        initialized = false;
        world().destroyNow(manager);
        world().destroyNow(host);
    }

    virtual std::string Name() const { return name.empty() ? className() : name; }

    virtual void Name(const std::string& value) { name = value; }

    virtual void SingletonInitialization() {}  ///< Once, when it becomes the manager.

protected:
    void created() override {
        if (!isSingleton) return;
        const ref<T> self = object().template get<T>();
        if (self == instance) return;
        previousInstance = instance;
        instance = self;
        initialized = false;
        Instance();
    }

    ref<T> previousInstance;  ///< Whose place it takes.

private:
    static std::string className() {
        const std::string_view full = classOf<T>().name;
        return std::string(full.substr(full.rfind(':') + 1));
    }

    static inline ref<T> instance;
    static inline bool initialized = false;  // counts while `instance` lives
};

}

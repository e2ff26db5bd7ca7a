/*
 * Gives scripts a static way to have calls made regularly, either in frames or in physics steps.
 * LB and LBF pass each request to their own singleton host, which forwards it to the
 * LoadBalancerManager it holds. When a host is replaced, its successor takes over that same
 * manager, so registrations live on and only the current host ticks them.
 */
#pragma once
#include "ai/support/loadBalancing/LoadBalancerManager.h"
#include "ai/support/tools/SceneSingleton.h"

namespace PlixModules::PlixLoadBalancer {

/// What both hosts of balancers have in common.
template <class T>
class balancerHost : public PlixUtilities::SceneSingleton<T> {
public:
    void Register(const ref<objectBase>& owner, const balancedCall& action) {
        // The braced pair cannot become the int frequency, so this goes to the overload that takes
        // a LoadBalancerConfig.
        Register(owner, action, {LoadBalancerType::EveryXFrames, 0});
    }

    void Register(const ref<objectBase>& owner, const balancedCall& action, int tickFrequencyHz, bool calculateDeltaTime = false,
            bool useUnscaledDt = false) {
        loadBalancerManager->Register(owner, action, tickFrequencyHz, calculateDeltaTime, useUnscaledDt);
    }

    void Register(const ref<objectBase>& owner, const balancedCall& action, const LoadBalancerConfig& config) {
        loadBalancerManager->Register(owner, action, config);
    }

    void Unregister(ref<objectBase> owner) { loadBalancerManager->Unregister(owner); }

    void Unregister(const ref<objectBase>& owner, const balancedCall& action) {
        // Unlike the static version, this one logs an error when the pair was not registered.
        if (!loadBalancerManager->Unregister(owner, action)) logError("Failed to unregister " + (owner ? owner->label() : ""), owner.get());
    }

    static void UnregisterStatic(const ref<objectBase>& owner) {
        // Goes through existing() and does nothing when there is no host, so it can also be called
        // while a scene is being taken down.
        if (const ref<T> host = PlixUtilities::SceneSingleton<T>::existing()) host->loadBalancerManager->Unregister(owner);
    }

    static void UnregisterStatic(const ref<objectBase>& owner, const balancedCall& action) {
        // The result is dropped on purpose of its callers: a script may remove a call that has
        // already been removed, as PoolableSceneObject does when its sound ends.
        if (const ref<T> host = PlixUtilities::SceneSingleton<T>::existing()) host->loadBalancerManager->Unregister(owner, action);
    }

    /// Lists on its own object who is registered.
    void EnableDebug() { loadBalancerManager->EnableDebug(loadBalancerManager, &this->object(), false); }

    const LoadBalancerManager& manager() const { return *loadBalancerManager; }

protected:
    /// A new instance takes over all registrations of the one before, which does nothing any more.
    void initializeManager(const char* managerName) {
        // Old and new host share one manager from here on, and the name counts only for a fresh
        // one. Until this has run the pointer is empty, so it must come before any registration.
        loadBalancerManager =
                this->previousInstance ? this->previousInstance->loadBalancerManager : std::make_shared<LoadBalancerManager>(managerName);
    }

    // Also true when there is no current host. Without this check before each tick, two hosts
    // sharing a manager would tick every call twice.
    bool isReplaced() const { return PlixUtilities::SceneSingleton<T>::existing() != this; }

    shared<LoadBalancerManager> loadBalancerManager;
};

/// Ticks its balancers in each frame.
class LoadBalancerSingleton : public balancerHost<LoadBalancerSingleton> {
public:
    using balancerHost::Name;

    std::string Name() const override { return "LoadBalancerManager"; }

    void SingletonInitialization() override { initializeManager("LoadBalancerSingleton"); }

private:
    void frame() override;
};

/// Ticks its balancers in each step of the physics.
class LoadBalancerFixedSingleton : public balancerHost<LoadBalancerFixedSingleton> {
public:
    using balancerHost::Name;

    std::string Name() const override { return "LoadBalancerFixedManager"; }

    void SingletonInitialization() override { initializeManager("LoadBalancerFixedSingleton"); }

private:
    void step() override;
};

/// The short way to register: `LB::Register(this, balancedCall::to<&door::look>(this), 10);`. Whoever is destroyed needs no
/// Unregister.
template <class Host>
class balancerFacade {
public:
    /// Each tick.
    static void Register(const ref<objectBase>& owner, const balancedCall& action) {
        // If there is no host, the registration is dropped without a word.
        if (const auto host = Host::Instance()) host->Register(owner, action);
    }

    static void Register(const ref<objectBase>& owner, const balancedCall& action, int tickFrequencyHz, bool calculateDeltaTime = false,
            bool useUnscaledDt = false) {
        if (const auto host = Host::Instance()) host->Register(owner, action, tickFrequencyHz, calculateDeltaTime, useUnscaledDt);
    }

    static void Register(const ref<objectBase>& owner, const balancedCall& action, const LoadBalancerConfig& config) {
        if (const auto host = Host::Instance()) host->Register(owner, action, config);
    }

    // By the owner alone, for scripts that registered several calls, as TransformVelocity does.
    static void Unregister(const ref<objectBase>& owner) { Host::UnregisterStatic(owner); }

    static void Unregister(const ref<objectBase>& owner, const balancedCall& action) { Host::UnregisterStatic(owner, action); }
};

class LB : public balancerFacade<LoadBalancerSingleton> {};  ///< In frames.

// Has a manager separate from that of LB: what was registered here must be unregistered here,
// since LB does not find it.
class LBF : public balancerFacade<LoadBalancerFixedSingleton> {};  ///< In steps of the physics.

}

#pragma once
#include "platform/scene/ref.h"
#include <coroutine>
#include <utility>

class component;
class routineSlot;
struct routinePromise;

/// What a timed routine returns: `routine doorSystem::close() { co_await seconds(2); … }`. It is a member of its
/// component and runs when a slot, `run` or `co_await` takes it, at once up to its first wait.
class [[nodiscard]] routine {
public:
    explicit routine(routinePromise* p) : promise_(p) {}

    routine(routine&& o) noexcept : promise_(std::exchange(o.promise_, nullptr)) {}

    ~routine();

private:
    friend class routineSlot;
    friend struct routinePromise;
    friend void run(routine);
    routinePromise* promise_;
};

void run(routine);  ///< Without a slot: ends by itself or with its component.

/// One purpose, one routine: starting replaces the one that runs.
class routineSlot {
public:
    routineSlot() = default;

    routineSlot(const routineSlot&) {}  ///< A copied record starts with nothing running.

    routineSlot& operator=(const routineSlot&) { return *this; }

    ~routineSlot() { stop(); }

    void operator=(routine);
    void stop();  ///< Harmless when nothing runs; from inside, the routine goes on to its next wait.

    bool running() const { return promise_ != nullptr; }

private:
    friend struct routinePromise;
    template <class T>
    friend class setOnExit;
    routinePromise* promise_ = nullptr;
    unsigned startCount_ = 0;
};

/// Gives a setting its value when this run of the slot's routine is over, however it ends: done, stopped, or switched off
/// with its object. A successor starts from that value.
template <class T>
class setOnExit {
public:
    setOnExit(T& setting, std::type_identity_t<T> value, const routineSlot& slot)
        : setting_(setting),
          value_(std::move(value)),
          slot_(slot),
          startNumber_(slot.startCount_) {}

    setOnExit(const setOnExit&) = delete;

    ~setOnExit() {
        if (isLatestRun()) setting_ = std::move(value_);
    }

    bool isLatestRun() const { return slot_.startCount_ == startNumber_; }  ///< The slot was not started anew meanwhile.

private:
    T& setting_;
    T value_;
    const routineSlot& slot_;
    unsigned startNumber_;
};

/// Sets a flag for as long as this run of the slot's routine lives, however it ends; a successor keeps the flag.
class scopedFlag : public setOnExit<bool> {
public:
    scopedFlag(bool& flag, const routineSlot& slot) : setOnExit(flag, false, slot) { flag = true; }
};

enum class waitKind : std::uint8_t { frame, afterPhysicsStep, endOfFrame, condition, scaled, real };

struct wait {
    waitKind kind;
    double duration = 0;
    bool (*test)(void*) = nullptr;
    void* testData = nullptr;

    bool await_ready() const { return false; }

    void await_suspend(std::coroutine_handle<routinePromise>) const;

    void await_resume() {}
};

// A wait of any length, 0 included, ends in a later frame.
inline wait nextFrame() { return {waitKind::frame}; }

inline wait seconds(double n) { return {waitKind::scaled, n}; }  ///< Game time: stands still while the time scale is 0.

inline wait realSeconds(double n) { return {waitKind::real, n}; }

inline wait afterPhysicsStep() { return {waitKind::afterPhysicsStep}; }  ///< The next physics step has been simulated.

inline wait endOfFrame() { return {waitKind::endOfFrame}; }  ///< Layout and picture are done.

template <class F>
struct untilWait : wait {
    F f;

    explicit untilWait(F&& g) : wait{waitKind::condition}, f(std::forward<F>(g)) {}

    void await_suspend(std::coroutine_handle<routinePromise> h) {
        test = [](void* d) -> bool { return (*static_cast<std::remove_reference_t<F>*>(d))(); };
        testData = const_cast<void*>(static_cast<const void*>(std::addressof(f)));
        wait::await_suspend(h);
    }
};

/// Asked once a frame. A condition that captures a string or a shared_ptr must be named on the line before:
/// the compiler would destroy a temporary one twice.
template <class F>
    requires(std::is_lvalue_reference_v<F> || std::is_trivially_destructible_v<F>)
untilWait<F> until(F&& f) {
    return untilWait<F>(std::forward<F>(f));
}

/// `co_await` another routine: runs it at once and goes on when it has ended, or a frame after it was stopped.
struct childWait {
    bool ready;

    bool await_ready() const { return ready; }

    void await_suspend(std::coroutine_handle<routinePromise>) const;

    void await_resume() {}
};

struct routinePromise {
    component* owner = nullptr;
    routineSlot* slot = nullptr;
    routinePromise *parent = nullptr, *child = nullptr;
    routinePromise *next = nullptr, *previous = nullptr;  // all routines of one component
    bool executing = false, stopped = false, done = false, childDone = false;
    const wait* currentWait = nullptr;
    std::size_t waitIndex = 0;         // among waits of its kind
    std::uint64_t waitStartFrame = 0;  // the frame in which the wait began

    template <class C, class... A>
    explicit routinePromise(C& self, A&&...) : owner(&self) {}

    routinePromise(const routinePromise&) = delete;
    ~routinePromise();

    routine get_return_object() { return routine(this); }

    std::suspend_always initial_suspend() { return {}; }

    std::suspend_always final_suspend() noexcept {
        done = true;
        return {};
    }

    void return_void() {}

    childWait await_transform(routine);

    template <class W>
    W&& await_transform(W&& w) {
        return std::forward<W>(w);
    }

    void unhandled_exception();
    static void* operator new(std::size_t);
    static void operator delete(void*, std::size_t);

    std::coroutine_handle<routinePromise> handle() { return std::coroutine_handle<routinePromise>::from_promise(*this); }

    void resume();
    bool testCondition();
    void stop();
};

/// A routine outlives the call that starts it: parameters are values and ref<T>, never pointers or references.
template <class C, class... A>
struct std::coroutine_traits<routine, C, A...> {
    static_assert(std::is_base_of_v<component, std::remove_reference_t<C>>, "a routine is a member of a component");
    static_assert((... && !(std::is_reference_v<A> || std::is_pointer_v<A>)), "a routine takes values and ref<T> only");
    using promise_type = routinePromise;
};

void resumeRoutines(waitKind);  ///< Those whose wait is over.
void stopRoutines(component&);

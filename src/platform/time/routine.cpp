#include <new>

namespace {
/// By `waitKind`: those that are asked in every frame.
std::vector<routinePromise*> phaseWaits[4];

/// Routines that wait for a time: a heap, so that those not yet due cost nothing.
class timerQueue {
public:
    void add(double due, routinePromise* p) {
        entries_.push_back({due, ++addCount_, p});
        p->waitIndex = entries_.size() - 1;
        siftUp(entries_.size() - 1);
    }

    void remove(routinePromise* p) {
        const std::size_t i = p->waitIndex;
        expects(entries_[i].promise == p, "a routine knows where it waits");
        swap(i, entries_.size() - 1);
        entries_.pop_back();
        if (i < entries_.size()) {
            siftUp(i);
            siftDown(i);
        }
    }

    /// The first that is due and did not begin to wait in this very frame; null when there is none.
    routinePromise* takeDue(double time, std::uint64_t frame) {
        if (entries_.empty() || entries_[0].due > time || entries_[0].promise->waitStartFrame >= frame) return nullptr;
        routinePromise* p = entries_[0].promise;
        remove(p);
        return p;
    }

private:
    struct entry {
        double due;
        std::uint64_t order;
        routinePromise* promise;

        bool before(const entry& o) const { return due != o.due ? due < o.due : order < o.order; }
    };

    void swap(std::size_t a, std::size_t b) {
        std::swap(entries_[a], entries_[b]);
        entries_[a].promise->waitIndex = a;
        entries_[b].promise->waitIndex = b;
    }

    void siftUp(std::size_t i) {
        for (; i && entries_[i].before(entries_[(i - 1) / 2]); i = (i - 1) / 2) swap(i, (i - 1) / 2);
    }

    void siftDown(std::size_t i) {
        for (;;) {
            std::size_t least = i;
            for (std::size_t c : {2 * i + 1, 2 * i + 2})
                if (c < entries_.size() && entries_[c].before(entries_[least])) least = c;
            if (least == i) return;
            swap(i, least);
            i = least;
        }
    }

    std::vector<entry> entries_;
    std::uint64_t addCount_ = 0;
};

timerQueue scaledWaits, realWaits;

void resumeNextFrame(routinePromise* p) {
    static const wait soon = nextFrame();
    soon.await_suspend(p->handle());
}

void cancelWait(routinePromise* p) {
    if (!p->currentWait) return;
    const waitKind kind = std::exchange(p->currentWait, nullptr)->kind;
    if (kind == waitKind::scaled) return scaledWaits.remove(p);
    if (kind == waitKind::real) return realWaits.remove(p);
    auto& list = phaseWaits[static_cast<int>(kind)];
    expects(list[p->waitIndex] == p, "a routine knows where it waits");
    list[p->waitIndex] = nullptr;
}

/// Frees a routine that is done or stopped and does not execute; whoever awaited it goes on, after a stop a frame later.
void retire(routinePromise* p) {
    routinePromise* parent = p->parent;
    const bool ended = p->done;
    p->handle().destroy();
    if (!parent) return;
    parent->childDone = ended;
    if (parent->executing) return;
    if (parent->stopped) retire(parent);
    else if (ended) parent->resume();
    else resumeNextFrame(parent);
}
}

bool beginRoutine(routinePromise* p) {
    component* o = p->owner;
    if (o->isRemoved() || !o->object().isActiveInScene()) {
        p->handle().destroy();
        return false;
    }
    if ((p->next = o->routines_)) p->next->previous = p;
    o->routines_ = p;
    p->resume();
    return true;
}

// Coroutine frames' bins grow by 64 bytes, aligned to 64: the compiler misplaces locals that want over 16. Builds that check let go
// of them, so that the sanitizer sees who still uses one.
static constexpr std::size_t binStep = 64, binCount = 32;
static void* freeBlocks[binCount + 1];

void* routinePromise::operator new(std::size_t size) {
    const std::size_t bin = (size + binStep - 1) / binStep;
    if (bin > binCount) return ::operator new(size, std::align_val_t(binStep));
    void*& head = freeBlocks[bin];
    if (!head || checksPromises) return ::operator new(bin* binStep, std::align_val_t(binStep));
    return std::exchange(head, *static_cast<void**>(head));
}

void routinePromise::operator delete(void* p, std::size_t size) {
    const std::size_t bin = (size + binStep - 1) / binStep;
    if (bin > binCount || checksPromises) return ::operator delete(p, std::align_val_t(binStep));
    *static_cast<void**>(p) = std::exchange(freeBlocks[bin], p);
}

routinePromise::~routinePromise() {
    expects(!executing, "a routine that runs is not freed: it is dropped at its next wait");
    cancelWait(this);
    if (parent && parent->child == this) parent->child = nullptr;
    if (slot && slot->promise_ == this) slot->promise_ = nullptr;
    if (previous) previous->next = next;
    else if (owner->routines_ == this) owner->routines_ = next;
    if (next) next->previous = previous;
}

void routinePromise::unhandled_exception() { logException(owner); }

void routinePromise::resume() {
    expects(!executing && !done && !stopped, "a routine goes on while it waits, not while it runs or when it has ended");
    executing = true;
    handle().resume();
    executing = false;
    if (done || stopped) retire(this);
}

/// Whether its condition holds. That may end its own routine, which must outlive the call.
bool routinePromise::testCondition() {
    bool over = false;
    executing = true;
    try {
        over = currentWait->test(currentWait->testData);
    } catch (...) {
        unhandled_exception();
        stop();
    }
    executing = false;
    if (!stopped) return over;
    retire(this);
    return false;
}

void routinePromise::stop() {
    if (slot) slot->promise_ = nullptr, slot = nullptr;
    bool busy = false;
    routinePromise *innermost = this, *waitingParent = parent;
    for (auto* p = this; p; innermost = p, p = p->child) {
        p->stopped = true;
        cancelWait(p);
        busy |= p->executing;
    }
    if (busy) return;  // it goes on to its next wait and is dropped there
    while (innermost != this) std::exchange(innermost, innermost->parent)->handle().destroy();
    handle().destroy();
    if (waitingParent && !waitingParent->stopped && !waitingParent->executing) resumeNextFrame(waitingParent);
}

childWait routinePromise::await_transform(routine r) {
    routinePromise* c = std::exchange(r.promise_, nullptr);
    c->parent = this;
    child = c;
    childDone = false;
    beginRoutine(c);
    return {childDone && !stopped};
}

void childWait::await_suspend(std::coroutine_handle<routinePromise> h) const {
    if (!h.promise().child) resumeNextFrame(&h.promise());  // it was refused or stopped
}

void wait::await_suspend(std::coroutine_handle<routinePromise> h) const {
    routinePromise& p = h.promise();
    if (p.stopped) return;
    expects(!p.currentWait, "a routine waits for one thing at a time");
    const gameClock& clock = gameTime();
    p.currentWait = this;
    p.waitStartFrame = clock.frame;
    const double delay = duration > 0 ? duration : 0;
    if (kind == waitKind::scaled) return scaledWaits.add(clock.time + delay, &p);
    if (kind == waitKind::real) return realWaits.add(clock.realTime + delay, &p);
    auto& list = phaseWaits[static_cast<int>(kind)];
    p.waitIndex = list.size();
    list.push_back(&p);
}

void resumeRoutines(waitKind kind) {
    const gameClock& clock = gameTime();
    if (kind == waitKind::scaled || kind == waitKind::real) {
        if (kind == waitKind::scaled && clock.frameTime <= 0) return;
        timerQueue& waits = kind == waitKind::scaled ? scaledWaits : realWaits;
        const double time = kind == waitKind::scaled ? clock.time : clock.realTime;
        while (routinePromise* p = waits.takeDue(time, clock.frame)) {
            p->currentWait = nullptr;
            p->resume();
        }
        return;
    }
    auto& list = phaseWaits[static_cast<int>(kind)];
    const std::size_t count = list.size();  // those that begin to wait now are not asked
    for (std::size_t i = 0; i < count; ++i) {
        routinePromise* p = list[i];
        if (!p) continue;
        if ((kind == waitKind::frame || kind == waitKind::condition) && p->waitStartFrame >= clock.frame) continue;
        if (kind == waitKind::condition && !p->testCondition()) continue;
        list[i] = nullptr;
        p->currentWait = nullptr;
        p->resume();
    }
    std::size_t kept = 0;
    for (routinePromise* p : list)
        if (p) list[p->waitIndex = kept++] = p;
    list.resize(kept);
}

void stopRoutines(component& c) {
    for (routinePromise* p = c.routines_; p;)
        if (p->stopped) p = p->next;
        else p->stop(), p = c.routines_;
}

routine::~routine() {
    if (promise_) promise_->handle().destroy();
}

void run(routine r) { beginRoutine(std::exchange(r.promise_, nullptr)); }

void routineSlot::operator=(routine r) {
    stop();
    promise_ = std::exchange(r.promise_, nullptr);
    promise_->slot = this;
    ++startCount_;
    beginRoutine(promise_);
}

void routineSlot::stop() {
    if (promise_) promise_->stop();
}

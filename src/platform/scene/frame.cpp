#include "platform/scene/frameHooks.h"
#include "platform/scene/listSnapshot.h"
#include "platform/scene/scene.h"
#include <algorithm>
#include <cstdlib>

void (*onProfilerSection)(std::string_view) = nullptr;
void (*onEnabledWhileActive)(component&) = nullptr;

static void beginProfilerSection(std::string_view sectionName) {
    if (onProfilerSection) onProfilerSection(sectionName);
}

template <class F>
static void eachSystem(const std::list<frameSystem*>& systems, F&& visit) {
    for (frameSystem* s : systems) beginProfilerSection(typeid(*s).name()), visit(*s);
}

void scene::dispatchCallback(component& c, callbackKind which, const void* data) {
    expects(c.created_ || which <= callbackKind::created, "a component is created before anything else happens to it");
    expects(!c.removed_ || which >= callbackKind::switchedOff, "nothing happens any more to a component that is destroyed");
    const auto other = [data]() -> const ref<collider>& { return *static_cast<const ref<collider>*>(data); };
    const auto hit = [data]() -> const collision& { return *static_cast<const collision*>(data); };
    const auto pointer = [data]() -> const pointerInfo& { return *static_cast<const pointerInfo*>(data); };
    switch (which) {
    case callbackKind::dataLoaded: return c.dataLoaded();
    case callbackKind::copiedFrom: return c.copiedFrom(*static_cast<const component*>(data));
    case callbackKind::created: return c.created();
    case callbackKind::allCreated: return c.allCreated();
    case callbackKind::switchedOn: return c.switchedOn();
    case callbackKind::start: return c.start();
    case callbackKind::step: return c.step();
    case callbackKind::frame: return c.frame();
    case callbackKind::lateFrame: return c.lateFrame();
    case callbackKind::beforeDrawing: return c.beforeDrawing();
    case callbackKind::triggerEntered: return c.triggerEntered(other());
    case callbackKind::triggerStayed: return c.triggerStayed(other());
    case callbackKind::triggerLeft: return c.triggerLeft(other());
    case callbackKind::collisionEntered: return c.collisionEntered(hit());
    case callbackKind::collisionStayed: return c.collisionStayed(hit());
    case callbackKind::collisionLeft: return c.collisionLeft(hit());
    case callbackKind::rootMotion: return c.rootMotion(*static_cast<const rootMotionInfo*>(data));
    case callbackKind::ikPass: return c.ikPass();
    case callbackKind::particlesHit: return c.particlesHit(*static_cast<const particleHits*>(data));
    case callbackKind::becameVisible: return c.becameVisible();
    case callbackKind::becameHidden: return c.becameHidden();
    case callbackKind::imageDrawn: return c.imageDrawn(*static_cast<renderedImage*>(const_cast<void*>(data)));
    case callbackKind::pointerEntered: return c.pointerEntered(pointer());
    case callbackKind::pointerLeft: return c.pointerLeft(pointer());
    case callbackKind::pointerDown: return c.pointerDown(pointer());
    case callbackKind::pointerUp: return c.pointerUp(pointer());
    case callbackKind::pointerClicked: return c.pointerClicked(pointer());
    case callbackKind::dragBegan: return c.dragBegan(pointer());
    case callbackKind::dragged: return c.dragged(pointer());
    case callbackKind::dragEnded: return c.dragEnded(pointer());
    case callbackKind::wheelTurned: return c.wheelTurned(pointer());
    case callbackKind::switchedOff: return c.switchedOff();
    case callbackKind::removedFromScene: return c.removedFromScene();
    case callbackKind::count: return;
    }
}

void scene::callIfOverridden(component& c, callbackKind which, const void* data) {
    if (!c.type_->overridesCallback(which)) return;
    try {
        dispatchCallback(c, which, data);
    } catch (...) { logException(&c); }
}

void scene::callDataLoaded(sceneObject& o) {
    const listSnapshot<component> parts(o.components());
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (!parts[i].removed_) callIfOverridden(parts[i], callbackKind::dataLoaded);
    for (const transform* child : std::vector(o.transform.children())) callDataLoaded(child->object());
}

void callBack(component& c, callbackKind which, const void* data) {
    if (!c.isRemoved()) scene::callIfOverridden(c, which, data);
}

void callBack(sceneObject& o, callbackKind which, const void* data) {
    if (!o.overridesAny(reflection::bit(which))) return;
    constexpr std::uint64_t contactCallbacks = reflection::bit(callbackKind::triggerEntered) | reflection::bit(callbackKind::triggerStayed)
            | reflection::bit(callbackKind::collisionEntered) | reflection::bit(callbackKind::collisionStayed)
            | reflection::bit(callbackKind::particlesHit);
    const auto receives = [which](const component& c) { return c.isEnabled() || !(contactCallbacks & reflection::bit(which)); };
    const listSnapshot<component> parts(o.components(),
            [&](std::size_t i) { return o.types_[i]->overridesCallback(which) && receives(*o.components()[i]); });
    // one may switch the next one off
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (receives(parts[i])) callBack(parts[i], which, data);
}

scene::creationScope::creationScope(std::uint64_t afterSerial)
    : outer_(world().currentScope_),
      afterSerial_(afterSerial),
      lastSerial_(world().serial_) {
    world().currentScope_ = this;
}

void scene::creationScope::add(component& c) {
    if (!c.type_->overridesCallback(callbackKind::allCreated)) {
        c.toldAllCreated_ = true;
        return;
    }
    creationScope* scope = world().currentScope_;
    for (creationScope* candidate = scope; candidate; candidate = candidate->outer_)
        if (c.serial_ > candidate->afterSerial_ && c.serial_ <= candidate->lastSerial_) scope = candidate;
    scope->members_.push_back(&c);
}

scene::creationScope::~creationScope() {
    expects(world().currentScope_ == this, "who comes to life within a creation is told before it ends");
    world().currentScope_ = outer_;
    for (const auto& c : members_)  // who is inactive by now joins the scope that activates him
        if (c && c->object_->activeInScene_ && !std::exchange(c->toldAllCreated_, true)) callIfOverridden(*c, callbackKind::allCreated);
}

static constexpr callbackKind passCallbacks[] = {
        callbackKind::step, callbackKind::frame, callbackKind::lateFrame, callbackKind::beforeDrawing};

/// Who runs gets its passes; switching on and off tells the component.
void scene::setSwitchedOn(component& c, bool state) {
    if (c.switchedOn_ == state || !c.created_ || (state && c.removed_)) return;
    c.switchedOn_ = state;
    for (int pass = 0; pass < 4; ++pass) {
        if (!c.type_->overridesCallback(passCallbacks[pass])) continue;
        auto& members = c.type_->componentsByPass[pass];
        if (!state) {
            members.remove(c);
            continue;
        }
        if (members.empty() && !contains(classesByPass_[pass], c.type_)) classesByPass_[pass].push_back(c.type_);
        members.add(c);
    }
    callIfOverridden(c, state ? callbackKind::switchedOn : callbackKind::switchedOff);
    if (c.switchedOn_ && !c.started_) unstarted_.push_back(&c);
}

/// Tests find out who relies on the order of the classes: a seed in the environment, any number, gives another one.
static void shuffleForTests(std::vector<const classInfo*>& classes) {
    static const char* const seed = std::getenv("ANTIPODE_ORDER");
    if (!seed) return;
    static const std::size_t factor = std::strtoul(seed, nullptr, 10) * 2 + 1;
    const auto rank = [](const classInfo* c) { return c ? std::hash<std::string_view>()(c->name) * factor : 0; };
    if (!std::ranges::is_sorted(classes, {}, rank)) std::ranges::sort(classes, {}, rank);
}

/// One callback of all components that override it: class by class, within a class in the order of switching on.
/// Who is made meanwhile waits for its start.
void scene::runPass(int pass) {
    const auto each = [](const componentList<component>& members, auto&& visit) {
        for (component& c : members)
            if (c.started_) try {
                    visit(c);
                } catch (...) { logException(&c); }
    };
    auto& classes = classesByPass_[pass];
    shuffleForTests(classes);
    for (std::size_t k = 0; k < classes.size(); ++k) {
        if (!classes[k]) continue;  // of a scene that is gone
        const auto& members = classes[k]->componentsByPass[pass];
        if (members.slotCount()) beginProfilerSection(classes[k]->name);
        if (pass == 0) each(members, [](component& c) { c.step(); });
        else if (pass == 1) each(members, [](component& c) { c.frame(); });
        else if (pass == 2) each(members, [](component& c) { c.lateFrame(); });
        else each(members, [](component& c) { c.beforeDrawing(); });
        if (members.slotCount()) carryRiders();
    }
}

void scene::runRoutines(waitKind kind) {
    beginProfilerSection("routines");
    resumeRoutines(kind);
    carryRiders();
}

void scene::startNewComponents() {
    for (std::size_t i = 0; i < unstarted_.size(); ++i) {
        component* c = unstarted_[i].get();
        if (!c || c->started_ || !c->switchedOn_) continue;
        c->started_ = true;
        callIfOverridden(*c, callbackKind::start);
    }
    unstarted_.clear();
}

/// Components may write anything there; time never runs backwards.
static float clampTimeScale() {
    float& scale = gameTime().scale;
    return scale = std::isfinite(scale) ? std::max(scale, 0.f) : 1;
}

void scene::runSteps(float seconds) {
    gameClock& clock = gameTime();
    if (clock.fixedStep > 0) lastValidFixedStep_ = clock.fixedStep;
    else clock.fixedStep = lastValidFixedStep_;
    const float savedFrameTime = std::exchange(clock.frameTime, clock.fixedStep);
    clock.inPhysicsStep = true;
    stepAccumulator_ += static_cast<double>(std::min(seconds, clock.longestCatchUp)) * clampTimeScale();
    constexpr double nearlyOne = 1 - 5e-5;  // frames as long as a step hold exactly one, whatever the rounding
    while (stepAccumulator_ >= clock.fixedStep * nearlyOne) {
        stepAccumulator_ -= clock.fixedStep;
        ++clock.stepCount;
        clock.physicsTime += clock.fixedStep;
        clock.frameTime = clock.fixedStep;
        runPass(0);
        eachSystem(systems_, [&](frameSystem& s) { s.simulate(clock.fixedStep); });
        runRoutines(waitKind::afterPhysicsStep);
        startNewComponents();
        if (clock.fixedStep > 0) lastValidFixedStep_ = clock.fixedStep;
        else clock.fixedStep = lastValidFixedStep_;
        if (clock.scale <= 0) break;  // paused from within
    }
    clock.inPhysicsStep = false;
    clock.frameTime = savedFrameTime;
    clock.interpolationAlpha = clamp01(static_cast<float>(stepAccumulator_) / clock.fixedStep);
}

void scene::runFrame(float seconds) {
    seconds = std::isfinite(seconds) ? std::max(seconds, 0.f) : 0;
    expects(!currentScope_ && !callbackDeferralDepth_, "a frame begins when all that was made has been created");
    gameClock& clock = gameTime();
    clampTimeScale();
    ++clock.frame;
    clock.realFrameTime = seconds;
    clock.realTime += seconds;
    clock.frameTime = std::min(seconds, clock.longestCatchUp) * clock.scale;
    clock.time += clock.frameTime;

    eachSystem(systems_, [](frameSystem& s) { s.startFrame(); });
    startNewComponents();
    eachSystem(systems_, [](frameSystem& s) { s.beforeSteps(); });
    runSteps(seconds);
    eachSystem(systems_, [](frameSystem& s) { s.afterSteps(); });
    runPass(1);
    for (waitKind w : {waitKind::frame, waitKind::scaled, waitKind::real, waitKind::condition}) runRoutines(w);
    eachSystem(systems_, [&](frameSystem& s) { s.animate(clock.frameTime); });
    carryRiders();
    runPass(2);
    runPass(3);
    eachSystem(systems_, [](frameSystem& s) { s.present(); });
    resumeRoutines(waitKind::endOfFrame);
    runDeferredDestruction();
    eachSystem(systems_, [](frameSystem& s) { s.frameEnded(); });
    beginProfilerSection({});
}

void scene::install(frameSystem& s) {
    if (!contains(systems_, &s)) systems_.push_back(&s);
}

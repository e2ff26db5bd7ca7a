#include "tests/support/things.h"
#include "platform/platform.h"

std::string thing::story, diary::text;

void diary::write(const char* what) {
    text += (text.empty() ? "" : " ") + name + "." + what;
    if (throws) throw std::runtime_error("thrown by " + name);
}

void diary::created() {
    if (!adds.empty()) object().add<diary>()->name = std::exchange(adds, "");
    write("created");
}

void thingBase::act() { last = "base"; }

void thing::act() {
    last = "derived";
    onAct();
}

void thing::drop() { last = "drop"; }

void thing::drop(bool all) { last = all ? "drop all" : "drop one"; }

void thing::drop(ref<sceneObject> what) { last = "drop " + (what ? what->name : "nothing"); }

void thing::drop(const std::string& name) { last = "drop named " + name; }

routine thing::blink(int times) {
    const scopedFlag h(busy, slot_);
    for (int i = 0; i < times; ++i) {
        story += "b";
        co_await seconds(0.1);
    }
    story += "e";
}

routine thing::twice(ref<thing> child) {
    co_await blink(1);
    story += "-";
    if (child) co_await child->blink(3);
    story += "done";
}

routine thing::forever() {
    for (;;) co_await nextFrame();
}

routine thing::restart() {
    const scopedFlag h(busy, slot_);
    co_await nextFrame();
    slot_ = blink(2);
    story += "after";
    co_await nextFrame();
    story += "never";
}

routine thing::ownEnd(bool now) {
    co_await nextFrame();
    if (now) world().destroyNow(&object());
    else world().destroy(&object());
    story += last;  // still in memory
    co_await nextFrame();
    story += "never";
}

routine thing::despawn() {
    const scopedFlag h(busy, slot_);
    co_await nextFrame();
    object().setActive(false);
    story += "off";
    co_await nextFrame();
    story += "never";
}

/// For as long as the other one lives; it may be asleep, or stop in the middle.
routine thing::askAgain(ref<thing> whom) {
    while (whom) {
        story += "?";
        co_await whom->blink(2);
    }
    story += "gone";
}

routine thing::hurry() {
    for (;;) co_await seconds(-1);
}

void thing::begin(const std::string& w) {
    story.clear();
    if (w == "blink") slot_ = blink(2);
    if (w == "twice") slot_ = twice(this);
    if (w == "restart") slot_ = restart();
    if (w == "end") slot_ = ownEnd(false);
    if (w == "endNow") slot_ = ownEnd(true);
    if (w == "despawn") slot_ = despawn();
    if (w == "askAgain") slot_ = askAgain(other ? ref<thing>(static_cast<thing*>(other.get())) : ref<thing>(this));
    if (w == "hurry") slot_ = hurry();
    if (w == "forever") slot_ = forever();
    if (w == "hand") hands[0]->move = blink(3);
    if (w == "stop") slot_.stop();
}

callbackKind meddler::when;
void (*meddler::act)(meddler&);
std::string meddler::wrong;

void meddler::at(callbackKind moment, const char* name, bool needsStart) {
    if (isRemoved() && moment != callbackKind::switchedOff && moment != callbackKind::removedFromScene)
        wrong += std::string(name) + " after its removal ";
    if (needsStart && !started_) wrong += std::string(name) + " before its start ";
    if (moment == when && act) std::exchange(act, nullptr)(*this);
}

void meddler::start() {
    if (started_) wrong += "a second start ";
    started_ = true;
    at(callbackKind::start, "start");
}

void collector::dataLoaded() { found = object().allBelow<thing>(true); }

void collector::beforeDrawing() { seen = object().transform.position(); }

std::function<void(rollCall&)> rollCall::whenCreated, rollCall::whenTold;

void rollCall::created() {
    here_ = true;
    told = missing = 0;  // a copy counts for itself
    if (whenCreated) whenCreated(*this);
}

void rollCall::allCreated() {
    ++told;
    for (const auto& other : world().all<rollCall>()) missing += !other->here_;
    if (whenTold) whenTold(*this);
}

#pragma once
#include "platform/scene/component.h"
#include <functional>

/// Only for tests: an interface, overloads, inheritance, keywords as names, routines.
class scannable {
public:
    virtual ~scannable() = default;
    virtual std::string scan() = 0;
};

class thingBase : public component {
public:
    int frames = 0;
    std::string last;
    virtual void act();

private:
    void frame() override { ++frames; }
};

class thing : public thingBase, public scannable {
public:
    enum class relation { friend_, enemy };

    struct hand {
        float weight = 1;
        std::string name;
        routineSlot move;
    };

    relation not_ = relation::enemy;
    ref<scannable> other;
    event<std::string> onText;
    event<> onAct;
    event<ref<sceneObject>> onObject;
    bool busy = false;
    std::vector<shared<hand>> hands;
    std::vector<bool> bits;
    std::vector<color> colors;
    setting<float> radius = 2;

    void act() override;
    void drop();
    void drop(bool all);
    void drop(ref<sceneObject> what);
    void drop(const std::string& name);

    void fail() { throw std::runtime_error("failed"); }

    std::string scan() override { return "thing"; }

    void begin(const std::string& which);  ///< Starts one of the routines below.

    bool running() const { return slot_.running(); }

    static std::string story;  ///< What the routines did, in order.

private:
    routine blink(int times);
    routine twice(ref<thing> child);
    routine restart();
    routine forever();
    routine ownEnd(bool now);
    routine despawn();
    routine askAgain(ref<thing> whom);
    routine hurry();
    routineSlot slot_;
};

/// Writes down every moment at which the scene calls it.
class diary : public component {
public:
    static std::string text;
    std::string name;
    bool throws = false;
    std::string adds;  ///< While it is created, a neighbour of this name.

private:
    void write(const char* what);
    void created() override;

    void switchedOn() override { write("on"); }

    void start() override { write("start"); }

    void step() override { write("step"); }

    void frame() override { write("frame"); }

    void lateFrame() override { write("late"); }

    void switchedOff() override { write("off"); }

    void removedFromScene() override { write("removed"); }
};

/// Collects what hangs below it once its data stands, as designers' tools would, and looks at it last of all.
class collector : public component {
public:
    std::vector<ref<thing>> found;
    int whenCreated = 0;  ///< How many it had collected by then.
    vector3 seen;         ///< Where its object was when the picture was made.

    void drop() { found.clear(); }

private:
    void dataLoaded() override;

    void created() override { whenCreated = static_cast<int>(found.size()); }

    void beforeDrawing() override;
};

/// Does one thing to the scene, once, at one of its moments, and notices calls that should not come.
class meddler : public component {
public:
    static callbackKind when;
    static void (*act)(meddler&);  ///< Null when it is done.
    static std::string wrong;      ///< What should not have been called.

private:
    void at(callbackKind moment, const char* name, bool needsStart = false);

    void created() override { at(callbackKind::created, "created"); }

    void allCreated() override { at(callbackKind::allCreated, "allCreated"); }

    void switchedOn() override { at(callbackKind::switchedOn, "switchedOn"); }

    void start() override;

    void step() override { at(callbackKind::step, "step", true); }

    void frame() override { at(callbackKind::frame, "frame", true); }

    void lateFrame() override { at(callbackKind::lateFrame, "lateFrame", true); }

    void switchedOff() override { at(callbackKind::switchedOff, "switchedOff"); }

    void removedFromScene() override { at(callbackKind::removedFromScene, "removedFromScene"); }

    bool started_ = false;
};

/// Counts, when all are said to be there, who of its kind is not; while it is created it can do something to the scene.
class rollCall : public component {
public:
    int told = 0, missing = 0;
    bool startedUntold = false;
    static std::function<void(rollCall&)> whenCreated, whenTold;

private:
    void created() override;
    void allCreated() override;

    void start() override { startedUntold = !told; }

    bool here_ = false;
};

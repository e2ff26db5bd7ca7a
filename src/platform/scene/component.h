#pragma once
#include "platform/log.h"
#include "platform/reflection/classInfo.h"
#include "platform/reflection/event.h"
#include "platform/reflection/onlyWith.h"
#include "platform/reflection/setting.h"
#include "platform/time/routine.h"

class collider;
class sceneObject;
class transform;
struct collision;
struct renderedImage;
struct rootMotionInfo;
struct particleHits;
struct pointerInfo;

/// What hangs on a scene object. Override a callback and it is called; one that is not overridden costs nothing.
/// It begins with a cache line: most of a thousand callbacks a frame look at little more.
class alignas(64) component : public objectBase {
public:
    sceneObject& object() const { return *object_; }

    const classInfo& type() const final { return *type_; }

    std::string label() const override;

    bool isEnabled() const { return enabled_; }

    /// Switched off it gets no step, frame or late callback and meets nobody; calls, messages and its routines go on, and it
    /// hears who leaves. Switched on again it meets whoever is in its triggers.
    void setEnabled(bool state);

    bool isRemoved() const { return removed_; }

    bool awaitsStart() const { return switchedOn_ && !started_; }  ///< It is on; its `start` is still to come.

    void updateComponent() {}  ///< Tells an editor that it has changed: there is none here.

protected:
    /// Once its file has been read, before anybody in it is created, and on templates too: for lists, numbers and names that
    /// follow from the data. Copies have the outcome already; a template that a scene names is prepared again with what
    /// the scene lays over it, so the outcome replaces what stands there.
    virtual void dataLoaded() {}

    /// On a copy, before it is created: its fields name what the original's do, also what that one keeps for itself alone.
    virtual void copiedFrom(const component&) {}

    virtual void created() {}  ///< Once, before any start; the data is complete, neighbours may not be.

    /// Once, before any start: everybody who came together with it, by a scene file, a copy or a `scene::callbackDeferral`, has
    /// been created. For what loads and puts in order; it may create and switch off. Who sleeps then is told when he wakes.
    virtual void allCreated() {}

    virtual void switchedOn() {}  ///< Each time it and its object become active.

    virtual void start() {}  ///< Once, before its first step or frame.

    virtual void step() {}  ///< Each physics step, before the simulation.

    virtual void frame() {}  ///< Each frame.

    virtual void lateFrame() {}  ///< Each frame after the animation; may overwrite bones.

    virtual void beforeDrawing() {}  ///< Each frame, last of all: bones and cameras stand. For what is placed by them.

    virtual void triggerEntered(ref<collider>) {}

    virtual void triggerStayed(ref<collider>) {}

    virtual void triggerLeft(ref<collider>) {}

    virtual void collisionEntered(const collision&) {}

    virtual void collisionStayed(const collision&) {}

    virtual void collisionLeft(const collision&) {}

    virtual void rootMotion(const rootMotionInfo&) {}  ///< The animator moved; the component moves the body.

    virtual void ikPass() {}  ///< The pose stands; set goals for hands, feet and head.

    virtual void particlesHit(const particleHits&) {}

    virtual void becameVisible() {}  ///< To the first camera that sees it.

    virtual void becameHidden() {}  ///< From the last one.

    virtual void imageDrawn(renderedImage&) {}  ///< On a camera's object, after that camera has drawn.

    // Of the mouse and of fingers on an element of the interface. The front element that has the callback gets it, or
    // the nearest one above that has; entering and leaving tell all of them.
    virtual void pointerEntered(const pointerInfo&) {}

    virtual void pointerLeft(const pointerInfo&) {}

    virtual void pointerDown(const pointerInfo&) {}

    virtual void pointerUp(const pointerInfo&) {}  ///< Wherever it is now; told to whom was told that it went down.

    virtual void pointerClicked(const pointerInfo&) {}  ///< Down and up on the same element.

    virtual void dragBegan(const pointerInfo&) {}

    virtual void dragged(const pointerInfo&) {}

    virtual void dragEnded(const pointerInfo&) {}

    virtual void wheelTurned(const pointerInfo&) {}

    virtual void switchedOff() {}

    virtual void removedFromScene() {}

private:
    friend class scene;
    friend class sceneObject;
    friend class transform;
    friend class componentListBase;
    friend struct routinePromise;
    friend void stopRoutines(component&);
    friend bool beginRoutine(routinePromise*);
    // read by every pass
    bool enabled_ = true, switchedOn_ = false, created_ = false, toldAllCreated_ = false, started_ = false, removed_ = false;
    sceneObject* object_ = nullptr;
    const classInfo* type_ = nullptr;
    routinePromise* routines_ = nullptr;  // the first of all that run for it
    std::uint64_t serial_ = 0;            // order of creation
    int listIndices_[componentListBase::kindCount] = {-1, -1, -1, -1, -1, -1};
};

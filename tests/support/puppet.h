#pragma once
#include "platform/graphics/renderedImage.h"
#include "platform/scene/component.h"
#include <functional>

/// Only for tests: does at its moments whatever it is told to.
class puppet : public component {
public:
    ref<sceneObject> model;
    vector3 copiedAt;  ///< Where it stood when it was told that it is a copy.

    void at(callbackKind moment, std::function<void()> act) { acts_[static_cast<int>(moment)] = std::move(act); }

    void whenTold(std::function<void()> act) { told_ = std::move(act); }

    /// For clips and events to call.
    void act() {
        if (const auto a = told_) a();
    }

    void waitUntil(std::function<bool()> over) { slot_ = wait(std::move(over)); }

private:
    void act(callbackKind c) {
        if (const auto a = acts_[static_cast<int>(c)]) a();
    }

    void copiedFrom(const component&) override { copiedAt = object().transform.position(); }

    void created() override { act(callbackKind::created); }

    void start() override { act(callbackKind::start); }

    void step() override { act(callbackKind::step); }

    void frame() override { act(callbackKind::frame); }

    void lateFrame() override { act(callbackKind::lateFrame); }

    void imageDrawn(renderedImage&) override { act(callbackKind::imageDrawn); }

    void removedFromScene() override { act(callbackKind::removedFromScene); }

    routine wait(std::function<bool()> over) { co_await until(over); }

    std::function<void()> acts_[static_cast<int>(callbackKind::count)], told_;
    routineSlot slot_;
};

#pragma once
#include "platform/math/math.h"
#include "platform/scene/sceneObject.h"
#include "platform/ui/uiGroup.h"

/// A panel that fades in and out, and is hidden while it cannot be seen. Asked once a frame, with the clock that suits it.
class panelFade {
public:
    void show(const ref<uiGroup>& panel, bool state) {
        panel_ = panel;
        shown_ = state;
        if (panel_ && state) panel_->object().setActive(true);
    }
    /// Goes on by so much of the way, 0 to 1; true while it is not there yet.
    bool go(float by) {
        if (!panel_) return false;
        const float target = shown_ ? 1.f : 0.f;
        panel_->setAlpha(moveToward(panel_->alpha, target, by));
        const bool arrived = panel_->alpha == target;
        if (arrived && !shown_) panel_->object().setActive(false);
        return !arrived;
    }
    void finish() { go(1); }

private:
    ref<uiGroup> panel_;
    bool shown_ = false;
};

#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/animation/inside/animatorState.h"
#include "platform/scene/installed.h"

animationSystem& animation() { return installed<animationSystem>(); }

void animationSystem::animate(float seconds) {
    if (gameTime().scale == 0) return;
    for (clipPlayer& p : players) p.advance(seconds);
    const std::size_t count = animators.size();       // those that come now wait for the next frame
    for (std::size_t i = 0; i < count; ++i) if (animators[i]) animators[i]->state_->update(seconds, animators[i]->state_->isSeen());
}

/// Asked right behind the picture: one that is taken later on, for a saved game, changes nobody's pose.
void animationSystem::draw() { for (animator& a : animators) a.state_->isDrawn = a.state_->shown && a.state_->shown->isDrawn(); }

/// Whoever has nothing to show, or no camera that could look, is posed all the same: others may ask for its bones.
bool animatorState::isSeen() const {
    if (owner.posedUnseen || !posed || !shown || picture().cameras.empty()) return true;
    return isDrawn || !shown->isEnabled() || !shown->object().isActiveInScene();
}

/// Which callbacks the components of the object override. Whoever comes stands last, so a look at the end is enough.
std::uint64_t animatorState::callbacksHeard() {
    const auto& all = owner.object().components();
    if (all.empty()) return 0;                        // it was destroyed meanwhile
    if (all.size() != neighbours || all.back() != lastNeighbour) {
        neighbours = all.size();
        lastNeighbour = all.back();
        heard = 0;
        for (component* c : all) heard |= c->type().overrides;
    }
    return heard;
}

void animatorState::update(float seconds, bool seen) {
    if (!machine) return sendCalls();             // of the states that it had
    advance(seconds);
    if (seen) takePose();
    posed = posed || seen;
    const std::uint64_t hears = callbacksHeard();
    if (seen || hears & reflection::on(callback::lateFrame)) writeBones();     // what is written late holds for one frame, seen or not
    const bool moves = moveRoot();
    if (hears & reflection::on(callback::rootMotion)) callBack(owner.object(), callback::rootMotion, &motion);
    else if (moves) owner.object().transform.setPose(motion.rootPosition, motion.rootRotation);
    sendCalls();
    if (seen) passIk();
}

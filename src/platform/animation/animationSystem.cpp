#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/animation/inside/animatorInternals.h"
#include "platform/scene/ensureInstalled.h"

animationSystem& animation() { return ensureInstalled<animationSystem>(); }

void animationSystem::animate(float seconds) {
    if (gameTime().scale == 0) return;
    for (clipPlayer& p : clipPlayers) p.advance(seconds);
    const std::size_t count = animators.slotCount();  // those that come now wait for the next frame
    for (std::size_t i = 0; i < count; ++i)
        if (animators[i]) animators[i]->internals_->update(seconds, animators[i]->internals_->needsPosing());
}

/// Notes who was seen, right after the frame is drawn: a picture taken later, for a saved game, doesn't count.
void animationSystem::present() {
    for (animator& a : animators) a.internals_->wasDrawn = a.internals_->bodyRenderer && a.internals_->bodyRenderer->isDrawn();
}

/// Whoever has nothing to show, or no camera that could look, is posed all the same: others may ask for its bones.
bool animatorInternals::needsPosing() const {
    if (owner.posedUnseen || !hasBeenPosed || !bodyRenderer || switchedOnCameras().empty()) return true;
    return wasDrawn || !bodyRenderer->isEnabled() || !bodyRenderer->object().isActiveInScene();
}

/// Which callbacks the components of the object override. Whoever comes stands last, so a look at the end is enough.
std::uint64_t animatorInternals::objectCallbacks() {
    const auto& all = owner.object().components();
    if (all.empty()) return 0;  // it was destroyed meanwhile
    if (all.size() != cachedComponentCount || all.back() != cachedLastComponent) {
        cachedComponentCount = all.size();
        cachedLastComponent = all.back();
        cachedCallbacks = 0;
        for (component* c : all) cachedCallbacks |= c->type().overriddenCallbacks;
    }
    return cachedCallbacks;
}

void animatorInternals::update(float seconds, bool posesBones) {
    if (!machine) return sendQueuedCalls();  // of the states that it had
    advance(seconds);
    if (posesBones) blendPose();
    hasBeenPosed = hasBeenPosed || posesBones;
    const std::uint64_t callbackBits = objectCallbacks();
    // what is written late holds for one frame, seen or not
    if (posesBones || callbackBits & reflection::bit(callbackKind::lateFrame)) writeBones();
    const bool hasRootMotion = updateRootMotion();
    if (callbackBits & reflection::bit(callbackKind::rootMotion)) callBack(owner.object(), callbackKind::rootMotion, &rootMotion);
    else if (hasRootMotion) owner.object().transform.setPose(rootMotion.rootPosition, rootMotion.rootRotation);
    sendQueuedCalls();
    if (posesBones) runIk();
}

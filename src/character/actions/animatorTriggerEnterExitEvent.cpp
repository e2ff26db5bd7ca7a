#include "character/actions/animatorTriggerEnterExitEvent.h"
#include "platform/animation/animator.h"

void animatorTriggerEnterExitEvent::entered(ref<animator> bodyAnimator, int) {
    bodyAnimator->object().send(enterEventMessage, enterEventMessageParameter);
}

void animatorTriggerEnterExitEvent::exited(ref<animator> bodyAnimator, int) {
    bodyAnimator->object().send(exitEventMessage, exitEventMessageParameter);
}

#include "character/actions/animatorTriggerEvent.h"
#include "platform/animation/animator.h"

void animatorTriggerEvent::entered(ref<animator> bodyAnimator, int) {
    bodyAnimator->object().send(eventMessage, useMessageParameter ? anyValue(eventMessageParameter) : anyValue());
}

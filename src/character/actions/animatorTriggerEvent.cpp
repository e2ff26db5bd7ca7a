#include "character/actions/animatorTriggerEvent.h"
#include "platform/animation/animator.h"

void animatorTriggerEvent::entered(ref<animator> body, int) {
    body->object().send(eventMessage, useMessageParameter ? argument(eventMessageParameter) : argument());
}

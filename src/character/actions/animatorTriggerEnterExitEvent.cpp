#include "character/actions/animatorTriggerEnterExitEvent.h"
#include "platform/animation/animator.h"

void animatorTriggerEnterExitEvent::entered(ref<animator> body, int) { body->object().send(enterEventMessage, enterEventMessageParameter); }

void animatorTriggerEnterExitEvent::left(ref<animator> body, int) { body->object().send(exitEventMessage, exitEventMessageParameter); }

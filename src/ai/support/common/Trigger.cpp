#include "ai/support/common/Trigger.h"
#include "platform/physics/collider.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

void Trigger::triggerEntered(ref<collider> other) {
    if (!contains(tags, other->object().tag()) || !inside.enter(other)) return;
    if (++entersCount < 2 || !invokeOnlyOnFirstEnter) onTriggerEnter();
}
void Trigger::triggerLeft(ref<collider> other) { if (inside.leave(other)) oneLeft(); }
void Trigger::oneLeft() { if (--entersCount <= 0 || !invokeOnlyOnLastExit) onTriggerExit(); }
/// Nobody tells of who was destroyed or switched off inside.
void Trigger::step() { if (!inside.empty()) for (std::size_t gone = inside.takeGone().size(); gone; --gone) oneLeft(); }
void Trigger::switchedOff() {
    inside.clear();
    entersCount = 0;
}

}

#include "weapons/firing/inside/shells.h"
#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/weaponShellSystem.h"

void droppedShells::eject(const ejection& o) {
    const vector3 place = o.port->position();
    const auto made = o.poolSize > 0 ? MVX_PoolingSystem::Spawn(o.shell, place, o.port->rotation(), o.poolSize) : world().copy(o.shell, place, o.port->rotation());
    if (!made) return;
    made->setActive(true);
    if (const auto shell = made->get<weaponShellSystem>()) shell->setShellValues(o.force * MVX_Utils::getCurrentScaleTime(), o.shooter, o.sound);
    if (o.maxCount < 0) return;
    shells_.push_back(made);
    if (static_cast<int>(shells_.size()) <= o.maxCount) return;
    returnToPool(shells_.front());
    shells_.erase(shells_.begin());
}
void droppedShells::age(float deltaTime) {
    if (shells_.empty()) return;
    age_ += deltaTime;
    if (age_ > 3) remove();
}
void droppedShells::remove() {
    for (const ref<sceneObject>& shell : shells_) returnToPool(shell);
    shells_.clear();
    age_ = 0;
}

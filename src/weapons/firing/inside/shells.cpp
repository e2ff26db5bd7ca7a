#include "weapons/firing/inside/shells.h"
#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/weaponShellSystem.h"

void droppedShells::eject(const order& o) {
    const vector3 place = o.port->position();
    const auto made = o.poolSize > 0 ? MVX_PoolingSystem::Spawn(o.shell, place, o.port->rotation(), o.poolSize) : world().copy(o.shell, place, o.port->rotation());
    if (!made) return;
    made->setActive(true);
    if (const auto shell = made->get<weaponShellSystem>()) shell->setShellValues(o.push * MVX_Utils::getCurrentScaleTime(), o.shooter, o.sound);
    if (o.most < 0) return;
    shells_.push_back(made);
    if (static_cast<int>(shells_.size()) <= o.most) return;
    giveBack(shells_.front());
    shells_.erase(shells_.begin());
}
void droppedShells::grow(float deltaTime) {
    if (shells_.empty()) return;
    age_ += deltaTime;
    if (age_ > 3) remove();
}
void droppedShells::remove() {
    for (const ref<sceneObject>& shell : shells_) giveBack(shell);
    shells_.clear();
    age_ = 0;
}

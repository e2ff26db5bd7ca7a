#include "weapons/firing/droppedShells.h"
#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/weaponShellSystem.h"

void droppedShells::eject(const ejection& info) {
    const vector3 position = info.port->position();
    const auto shellObject = info.poolSize > 0 ? MVX_PoolingSystem::Spawn(info.shell, position, info.port->rotation(), info.poolSize)
                                               : world().copy(info.shell, position, info.port->rotation());
    if (!shellObject) return;
    shellObject->setActive(true);
    if (const auto shell = shellObject->get<weaponShellSystem>())
        shell->setShellValues(info.force * MVX_Utils::getCurrentScaleTime(), info.shooterCollider, info.sound);
    if (info.maxCount < 0) return;
    shells_.push_back(shellObject);
    if (static_cast<int>(shells_.size()) <= info.maxCount) return;
    despawnEffect(shells_.front());
    shells_.erase(shells_.begin());
}

void droppedShells::updateRemoval(float deltaTime) {
    if (shells_.empty()) return;
    secondsSinceShot_ += deltaTime;
    if (secondsSinceShot_ > 3) removeAll();
}

void droppedShells::removeAll() {
    for (const ref<sceneObject>& shell : shells_) despawnEffect(shell);
    shells_.clear();
    secondsSinceShot_ = 0;
}

#include "camera/outsideView.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/scene/sceneObject.h"

void outsideView::showFor(const std::string& need) {
    const auto rig = object().get<playerCamera>();
    if (needs.empty() && !returnRoutine.running()) wasInFirstPerson = false;
    returnRoutine.stop();
    if (!contains(needs, need)) needs.push_back(need);
    wasInFirstPerson |= rig->leaveFirstPerson();
    if (const auto& controller = rig->playerControllerManager) controller->hold(playerController::held::viewChange, this);
    moveAsideOrBack();
}

void outsideView::endFor(const std::string& need) {
    if (std::erase(needs, need) == 0) return;
    moveAsideOrBack();
    if (!needs.empty()) return;
    if (const auto& controller = object().get<playerCamera>()->playerControllerManager)
        controller->letGo(playerController::held::viewChange, this);
    if (wasInFirstPerson) returnRoutine = returnWhenIdle();
}

void outsideView::moveAsideOrBack() {
    const bool wantsAside = std::ranges::any_of(needs, [this](const auto& need) { return contains(needsAside, need); });
    if (wantsAside != stateBeforeAside.empty()) return;
    const auto rig = object().get<playerCamera>();
    const std::string before = rig->defaultThirdPersonStateName;
    rig->changeDefaultThirdPersonState(wantsAside ? asideStateName : stateBeforeAside);
    stateBeforeAside = wantsAside ? before : "";
}

/// His own eyes would show nothing, or cut short what he does.
static bool mustStayInThirdPerson(const playerCamera& rig) {
    const auto& controller = rig.playerControllerManager;
    if (!controller) return rig.aimingInThirdPerson;
    const bool isDown = controller->isPlayerDead() || !controller->canPlayerRagdollMove();
    return rig.aimingInThirdPerson || isDown || controller->isActionActive() || controller->isPlayerDriving();
}

/// Whoever puts one thing away may take up the next at once, or still lower what he aimed.
routine outsideView::returnWhenIdle() {
    const auto rig = object().get<playerCamera>();
    do co_await nextFrame();
    while (mustStayInThirdPerson(*rig));
    rig->returnToFirstPerson();
}

#include "camera/outsideView.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/scene/sceneObject.h"

void outsideView::showFor(const std::string& need) {
    const auto rig = object().get<playerCamera>();
    if (needs.empty() && !wayBack.running()) lookedOut = false;
    wayBack.stop();
    if (!contains(needs, need)) needs.push_back(need);
    lookedOut |= rig->leaveFirstPerson();
    if (const auto& body = rig->playerControllerManager) body->hold(playerController::held::viewChange, this);
    stepAside();
}
void outsideView::endFor(const std::string& need) {
    if (std::erase(needs, need) == 0) return;
    stepAside();
    if (!needs.empty()) return;
    if (const auto& body = object().get<playerCamera>()->playerControllerManager) body->letGo(playerController::held::viewChange, this);
    if (lookedOut) wayBack = lookOutAgain();
}
void outsideView::stepAside() {
    const bool isWanted = std::ranges::any_of(needs, [this](const auto& need) { return contains(needsAside, need); });
    if (isWanted != straightStateName.empty()) return;
    const auto rig = object().get<playerCamera>();
    const std::string before = rig->defaultThirdPersonStateName;
    rig->changeDefaultThirdPersonState(isWanted ? asideStateName : straightStateName);
    straightStateName = isWanted ? before : "";
}
/// His own eyes would show nothing, or cut short what he does.
static bool mustBeSeen(const playerCamera& rig) {
    const auto& body = rig.playerControllerManager;
    if (!body) return rig.aimingInThirdPerson;
    const bool lies = body->isPlayerDead() || !body->canPlayerRagdollMove();
    return rig.aimingInThirdPerson || lies || body->isActionActive() || body->isPlayerDriving();
}
/// Whoever puts one thing away may take up the next at once, or still lower what he aimed.
routine outsideView::lookOutAgain() {
    const auto rig = object().get<playerCamera>();
    do co_await nextFrame();
    while (mustBeSeen(*rig));
    rig->returnToFirstPerson();
}

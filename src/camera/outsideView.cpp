#include "camera/outsideView.h"
#include "camera/playerCamera.h"
#include "platform/scene/sceneObject.h"

void outsideView::showFor(const std::string& need) {
    const auto rig = object().get<playerCamera>();
    if (needs.empty() && !wayBack.running()) lookedOut = false;
    wayBack.stop();
    if (!contains(needs, need)) needs.push_back(need);
    lookedOut |= rig->leaveFirstPerson();
    rig->enableOrDisableChangeCameraView(false);
}
void outsideView::endFor(const std::string& need) {
    if (std::erase(needs, need) == 0 || !needs.empty()) return;
    object().get<playerCamera>()->setOriginalchangeCameraViewEnabledValue();
    if (lookedOut) wayBack = lookOutAgain();
}
/// Whoever puts one thing away may take up the next at once, or still lower what he aimed.
routine outsideView::lookOutAgain() {
    const auto rig = object().get<playerCamera>();
    do co_await nextFrame();
    while (rig->aimingInThirdPerson);
    rig->returnToFirstPerson();
}

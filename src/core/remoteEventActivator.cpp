#include "core/remoteEventActivator.h"
#include "core/MVX_Utils.h"
#include "core/remoteEventSystem.h"
#include "core/replaceParentByBody.h"

static void makeCall(remoteEventSystem& target, const remoteCall& c) {
    if (c.useAmount) target.callRemoteEventWithAmount(c.remoteEventToCall, c.amountValue);
    else if (c.useBool) target.callRemoteEventWithBool(c.remoteEventToCall, c.boolValue);
    else if (c.useSceneObject) target.callRemoteEventWithSceneObject(c.remoteEventToCall, c.sceneObjectToUse);
    else if (c.useTransform) target.callRemoteEventWithTransform(c.remoteEventToCall, c.transformToUse);
    else target.callRemoteEvent(c.remoteEventToCall);
}

void remoteEventActivator::dataLoaded() { replaceParentByBody(objectToAssign); }

void remoteEventActivator::callRemoteEvent(ref<sceneObject> objectToCall) {
    currentObjectToCall = objectToCall;
    callEvent();
}

void remoteEventActivator::findPlayerOnScene() {
    if (searchPlayerOnSceneIfNotAssigned) objectToAssign = MVX_Utils::findMainPlayerOnScene();
}

void remoteEventActivator::callEvent() {
    if (assignObjectManually) {
        currentObjectToCall = objectToAssign;
        if (!objectToAssign && searchPlayerOnSceneIfNotAssigned) currentObjectToCall = MVX_Utils::findMainPlayerOnScene();
        if (!currentObjectToCall) return logWarning("WARNING: no object has been assigned manually on remote event activator", this);
    }
    const auto target = currentObjectToCall ? currentObjectToCall->get<remoteEventSystem>() : nullptr;
    if (!target) return;
    if (!useRemoveEventInfoList) return makeCall(*target, *this);
    for (const auto& entry : std::vector(removeEventInfoList)) {
        currentEventInfo = entry;
        makeCall(*target, *entry);
    }
}

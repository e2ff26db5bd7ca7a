#pragma once
#include "platform/scene/component.h"

/// One call of a remote event: the first kind of value that is on goes with it, or none.
struct remoteCall {
    std::string remoteEventToCall;
    bool useAmount = false;
    float amountValue = 0;
    bool useBool = false;
    bool boolValue = false;
    bool useSceneObject = false;
    ref<sceneObject> sceneObjectToUse;
    bool useTransform = false;
    ref<transform> transformToUse;
};

/// Calls remote events, one or a list of them, on an object that it is handed or that data names.
class remoteEventActivator : public component, public remoteCall {
public:
    struct removeEventInfo : remoteCall {
        std::string Name;
    };

    bool useRemoveEventInfoList = false;  ///< The list instead of its own call.
    std::vector<shared<removeEventInfo>> removeEventInfoList;
    bool assignObjectManually = false;  ///< Always call `objectToAssign`.
    ref<sceneObject> objectToAssign;
    onlyWith(assignObjectManually) bool searchPlayerOnSceneIfNotAssigned = false;
    ref<sceneObject> currentObjectToCall;
    shared<removeEventInfo> currentEventInfo;

    void callRemoteEvent(ref<sceneObject> objectToCall);
    void callEvent();

    void setObjectToCall(ref<sceneObject> o) { currentObjectToCall = o; }

    void findPlayerOnScene();

protected:
    void dataLoaded() override;
};

#pragma once
#include "camera/externalShakeInfo.h"
#include "platform/scene/component.h"

/// The camera shakes of a scene, by name.
class externalShakeListManager : public component {
public:
    std::vector<shared<externalShakeInfoListElement>> externalShakeInfoList;

    void setExternalShakeStateByIndex(int index, bool isFirstPerson);  ///< Shakes everybody.

    // For tools.
    void setShakeInManagerList(shared<externalShakeInfoListElement> element, int index);
    void udpateAllHeadbobShakeList();
};

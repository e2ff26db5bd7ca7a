#pragma once
#include "platform/scene/component.h"

/// Brings an object to one of its named sizes.
class setObjectScaleSystem : public component {
public:
    struct scaleStateInfo {
        std::string Name;
        vector3 objectScale = vector3::one;
        event<> eventOnStartChangeScale;
        event<> eventOnStopChangeScale;
    };

    float changeScaleSpeed = 0;  ///< 1 ÷ the seconds that it takes at most; 0 arrives at once.
    ref<transform> objectToScale;
    std::vector<shared<scaleStateInfo>> scaleStateInfoList;
    routineSlot scaleRoutine;
    shared<scaleStateInfo> currentScaleStateInfo;

    void setScaleState(const std::string& scaleStateName);
    void changeScale(vector3 newScale);

private:
    routine scaleTo(vector3 target);
};

#pragma once
#include "platform/scene/component.h"

class ControllerCheckNetViewIsMine;

/// Takes from a stranger's object all components but the ones to save. It stands right behind the check that it asks.
class CheckComponentActivation : public component {
public:
    ref<ControllerCheckNetViewIsMine> _firstCheckScript;
    std::vector<ref<component>> _mineComponents, _otherComponents, _destroyComponents;
    std::vector<ref<component>> _componentToSave;     ///< All of exactly their classes stay.
    bool isObjMine = false;

    void ActivateMineComponents();
    void ActivateOtherComponents();
    void DestroyOtherComponents();

protected:
    void created() override;
};

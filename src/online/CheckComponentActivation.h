#pragma once
#include "platform/scene/component.h"

class ControllerCheckNetViewIsMine;

/// Removes all components but the listed ones from a remote player's object. Place it right after `_firstCheckScript`.
class CheckComponentActivation : public component {
public:
    ref<ControllerCheckNetViewIsMine> _firstCheckScript;
    std::vector<ref<component>> _mineComponents, _otherComponents, _destroyComponents;
    std::vector<ref<component>> _componentToSave;  ///< All of exactly their classes stay.
    bool isObjMine = false;

    void ActivateMineComponents();
    void ActivateOtherComponents();
    void DestroyOtherComponents();

protected:
    void created() override;
};

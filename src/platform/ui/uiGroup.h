#pragma once
#include "platform/ui/uiRect.h"

/// Fades and locks whatever hangs below it.
class uiGroup : public component {
public:
    setting<float> alpha = 1;                 ///< Multiplies with that of groups above.
    setting<bool> interactable = true;        ///< Otherwise all controls below are switched off.
    setting<bool> takesPointer = true;        ///< Otherwise the pointer reaches what lies behind.

    void setAlpha(float);
    void setInteractable(bool);
    void setTakesPointer(bool);

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    ref<uiRect> rect_;
};

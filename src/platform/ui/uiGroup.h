#pragma once
#include "platform/ui/uiRect.h"

/// Fades and locks whatever hangs below it.
class uiGroup : public component {
public:
    setting<float> alpha = 1;           ///< Multiplies with that of groups above.
    setting<bool> interactable = true;  ///< Otherwise all controls below are switched off.
    setting<bool> takesPointer = true;  ///< Otherwise the pointer reaches what lies behind.
    /// Real seconds after it appears in which no control below can be used: for what opens by itself, under hands that are busy.
    float restsFor = 0;

    void setAlpha(float a) { assign(alpha, a); }

    void setInteractable(bool state) { assign(interactable, state); }

    void setTakesPointer(bool state) { assign(takesPointer, state); }

    bool isUsable() const { return interactable && !isResting_; }

    bool isResting() const { return isResting_; }  ///< For `restsFor`.

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    template <class T>
    void assign(setting<T>& field, const T& value) {
        if (field.change(value) && rect_) rect_->markRelayout();
    }

    routine runRest();
    routineSlot restRoutine_;
    bool isResting_ = false;
    ref<uiRect> rect_;
};

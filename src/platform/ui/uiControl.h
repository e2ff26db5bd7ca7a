#pragma once
#include "platform/ui/pointerInfo.h"
#include "platform/ui/uiGraphic.h"

/// What a player can operate. It shows by its shade whether the pointer is on it, presses it, or a gamepad stands on it.
class uiControl : public component {
public:
    setting<bool> interactable = true;
    ref<uiGraphic> shaded;  ///< What shows its state; by default the graphic on its own object.
    color normalShade, hoveredShade = {1.35f, 1.35f, 1.35f, 1}, pressedShade = {0.75f, 0.75f, 0.75f, 1},
                       selectedShade = {1.35f, 1.35f, 1.35f, 1},
                       disabledShade = {0.6f, 0.6f, 0.6f, 0.5f};  ///< Multiply the graphic's colour.

    void setInteractable(bool);
    bool canBeUsed() const;  ///< Switched on, interactable, and no group above forbids it.
    void select();           ///< The gamepad stands on it from now on.

    bool isPressed() const { return pressingPointers_ > 0; }

    /// Whether it takes this pointer event now; otherwise an object above it gets it.
    virtual bool canHandle(callbackKind) const { return true; }

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void pointerEntered(const pointerInfo&) override;
    void pointerLeft(const pointerInfo&) override;
    void pointerDown(const pointerInfo&) override;
    void pointerUp(const pointerInfo&) override;
    void markDirty();  ///< Its looks may be different now.
    /// Where a point lies on what this part of it moves along: 0..1 from the bottom left, beyond the edges less or more.
    vector2 fractionOnTrack(const ref<uiRect>& movingPart, vector2 screenPoint) const;

    virtual bool tryAdjust(vector2) { return false; }  ///< Takes a direction of the gamepad instead of handing the selection on.

private:
    friend class uiFocus;
    friend class uiDisplayList;
    void updateShade(bool allowedByGroups);
    int pressingPointers_ = 0, hoveringPointers_ = 0;
};

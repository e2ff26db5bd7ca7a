#pragma once
#include "blocks/screenParts.h"

class menuPause;
class playerController;
class soundClip;
class soundSource;
class timeBullet;
class uiRawImage;

/// A wheel of choices: an arrow in its middle follows the pointer, the whole leans that way, and the slot nearest to the
/// arrow's tip is selected. Slow motion doesn't slow its pointer.
class choiceWheel : public component {
public:
    float rotationHUDSpeed = 20;  ///< How quickly it leans.
    bool useBlurUIPanel = true;
    bool slowDownTimeWhenMenuActive = false;
    float timeScaleWhenMenuActive = 0;
    bool useSoundOnSlot = false;
    ref<soundClip> soundEffect;
    ref<soundSource> mainAudioSource;
    bool changeCurrentSlotSize = false;  ///< The selected slot grows.
    float changeCurrentSlotMultiplier = 0;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<timeBullet> timeBulletManager;
    bool usedByAI = false;
    bool fingerPressingTouchPanel = false;

    virtual void setTouchingMenuPanelState(bool state);
    void playSound(ref<soundClip> sound);

protected:
    virtual bool isOpen() const = 0;
    virtual void openOrClose(bool state) = 0;
    virtual void hoverNearestSlot(vector2 pointer) = 0;

    void initializeWheel(const ref<sceneObject>& wheel);
    void setWheelShown(const std::string& menuName, bool state, const ref<transform>& menu, const ref<sceneObject>& wheel,
            bool stopsMovement = false);
    void setSlowMotionAndPointer(bool state);  // its pointer begins in the middle, wherever the mouse was left
    void closeWheel();                         // and forgets the finger, which may be lifted in a pause
    /// Once a frame. A finger that rests on its panel so long opens the wheel, and closes it when it is lifted.
    void handlePointers(float holdSeconds);
    /// Turns the arrow and leans the wheel. False while the pointer is still too close to where it began.
    bool tryFollowPointer(vector2 pointer, float deadZone, const ref<transform>& arrow, const ref<sceneObject>& wheel, vector2 maxLean);

    template <class Element, class Slot>
    void createMissingSlots(std::vector<shared<Slot>>& slots, int count, const std::string& namePrefix,
            const ref<sceneObject>& slotTemplate, const ref<transform>& wheel) {
        while (static_cast<int>(slots.size()) < count) {
            const auto slot = copyTemplate(slotTemplate, wheel ? &wheel->object() : nullptr);
            if (!slot) break;
            slots.push_back(slot->get<Element>()->slotInfo);
            slot->name = namePrefix + toText(static_cast<int>(slots.size()));
        }
    }

    /// Of those in use; the first one of several at the same distance.
    template <class Slot>
    shared<Slot> nearestTo(const transform& tip, const std::vector<shared<Slot>>& slots, ref<uiRawImage> Slot::*icon) const {
        shared<Slot> nearest;
        float leastDistance = INFINITY;
        for (const auto& slot : slots) {
            const auto& slotIcon = (*slot).*icon;
            const float distanceToTip =
                    slot->slotActive ? distance(slotIcon ? slotIcon->object().transform.position() : vector3(), tip.position()) : INFINITY;
            if (distanceToTip < leastDistance) leastDistance = distanceToTip, nearest = slot;
        }
        return nearest;
    }

    /// False: it was selected already.
    template <class Slot>
    bool highlightSlot(const shared<Slot>& slot, shared<Slot>& selectedSlot, const ref<uiText>& nameText) {
        const auto previous = std::exchange(selectedSlot, slot);
        if (previous == slot) return false;
        if (changeCurrentSlotSize && previous) resize(*previous, true, changeCurrentSlotMultiplier, true);
        if (changeCurrentSlotSize) resize(*slot, false, changeCurrentSlotMultiplier, true);
        if (!slot->Name.empty()) writeText(nameText, slot->Name);
        if (useSoundOnSlot) playSound(soundEffect);
        return true;
    }

    template <class Slot>
    void resize(Slot& slot, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
        if (!slot.slotCenter) return;
        const ref<transform> slotTransform = &slot.slotCenter->object().transform;
        const vector3 size = vector3::one * (setRegularSize ? 1 : sizeMultiplier);
        slot.sizeRoutine.stop();
        if (smoothSizeChange) slot.sizeRoutine = animateScale(slotTransform, size);
        else slotTransform->setLocalScale(size);
    }

private:
    routine animateScale(ref<transform> slotTransform, vector3 size);
    rotation mStart;             // the wheel's own rotation
    vector2 pointerStart, lean;  // where the pointer began; how far the wheel leans by now, -1..1
    std::uint64_t openedFrame = 0;
    bool touching = false;  // `fingerId` rests on the panel
    int fingerId = -1;
    double touchStartTime = 0;
};

#pragma once
#include "blocks/screenParts.h"

class menuPause;
class playerController;
class soundClip;
class soundSource;
class timeBullet;
class uiRawImage;

/// A wheel of choices: an arrow in its middle follows the pointer, the whole leans that way, and the place nearest to the
/// arrow's tip is meant. Slow motion doesn't slow its pointer.
class choiceWheel : public component {
public:
    float rotationHUDSpeed = 20;               ///< How quickly it leans.
    bool useBlurUIPanel = true;
    bool slowDownTimeWhenMenuActive = false;
    float timeScaleWhenMenuActive = 0;
    bool useSoundOnSlot = false;
    ref<soundClip> soundEffect;
    ref<soundSource> mainAudioSource;
    bool changeCurrentSlotSize = false;        ///< The place that is meant grows.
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
    virtual void follow(vector2 pointer) = 0;

    void findParts(const ref<sceneObject>& wheel);
    void openMenu(const std::string& name, bool state, const ref<transform>& menu, const ref<sceneObject>& wheel, bool hasHandsFull = false);
    void takeHand(bool state);                 // for whoever opens it, its way from here on counts, not where the mouse was left
    void letGo();                              // the finger may be lifted where nobody looks at it, in a pause
    /// Once a frame. A finger that rests on its panel so long opens the wheel, and closes it when it is lifted.
    void serveHand(float patience);
    /// Turns the arrow and leans the wheel. False while the pointer is still too close to where it began.
    bool point(vector2 pointer, float deadZone, const ref<transform>& arrow, const ref<sceneObject>& wheel, vector2 most);

    template <class Element, class Slot> void makePlaces(std::vector<shared<Slot>>& slots, int count, const std::string& name, const ref<sceneObject>& pattern, const ref<transform>& wheel) {
        while (static_cast<int>(slots.size()) < count) {
            const auto slot = oneMore(pattern, wheel ? &wheel->object() : nullptr);
            if (!slot) break;
            slots.push_back(slot->get<Element>()->slotInfo);
            slot->name = name + toText(static_cast<int>(slots.size()));
        }
    }
    /// Of those in use; the first one of several at the same distance.
    template <class Slot> shared<Slot> nearestTo(const transform& tip, const std::vector<shared<Slot>>& slots, ref<uiRawImage> Slot::*icon) const {
        shared<Slot> nearest;
        float least = INFINITY;
        for (const auto& slot : slots) {
            const auto& its = (*slot).*icon;
            const float away = slot->slotActive ? distance(its ? its->object().transform.position() : vector3(), tip.position()) : INFINITY;
            if (away < least) least = away, nearest = slot;
        }
        return nearest;
    }
    /// False: it is the one that was meant before.
    template <class Slot> bool turnTo(const shared<Slot>& slot, shared<Slot>& last, const ref<uiText>& name) {
        const auto before = std::exchange(last, slot);
        if (before == slot) return false;
        if (changeCurrentSlotSize && before) resize(*before, true, changeCurrentSlotMultiplier, true);
        if (changeCurrentSlotSize) resize(*slot, false, changeCurrentSlotMultiplier, true);
        if (!slot->Name.empty()) write(name, slot->Name);
        if (useSoundOnSlot) playSound(soundEffect);
        return true;
    }
    template <class Slot> void resize(Slot& slot, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
        if (!slot.slotCenter) return;
        const ref<transform> middle = &slot.slotCenter->object().transform;
        const vector3 size = vector3::one * (setRegularSize ? 1 : sizeMultiplier);
        slot.sizeRoutine.stop();
        if (smoothSizeChange) slot.sizeRoutine = grow(middle, size);
        else middle->setLocalScale(size);
    }

private:
    routine grow(ref<transform> middle, vector3 size);
    rotation mStart;                           // how it stood at first
    vector2 began, lean;                       // where the hand's way began; how far the wheel leans by now, -1..1
    std::uint64_t openedIn = 0;
    bool touching = false;                     // by this finger, since then
    int finger = -1;
    double since = 0;
};

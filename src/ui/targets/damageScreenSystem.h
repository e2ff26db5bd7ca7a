#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class camera;
class canvas;
class health;
class playerCamera;
class uiImage;
class uiRect;

/// Tells a player that it is hurt: the screen reddens, the more the less health is left, and arrows point to those who did it.
class damageScreenSystem : public component {
public:
    /// Somebody who hurt the player, and what shows where that is. The icons are kept and used again.
    struct damageInfo {
        ref<sceneObject> enemy;
        ref<sceneObject> damageDirection;  ///< The arrow, for who is out of view.
        ref<sceneObject> damagePosition;   ///< The mark on who is in view.
        ref<uiRect> damagePositionRectTransform;

    private:
        friend class damageScreenSystem;
        timestamp woundTime;  ///< Of its last hit.
    };

    bool damageScreenEnabled = true;
    bool usedByAI = false;
    color damageColor = color::red;
    float maxAlphaDamage = 0.6f;
    float fadeToDamageColorSpeed = 5;  ///< Of the way to the wounded look, a second.
    float fadeToTransparentSpeed = 1;  ///< Of the opacity, a second.
    float timeToStartToHeal = 2;       ///< Seconds after the last hit; arrows stay as long.
    bool showDamageDirection = true;
    bool showDamagePositionWhenEnemyVisible = false;
    bool showAllDamageDirections = true;  ///< One arrow for each attacker; otherwise there are none.
    ref<sceneObject> damageScreen;        ///< The overlay, which holds the icons.
    ref<uiImage> damageImage;
    ref<sceneObject> damageDirectionIcon, damagePositionIcon;  ///< Templates.
    ref<sceneObject> playerControllerSceneObject;
    ref<playerCamera> playerCameraManager;
    ref<camera> mainCamera;  ///< That of the player's rig when empty.
    ref<health> healtManager;
    std::vector<shared<damageInfo>> enemiesDamageList;
    bool wounding = false, healWounds = false;
    bool showDamageImage = false;  ///< The last hit reddens the screen.
    bool canStartToHeal = false, noAttackerFound = false;

    void setDamageDirectionWithDamageScreen(ref<sceneObject> enemy) { setDamageDir(enemy, true); }

    void setDamageDirectionWithoutDamageScreen(ref<sceneObject> enemy) { setDamageDir(enemy, false); }

    void setDamageDir(ref<sceneObject> enemy, bool showDamageImageValue);
    void setUsedByAIState(bool state);
    void setDamageScreenEnabledState(bool state);

    void setDamageScreenEnabledStateFromEditor(bool state) { setDamageScreenEnabledState(state); }

protected:
    void start() override;
    void step() override;
    void beforeDrawing() override;

    void switchedOff() override { reset(); }

private:
    void addAttacker(const ref<sceneObject>& enemy);
    void updateRedness();
    void removeOldAttackers();
    void updateFadeOut();
    void hideDamageScreen();
    void reset();
    void placeIcons(damageInfo&);
    static void hideIcons(damageInfo&);
    ref<sceneObject> makeIcon(const ref<sceneObject>& iconTemplate) const;

    timestamp lastTimeWounded;
    std::vector<shared<damageInfo>> spareInfos;
    ref<canvas> mainCanvas;
};

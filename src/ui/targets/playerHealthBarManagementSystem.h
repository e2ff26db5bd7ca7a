#pragma once
#include "ui/targets/healthSliderInfo.h"

class canvas;
class camera;
class healthBarManagementSystem;
class playerCamera;
class playerController;

/// Shows one player the health bars over others: those in view, near enough, not behind a wall, and seen before. The one
/// nearest to the middle of the view may stand in a fixed panel instead.
class playerHealthBarManagementSystem : public component {
public:
    enum class checkBarTypes { raycast, distance, always_visible };
    enum class showSliderModeFirstTime { raycast, distance, inScreen };

    bool showSlidersActive = true;  ///< False when the scene has no manager of bars.
    bool showSlidersPaused = false;
    bool disableHealthBarsOnLockedCamera = false;
    layerMask layer{1}, layerForFirstPerson{1};  ///< What hides them.
    float distanceToShowSlider = 200;            ///< Metres.
    checkBarTypes checkBarType = checkBarTypes::raycast;
    /// How an owner is found that nobody has seen yet; by ray: looked straight at.
    showSliderModeFirstTime showSliderFirstTimeMode = showSliderModeFirstTime::raycast;
    std::string mainManagerName = "Health Bar Manager";
    bool useHealthSlideInfoOnScreen = false;
    ref<sceneObject> healthSlideInfoOnScreenSceneObject;  ///< The fixed panel.
    ref<AIHealtSliderInfo> healthSlideInfoOnScreen;
    bool showGizmo = false;
    vector3 upDirection = vector3::up;  ///< From an owner's place to its head, which must be in sight.
    std::vector<shared<healthSliderInfo>> healthSliderInfoList;
    ref<camera> mainCamera;  ///< That of the player's rig when empty.
    ref<sceneObject> playerSceneObject;
    ref<playerController> playerControllerManager;
    ref<playerCamera> mainPlayerCamera;
    ref<transform> healtSlidersParent;  ///< On the player's canvas.
    ref<healthBarManagementSystem> healthBarManager;

    void addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate, vector3 sliderOffset, float healthAmount,
            float shieldAmount, const std::string& ownerName, color textColor, color sliderColor, int objectID,
            bool healthBarSliderActiveOnStart, bool useHealthSlideInfoOnScreenValue);
    void removeTargetSlider(int objectID);
    void removeElementFromListByPlayer(int objectID);  ///< With all players.

    void udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor);

    void setSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
        udpateSliderInfo(objectID, newName, textColor, backgroundColor);
    }

    void updateSliderAmount(int objectID, float value);

    void setSliderAmount(int objectID, float value) { updateSliderAmount(objectID, value); }

    void updateShieldSliderAmount(int objectID, float value);

    void setShieldSliderAmount(int objectID, float value) { updateShieldSliderAmount(objectID, value); }

    void updateSliderMaxValue(int objectID, float maxSliderValue);
    void updateShieldSliderMaxValue(int objectID, float maxSliderValue);

    void setSliderVisibleState(int objectID, bool state);
    void setSliderOwnerDownedState(int objectID, bool state);
    void setSliderLocatedState(int objectID, bool state);
    void enableOrDisableHealhtBars(bool state);

    void enableHealhtBars() { enableOrDisableHealhtBars(true); }

    void disableHealhtBars() { enableOrDisableHealhtBars(false); }

    void pauseOrResumeShowHealthSliders(bool state) { showSlidersPaused = state, updateVisibility(); }

    void setHiddenByMenus(bool state) { isHiddenByMenus = state, updateVisibility(); }  ///< A pause of its own.

    void setShowSlidersActiveState(bool state) { enableOrDisableHealhtBars(state); }

    ref<sceneObject> getPlayerSceneObject() const { return playerSceneObject; }

protected:
    void start() override;
    void step() override;
    void beforeDrawing() override;

    void switchedOff() override { hideBars(); }

private:
    void setCurrentHealthSliderState(healthSliderInfo&, bool state);
    void hideBars();
    void updateVisibility();
    bool hideIfCameraLocked();
    vector3 barPoint(const healthSliderInfo&) const;
    bool isOwnerVisible(const healthSliderInfo&) const;
    bool isLocatedNow(const healthSliderInfo&, bool isOnScreen) const;
    void setAmount(int objectID, float healthSliderInfo::*amount, float value);
    void showAmounts(const healthSliderInfo&);
    void showInPanel(const shared<healthSliderInfo>&);
    void updatePanel(const healthSliderInfo&);

    ref<canvas> mainCanvas;
    layerMask currentLayer;  // these four are of the present step
    vector3 cameraPosition, cameraForward;
    bool cameraLocked = false;
    bool barsHiddenByLockedCamera = false, isHiddenByMenus = false;
    int panelTargetID = -1;  // in the panel; -1: none
};

#pragma once
#include "platform/scene/component.h"
#include "ui/hud/vehicleHUDElements.h"

class inputActionManager;
class vehicleHUDManager;

/// What one player sees over the game: groups that are shown and hidden by name, and the instruments of the vehicle that
/// the player drives, with the menu of its keys.
class playerHUDManager : public component, public vehicleHUDElements {
public:
    struct HUDElementInfo {
        std::string Name;
        bool HUDElementEnabled = true;  ///< In use; otherwise the game neither shows nor hides it.
        ref<sceneObject> HUDElement;
    };

    std::string playerHUDName = "Player Info", playerBarsName = "Player Bars", playerModeName = "Player Mode";
    std::vector<shared<HUDElementInfo>> HUDElementInfoList;
    bool useBlurUIPanel = true;  ///< Behind the menu of the vehicle's keys.
    ref<sceneObject> freeInteractionDeviceCursor;
    ref<sceneObject> playerHUD, vehicleHUD;
    ref<sceneObject> vehicleControlsMenu;
    ref<sceneObject> vehicleControlsMenuElement;  ///< A row to copy: the action's name in its first child, the key in its second.
    std::vector<ref<sceneObject>> actionList;     ///< The rows.
    ref<sceneObject> currentVehicle;
    ref<vehicleHUDManager> currentVehicleHUDManager;
    bool fingerPressingTouchPanel = false;

    // Groups: all of that name. What a tool switches off, the game does not show.
    void enableOrDisableHUDElement(const std::string& elementName, bool state, bool usedFromEditor);

    void enableHUDElement(const std::string& elementName) { enableOrDisableHUDElement(elementName, true, false); }

    void disableHUDElement(const std::string& elementName) { enableOrDisableHUDElement(elementName, false, false); }

    void enableHUDElementFromEditor(const std::string& elementName) { enableOrDisableHUDElement(elementName, true, true); }

    void disableHUDElementFromEditor(const std::string& elementName) { enableOrDisableHUDElement(elementName, false, true); }

    /// Not while the vehicle shows its own.
    void enableOrDisableHUD(bool state) { enableOrDisableHUDElement(playerHUDName, state && !vehicleShowsHUD(), false); }

    void enableOrDisablePlayerBars(bool state) { enableOrDisableHUDElement(playerBarsName, state, false); }

    void enableOrDisablePlayerMode(bool state) { enableOrDisableHUDElement(playerModeName, state, false); }

    void enableOrDisableHUDFromEditor(bool state) { enableOrDisableHUDElement(playerHUDName, state, true); }

    void enableOrDisablePlayerBarsFromEditor(bool state) { enableOrDisableHUDElement(playerBarsName, state, true); }

    void enableOrDisablePlayerModeFromEditor(bool state) { enableOrDisableHUDElement(playerModeName, state, true); }

    bool isHUDElementEnabled(const std::string& elementName) const;

    // The vehicle that the player drives.
    void enableOrDisableVehicleHUD(bool state);
    shared<vehicleHUDElements> getHudElements();

    ref<sceneObject> getVehicleCursor() { return getHudElements()->vehicleCursor; }

    void setCurrentVehicleHUD(ref<sceneObject> vehicle);
    void setControlList(ref<inputActionManager> manager);  ///< Lists the vehicle's actions and their keys.
    void openOrCloseControlsMenu(bool state);
    void closeControlsMenu();  ///< By way of the vehicle's seats, which opened it.

    // Only while somebody drives it.
    void destroyCurrentVehicle();
    void damageCurrentVehicle(float damageAmount);
    void takeEnergyCurrentVehicle(float energyAmount);
    void takeFuelCurrentVehicle(float fuelAmount);
    void giveHealthCurrentVehicle(float healthAmount);
    void giveEnergyCurrentVehicle(float energyAmount);
    void giveFuelCurrentVehicle(float fuelAmount);
    void setInfiniteHealthCurrentVehicleState(bool state);
    void setInfiniteEnergyCurrentVehicleState(bool state);
    void setInfiniteFuelCurrentVehicleState(bool state);
    void setInfiniteStatCurrentVehicleState(bool state);

    void setFreeInteractionDeviceCursorActiveState(bool state);

    void setTouchingMenuPanelState(bool state) { fingerPressingTouchPanel = state; }

    bool isFingerPressingTouchPanel() const { return fingerPressingTouchPanel; }

protected:
    void start() override;

private:
    bool vehicleShowsHUD() const;
    ref<vehicleHUDManager> drivenVehicleHub() const;

    shared<vehicleHUDElements> hudElements;
};

#pragma once
#include "inventory/inventoryInfo.h"
#include "platform/input/devices.h"

class camera;
class inventoryListManager;
class inventoryObject;
class menuPause;
class playerInputManager;
class uiRawImage;
class uiScrollBar;
class uiText;
class usingDevicesSystem;

/// A screen full of items: the inventory, a shop, a bank. One of them is chosen, can be turned and looked at closely, and the
/// player says how many are meant. Each screen has the preview to itself while it is open.
class itemScreen : public component {
public:
    float zoomSpeed = 0;                       ///< Degrees of the view in a second.
    float maxZoomValue = 0, minZoomValue = 0;  ///< The view's degrees, closest and farthest, for things without limits of their own.
    float rotationSpeed = 0;
    bool useBlurUIPanel = true;
    float configureNumberObjectsToUseRate = 0.4f,
          fasterNumberObjectsToUseRate = 0.1f;            ///< Seconds between two steps while a button is held …
    float waitTimeToUseFasterNumberObjectsToUseRate = 1;  ///< … faster after so long.
    ref<camera> inventoryCamera;
    ref<transform> lookObjectsPosition;
    ref<uiText> numberOfObjectsToUseText;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerInputManager> playerInput;
    ref<menuPause> pauseManager;
    std::string mainInventoryManagerName = "Main Inventory Manager";

    shared<inventoryInfo> currentInventoryObject;  ///< The chosen one.
    int numberOfObjectsToUse = 1;
    float originalFov = 0;
    ref<sceneObject> objectInCamera;
    bool zoomingIn = false, zoomingOut = false, enableRotation = false;
    ref<inventoryObject> currentInventoryObjectManager;
    float currentMaxZoomValue = 0, currentMinZoomValue = 0;
    vector2 axisValues;
    bool addingObjectToUse = false, removinvObjectToUse = false, useFasterNumberObjectsToUseRateActive = false;
    float lastTimeConfigureNumberOfObjects = 0, lastTimeAddObjectToUse = 0, lastTimeRemoveObjectToUse = 0;

    ref<sceneObject> worldTemplateOf(const inventoryInfo& item);        ///< What lies in the world.
    ref<inventoryObject> inventoryObjectOf(const inventoryInfo& item);  ///< On that template.

    // Looking closely
    void zoomInEnabled() { zoomingIn = true; }

    void zoomInDisabled() { zoomingIn = false; }

    void zoomOutEnabled() { zoomingOut = true; }

    void zoomOutDisabled() { zoomingOut = false; }

    void enableObjectRotation();

    void disableObjectRotation() { enableRotation = false; }

    void destroyObjectInCamera();
    virtual void checkResetCameraFov(float targetValue);  ///< Slowly, as fast as one zooms.
    void resetScroll(ref<uiScrollBar> scrollBarToReset);  ///< To the top.

    // How many
    void addObjectToUse();
    void removeObjectToUse();
    void startToAddObjectToUse();
    void stopToAddObjectToUse();
    void startToRemoveObjectToUse();
    void stopToRemoveObjectToUse();
    virtual void setNumberOfObjectsToUseText(int amount);
    virtual void resetNumberOfObjectsToUse();

    virtual void resetAndDisableNumberOfObjectsToUseMenu() { resetNumberOfObjectsToUse(); }

protected:
    void removedFromScene() override;
    virtual ref<uiRawImage> previewImage() const = 0;
    virtual int maxAmountToUse() const;  // of the chosen item

    virtual int minAmountToUse() const { return 1; }

    void preparePreview();
    void showPreview(const inventoryInfo& item);
    void clearPreview();                                               // nothing is chosen any more
    float itemFov() const;                                             // the view's degrees for what is there
    void updatePreviewAndAmount(bool rotatesByMovementInput = false);  // each frame
    /// A menu over the game, with the preview's camera on.
    void openOrCloseMenu(const char* menuName, const ref<sceneObject>& panel, bool state, bool blurs, bool raisesEvents = true);
    float menuTime() const;  // of menus, which may hold the game's time
    float menuDeltaTime() const;
    ref<inventoryListManager> findOrCreateCatalogue();  // the scene's, made if there is none

private:
    routine resetCameraFovRoutine(float targetValue);
    routineSlot resetCameraFov;
    vector2 rotationInput(bool rotatesByMovementInput);  // in the units of a look
    vector2 touchRotationInput();
    void autoRepeatAmount();  // while a button is held
    routine resetScrollRoutine(ref<uiScrollBar> scrollBarToReset);
    touchRecord rotatingTouch;    // the finger that turns it
    ref<texture> previewTexture;  // that the camera draws, unless data names one
    ref<inventoryListManager> foundCatalogue;
    bool hasSearchedCatalogue = false;
};

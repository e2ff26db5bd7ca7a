/*
 * Declares the per-player icon keeper and its switches. Records enter through setPickUpIcon() and
 * leave by ID or by list index, and indexes shift after a removal, so an ID is the steadier
 * handle. Settings changed from outside mostly show at the next step, while pausing and menus act
 * on the parent at once.
 */
#pragma once
#include "inventory/pickups/pickUpElementInfo.h"

class camera;
class canvas;
class pickUpManager;
class playerCamera;
class playerController;

/// The icons over pickups on one player's screen.
class playerPickupIconManager : public component {
public:
    // raycast also obeys the distance limit, and nothing stops new icons from being made.
    enum class checkIconType { raycast, distance, always_visible, nothing };  ///< What hides them.
    bool showIconsActive = true, showIconsPaused = false;
    // The second mask replaces the first while the player is in first person; both matter in
    // raycast mode alone.
    layerMask layer, layerForFirstPerson;  ///< What hides a pickup behind it.
    checkIconType checkIcontype = checkIconType::raycast;
    float maxDistanceIconEnabled = 0;
    // created() looks the manager up by this name, so a later change has no effect on the one in
    // use.
    std::string mainManagerName = "Pickup Manager";
    std::vector<shared<pickUpIconInfo>> pickUpIconList;
    // Copied when a pickup brings no template of its own.
    ref<sceneObject> pickUpIconObject;
    ref<transform> pickupObjectIconParent;
    ref<camera> mainCamera;
    ref<pickUpManager> mainPickupManager;
    ref<playerController> playerControllerManager;
    ref<playerCamera> mainPlayerCamera;

    void setPickUpIcon(ref<sceneObject> target, ref<texture> targetTexture, int objectID, ref<sceneObject> iconTemplate);
    void removeAtTargetByID(int objectID);
    void removeAtTarget(int index);
    void setPauseState(bool state, int index);
    void setPauseStateByID(bool state, int objectID);

    void pauseOrResumeShowIcons(bool state) { showIconsPaused = state, updateVisibility(); }  ///< True pauses.

    void setHiddenByMenus(bool state) { isHiddenByMenus = state, updateVisibility(); }  ///< A pause of its own.

    // The icons follow at the next step, and a pause delays that until it is lifted.
    void setShowIconsActiveState(bool state) { showIconsActive = state; }

    void enableOrDisableIcon(bool state, int index);

protected:
    void created() override;
    void step() override;
    void beforeDrawing() override;
    void removedFromScene() override;

private:
    void updateVisibility();
    bool shouldShow(const pickUpIconInfo& icon) const;
    void placeOrHideIcon(pickUpIconInfo& icon);
    void setIconVisible(pickUpIconInfo& icon, bool state);
    ref<canvas> iconCanvas;
    bool isHiddenByMenus = false;
};

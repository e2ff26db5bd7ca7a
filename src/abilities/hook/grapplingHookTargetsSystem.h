#pragma once
#include "platform/scene/component.h"

class camera;
class canvas;
class grapplingHookSystem;
class playerCamera;
class uiRect;

/// Of the places for hooks around a player, the one nearest to the middle of his view is marked, and his hooks fly there.
class grapplingHookTargetsSystem : public component {
public:
    struct grapplingHookTargetInfo {
        ref<transform> targetTransform;
        ref<uiRect> targetRectTransform;  ///< Its icon.
        bool targetCanBeShown = true;
        vector3 positionOffset;
        bool targetVisible = false, iconCurrentlyEnabled = false;
    };

    bool showGrapplingHookTargetsActive = true, showGrapplingHookTargetsPaused = false;
    layerMask layerForThirdPerson{1}, layerForFirstPerson{1};  ///< What hides a place.
    bool checkObstaclesToGrapplingHookTargets = false;
    ref<transform> closestTarget;
    std::vector<shared<grapplingHookTargetInfo>> grapplingHookTargetInfoList;
    ref<sceneObject> grapplingHookTargetIconTemplate;
    ref<camera> mainCamera;
    ref<transform> mainCameraTransform;
    ref<sceneObject> playerSceneObject;
    ref<playerCamera> mainPlayerCamera;
    ref<transform> grapplingHookTargetIconsParent;
    std::vector<ref<grapplingHookSystem>> grapplingHookSystemList;

    void addNewGrapplingHookTarget(ref<transform> targetTransform);
    void removeNewGrapplingHookTarget(ref<transform> targetTransform);
    void setCurrentGrapplingHookTargetState(bool state);
    void enableOrDisableGrapplingHookTargets(bool state);

    void enableGrapplingHookTargets() { enableOrDisableGrapplingHookTargets(true); }

    void disableGrapplingHookTargets() { enableOrDisableGrapplingHookTargets(false); }

    void pauseOrResumeShowGrapplingHookTargets(bool state);

protected:
    void beforeDrawing() override;

    void switchedOff() override { setChosenTarget(nullptr); }

private:
    bool isObstructed(const grapplingHookTargetInfo&) const;
    void setIconShown(grapplingHookTargetInfo&, bool state) const;
    void setChosenTarget(const shared<grapplingHookTargetInfo>&);
    shared<grapplingHookTargetInfo> chosenTarget, currentGrapplingHookTargetInfo;  // the second one: checked last
    std::vector<ref<transform>> disabledTargets;
    ref<canvas> iconCanvas;
};

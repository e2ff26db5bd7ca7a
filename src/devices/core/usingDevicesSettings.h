#pragma once
#include "blocks/interactionTargeting.h"
#include "platform/scene/component.h"

class camera;
class shader;
class uiRect;
class uiText;

/// What designers set on a character's `usingDevicesSystem`.
struct usingDevicesSettings : interactionTargeting {
    struct interactionActionInfo {
        std::string Name;
        event<> eventOnInteraction;
        bool canBeUsedOnGamePaused = false;
    };

    /// Another look of the icon over a thing, which its label may ask for.
    struct iconButtonInfo {
        std::string Name;
        ref<sceneObject> iconButtonPanel;
        ref<uiText> keyText, actionText, objectNameText;
        ref<sceneObject> touchButtonIcon;
        std::string extraTextStartActionKey = "[", extraTextEndActionKey = "]";
        bool useFixedPosition = false;
        ref<transform> fixedPositionTransform;
    };

    bool canUseDevices = false;
    std::vector<std::string> tagsForDevices;
    std::string useDeviceFunctionName = "activateDevice", setCurrentUserOnDeviceFunctionName = "setCurrentUser";
    std::string useDevicesActionName = "Activate Device";  ///< The action whose key the icon shows.

    // Which of those around can be chosen
    bool useMinDistanceToUseDevices = false;
    float minDistanceToUseDevices = 4;  ///< Not farther than this.
    bool useOnlyDeviceIfVisibleOnCamera = false;
    bool ignoreCheckIfObstacleBetweenDeviceAndPlayer = true;
    layerMask layer{1};
    float raycastDistance = 0;  ///< Of the look for obstacles, and for parts of a thing.

    // The icon over it
    ref<sceneObject> touchButton, touchButtonIcon, iconButton;
    ref<uiRect> iconButtonRectTransform;
    ref<uiText> actionText, keyText, objectNameText;
    std::string extraTextStartActionKey = "[", extraTextEndActionKey = "]";
    int defaultDeviceNameFontSize = 17;
    bool showUseDeviceIconEnabled = true;
    bool useFixedDeviceIconPosition = false, deviceOnScreenIfUseFixedIconPosition = false;
    bool useIconButtonInfoList = false;
    std::vector<shared<iconButtonInfo>> iconButtonInfoList;
    std::string defaultIconButtonName = "Default";
    bool showCurrentDeviceAmount = true, usePickUpAmountIfEqualToOne = false;
    ref<sceneObject> currentDeviceAmountTextPanel;
    ref<uiText> currentDeviceAmountText;
    bool showDetectedDevicesIconOnScreen = false;  ///< A mark over each of the others.
    ref<sceneObject> detectedDevicesIconTemplate;
    ref<transform> detectedDevicesIconParent;
    bool useDeviceFoundShader = false;  ///< A line around it.
    ref<shader> deviceFoundShader;
    float shaderOutlineWidth = 0;
    color shaderOutlineColor;

    // The key
    bool holdButtonToTakePickupsAround = false;
    float holdButtonTime = 0.5f;
    bool useInteractionActions = false;
    std::vector<shared<interactionActionInfo>> interactionActionInfoList;
    ref<sceneObject> interactionMessageSceneObject;
    ref<uiText> interactionMessageText;

    // Looking at things closely
    ref<camera> examinateDevicesCamera, examineObjectRenderCamera;
    ref<sceneObject> examineObjectRenderTexturePanel;
    ref<transform> examineObjectBlurPanelParent;
};

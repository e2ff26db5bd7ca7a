#pragma once
#include "platform/scene/component.h"

/// From where a thing can be used, and where its label lies.
struct deviceLabelSettings {
    bool useTransformForStringAction = false;  ///< The label has a place of its own …
    bool useLocalOffset = true;                ///< … or lies along the thing's up, else the world's, …
    float actionOffset = 1;                    ///< … so many metres.
    bool useCustomMinDistanceToUseDevice = false;
    float customMinDistanceToUseDevice = 0;
    bool useCustomMinAngleToUse = false;
    float customMinAngleToUseDevice = 0;  ///< Degrees.
    bool useRelativeDirectionBetweenPlayerAndObject = false;
    bool ignoreUseOnlyDeviceIfVisibleOnCamera = false;
    bool useCustomDeviceTransformPosition = false;
    ref<transform> customDeviceTransformPosition;
    bool useFixedDeviceIconPosition = false;
    bool checkIfObstacleBetweenDeviceAndPlayer = false;
};

/// The label of a thing that can be used: what one reads over it.
class deviceStringAction : public component, public deviceLabelSettings {
public:
    std::string deviceName, deviceAction, secondaryDeviceAction;
    bool reloadDeviceActionOnPress = false, hideIconOnPress = false, disableIconOnPress = false;
    bool showIcon = false, showTouchIconButton = false;
    bool hideIconOnUseDevice = false, showIconOnStopUseDevice = false;
    ref<transform> transformForStringAction;         ///< Its own place …
    bool useSeparatedTransformForEveryView = false;  ///< … or one for each view.
    ref<transform> transformForThirdPerson, transformForFirstPerson;
    bool setUsingDeviceState = false;
    bool setTextFontSizeActive = false;
    int textFontSize = 17;
    bool iconEnabled = true;
    bool useRaycastToDetectDeviceParts = false;  ///< It has parts that are used each by itself.
    bool showingSecondaryAction = false;
    std::string currentDeviceAction;
    bool usingDevice = false;
    bool useCustomIconButtonInfo = false;
    std::string customIconButtonInfoName;

    ref<transform> getRegularTransformForIcon() const;

    bool useSeparatedTransformForEveryViewEnabled() const { return useTransformForStringAction && useSeparatedTransformForEveryView; }

    ref<transform> getTransformForIconThirdPerson() const { return transformForThirdPerson; }

    ref<transform> getTransformForIconFirstPerson() const { return transformForFirstPerson; }

    void setIconEnabledState(bool state) { iconEnabled = state; }

    void enableIcon() { setIconEnabledState(true); }

    void disableIcon() { setIconEnabledState(false); }

    std::string getDeviceAction() const { return currentDeviceAction; }

    void setDeviceAction(const std::string& newDeviceAction) { deviceAction = currentDeviceAction = newDeviceAction; }

    void changeActionName(bool isSecondary);  ///< True: the other thing that can be done with it, if there is one.

    void checkSetUsingDeviceState() { checkSetUsingDeviceState(!usingDevice); }

    void checkSetUsingDeviceState(bool state) {
        if (setUsingDeviceState) usingDevice = state;
    }

    std::string getDeviceName() const { return deviceName; }

    int getTextFontSize() const { return setTextFontSizeActive ? textFontSize : 0; }

protected:
    void created() override;
};

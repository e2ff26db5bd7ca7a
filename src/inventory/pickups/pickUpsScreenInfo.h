/*
 * Holds the layout settings, the templates to copy and the list of lines on screen. Both
 * recieveInfo() overloads and the editor helpers end in addLine(), which drops a message when the
 * display is off, is used by AI, or a player menu is open.
 */
#pragma once
#include "platform/scene/component.h"

class playerController;
class texture;
class uiRect;

/// Tells a player what was picked up: a pile of short lines, of which the oldest goes after a while.
class pickUpsScreenInfo : public component {
public:
    struct pickupScreenInfo {
        ref<uiRect> pickupText;
        bool hasIcon = false;
        ref<uiRect> pickupIcon;
        // The offset is counted from the template's height; infoHeight is the space the line gives
        // up when it goes, unless an icon line follows a text line.
        float verticalOffset = 0, infoHeight = 0;
    };

    bool pickUpScreenInfoEnabled = false;
    float durationTimerPerText = 0;
    float verticalDistance = 0, horizontalOffset = 0;
    bool useIconsEnabled = false;
    float iconHeight = 0, verticalIconOffset = 0, horizontalIconOffset = 0;
    bool usedByAI = false;
    ref<sceneObject> originalIcon, originalText;
    ref<transform> pickupsInfoParent;
    ref<uiRect> originalTextRectTransform;
    ref<playerController> mainPlayerController;
    std::string textToAddFromEditor;
    std::vector<shared<pickupScreenInfo>> textList;

    void recieveInfo(const std::string& info) { addLine(info, false, {}); }

    // With useIconsEnabled off this adds a plain text line, and the texture is ignored.
    void recieveInfo(const std::string& info, ref<texture> icon) { addLine(info, useIconsEnabled, icon); }

    void setPickUpScreenInfoEnabled(bool state) { pickUpScreenInfoEnabled = state; }

    void setUsedByAIState(bool state) { usedByAI = state; }

    void setPickUpScreenInfoEnabledFromEditor(bool state) { pickUpScreenInfoEnabled = state; }

    void addTextFromEditor() { recieveInfo(textToAddFromEditor); }

    // The empty second argument selects the icon overload, so the template's own picture is shown.
    void addTextAndIconFromEditor() { recieveInfo(textToAddFromEditor, {}); }

protected:
    void step() override;

private:
    void addLine(const std::string& info, bool hasIcon, ref<texture> icon);
    double lastTexTime = 0;
};

/*
 * Builds each message from copies of the template text and icon, stacks it on the lines already
 * shown, and takes lines away from the front. addLine() appends to textList and step() erases the
 * oldest, closing the gap it leaves. Both set lastTexTime, so the wait starts again with each new
 * line and each removal.
 */
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"

static void shiftVertically(const ref<uiRect>& element, float by) {
    if (element) element->setAnchoredPosition(element->anchoredPosition() + vector2{0, by});
}

void pickUpsScreenInfo::addLine(const std::string& info, bool hasIcon, ref<texture> icon) {
    if (usedByAI || !pickUpScreenInfoEnabled || !pickupsInfoParent || !originalText) return;
    if (mainPlayerController && mainPlayerController->isPlayerMenuActive()) return;
    const ref<sceneObject> parent = &pickupsInfoParent->object();
    const auto line = std::make_shared<pickupScreenInfo>();
    const ref<sceneObject> textObject = copyTemplate(originalText, parent);
    const auto templateRect = originalTextRectTransform ? originalTextRectTransform : originalText->get<uiRect>();
    line->pickupText = textObject->get<uiRect>();
    line->hasIcon = hasIcon;
    line->infoHeight = hasIcon ? verticalIconOffset : verticalDistance;
    // The first line stays at offset 0. With verticalDistance 30 and verticalIconOffset 50, the
    // lines text, icon, text get 0, 50 and 100, because an icon on either side of a gap widens it.
    if (!textList.empty())
        line->verticalOffset =
                textList.back()->verticalOffset + (hasIcon || textList.back()->hasIcon ? verticalIconOffset : verticalDistance);
    const auto letterCount = std::count_if(info.begin(), info.end(), [](char c) { return (c & 0xC0) != 0x80; });
    const float extraWidth = 20 * static_cast<float>(std::max<std::ptrdiff_t>(letterCount - 12, 0));
    line->pickupText->setSize(templateRect->size() + vector2{extraWidth, 0});
    const float x = -line->pickupText->size().x / 2 + horizontalOffset - (hasIcon ? iconHeight + horizontalIconOffset : 0);
    line->pickupText->setAnchoredPosition({x, templateRect->anchoredPosition().y + line->verticalOffset});
    writeText(textObject->getBelow<uiText>(true), info);
    if (const auto iconObject = hasIcon ? copyTemplate(originalIcon, parent) : nullptr) {
        line->pickupIcon = iconObject->get<uiRect>();
        line->pickupIcon->setAnchoredPosition(originalIcon->get<uiRect>()->anchoredPosition()
                + vector2{horizontalIconOffset, line->verticalOffset});
        // Without a texture the copy keeps the template's picture.
        if (const auto picture = iconObject->getBelow<uiRawImage>(true); picture && icon) picture->setTexture(icon);
    }
    textList.push_back(line);
    lastTexTime = gameTime().time;
}

void pickUpsScreenInfo::step() {
    if (!pickUpScreenInfoEnabled || textList.empty() || gameTime().time <= lastTexTime + durationTimerPerText) return;
    const auto oldest = textList.front();
    // The gap to close is the one addLine() put between the first two lines, so a text line
    // followed by an icon line gives up verticalIconOffset. The new front line is then back at
    // offset 0. This must be read before the erase.
    const bool iconFollowsText = textList.size() > 1 && textList[1]->hasIcon && !oldest->hasIcon;
    const float heightToRemove = iconFollowsText ? verticalIconOffset : oldest->infoHeight;
    if (oldest->pickupText) world().destroy(&oldest->pickupText->object());
    if (oldest->pickupIcon) world().destroy(&oldest->pickupIcon->object());
    textList.erase(textList.begin());
    for (const auto& line : textList) {
        line->verticalOffset -= heightToRemove;
        shiftVertically(line->pickupText, -heightToRemove);
        shiftVertically(line->pickupIcon, -heightToRemove);
    }
    lastTexTime = gameTime().time;
}

#include "world/missions/missionScreen.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "core/playerComponentsManager.h"
#include "ui/hud/showGameInfoHud.h"

ref<missionScreen> missionScreen::of(const ref<sceneObject>& player) {
    const auto hud = partOf(player, &playerComponentsManager::gameInfoHudManager);
    return hud ? hud->object().getOrAdd<missionScreen>() : nullptr;
}

void missionScreen::write(const ref<component>& owner, const lines& newLines) {
    std::erase_if(entries, [&](const entry& e) { return !e.owner || e.owner == owner; });
    entries.push_back({owner, newLines});
    showNewest();
}

void missionScreen::writeTime(const ref<component>& owner, const std::string& time) {
    for (entry& e : entries)
        if (e.owner == owner) e.content.time = time;
    const auto newest = std::find_if(entries.rbegin(), entries.rend(), [](const entry& e) { return e.content.showsTime; });
    if (newest != entries.rend() && newest->owner == owner) setLine("Timer", "Timer Text", true, time);
}

void missionScreen::remove(const ref<component>& owner) {
    if (std::erase_if(entries, [&](const entry& e) { return !e.owner || e.owner == owner; }) > 0) showNewest();
}

void missionScreen::setLine(const char* group, const char* element, bool isShown, const std::string& text) const {
    const auto hud = object().get<showGameInfoHud>();
    const ref<sceneObject> hudElement = hud ? hud->getHudElement(group, element) : nullptr;
    setActiveIfPresent(hudElement, isShown);
    if (hudElement && isShown) writeText(hudElement->get<uiText>(), text);
}

void missionScreen::showNewest() {
    lines infoLines, timerLines;
    for (const entry& e : entries) {
        if (e.content.showsName || e.content.showsDescription) infoLines = e.content;
        if (e.content.showsTime) timerLines = e.content;
    }
    setLine("Timer", "Timer Text", timerLines.showsTime, timerLines.time);
    setLine("Objective Info", "Objective Name Text", infoLines.showsName, infoLines.name);
    setLine("Objective Info", "Objective Description Text", infoLines.showsDescription, infoLines.description);
    const auto hud = object().get<showGameInfoHud>();
    if (hud)
        setActiveIfPresent(hud->getHudElement("Objective Info", "Objective Info Panel"), infoLines.showsName || infoLines.showsDescription);
}

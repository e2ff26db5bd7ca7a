#include "world/missions/missionScreen.h"
#include "blocks/fill.h"
#include "blocks/screenParts.h"
#include "core/playerComponentsManager.h"
#include "ui/hud/showGameInfoHud.h"

ref<missionScreen> missionScreen::of(const ref<sceneObject>& player) {
    const auto hud = partOf(player, &playerComponentsManager::gameInfoHudManager);
    return hud ? hud->object().getOrAdd<missionScreen>() : nullptr;
}
void missionScreen::write(const ref<component>& by, const lines& its) {
    std::erase_if(entries, [&](const entry& e) { return !e.by || e.by == by; });
    entries.push_back({by, its});
    showNewest();
}
void missionScreen::writeTime(const ref<component>& by, const std::string& time) {
    for (entry& e : entries) if (e.by == by) e.its.time = time;
    if (!entries.empty() && entries.back().by == by) showLine("Timer", "Timer Text", entries.back().its.showsTime, time);
}
void missionScreen::remove(const ref<component>& by) {
    if (std::erase_if(entries, [&](const entry& e) { return !e.by || e.by == by; }) > 0) showNewest();
}
void missionScreen::showLine(const char* group, const char* element, bool isShown, const std::string& words) const {
    const auto hud = object().get<showGameInfoHud>();
    const ref<sceneObject> part = hud ? hud->getHudElement(group, element) : nullptr;
    show(part, isShown);
    if (part && isShown) ::write(part->get<uiText>(), words);
}
void missionScreen::showNewest() {
    const lines its = entries.empty() ? lines() : entries.back().its;
    showLine("Timer", "Timer Text", its.showsTime, its.time);
    showLine("Objective Info", "Objective Name Text", its.showsName, its.name);
    showLine("Objective Info", "Objective Description Text", its.showsDescription, its.description);
    const auto hud = object().get<showGameInfoHud>();
    if (hud) show(hud->getHudElement("Objective Info", "Objective Info Panel"), its.showsName || its.showsDescription);
}

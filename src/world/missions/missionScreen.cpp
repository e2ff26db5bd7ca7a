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
    const auto newest = std::find_if(entries.rbegin(), entries.rend(), [](const entry& e) { return e.its.showsTime; });
    if (newest != entries.rend() && newest->by == by) showLine("Timer", "Timer Text", true, time);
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
    lines its, clock;
    for (const entry& e : entries) {
        if (e.its.showsName || e.its.showsDescription) its = e.its;
        if (e.its.showsTime) clock = e.its;
    }
    showLine("Timer", "Timer Text", clock.showsTime, clock.time);
    showLine("Objective Info", "Objective Name Text", its.showsName, its.name);
    showLine("Objective Info", "Objective Description Text", its.showsDescription, its.description);
    const auto hud = object().get<showGameInfoHud>();
    if (hud) show(hud->getHudElement("Objective Info", "Objective Info Panel"), its.showsName || its.showsDescription);
}

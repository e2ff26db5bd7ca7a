#include "ui/menuChoice.h"
#include "platform/ui/pointing.h"

void menuChoice::choose(ref<sceneObject> control, int steeredBy) { selectElement(chosen = control, steeredBy); }

void menuChoice::turnTo(const ref<sceneObject>& newPage, begins when, int steeredBy) {
    const auto isHere = [&newPage](const ref<sceneObject>& o) { return o && o->isActiveInScene() && (!newPage || o->transform.isSameOrBelow(&newPage->transform)); };
    const auto before = std::exchange(page, newPage), selected = selectedElement(steeredBy);
    if (selected) chosen = selected;
    else selectElement({}, steeredBy);         // a hidden one would be there again when its menu opens next
    const bool goesOn = before == page && selected;        // also in what has opened beside the page
    if (page && when == begins::always ? !goesOn && !isHere(selected) : before != page && !isHere(chosen)) {
        if (const auto last = lastOn[page]; isHere(last)) choose(last, steeredBy);
        else if (page && when != begins::byKeys && !selectFirst(*page)) page = before;     // it rests yet, and opens when it can be used
    } else lastOn[page] = isHere(chosen = chosenElement(steeredBy)) ? chosen : nullptr;
    if (chosen) lastChosen = chosen;
    if (newPage) selectByKeys(*newPage);
    else std::erase_if(lastOn, [](const auto& its) { return its.first; });
}
void menuChoice::goBack() { if (lastChosen && lastChosen->isActiveInScene()) selectElement(lastChosen); }

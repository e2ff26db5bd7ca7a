#include "ui/menuFocus.h"
#include "platform/ui/pointing.h"

void menuFocus::choose(ref<sceneObject> control, int inputDevice) { selectElement(chosen = control, inputDevice); }

void menuFocus::updateForPage(const ref<sceneObject>& newPage, autoSelect when, int inputDevice) {
    const auto isOnPage = [&newPage](const ref<sceneObject>& o) {
        return o && o->isActiveInScene() && (!newPage || o->transform.isSameOrBelow(&newPage->transform));
    };
    const auto previousPage = std::exchange(page, newPage), selected = selectedElement(inputDevice);
    if (selected) chosen = selected;
    else selectElement({}, inputDevice);                            // a hidden one would be there again when its menu opens next
    const bool isSelectionKept = previousPage == page && selected;  // also in what has opened beside the page
    if (page && when == autoSelect::always ? !isSelectionKept && !isOnPage(selected) : previousPage != page && !isOnPage(chosen)) {
        if (const auto remembered = chosenByPage[page]; isOnPage(remembered)) choose(remembered, inputDevice);
        // nothing on it can be used yet: tried again in the next frame
        else if (page && when != autoSelect::onKey && !selectFirstControl(*page)) page = previousPage;
    } else chosenByPage[page] = isOnPage(chosen = selectedOrPointedElement(inputDevice)) ? chosen : nullptr;
    if (chosen) lastChosen = chosen;
    if (newPage) selectControlOnKeyPress(*newPage);
    else std::erase_if(chosenByPage, [](const auto& entry) { return entry.first; });
}

void menuFocus::selectLastChosen() {
    if (lastChosen && lastChosen->isActiveInScene()) selectElement(lastChosen);
}

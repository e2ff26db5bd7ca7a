#include "ui/menuFocus.h"
#include "platform/ui/pointing.h"

void menuFocus::choose(ref<sceneObject> control, int inputDevice) { selectElement(focusedControl = control, inputDevice); }

void menuFocus::updateForPage(const ref<sceneObject>& currentPage, autoSelect when, int inputDevice) {
    const auto isOnPage = [&currentPage](const ref<sceneObject>& o) {
        return o && o->isActiveInScene() && (!currentPage || o->transform.isSameOrBelow(&currentPage->transform));
    };
    const auto previousPage = std::exchange(page, currentPage), selected = selectedElement(inputDevice);
    if (selected) focusedControl = selected;
    else selectElement({}, inputDevice);                            // else a hidden one is selected again when its menu opens
    const bool isSelectionKept = previousPage == page && selected;  // also in what has opened beside the page
    if (page && when == autoSelect::always ? !isSelectionKept && !isOnPage(selected) : previousPage != page && !isOnPage(focusedControl)) {
        if (const auto remembered = chosenByPage[page]; isOnPage(remembered)) choose(remembered, inputDevice);
        // nothing on it can be used yet: tried again in the next frame
        else if (page && when != autoSelect::onKey && !selectFirstControl(*page)) page = previousPage;
    } else chosenByPage[page] = isOnPage(focusedControl = selectedOrPointedElement(inputDevice)) ? focusedControl : nullptr;
    if (focusedControl) lastFocusedControl = focusedControl;
    if (currentPage) selectControlOnKeyPress(*currentPage);
    else std::erase_if(chosenByPage, [](const auto& entry) { return entry.first; });
}

void menuFocus::selectLastChosen() {
    if (lastFocusedControl && lastFocusedControl->isActiveInScene()) selectElement(lastFocusedControl);
}

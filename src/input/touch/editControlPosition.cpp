#include "input/touch/editControlPosition.h"
#include "blocks/pointerTouches.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "input/touch/savedButtons.h"
#include "input/touch/touchButtonListener.h"
#include "input/touch/touchJoystick.h"
#include "platform/graphics/screen.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiControl.h"

static vector2 positionOf(uiRect& button) {
    button.settle();
    const vector3 position = button.position();
    return {position.x, position.y};
}

static void setPositionOf(uiRect& button, vector2 position) {
    button.settle();
    button.setPosition({position.x, position.y, 0});
}

static void setAnchoredPositions(const std::vector<ref<uiRect>>& buttons, const std::vector<vector2>& positions) {
    for (std::size_t i = 0; i < std::min(buttons.size(), positions.size()); ++i)
        if (buttons[i]) buttons[i]->setAnchoredPosition(positions[i]);
}

void editControlPosition::frame() {
    if (!std::exchange(initialized, true)) {  // by now the input manager knows its buttons
        findManagers();
        if (buttons.empty() && input) getTouchButtonsComponents();
        getTouchButtons();
    }
    if (enableButtonEdit) dragButtons();
}

void editControlPosition::findManagers() {
    if (!input) input = world().first<inputManager>();
    if (!mainGameManager) mainGameManager = world().first<gameManager>();
}

void editControlPosition::getTouchButtonsComponents() {
    findManagers();
    if (!input) return;
    const auto previousButtons = std::exchange(buttons, {});
    const auto previousDefaults = std::exchange(buttonPosDefault, {});
    touchButtonList.clear();
    for (const auto& listener : input->touchButtonList) {
        if (!listener) continue;
        const auto button = listener->object().getOrAdd<uiRect>();
        button->settle();
        // One that is known may have been moved by the player since.
        const auto previousIndex =
                static_cast<std::size_t>(std::find(previousButtons.begin(), previousButtons.end(), button) - previousButtons.begin());
        buttonPosDefault.push_back(previousIndex < previousDefaults.size() ? previousDefaults[previousIndex] : button->anchoredPosition());
        buttons.push_back(button);
        touchButtonList.push_back(listener);
    }
    logInformation("Touch Buttons Components stored", this);
}

void editControlPosition::getTouchButtons() {
    findManagers();
    if (buttons.empty() || !mainGameManager || !mainGameManager->isLoadGameEnabled()) return;
    if (std::exchange(loadButtonsPos, false)) Load();
    recordPositions();
}

void editControlPosition::recordPositions() {
    buttonsPos.clear();
    for (const auto& button : buttons) buttonsPos.push_back(button ? positionOf(*button) : vector2());
}

// Moving them

void editControlPosition::activateEdit() {
    enableButtonEdit = !enableButtonEdit;
    grab = false;
    if (!enableButtonEdit) return Save();
    positionsBeforeEdit.clear();
    for (const auto& button : buttons) positionsBeforeEdit.push_back(button ? button->anchoredPosition() : vector2());
    changeButtonsState(false);
}

void editControlPosition::disableEdit() {
    if (!std::exchange(enableButtonEdit, false)) return;
    grab = false;
    setAnchoredPositions(buttons, positionsBeforeEdit);
}

void editControlPosition::changeToDefault() {
    setAnchoredPositions(buttons, buttonPosDefault);
    Save();
}

void editControlPosition::changeButtonsState(bool state) {
    for (const auto& button : touchButtonList)
        if (button) button->setEnabled(state);
    // the area for looking around, too: it lies over the menus of a split screen
    for (const auto& stick : object().allBelow<touchJoystick>(true)) stick->setEnabled(state);
}

/// The front one of the buttons there, also when a part of it was touched; none when something to press covers it.
static ref<uiRect> buttonAt(vector2 pixels, const std::vector<ref<uiRect>>& buttons) {
    const auto elementsHit = elementsAt(pixels);
    for (const auto& hit : elementsHit) {
        for (auto o = hit; o; o = o->parent())
            if (const auto rect = o->get<uiRect>(); rect && std::find(buttons.begin(), buttons.end(), rect) != buttons.end()) return rect;
        if (hit->getAbove<uiControl>()) return {};
    }
    return {};
}

void editControlPosition::dragButtons() {
    for (const touchRecord& currentTouch : pointerTouches()) {
        if (currentTouch.phase == touchPhase::Began) {
            const auto found = buttonAt(currentTouch.position, buttons);
            if (!found) continue;
            buttonToMove = found;
            movingFinger = currentTouch.fingerId;
            grab = true;
        } else if (grab && currentTouch.fingerId == movingFinger) {
            if (buttonToMove && currentTouch.phase != touchPhase::Canceled) setPositionOf(*buttonToMove, currentTouch.position);
            if (currentTouch.phase != touchPhase::Ended && currentTouch.phase != touchPhase::Canceled) continue;
            grab = false;
            buttonToMove = {};
        }
    }
}

// The file

void editControlPosition::checkSettings() {
    if (std::exchange(checkSettingsInitialized, true)) return;
    findManagers();
    if (mainGameManager) {
        useRelativePath = mainGameManager->useRelativePath;
        touchControlsPositionFolderName = mainGameManager->getTouchControlsPositionFolderName();
        touchControlsPositionFileName = mainGameManager->getTouchControlsPositionFileName();
    }
    currentSaveDataPath = (useRelativePath ? "" : persistentFolder() + "/") + touchControlsPositionFolderName + "/";
}

void editControlPosition::Save() {
    checkSettings();
    recordPositions();
    savedButtons stored;
    for (const vector2 position : buttonsPos) {
        stored.saveButtonsPosX.push_back(position.x);
        stored.saveButtonsPosY.push_back(position.y);
    }
    const std::string file = touchControlsPositionFileName + ".txt";
    const std::vector<float> screen{screenSize().x, screenSize().y};
    if (!writeFileSafely(currentSaveDataPath + file, toNrbf(stored.saveButtonsPosX) + toNrbf(stored.saveButtonsPosY) + toNrbf(screen)))
        logWarning("the positions of the touch controls could not be written to " + file, this);
}

static bool isOnScreen(vector2 p) { return p.x >= 0 && p.y >= 0 && p.x <= screenSize().x && p.y <= screenSize().y; }

/// The file may be damaged, or an old one of a larger screen. What the scene itself has outside may stay there.
static bool isValidPosition(vector2 stored, vector2 scenePosition) {
    return isOnScreen(stored) || (!isOnScreen(scenePosition) && std::isfinite(stored.x) && std::isfinite(stored.y));
}

void editControlPosition::Load() {
    checkSettings();
    const std::string path = currentSaveDataPath + touchControlsPositionFileName + ".txt";
    const auto content = readFile(path);
    if (!content) return;
    std::string_view data = *content;
    std::string fault;
    auto x = fromNrbf<std::vector<float>>(data, fault), y = x ? fromNrbf<std::vector<float>>(data, fault) : std::nullopt;
    const auto savedScreenSize =
            y && !data.empty() ? fromNrbf<std::vector<float>>(data, fault) : std::vector<float>();  // older files end here
    if (!x || !y || !savedScreenSize) {
        logWarning("the positions of the touch controls are damaged: " + fault + ". They are kept as " + setFileAside(path), this);
        return;
    }
    const savedButtons stored{std::move(*x), std::move(*y)};
    if (stored.saveButtonsPosX.size() != buttons.size() || stored.saveButtonsPosY.size() != buttons.size()) return;  // of another layout
    const bool hasScreenSize = savedScreenSize->size() == 2
            && std::all_of(savedScreenSize->begin(), savedScreenSize->end(), [](float f) { return f >= 1 && std::isfinite(f); });
    const vector2 scale =
            hasScreenSize ? vector2{screenSize().x / (*savedScreenSize)[0], screenSize().y / (*savedScreenSize)[1]} : vector2{1, 1};
    const auto savedPosition = [&](std::size_t i) {
        return vector2{stored.saveButtonsPosX[i] * scale.x, stored.saveButtonsPosY[i] * scale.y};
    };
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i] && !isValidPosition(savedPosition(i), positionOf(*buttons[i]))) return;
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i]) setPositionOf(*buttons[i], savedPosition(i));
}

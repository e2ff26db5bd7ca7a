// The gallery of photographs.
#include "camera/cameraCaptureSystem.h"
#include "platform/graphics/texture.h"
#include "platform/storage/files.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiScrollView.h"

void cameraCaptureSystem::openOrCloseCapturesGallery(bool state) {
    galleryOpened = state;
    if (state) return loadCaptures();
    changeButtonsColor(false, false);
    if (expandedCaptureMenu) expandedCaptureMenu->setActive(false);
}

void cameraCaptureSystem::scrollToStart() {
    if (captureListScrollRect) captureListScrollRect->setVerticalPosition(0.5f);
    if (scrollBar) scrollBar->setValue(1);
}

/// Every few pixels one: a hundred whole photographs would fill a gigabyte.
static image shrinkForList(const image& whole) {
    const int step = std::max(whole.width / 640, 1);
    image small{(whole.width + step - 1) / step, (whole.height + step - 1) / step};
    for (int y = 0; y < whole.height; y += step)
        for (int x = 0; x < whole.width; x += step) small.pixels.insert(small.pixels.end(), whole.at(x, y), whole.at(x, y) + 4);
    return small;
}

/// A file that is no picture, or far too large for one, keeps a grey frame.
static ref<texture> readPicture(const std::string& path, bool isForList) {
    static constexpr std::size_t maxFileBytes = 64u << 20, maxPixels = 7680 * 4320;
    if (fileSize(path) > maxFileBytes) return {};
    const auto file = readFile(path);
    if (!file) return {};
    auto picture = decodeImage({file->begin(), file->end()}, maxPixels);
    if (!picture) return {};
    const ref<texture> photograph = asset::make<texture>("photograph");
    photograph->setImage(isForList ? shrinkForList(*picture) : std::move(*picture));
    return photograph;
}

void cameraCaptureSystem::loadCaptures() {
    checkSettings();
    std::vector<std::string> files = filesIn(currentSaveDataPath);
    if (files == shownFiles) return;
    shownFiles = files;
    while (!captureList.empty()) destroyCaptureSlot(0);
    pictures.clear();
    currentCaptureIndex = -1;
    std::stable_sort(files.begin(), files.end(),
            [&](const auto& a, const auto& b) { return creationTime(currentSaveDataPath + a) < creationTime(currentSaveDataPath + b); });
    for (const auto& name : files) {
        if (!fileExists(currentSaveDataPath + name)) continue;
        addCaptureSlot(static_cast<int>(captureList.size()), name);
        const ref<uiRawImage> slotImage = captureList.empty() ? nullptr : captureList.back()->capture;
        const ref<texture> picture = slotImage ? readPicture(currentSaveDataPath + name, true) : nullptr;
        if (!picture) continue;
        pictures.push_back(picture);
        slotImage->setTexture(picture);
        slotImage->setColor(color());  // no longer the grey of an empty one
    }
    updateEmptyGalleryText();
    scrollToStart();
}

void cameraCaptureSystem::updateEmptyGalleryText() {
    if (emptyGalleryText) emptyGalleryText->setActive(captureList.empty());
}

void cameraCaptureSystem::removedFromScene() {
    for (const auto& picture : pictures) asset::discard(picture);
    asset::discard(expandedPicture);
}

void cameraCaptureSystem::addCaptureSlot(int index, const std::string& fileName) {
    if (!captureSlotTemplate) return;
    const ref<sceneObject> slotObject = world().copy(captureSlotTemplate, captureSlotTemplate->parent());
    slotObject->name = "Capture Slot " + std::to_string(index + 1);
    slotObject->setActive(true);
    const auto slot = slotObject->get<captureSlot>();
    if (!slot || !slot->captureInfo) return;
    slot->captureInfo->fileName = fileName;
    captureList.push_back(slot->captureInfo);
}

void cameraCaptureSystem::destroyCaptureSlot(int slotIndex) {
    const auto slot = captureList.at(slotIndex);
    captureList.erase(captureList.begin() + slotIndex);
    if (slot->capture)
        if (const ref<texture> picture = slot->capture->texture()) {
            slot->capture->setTexture({});
            asset::discard(picture);
        }
    if (slot->slotSceneObject) world().destroy(slot->slotSceneObject);
    updateEmptyGalleryText();
}

/// Pressed by key or gamepad, it hands the selection to the expand button: on the way there other captures would be selected.
void cameraCaptureSystem::getSaveButtonSelected(ref<uiButton> button) {
    selectCapture(button);
    if (button && expandButton && isSelected(button->object())) selectElement(&expandButton->object());
}

void cameraCaptureSystem::selectCapture(const ref<uiButton>& button) {
    currentCaptureIndex = -1;
    for (std::size_t i = 0; i < captureList.size(); ++i)
        if (captureList[i]->button == button) currentCaptureIndex = static_cast<int>(i);
    changeButtonsColor(currentCaptureIndex >= 0, currentCaptureIndex >= 0);
}

/// Keys and gamepads choose a capture by moving the selection onto it.
void cameraCaptureSystem::frame() {
    if (!galleryOpened) return;
    const auto selected =
            std::ranges::find_if(captureList, [](const auto& c) { return c->slotSceneObject && isSelected(*c->slotSceneObject); });
    if (selected != captureList.end() && !(canExpand && selected - captureList.begin() == currentCaptureIndex))
        selectCapture((*selected)->button);
}

void cameraCaptureSystem::changeButtonsColor(bool deleteState, bool expandState) {
    deleteConfirmation.reset();
    canDelete = deleteState;
    canExpand = expandState;
    if (deleteButton) deleteButton->setColor(canDelete ? originalColor : disableButtonsColor);
    if (expandButton) expandButton->setColor(canExpand ? originalColor : disableButtonsColor);
}

// The enlarged view

void cameraCaptureSystem::updateExpandedImage() {
    deleteConfirmation.reset();
    const captureButtonInfo& chosen = *captureList[currentCaptureIndex];
    if (!expandedCaptureImage || !chosen.capture) return;
    asset::discard(std::exchange(expandedPicture, readPicture(currentSaveDataPath + chosen.fileName, false)));
    expandedCaptureImage->setTexture(expandedPicture ? expandedPicture : chosen.capture->texture());  // its file may be gone
    expandedCaptureImage->setColor(chosen.capture->color());                                          // grey without a picture
}

void cameraCaptureSystem::expandCapture() {
    if (currentCaptureIndex < 0 || !canExpand) return;
    if (expandedCaptureMenu) expandedCaptureMenu->setActive(true);
    updateExpandedImage();
}

void cameraCaptureSystem::browse(int by) {
    const int count = static_cast<int>(captureList.size());
    if (!galleryOpened || count == 0) return;
    currentCaptureIndex = (currentCaptureIndex + by + count) % count;
    updateExpandedImage();
}

void cameraCaptureSystem::closeExpandCaptureMenu() { changeButtonsColor(false, false); }

void cameraCaptureSystem::pressDelete(ref<uiButton> button) {
    if (!canDelete || !deleteConfirmation.tryConfirm(button->object().get<uiImage>())) return;
    expandedCaptureMenu && expandedCaptureMenu->isActive() ? deleteExpandedCapture() : deleteCapture();
}

void cameraCaptureSystem::deleteFileAndSlot() {
    const std::string& name = captureList[currentCaptureIndex]->fileName;
    deleteFile(currentSaveDataPath + name);
    std::erase(shownFiles, name);
    destroyCaptureSlot(currentCaptureIndex);
}

void cameraCaptureSystem::deleteCapture() {
    if (currentCaptureIndex < 0 || !canDelete) return;
    deleteFileAndSlot();
    currentCaptureIndex = -1;
    changeButtonsColor(false, false);
    scrollToStart();
}

/// The next one takes its place.
void cameraCaptureSystem::deleteExpandedCapture() {
    if (currentCaptureIndex < 0) return;
    deleteFileAndSlot();
    const int count = static_cast<int>(captureList.size());
    currentCaptureIndex = std::min(currentCaptureIndex, count - 1);
    if (count > 0) updateExpandedImage();
    else {
        if (expandedCaptureMenu) expandedCaptureMenu->setActive(false);
        changeButtonsColor(false, false);
    }
    scrollToStart();
}

// Taking a photograph, and where it is kept.
#include "camera/cameraCaptureSystem.h"
#include "core/gameManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/math/random.h"
#include "platform/storage/files.h"
#include "platform/ui/uiImage.h"

// The template slot and the large view start hidden, and both buttons start in their unusable
// colour.
void cameraCaptureSystem::start() {
    if (captureSlotTemplate) captureSlotTemplate->setActive(false);
    if (expandedCaptureMenu) expandedCaptureMenu->setActive(false);
    changeButtonsColor(false, false);
    setMainSettings();
}

void cameraCaptureSystem::setMainSettings() {
    // The manager is looked up once and remembered. Without one, the folder and file name already
    // in the fields stay in force.
    if (!gameSystemManager) gameSystemManager = world().first<gameManager>();
    if (!gameSystemManager) return;
    useRelativePath = gameSystemManager->useRelativePath;
    captureFolderName = gameSystemManager->getSaveCaptureFolder();
    captureFileName = gameSystemManager->getSaveCaptureFileName();
}

void cameraCaptureSystem::checkSettings() {
    // A path that is already set is kept, so a later change of the settings doesn't move it here.
    if (!currentSaveDataPath.empty()) return;
    setMainSettings();  // somebody may take one before the start
    currentSaveDataPath = getDataPath();
}

std::string cameraCaptureSystem::getDataPath() const {
    return (useRelativePath ? captureFolderName : persistentFolder() + "/" + captureFolderName) + "/";
}

// A name that is taken grows by one glyph at a time until it is free, so an earlier photograph
// isn't overwritten. The folder must be known by then, which checkSettings() sees to.
std::string cameraCaptureSystem::newFileName() const {
    static constexpr std::string_view glyphs = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::string suffix;
    const auto addGlyph = [&] { suffix += glyphs[randomIntBelow(0, static_cast<int>(glyphs.size()))]; };
    for (int glyphsLeft = randomIntBelow(10, 20); glyphsLeft > 0; --glyphsLeft) addGlyph();
    while (fileExists(currentSaveDataPath + captureFileName + "_" + suffix + ".png")) addGlyph();
    return captureFileName + "_" + suffix + ".png";
}

void cameraCaptureSystem::takeCapture(ref<camera> currentCamera) {
    if (!currentCamera) return;
    checkSettings();
    // A width or height below 1 can't make a picture, so the size of the screen takes its place.
    const vector2 size = useScreenResolution || captureResolution.x < 1 || captureResolution.y < 1 ? screenSize() : captureResolution;
    const ref<texture> picture = asset::make<texture>("photograph"), previousTarget = currentCamera->target;
    picture->makeRenderTarget(static_cast<int>(size.x), static_cast<int>(size.y));
    const camera::viewportRect viewport = std::exchange(currentCamera->viewport, {});  // half a screen is a whole photograph, too
    currentCamera->target = picture;
    // Drawn at once, while the replaced target and viewport are in force; both are put back right
    // after, so the player's view goes on as before.
    currentCamera->drawNow();
    currentCamera->target = previousTarget;
    currentCamera->viewport = viewport;
    // The pixels are read before the texture is discarded below.
    const auto pngData = encodePng(picture->read());
    if (!writeFileSafely(currentSaveDataPath + newFileName(), {reinterpret_cast<const char*>(pngData.data()), pngData.size()}))
        logWarning("The photograph could not be kept in " + currentSaveDataPath, this);
    asset::discard(picture);
}

void cameraCaptureSystem::takeCaptureWithCameraEditor() {
    setMainSettings();
    takeCapture(customCameraForEditorCaptures);
}

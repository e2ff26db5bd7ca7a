#include "online/TakeScreenshot.h"
#include "platform/graphics/window.h"
#include "platform/input/devices.h"
#include "platform/storage/files.h"

void TakeScreenshot::frame() {
    if (!keyWentDown("f1")) return;
    std::string file;
    do file = persistentFolder() + "/screenshot" + toText(++screenshotCount) + ".png";
    while (fileExists(file));
    if (!saveScreenshot(file)) logWarning("the picture could not be saved as " + file, this);
}

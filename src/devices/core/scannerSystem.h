#pragma once
#include "platform/scene/component.h"

/// The visor through which a character learns about things.
class scannerSystem : public component {
public:
    bool scannerModeIsActivated = false;

    void disableScanner();
    void enableOrDisableScannerZoom(bool state);
};

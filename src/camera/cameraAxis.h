#pragma once

/// How one fixed view of a level behaves while the player's camera is locked to it.
struct cameraAxis {
    bool canUseZoom = false;
    float zoomValue = 0;                                ///< Its field of view while zoomed in.
    bool useZoomByMovingCamera = false;                 ///< The zoom brings the camera closer instead.
    bool canChangeCameraToFreeViewByInput = false;      ///< The player may look round freely, and come back.
};

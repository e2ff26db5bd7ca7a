#pragma once

/// How far a camera that follows the player along a level may go, from a point of reference, in metres.
struct cameraLimitBox {
    bool useWidthLimit = true;
    float widthLimitRight = 0, widthLimitLeft = 0;
    bool useHeightLimit = true;
    float heightLimitUpper = 0, heightLimitLower = 0;
    bool useDepthLimit = false;
    float depthLimitFront = 0, depthLimitBackward = 0;
};

#pragma once
#include "platform/math/math.h"

// What the game draws on. Without a window everything works as if there were one of this size.
vector2 screenSize();  ///< In pixels.

inline int screenWidth() { return toInt(screenSize().x); }

inline int screenHeight() { return toInt(screenSize().y); }

float minTouchSize();  ///< In pixels: 9 mm, the least that a thumb hits surely.

void setScreenSize(int width, int height);
void setFullScreen(bool);
void setVerticalSync(int refreshesPerFrame);  ///< 0: none.
void setFrameRateLimit(int framesPerSecond);  ///< 0 or less: as fast as the screen.
int frameRateLimit();

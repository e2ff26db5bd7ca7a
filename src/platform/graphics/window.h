#pragma once
#include "platform/graphics/image.h"
#include <string>

struct SDL_Window;

// The game's window. Open it before anything else, then draw frames until the player closes it:
//     openWindow("Antipode");
//     while (!takeCloseRequest()) world().runFrame(waitForFrame());
// Without one the game runs all the same and draws nothing.

/// As large as `setScreenSize` says. Hidden, or where there is no display, it draws into memory all the same; false
/// (after a warning) when even that is impossible.
bool openWindow(const std::string& title, bool hidden = false);
bool isWindowOpen();
bool takeCloseRequest();  ///< True once each time the player closes the window. It stays open: he may have to read why his game isn't saved.
void setDisplayLostHandler(void (*handler)());  ///< Called at logout, say: the game can still save, but not draw any more.
bool isWindowOffscreen();                       ///< It draws into memory, for pictures: nobody sees it.
void closeWindow();
void setDrawing(bool);     ///< Off, frames go on and nothing is drawn, for whoever wants only the last one.
float waitForFrame();      ///< Keeps to the frame-rate limit; answers the seconds since its last call.
SDL_Window* gameWindow();  ///< Null when there is none.

image screenshot();                               ///< The last frame.
bool saveScreenshot(const std::string& pngFile);  ///< The same as a file; false when it could not be written.

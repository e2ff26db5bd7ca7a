#pragma once
struct SDL_Window;

/// The window that the player looks at. What the game has set of the cursor counts there.
void setCursorWindow(SDL_Window*);
/// Whether this position is the echo of a pointer that the game itself moved.
bool takeWarpEcho(int x, int y);
